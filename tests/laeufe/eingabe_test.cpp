// What the log says about decks that cannot or should not be computed.
#include <gtest/gtest.h>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "model/fensterwarnungen.h"

using namespace korvex;

namespace {

// Glues small decks together from fragments of text, computes them and checks which messages the
// log holds and how often. The fragments fit by shared names: elements in set V, material M, foot
// nodes in set UNTEN. Order counts, as a line of data belongs to the keyword above it: model parts
// come first, then a step, and *END STEP closes the deck. Most tests keep a table of decks and run
// each with a new Lauf, so that counts hold messages of one deck alone. Decks that must stay
// silent stand beside those that must warn.
const std::string wuerfel =
    "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n"
    "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*NSET, NSET=UNTEN\n1, 2, 3, 4\n";
// Nodes 11 to 14 repeat the places of 5 to 8, and the element is in V as well, so one section
// serves both cubes. Other fragments edit this text by searching it for "11, 0." and "0., 0., 1.".
// Where such a text is no longer found, std::string::replace throws, so keep the spelling of node
// 11.
const std::string zweiter =  // lies on the first one and shares no node with it
    "*NODE\n11, 0., 0., 1.\n12, 1., 0., 1.\n13, 1., 1., 1.\n14, 0., 1., 1.\n15, 0., 0., 2.\n16, 1., 0., 2.\n17, 1., 1., 2.\n"
    "18, 0., 1., 2.\n*ELEMENT, TYPE=C3D8, ELSET=V\n2, 11, 12, 13, 14, 15, 16, 17, 18\n";
// Runs up the edge from node 1 to node 5, along z. An orientation of 0., 0., 1. is therefore
// parallel to it and an error, while 1., 0., 0. is a proper one.
const std::string balken = "*ELEMENT, TYPE=B31, ELSET=B\n9, 1, 5\n";
// Leaves the block of M open: *PLASTIC, *DENSITY or *EXPANSION has to follow directly to belong to
// M. Put behind another *MATERIAL it would belong to that one.
const std::string stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n";
// Has no line of data, so that a case can append one. With trusses in V, "1." behind it is their
// area, and without that line the log warns that the area is missing.
const std::string section = "*SOLID SECTION, ELSET=V, MATERIAL=M\n";
// A sheet of two layers on top of the cube. It brings N itself but takes M from stahl. With stahl
// and *DENSITY behind it only M gets a density, and the message has to name N.
const std::string schichten =
    "*ELEMENT, TYPE=S4, ELSET=F\n9, 5, 6, 7, 8\n*SHELL SECTION, ELSET=F, COMPOSITE\n1., 3, M, 0.\n1., 3, N, 0.\n*MATERIAL, NAME=N\n*ELASTIC\n70000., 0.3\n";
// Node 21 hangs on node 20, and neither is tied to the cube. A load on 20 is thus an error, until
// equations give 21 the ways of node 5: then the same load reaches the cube and the log stays
// silent.
const std::string hebel =  // whose nodes no element holds
    "*NODE\n20, 0., 0., 5.\n21, 0., 0., 4.\n*SURFACE, NAME=F, TYPE=NODE\n21\n"
    "*COUPLING, CONSTRAINT NAME=C, REF NODE=20, SURFACE=F\n*KINEMATIC\n1, 3\n";
// Has to stand below zweiter, since objects of one source file are initialised in the order of
// their definition. For i = 1 the loop puts node 11 into F1 and leads it by node 5, for i = 4 node
// 14 by node 8. Node 11 is 0.00002 off its partner, and this must still count as joined, without a
// message.
const std::string punktweise = [] {  // the second one joined to it node by node, with places that were rounded
  std::string text = zweiter;
  text.replace(text.find("11, 0."), 6, "11, 0.00002");
  for (int i = 1; i <= 4; ++i)
    text += formatiert(
        "*SURFACE, NAME=F%i, TYPE=NODE\n%i\n*COUPLING, CONSTRAINT NAME=C%i, REF NODE=%i, SURFACE=F%i\n*KINEMATIC\n1, 3\n", i,
        10 + i, i, 4 + i, i);
  return text;
}();
// Closes the deck, so everything a case adds goes before it. It needs the set UNTEN from wuerfel,
// and loads node 7, a corner of the top, along z.
const std::string schritt = "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n";

}  // namespace

TEST(Eingabe, MeldungenUndAnzahlen) {
  // clang-format off
  const struct {
    std::string deck;
    // Exact numbers, not lower limits: a message too many fails the case as much as one that is
    // missing.
    int fehler, warnungen;
    // A piece of the log, line breaks included, so a message that is wrapped differently fails
    // too. An empty text is found in every log and checks nothing: such cases rest on their two
    // zeros.
    const char* text;
  } faelle[] = {
      {wuerfel + "*MATERIAL, NAME=M\n" + section + schritt, 1, 0, " Das Material > M < fuer Strukturelemente benoetigt\n einen Elastiztaetsmodul"},
      {wuerfel + stahl + section + "*STEP\n*DYNAMIC\n*BOUNDARY\nUNTEN, 1, 3\n*NODE FILE\nU\n*END STEP\n", 1, 0,
       " bei instationaerer Berechnung eine Dichte"},
      {wuerfel + schichten + stahl + "*DENSITY\n8e-9\n" + section + "*STEP\n*DYNAMIC\n*BOUNDARY\nUNTEN, 1, 3\n*NODE FILE\nU\n*END STEP\n", 1, 0,
       " Das Material > N < fuer Strukturelemente benoetigt\n bei instationaerer Berechnung eine Dichte"},
      {wuerfel + stahl + "*PLASTIC\n200., 0.\n" + section + schritt, 0, 1, " so wird linear gerechnet:\n Property > V <"},
      {wuerfel + stahl + "*PLASTIC\n200., 0.\n" + balken + section + "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n0.1\n1., 0., 0.\n"
       "*STEP\n*PARAMETER, ITERATION=5\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n1, 4, 6\n*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 0, 1,
       " Balken werden elastisch gerechnet, auch wo ihr Material fliesst:\n Property > B <"},
      {wuerfel + "*ELEMENT, TYPE=T3D2, ELSET=V\n9, 1, 5\n*MATERIAL, NAME=M\n*ELASTIC, TYPE=LAMINA\n9., 4., 0.3, 3., 2., 1.\n" + section + "1.\n" + schritt, 1, 0,
       " hat fuer Staebe und Balken\n ein orthotropes Material"},
      {wuerfel + stahl + section + "*STEP\n*STATIC\n*BOUNDARY\n1, ENCASTRE\n2, 1, 3\n3, 1, 3\n*CLOAD\n5, 4, 0.\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 0, 2,
       " Am Knoten > 5 < ist fuer den Freiheitsgrad > 4 < eine Randbedingung\n definiert. Der Knoten hat aber nur > 3 < Freiheitsgrade"},
      {wuerfel + balken + stahl + section + "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n1.\n0., 0., 1.\n" + schritt, 1, 0,
       " Das Balkenelement > 9 < ist parallel zum Orientierungsvektor"},
      {wuerfel + balken + stahl + section + "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=PIPE\n0.5\n1., 0., 0.\n" + schritt, 0, 1,
       " fehlen Abmessungen. Gerechnet wird\n mit dem Querschnitt > 0.5, 0.1 <"},
      {wuerfel + "*ELEMENT, TYPE=T3D2, ELSET=V\n9, 1, 5\n" + stahl + section + schritt, 0, 1, " nennt keine Querschnittsflaeche"},
      {wuerfel + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.5\n" + section + schritt, 1, 0, " zwischen -1 und 0.5 liegen"},
      {wuerfel + stahl + section + "*NSET, NSET=LEER\n*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\nLEER, 1, 1.\n*NODE FILE\nU\n*END STEP\n", 1, 1,
       " Der Set > LEER < ist leer"},
      {wuerfel + stahl + section + "*NODE\n20, 0., 0., 2.\n*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n5, 4, 1.\n20, 1, 1.\n5, 1, 1.\n20, 2, 1.\n*NODE FILE\nU\n*END STEP\n", 2, 1,
       " Die Last am Knoten > 20 < findet nichts, auf das sie wirkt"},
      {wuerfel + stahl + section + hebel + "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n20, 3, 1.\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 1, 0,
       " Die Last am Knoten > 20 < findet nichts, auf das sie wirkt"},
      {wuerfel + stahl + section + hebel + "*EQUATION\n2\n21, 1, 1., 5, 1, -1.\n2\n21, 2, 1., 5, 2, -1.\n2\n21, 3, 1., 5, 3, -1.\n"
       "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n20, 4, 6\n*CLOAD\n20, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 0, 0, ""},
      {wuerfel + stahl + section + "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*DLOAD\n1, GRAV, 0., 0., -9810.\n*NODE FILE\nU\n*END STEP\n", 1, 0,
       " benoetigt eine Dichte:\n ohne sie wirkt keine Schwerkraft"},
      {wuerfel + stahl + section + "*COUPLING, CONSTRAINT NAME=C, REF NODE=5, SURFACE=F\n*KINEMATIC\n1, 6\n*SURFACE, NAME=F, TYPE=NODE\n6\n7\n8\n" + schritt, 0, 1,
       " Der Referenzknoten > 5 < einer starren Kopplung gehoert zu Elementen\n ohne Drehungen"},
      {wuerfel + stahl + section + "*COUPLING, CONSTRAINT NAME=C, REF NODE=5, SURFACE=F\n*KINEMATIC\n1, 3\n*SURFACE, NAME=F, TYPE=NODE\n6\n7\n8\n" + schritt, 0, 1,
       "die gekoppelte Flaeche dreht sich nicht"},
      {wuerfel + punktweise + stahl + section + schritt, 0, 0, ""},
      {wuerfel + "*ELEMENT, TYPE=C3D8, ELSET=V\n7, 2, 3, 4, 1, 6, 7, 8, 5\n" + stahl + section + schritt, 0, 1,
       " Elemente liegen auf anderen, dort traegt das Bauteil doppelt:\n es sind 1: > 7 <"},
      {wuerfel + zweiter + stahl + section + "*NSET, NSET=O\n5, 6, 7, 8\n*NSET, NSET=U\n11, 12, 13, 14\n*CONTACT, NAME=K1, FIXED\nO, U\n*CONTACT, NAME=K2\nU, O\n" + schritt, 0, 1,
       " Zwei Kontakte verbinden dieselben Knotensets. Wo beide anliegen, gilt der festere:\n die Knotensets > "},
      {wuerfel + stahl + section + "*STEP\n*STATIC\n0., 1.\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 1, 0, " muessen groesser als null sein"},
      {wuerfel + stahl + section + "*STEP\n*STATIC\n*CLOAD\n5, 1, 1.\n*NODE FILE\nU\n*END STEP\n", 1, 0, " Das Bauteil ist nicht ausreichend gelagert: Knoten "},
      {wuerfel + zweiter + stahl + section + schritt, 0, 2, " Ein Teil des Modells ist lose und kann sich frei bewegen:\n Knoten 1"},
      {wuerfel + "*ELEMENT, TYPE=C3D8, ELSET=V\n7, 5, 6, 7, 8, 1, 2, 3, 4\n" + stahl + section + schritt, 1, 0,
       "Das Element > 7 < hat ein Volumen > -1.0 < kleiner gleich null"},
      {wuerfel + stahl + "*PLASTIC, HARDENING=KINEMATIC\n200., 0.\n220., 0.01\n230., 0.1\n" + section + "*PARAMETER, ITERATION=5\n" + schritt, 0, 1,
       " Die Property > V < verfestigt sich kinematisch:\n von ihrer Fliesskurve gelten nur die ersten beiden Zeilen"},
      {wuerfel + stahl + "*PLASTIC, HARDENING=KINEMATIC\n200., 0., 20.\n220., 0.1, 20.\n100., 0., 90.\n110., 0.1, 90.\n" + section + "*PARAMETER, ITERATION=5\n" + schritt, 0, 0, ""},
      {wuerfel + stahl + "*DENSITY\n8e-9\n" + section + "*PARAMETER, MODAL DAMPING=0.05\n*STEP\n*DYNAMIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 0, 1,
       " Modale Daempfung wirkt nur in Berechnungen mit Eigenformen"},
      {wuerfel + stahl + "*DENSITY\n8e-9\n" + section + "*STEP\n*DYNAMIC\n5.\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n", 0, 1,
       " sie hat nur diesen einen:\n > 1.0 < statt > 5.0 <"},
  };
  // clang-format on
  for (const auto& fall : faelle) {
    Lauf lauf;
    // The comparison gives true or false, so the result has to be exactly 1 for a deck with
    // errors, also for the one with two of them, and 0 for one that has warnings alone.
    EXPECT_EQ(lauf.rechnen(fall.deck), fall.fehler > 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(">>> ERROR <<<"), fall.fehler) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(">>> WARNING <<<"), fall.warnungen) << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(fall.text), std::string::npos) << fall.text << lauf.protokoll;
    // The total that the log prints has to agree with the headings counted above. As find is
    // content with the beginning of a number, 1 would also match 10, and the count of headings is
    // the stricter check.
    EXPECT_NE(lauf.protokoll.find(" **** Anzahl der Fehler:    " + std::to_string(fall.fehler)), std::string::npos)
        << lauf.protokoll;
  }
}

// All results of such a run are 0, and whoever lost his load on the way from another program has to know why.
TEST(Eingabe, NichtsWirktAufDasModell) {
  // Density, expansion and conductivity are there for all decks, so that gravity, heat and the run
  // for temperatures alone have what they need, and no error hides the message in question.
  const std::string modell =
      wuerfel + "*NSET, NSET=OBEN\n5, 6, 7, 8\n" + stahl + "*DENSITY\n8e-9\n*EXPANSION\n1e-5\n*CONDUCTIVITY\n50.\n" + section;
  // klotz lies flush on the cube, and a contact alone presses nothing. In presssitz node 11 is at
  // 0.99 instead of 1, thus 0.01 deep in the cube: the contact has to push it out, which is an
  // effect without a load. lager opens the step, so klotz and its contact have to come before it.
  const std::string lager = "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n", klotz = zweiter + "*NSET, NSET=KLOTZ\n11, 12, 13, 14\n",
                    presssitz = std::string(klotz).replace(klotz.find("0., 0., 1."), 10, "0., 0., 0.99");
  const struct {
    std::string deck;
    // Counts this one message, not all warnings. Loads and temperatures of 0 are no effect, a
    // support moved by 0.01 is one, and a run for eigenvalues needs none.
    int warnungen;
  } faelle[] = {
      {lager, 1},
      {lager + "*CLOAD\n7, 3, 0.\n*TEMPERATURE\nOBEN, 0.\n", 1},
      {lager + "OBEN, 3, 3, 0.01\n", 0},
      {lager + "*TEMPERATURE\nOBEN, 20.\n", 0},
      {lager + "*DLOAD\n1, GRAV, 0., 0., -9810.\n", 0},
      {klotz + "*CONTACT, NAME=K\nKLOTZ, OBEN\n" + lager + "KLOTZ, 1, 3\n", 1},
      {presssitz + "*CONTACT, NAME=K\nKLOTZ, OBEN\n" + lager + "KLOTZ, 1, 3\n", 0},
      {klotz + "*CONTACT, NAME=K, FIXED\nKLOTZ, OBEN\n" + lager, 1},
      {"*SECTION PHYSICS, TYPE=TEMPERATURE\nV\n*STEP\n*STATIC\n*BOUNDARY, TYPE=TEMPERATURE\nUNTEN, 1, 1, 0.\n", 0},
      {"*STEP\n*FREQUENCY\n1\n*BOUNDARY\nUNTEN, 1, 3\n", 0},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    // The result is not compared here. That there are no errors is checked by counting their
    // headings below.
    lauf.rechnen(modell + fall.deck + "*NODE FILE\nU\n*END STEP\n");
    EXPECT_EQ(lauf.anzahl(" Auf das Modell wirkt nichts"), fall.warnungen) << fall.deck << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(">>> ERROR <<<"), 0) << fall.deck << lauf.protokoll;
  }
}

// Whoever refines a beam between two supports finds its new nodes held as well. A moved support, or heat, is an effect.
TEST(Eingabe, LastenWirkenNurAufLager) {
  // OBEN is held along z only. A force on it along z, or a pressure on the top face, goes straight
  // into supports, while a force along x moves it. lager ends within *BOUNDARY, so a case can go
  // on with a moved support such as "UNTEN, 3, 3, 0.01".
  const std::string modell = wuerfel + "*NSET, NSET=OBEN\n5, 6, 7, 8\n" + stahl + "*EXPANSION\n1e-5\n" + section,
                    lager = "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\nOBEN, 3, 3\n";
  // ZWEI is 0 at 1 s and 1 at 2 s. In the first load case only the force along z acts, which the
  // supports take, and in the second one node 5 is pushed along x as well. The message has to come
  // once, for the first: looking at both together would miss it.
  const std::string kurve = "*AMPLITUDE, NAME=ZWEI\n1., 0., 2., 1.\n*PARAMETER, LOADCASES\n";
  const struct {
    std::string deck;
    int warnungen;
  } faelle[] = {
      {lager + "*CLOAD\nOBEN, 3, 5.\n", 1},
      {lager + "*DLOAD\n1, P2, 5.\n", 1},
      {lager + "*CLOAD\nOBEN, 1, 5.\n", 0},
      {lager + "UNTEN, 3, 3, 0.01\n*CLOAD\nOBEN, 3, 5.\n", 0},
      {lager + "*CLOAD\nOBEN, 3, 5.\n*TEMPERATURE\nOBEN, 20.\n", 0},
      {kurve +
           "*STEP\n*STATIC\n1., 2.\n*BOUNDARY\nUNTEN, 1, 3\nOBEN, 3, 3\n*CLOAD\nOBEN, 3, 5.\n*CLOAD, AMPLITUDE=ZWEI\n5, 1, 1.\n",
       1},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(modell + fall.deck + "*NODE FILE\nU\n*END STEP\n"), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" Die Lasten wirken nur auf gelagerte Knoten: alle Verschiebungen sind 0"), fall.warnungen)
        << fall.deck << lauf.protokoll;
  }
}

// Another result, or a message: what a kind of run takes no notice of.
TEST(Eingabe, WasEineBerechnungNichtBeachtet) {
  // Ends in the open block of M, so that fliesst can follow it before the section. The other
  // fragments belong into the step, behind its first line and before *BOUNDARY.
  const std::string modell = wuerfel + "*NSET, NSET=OBEN\n5, 6, 7, 8\n" + stahl + "*DENSITY\n8e-9\n*EXPANSION\n1e-5\n",
                    modal = "*MODAL DYNAMIC\n1e-6, 3e-6, 3\n", zufall = "*RANDOM RESPONSE\n10., 1000., 3\n",
                    formen = "*FREQUENCY\n3\n", dynamik = "*DYNAMIC\n1e-6, 3e-6\n",
                    modal_gedaempft = "*PARAMETER, MODAL DAMPING=0.02\n", rayleigh = "*PARAMETER, MASS RAYLEIGH DAMPING=1000.\n",
                    gross = "*PARAMETER, NONLINEAR STRAIN, ITERATION=5\n", fliesst = "*PLASTIC\n200., 0.\n",
                    heiss = "*TEMPERATURE\nOBEN, 100.\nUNTEN, 100.\n";
  // linear stops where the list of ignored things begins. A case appends the names it expects, in
  // the order of the log, and the loop below can count the message whatever it lists.
  const std::string linear = " Bewegungen aus Eigenformen sind klein und elastisch. Hier wirken nicht:\n ",
                    kalt = " Temperaturen dehnen ein Bauteil nicht, das sich in Eigenformen bewegt:",
                    nur_modal = " Neben modaler Daempfung wirkt keine Rayleigh-Daempfung";
  const struct {
    std::string material, schritt, text;
  } faelle[] = {
      {"", modal, ""},
      {"", modal + modal_gedaempft, ""},
      {"", modal + rayleigh, ""},
      {"", modal + modal_gedaempft + rayleigh, nur_modal},
      {"", zufall + modal_gedaempft + rayleigh, nur_modal},
      {fliesst, modal, linear + "*PLASTIC\n"},
      {fliesst, zufall + rayleigh + gross, linear + "NONLINEAR STRAIN, *PLASTIC\n"},
      {fliesst, formen, ""},
      {"", modal + heiss, kalt},
      {"", modal + "*TEMPERATURE\nOBEN, 0.\n", ""},
      {"", formen + gross, " Das Bauteil schwingt um seinen Zustand ohne Lasten und Temperaturen"},
      {"", dynamik + modal_gedaempft, " Modale Daempfung wirkt nur in Berechnungen mit Eigenformen"},
      {fliesst, dynamik + rayleigh + gross + heiss, ""},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(modell + fall.material + section + "*STEP\n" + fall.schritt +
                           "*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // Adds up all five messages, so one sum checks two things: the expected one comes once, and
    // none of the other four comes with it. With modal damping and Rayleigh damping, nur_modal
    // gives 1 and the others 0. This needs texts that don't contain each other.
    int meldungen = 0;
    // The literals are made strings because a list in braces needs elements of one type.
    for (const std::string& text :
         {linear, kalt, nur_modal, std::string(" Das Bauteil schwingt um"), std::string(" Modale Daempfung")})
      meldungen += lauf.anzahl(text);
    EXPECT_EQ(meldungen, !fall.text.empty()) << fall.schritt << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(fall.text), std::string::npos) << fall.text << lauf.protokoll;
  }
}

// Each second is a load case: a run of one second has the first one. And a support holds in all of them.
TEST(Eingabe, LastfaelleUndIhreKurven) {
  // At 1 s LF1 is 1 and LF2 is 0, at 2 s it is the other way round, and NIE is 0 all the time. The
  // text already opens the step and its supports, so a case begins with parameters or the kind of
  // run.
  const std::string modell = wuerfel + stahl + section +
                             "*AMPLITUDE, NAME=LF1\n0., 0., 1., 1., 2., 0.\n*AMPLITUDE, NAME=LF2\n0., 0., 1., 0., 2., 1.\n"
                             "*AMPLITUDE, NAME=NIE\n0., 0., 2., 0.\n*STEP\n*BOUNDARY\nUNTEN, 1, 3\n";
  // kurz ends at 1 s, where LF2 has not risen yet, so its load never acts and is reported. lang
  // reaches 2 s and uses it. NIE gets no message in lang either: a curve that is 0 at all its
  // points is not reported. stuetze stops before its value, which the case appends, 0. or 0.01.
  const std::string lasten =
                        "*CLOAD, AMPLITUDE=LF1\n6, 3, 1.\n*CLOAD, AMPLITUDE=LF2\n7, 3, 1.\n*CLOAD, AMPLITUDE=NIE\n7, 1, 1.\n",
                    getrennt = "*PARAMETER, LOADCASES\n", kurz = "*STATIC\n1., 1.\n", lang = "*STATIC\n1., 2.\n",
                    stuetze = "*BOUNDARY, AMPLITUDE=LF1\n5, 3, 3, ", andere = "*BOUNDARY, AMPLITUDE=LF2\n5, 1, 3, 0.01\n";
  // ungenutzt is the curve that is 0 in all time steps, haelt the one whose support also holds in
  // load cases where the curve is 0. Only separate load cases with a support of 0 ask for the
  // latter, and not if the other load case has a support of its own.
  const struct {
    std::string schritt, ungenutzt, haelt;
  } faelle[] = {
      {getrennt + kurz + lasten, "\n > LF2 <\n", ""},
      {getrennt + lang + lasten, "", ""},
      {kurz + lasten, "\n > LF2 <\n", ""},
      {getrennt + lang + lasten + stuetze + "0.\n", "", "\n > LF1 <\n"},
      {getrennt + lang + lasten + stuetze + "0.01\n", "", ""},         // it has settled
      {getrennt + lang + lasten + stuetze + "0.\n" + andere, "", ""},  // LF2 has its own
      {lang + lasten + stuetze + "0.\n", "", ""},
      {"*DYNAMIC\n1., 1.\n*AMPLITUDE, NAME=STOSS\n0., 1., 0.1, 0.\n*CLOAD, AMPLITUDE=STOSS\n7, 3, 1.\n", "", ""},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    std::string deck = modell + fall.schritt + "*NODE FILE\nU\n*END STEP\n";
    // Puts the density right before the section, which is still inside the block of M. The
    // *DYNAMIC case would be refused without it.
    deck.insert(deck.find("*SOLID"), "*DENSITY\n8e-9\n");
    EXPECT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    // For an empty text just the heading is searched, and it has to be missing: the comparison
    // gives 0 then, and 1 otherwise. The tests below use the same pattern.
    EXPECT_EQ(lauf.anzahl("sind in jedem Zeitschritt 0:" + fall.ungenutzt), !fall.ungenutzt.empty())
        << fall.schritt << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("in denen ihr Funktionsverlauf 0 ist:" + fall.haelt), !fall.haelt.empty())
        << fall.schritt << lauf.protokoll;
  }
}

// How much a sheet misses grows with the stiffness of its outer layers, and falls with its length: solids have 1.6, 1.2, 1.2 and
// 1.05 times its stress in the first four.
TEST(Eingabe, SteifeSchichtenUmEineWeiche) {
  // Thickness and stiffness of the two outer layers, then thickness and shear modulus of the soft
  // one between them. The width is 40 in all cases.
  const struct {
    double laenge, aussen, E, innen, G;
    int warnungen;
  } faelle[] = {
      {500, 4, 70000, 0.76, 1, 1}, {1000, 4, 70000, 0.76, 1, 1},   {400, 3, 20000, 20, 20, 1},
      {400, 1, 70000, 20, 27, 0},  {500, 4, 70000, 0.76, 3000, 0},
  };
  // Each sheet is computed lying in a plane of constant z and standing in one of constant x. The
  // verdict must be the same, so its length may not be taken from a fixed axis.
  for (const auto& f : faelle)
    for (const bool hochkant : {false, true}) {
      // For node 2 of the first sheet this gives "2, 500.000, 0.000, 3." when it lies and "2, 3.,
      // 0.000, 500.000" when it stands.
      const auto ort = [&](int nummer, double laengs, double quer) {
        return hochkant ? formatiert("%i, 3., %.3f, %.3f\n", nummer, quer, laengs)
                        : formatiert("%i, %.3f, %.3f, 3.\n", nummer, laengs, quer);
      };
      Lauf lauf;
      // The deck wants Young's modulus, but the table has G. E = 2 G (1 + 0.45) = 2.9 G, so a G of
      // 20 is written as 58.00. Whoever changes the 0.45 has to change the 2.9 with it.
      EXPECT_EQ(lauf.rechnen("*NODE\n" + ort(1, 0, 0) + ort(2, f.laenge, 0) + ort(3, f.laenge, 40) + ort(4, 0, 40) +
                             "*ELEMENT, TYPE=S4, ELSET=S\n1, 1, 2, 3, 4\n*SHELL SECTION, ELSET=S, COMPOSITE\n" +
                             formatiert("%.2f, 3, A, 0.\n%.2f, 3, I, 0.\n%.2f, 3, A, 0.\n", f.aussen, f.innen, f.aussen) +
                             formatiert("*MATERIAL, NAME=A\n*ELASTIC\n%.1f, 0.23\n*MATERIAL, NAME=I\n*ELASTIC\n%.2f, 0.45\n", f.E,
                                        2.9 * f.G) +
                             "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 6\n4, 1, 6\n*CLOAD\n2, 1, 1.\n*NODE FILE\nU\n*END STEP\n"),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("steifer Schichten um eine weiche sind zu klein:\n Property > S <"), f.warnungen)
          << f.laenge << lauf.protokoll;
    }
}

// A brick with 20 nodes. Its foot has the nodes 1 to 4 and 9 to 12, its top 5 to 8 and 13 to 16.
TEST(Eingabe, KnotenZwischenDenGenannten) {
  // fest and last are pieces of a step, and fest has no keyword of its own: it goes directly
  // behind *BOUNDARY. MITTEN are the nodes between the corners of the foot, SEITE those halfway up
  // the edges.
  const std::string
      quader =
          "*NODE\n1, 0., 0., 0.\n2, 2., 0., 0.\n3, 2., 2., 0.\n4, 0., 2., 0.\n5, 0., 0., 2.\n6, 2., 0., 2.\n7, 2., 2., 2.\n"
          "8, 0., 2., 2.\n9, 1., 0., 0.\n10, 2., 1., 0.\n11, 1., 2., 0.\n12, 0., 1., 0.\n13, 1., 0., 2.\n14, 2., 1., 2.\n"
          "15, 1., 2., 2.\n16, 0., 1., 2.\n17, 0., 0., 1.\n18, 2., 0., 1.\n19, 2., 2., 1.\n20, 0., 2., 1.\n"
          "*ELEMENT, TYPE=C3D20, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20\n"
          "*NSET, NSET=ECKEN\n1, 2, 3, 4\n*NSET, NSET=MITTEN\n9, 10, 11, 12\n*NSET, NSET=OBEN\n5, 6, 7, 8, 13, 14, 15, 16\n"
          "*NSET, NSET=SEITE\n17, 18, 19, 20\n",
      waerme = "*EXPANSION\n1e-5\n*CONDUCTIVITY\n50.\n", leitet = "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nV\n",
      fest = "ECKEN, 1, 3\nMITTEN, 1, 3\n", last = "*CLOAD\n7, 3, 1.\n";
  // freie and kalte name the first node and how many there are. With only ECKEN held, 9 to 12 are
  // free: "9 ist der erste von 4". Holding them along z alone changes nothing. With foot and top
  // heated, 17 to 20 have no temperature and count as 0. Writing that 0 down for SEITE silences
  // the message, as does a material without *EXPANSION.
  const struct {
    std::string material, schritt, freie, kalte;
  } faelle[] = {
      {"", "ECKEN, 1, 3\n" + last, "(9 ist der erste von 4)", ""},
      {"", "ECKEN, 1, 3\nMITTEN, 3, 3\n" + last, "(9 ist der erste von 4)", ""},
      {"", fest + last, "", ""},
      {"", fest + "OBEN, 1, 3\n" + last, "", ""},  // the sides between two faces are meant to be free
      {waerme, fest + "*TEMPERATURE\nECKEN, 20.\nMITTEN, 20.\nOBEN, 100.\n", "", "(17 ist der erste von 4)"},
      {waerme, fest + "*TEMPERATURE\nECKEN, 20.\nMITTEN, 20.\nSEITE, 0.\nOBEN, 100.\n", "", ""},
      {waerme, fest + "*TEMPERATURE\nECKEN, 0.\n" + last, "", ""},
      {"", fest + "*TEMPERATURE\nECKEN, 20.\n" + last, "", ""},
      {waerme + leitet, fest + "*TEMPERATURE\nECKEN, 20.\nMITTEN, 20.\nOBEN, 100.\n", "", ""},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    const std::string deck = quader + stahl + fall.material + section + "*STEP\n*PARAMETER, ITERATION=2\n*STATIC\n*BOUNDARY\n" +
                             fall.schritt + "*NODE FILE\nU\n*END STEP\n";
    EXPECT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" Freie Knoten zwischen den gelagerten Ecken einer Flaeche\n " + fall.freie), !fall.freie.empty())
        << deck;
    EXPECT_EQ(lauf.anzahl(" sie zaehlen mit 0\n " + fall.kalte), !fall.kalte.empty()) << deck;
  }
}

// A heated part without thermal strains looks as if it had no thermal stresses.
TEST(Eingabe, TemperaturenOhneAusdehnung) {
  const std::string fest = "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n", warm = "*TEMPERATURE\nUNTEN, 100.\n",
                    last = "*CLOAD\n7, 3, 1.\n";
  const struct {
    // Three places in the deck: material goes into the block of M, physik behind the section, and
    // schritt opens the step.
    std::string material, physik, schritt;
    // An *EXPANSION of 0. is a statement and silences the message, a missing one is not.
    // Temperatures of 0 and a run for temperatures alone need no expansion either.
    int warnungen;
  } faelle[] = {
      {"", "", fest + warm + last, 1},
      {"", "", fest + warm, 1},
      {"*EXPANSION\n0.\n", "", fest + warm + last, 0},  // as it was meant
      {"", "", fest + "*TEMPERATURE\nUNTEN, 0.\n" + last, 0},
      {"*CONDUCTIVITY\n50.\n", "*SECTION PHYSICS, TYPE=TEMPERATURE\nV\n", "*STEP\n*STATIC\n" + warm, 0},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    const std::string deck =
        wuerfel + stahl + fall.material + section + fall.physik + fall.schritt + "*NODE FILE\nU\n*END STEP\n";
    EXPECT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" ihnen fehlt die Waermeausdehnung\n M\n"), fall.warnungen) << deck << lauf.protokoll;
  }
}

// Whoever needs the factor itself gets the direct solver, unless flow has to be solved with the iterative one.
TEST(Eingabe, DirekterLoeserStattIterativem) {
  // ilu opens the step, so wasser and kontakt have to come before it. The water is a tetrahedron
  // with nodes and a set of its own, away from the cube: it only brings in flow.
  const std::string modell = wuerfel + stahl + "*DENSITY\n8e-9\n" + section, ilu = "*STEP\n*PARAMETER, PRECONDITIONING=ILU\n",
                    lager = "*BOUNDARY\nUNTEN, 1, 3\n", last = "*CLOAD\n7, 3, 1.\n*NODE FILE\nU\n*END STEP\n",
                    wasser =
                        "*SECTION PHYSICS, TYPE=FLUID\nW\n*SOLID SECTION, ELSET=W, MATERIAL=M\n"
                        "*NODE\n11, 5., 0., 0.\n12, 6., 0., 0.\n13, 5., 1., 0.\n14, 5., 0., 1.\n"
                        "*ELEMENT, TYPE=C3D4, ELSET=W\n11, 11, 12, 13, 14\n",
                    kontakt = "*NSET, NSET=OBEN\n5, 6, 7, 8\n*CONTACT, NAME=K\nOBEN, UNTEN\n";
  const struct {
    std::string kontakt, schritt;
    const char* was;
  } faelle[] = {{"", "*FREQUENCY\n2\n" + lager, " Eigenwerte brauchen"},
                {kontakt, "*STATIC\n" + lager, " Kontakte, die sich oeffnen koennen, brauchen"},
                {"", "*STATIC\n*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n", " Berechnungen mit Inertia Relief brauchen"}};
  for (const auto& fall : faelle) {
    // The same step is computed twice. Alone, the wish for the iterative solver is overruled with
    // a message and the run succeeds. With flow neither solver suits both parts, and the run has
    // to end with an error.
    Lauf allein, mit_stroemung;
    // was becomes a string so that + can join it with a literal. It is the beginning that both
    // messages share, only their ends differ.
    const std::string schritt = fall.kontakt + ilu + fall.schritt + last, was = fall.was;
    EXPECT_EQ(allein.rechnen(modell + schritt), 0) << allein.protokoll;
    EXPECT_EQ(allein.anzahl(was + " den direkten Gleichungsloeser: er wird verwendet"), 1) << allein.protokoll;
    EXPECT_EQ(mit_stroemung.rechnen(modell + wasser + schritt), 1);
    EXPECT_EQ(mit_stroemung.anzahl(was + " den direkten Gleichungsloeser,\n Stroemungen den iterativen"), 1)
        << mit_stroemung.protokoll;
  }
}

// A solid has no rotations: a sheet that only touches it turns there. With a row of its elements inside it is clamped, as a skin
// is, also where that was refined and its new nodes hang on the old ones.
TEST(Eingabe, ScharniereAmVolumen) {
  // Three nodes each way, 10 apart. The sheets count on numbers that run along x first, then y,
  // then z: node 12 is at 20, 0, 10, beside node 101 at 30, 0, 10, and 19 to 27 are the top.
  const Gitter block{{2, 2, 2}, [](int i, int j, int k) { return Ort{10. * i, 10. * j, 10. * k}; }};
  // schalen ends with the line of *ELEMENT, so rows of elements can follow directly. haut leaves
  // one quarter of the top open, which a case fills with element 51 or with its halves 51 and 55.
  const std::string schalen = "*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n1.\n*ELEMENT, TYPE=S4, ELSET=BLECH\n",
                    aussen = schalen + "51, 12, 101, 102, 15\n52, 15, 102, 103, 18\n",
                    haut = schalen + "52, 20, 21, 24, 23\n53, 22, 23, 26, 25\n54, 23, 24, 27, 26\n",
                    fest = "*NSET, NSET=UNTEN\n101\n102\n103\n104\n";
  // Hangs a new node on the two old ones beside it: 111 lies halfway between 19 and 20. The number
  // of the node goes into the names, so that several such couplings don't clash.
  const auto anhaengen = [](int knoten, int links, int rechts) {
    const std::string n = std::to_string(knoten);
    return "*SURFACE, NAME=F" + n + ", TYPE=NODE\n" + std::to_string(links) + "\n" + std::to_string(rechts) +
           "\n*COUPLING, CONSTRAINT NAME=C" + n + ", REF NODE=" + n + ", SURFACE=F" + n + "\n*DISTRIBUTING\n1, 3\n";
  };
  const struct {
    const char* name;
    std::string dazu;
    // On the side of the block these are 12, 15 and 18, where the sheet meets it. The sheet
    // between two blocks turns at all four of its corners. 0 means no message at all.
    int knoten;  // that are hinges
  } faelle[] = {
      {"on its side", "*NODE\n101, 30., 0., 10.\n102, 30., 10., 10.\n103, 30., 20., 10.\n" + aussen, 3},
      {"with a row inside",
       "*NODE\n101, 30., 0., 10.\n102, 30., 10., 10.\n103, 30., 20., 10.\n" + aussen + "53, 11, 12, 15, 14\n54, 14, 15, 18, 17\n",
       0},
      {"skin", haut + "51, 19, 20, 23, 22\n", 0},
      {"halved skin",
       "*NODE\n111, 5., 0., 20.\n112, 5., 10., 20.\n" + haut + "51, 19, 111, 112, 22\n55, 111, 20, 23, 112\n" +
           anhaengen(111, 19, 20) + anhaengen(112, 22, 23),
       0},
      {"skin of a pyramid",
       "*NODE\n101, 30., 0., 0.\n102, 40., 0., 0.\n103, 40., 10., 0.\n104, 30., 10., 0.\n105, 35., 5., 10.\n"
       "*ELEMENT, TYPE=C3D5, ELSET=ALLE\n41, 101, 102, 103, 104, 105\n" +
           schalen + "51, 101, 102, 103, 104\n" + fest,
       0},
      {"between two blocks",
       "*NODE\n101, 30., 0., 10.\n102, 40., 0., 10.\n103, 40., 10., 10.\n104, 30., 10., 10.\n105, 30., 0., 20.\n106, 40., 0., 20.\n"
       "107, 40., 10., 20.\n108, 30., 10., 20.\n*ELEMENT, TYPE=C3D8, ELSET=ALLE\n41, 101, 102, 103, 104, 105, 106, 107, 108\n" +
           schalen + "51, 12, 101, 104, 15\n" + fest,
       4},
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    // fest also serves as a mark: only if dazu ends with it are there supports for UNTEN, the foot
    // of a second body. It has to stay the last piece of such a case, otherwise that body is
    // loose.
    lauf.rechnen(koerper(block) + f.dazu + "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n" +
                 (f.dazu.ends_with(fest) ? "UNTEN, 1, 3\n" : "") + "*CLOAD\nLAST, 1, 1.\n*NODE FILE\nU\n*END STEP\n");
    EXPECT_EQ(lauf.anzahl(std::string(korvex::scharnier_am_volumen)), f.knoten > 0) << f.name << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" an " + std::to_string(f.knoten) + " Knoten"), f.knoten > 0) << f.name << lauf.protokoll;
  }
}

// A weight that ends inside a part was picked by its face. Where it ends with a part, or another one begins, it was meant so.
TEST(Eingabe, GewichtAufEinemTeilDesBauteils) {
  // Four elements in a row along x. Its numbers run along x first as well, so 11 to 20 are the
  // nodes at z = 1, where the skin lies on the first two elements.
  const Gitter stab{{4, 1, 1}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};
  const std::string modell =
      stab.netz() +
      "*NODE\n31, 0., 5., 0.\n32, 1., 5., 0.\n33, 1., 6., 0.\n34, 0., 6., 0.\n35, 0., 5., 1.\n36, 1., 5., 1.\n37, 1., 6., 1.\n"
      "38, 0., 6., 1.\n41, 0., 9., 0.\n42, 1., 9., 0.\n43, 2., 9., 0.\n"
      "*ELEMENT, TYPE=C3D8, ELSET=ALLE\n5, 31, 32, 33, 34, 35, 36, 37, 38\n"     // another body of the same section
      "*ELEMENT, TYPE=S4, ELSET=HAUT\n11, 11, 12, 17, 16\n12, 12, 13, 18, 17\n"  // on the first one
      "*ELEMENT, TYPE=B31, ELSET=ARM\n21, 41, 42\n22, 42, 43\n" +
      material() +
      "*AMPLITUDE, NAME=EINS\n1., 1., 2., 0.\n*AMPLITUDE, NAME=ZWEI\n1., 0., 2., 1.\n"
      "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n*SHELL SECTION, ELSET=HAUT, MATERIAL=M\n0.1\n"
      "*BEAM SECTION, ELSET=ARM, MATERIAL=M, SECTION=CIRC\n0.1\n0., 0., 1.\n";
  // Writes one line of gravity for each element, to stand behind a *DLOAD. A wert of "0." still
  // names the element, which tells a part that shall have no weight from one that was forgotten.
  const auto last = [](const std::vector<int>& elemente, const char* wert = "-9810.") {
    std::string text;
    for (const int e : elemente) text += std::to_string(e) + ", GRAV, 0., 0., " + wert + "\n";
    return text;
  };
  constexpr const char* lastfaelle = "*PARAMETER, LOADCASES\n*STATIC\n1., 2.\n";
  const struct {
    // The ninth deck shows why load cases are judged one by one. Element 5 has weight in both, 1
    // to 4 have it at 1 s through EINS, and at 2 s ZWEI leaves only element 1: 2 of 5. Taken
    // together, all five would seem to have weight.
    std::string lasten;
    const char *text, *verfahren = "*STATIC\n";
  } faelle[] = {
      {last({1}), "\n 1 von 5 Elementen von > ALLE <"},
      {last({1}), "", "*FREQUENCY\n1\n"},
      {last({1, 2, 4, 5, 11}), "\n 4 von 5 Elementen von > ALLE <\n 1 von 2 Elementen von > HAUT <"},
      {last({1, 2, 3, 4}), ""},
      {last({21}), ""},
      {last({1, 2}) + last({3, 4}, "0."), ""},                          // the rest shall have none
      {last({2}, "100.") + last({3}, "200.") + last({4}, "300."), ""},  // it turns about the first element
      // what has weight in another load case has none in this one
      {last({5}) + "*DLOAD, AMPLITUDE=EINS\n" + last({1, 2, 3, 4}) + "*DLOAD, AMPLITUDE=ZWEI\n" + last({1}),
       "\n 2 von 5 Elementen von > ALLE <", lastfaelle},
      {last({1, 2, 3, 4}) + "*DLOAD, AMPLITUDE=ZWEI\n" + last({1}), "", lastfaelle},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    // The second body is held at three corners that are not in line, and the arm at one end with
    // its rotations. Both are apart from the bar and would be loose otherwise.
    lauf.rechnen(modell + "*STEP\n" + fall.verfahren + "*BOUNDARY\nFEST, 1, 3\n31, 1, 3\n32, 1, 3\n34, 1, 3\n41, 1, 6\n*DLOAD\n" +
                 fall.lasten + "*NODE FILE\nU\n*END STEP\n");
    EXPECT_EQ(lauf.anzahl(">>> ERROR <<<"), 0) << lauf.protokoll;
    // text holds only the list behind the message. If it is empty, the bare message is searched
    // and must not appear.
    EXPECT_EQ(lauf.anzahl(std::string(gewicht_nur_auf_teil) + fall.text), *fall.text ? 1 : 0) << fall.lasten << lauf.protokoll;
  }
}
