// What one does to a mesh in the window, and what the part computes then: as it did before, or as if it had been made so.
#include <cmath>
#include <numbers>
#include <regex>
#include <set>

#include "editing/nahtanpassung.h"
#include "formats/abaqus.h"
#include "formats/abaqus_schreiben.h"
#include "formats/nastran.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "laeufe/stehend.h"
#include "mesh/knotenauswahl.h"
#include "mesh/netzrand.h"
#include "model/fensterwarnungen.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

std::string netz(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/netz/" + name + ".inp");
}
// Only the first place where `alt` stands is replaced. When `alt` isn't found the check fails and
// `replace` then throws, because its start is `npos`. So a deck that was reworded can't slip
// through with the wrong text still in it.
std::string ersetzt(std::string text, std::string_view alt, std::string_view neu) {
  EXPECT_NE(text.find(alt), std::string::npos) << alt;
  return text.replace(text.find(alt), alt.size(), neu);
}

// `ist_netzrand` picks the hanging nodes out of the couplings, whose numbers start at 1. The other
// couplings, like ties between parts, don't count. So `mpc_anzahl() - haengende()` gives the ties
// alone.
int haengende() {
  int anzahl = 0;
  for (int m = 1; m <= mpc_anzahl(); ++m) anzahl += ist_netzrand(m);
  return anzahl;
}

// Their numbers, as one types them.
std::string knoten_bei(float x) {
  // Each number gets a blank before it, the first one too. So the list can be put straight behind
  // "EY_Knotenauswahl =" or behind another number, and its blanks can be counted to get the number
  // of nodes. It reads the model that is loaded now, so callers run it inside a step and not while
  // the steps are put together.
  std::string liste;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (std::abs(knotenkoordinaten(k)[0] - x) < 1e-4f) liste += " " + std::to_string(knotennummer_lesen(k));
  return liste;
}

// One step in the window, or several.
using Schritte = std::vector<Handlung>;
// The left side comes as a copy and is the one that grows, so the shared constants below can be
// added to others and stay as they are. The order of the terms is the order in which the steps are
// played.
Schritte operator+(Schritte a, const Schritte& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}
// One whole visit to a dialog: open it, type, save, leave. The callers put the selection behind
// the settings that it is to be used with, so keep that order when a case is added.
Schritte dialog(const std::string& menue, Schritte eingaben) {
  return Schritte{menue} + eingaben + Schritte{"BT_MenuSpeichern", "BT_MenuVerlassen"};
}
Schritte halbieren(const std::string& elemente) { return dialog("MI_ElementHalbieren", {"EY_Elementauswahl = " + elemente}); }
Schritte quadratisch(const std::string& elemente) {
  return dialog("MI_ElementTyp", {"CX_ElementtypAuswahl = linear zu serendipity", "EY_Elementauswahl = " + elemente});
}
// `nichts` is one click that leaves the mesh alone, not an empty list. Its length of 1 matters:
// KraefteFindenIhreKnoten tells it by that from `quadratisch("A")`, which has five steps.
// `verschmelzen` and `spiegeln` take everything that is there when they are played, so what they
// do depends on the steps before them.
const Schritte nichts = {"BT_Zentrieren"},
               verschmelzen = dialog("MI_KnotenVerschmelzen", {"BT_KnotenverschmelzenSuchradius", "EY_Knotenauswahl = A"}),
               spiegeln =
                   dialog("MI_ElementErzeugenVerschieben", {"CX_ElementverschiebenAuswahl = Elemente spiegeln",
                                                            "EY_ElementverschiebenSpiegeln = 1 0 0 50", "EY_Elementauswahl = A"});
struct Netzdialoge : Spieler {
  static Schritte einspannen(float x, const Schritte& drehungen = {}) {
    // The nodes are looked up when the step is played. By then the mesh may have been halved,
    // repeated or merged, and the nodes that came along at this `x` are held too. Called while the
    // list is built, `knoten_bei` would read whatever model was loaded then.
    return dialog("MI_LagerungBearbeiten", drehungen + Schritte{[=] { ausfuehren("EY_Knotenauswahl =" + knoten_bei(x)); }});
  }
  // A rigid plate, and a force that turns it.
  static Schritte starr_fuehren(float x) {
    // The node has to be there before the dialog can name it. It stands 10 beyond the face, so the
    // force of 50 also turns the plate, with a moment of 50 * 10 = 500 about the face.
    const auto referenz = [=] {
      const float ort[] = {x + 10, 5, 5};
      knoten_schreiben(9999, ort);
    };
    // The reference node 9999 comes first in the selection, and the nodes of the face follow it.
    // They are looked up at playing time, so a face that was refined before is taken with its new
    // nodes. The X field is emptied, so that the force has its Z part only.
    return Schritte{referenz} +
           dialog("MI_ElementErzeugenKnoten",
                  {"CX_ElementknotenTyp = RBE2", [=] { ausfuehren("EY_Knotenauswahl = 9999" + knoten_bei(x)); }}) +
           dialog("MI_KraftBearbeiten",
                  {"EY_LagerungZVerschiebung = -50", "EY_LagerungXVerschiebung = ", "EY_Knotenauswahl = 9999"});
  }

  struct Ergebnis {
    std::string deck, meldungen;
    int haengende = 0;
  };
  // Writes the deck to a folder of its own, plays the steps on it and gives back what the program
  // wrote afterwards. The steps come as a copy because one more is added at their end. That one
  // refers to variables of this function, which is fine only because it is played before the
  // function returns.
  static Ergebnis bearbeiten(const std::string& deck, Schritte schritte) {
    const Lauf ordner;
    const std::string pfad = ordner.ordner / "modell.inp", neu = ordner.ordner / "neu.inp";
    std::ofstream(pfad) << deck;
    Ergebnis ergebnis;
    // Counting and writing are the last step of the play, so they see the model exactly as the
    // user's steps left it. A step that a test adds for its own counting runs before this one.
    schritte.push_back([&] {
      ergebnis.haengende = haengende();
      ausgabegroessen_markieren(1);
      EXPECT_EQ(ausgabedatei_schreiben(neu), 1);
      ausgabegroessen_markieren(0);
    });
    const auto oeffnen = [&] {
      parameter_schreiben(P_PREPOST, 1);
      EXPECT_EQ(eingabedatei_lesen(pfad), 0);
      einlesen_daten_anpassen(0, 0, {});
    };
    ergebnis.meldungen = einmal_spielen(DEUTSCH, oeffnen, schritte).meldungen;
    ergebnis.deck = dateiinhalt(neu);
    return ergebnis;
  }
  // A run with a warning counts as a failure here, even when it has results. `ASSERT_EQ` needs a
  // function that returns nothing, which is why the caller hands in the `Lauf` and reads from it
  // afterwards. The assertion leaves this function only: the caller goes on.
  static void rechnen(Lauf& lauf, const std::string& deck) {
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
  // Displacements come as x, y, z, and down is negative z; so the third one with its sign turned
  // is how far the node sinks. Tests that also need the messages or the number of hanging nodes
  // call `bearbeiten` themselves.
  static double senkung(const std::string& deck, int knoten, const Schritte& schritte) {
    Lauf lauf;
    rechnen(lauf, bearbeiten(deck, schritte).deck);
    return -lauf.werte(EB_VERSCHIEBUNG)[knoten][2];
  }
};

TEST_F(Netzdialoge, VerfeinertesBiegtSichWieVorher) {
  // A count of -1 for `haengende` means that it isn't checked. Zero is a real expectation: in the
  // rib it is 10 while only the beams are halved, and 0 as soon as the shells below them are
  // halved as well.
  const struct {
    const char *name, *netz;
    Schritte schritte;
    int knoten;
    double senkung;
    int haengende;
  } faelle[] = {
      {"one shell", "streifen", halbieren("3"), 11, 1.163, 3},
      {"two shells", "streifen", halbieren("1 3"), 11, 1.163, 3},
      {"quadratic shells", "streifen", quadratisch("3 5 7 9"), 11, 1.163, 6},
      {"triangles", "streifen",
       dialog("MI_ElementTyp", {"CX_ElementtypAuswahl = Viereck zu Dreiecke", "EY_Elementauswahl = A"}) + halbieren("25 31"), 11,
       1.163, -1},
      {"beams on shells", "rippe", halbieren("101:110"), 51, 0.964, 10},
      {"beams and shells", "rippe", halbieren("101:110") + halbieren("1:40"), 51, 0.968, 0},
      {"a sheet in a frame of tubes", "rahmen", nichts, 13, 0.473, 0},
      {"its sheet quadratic", "rahmen", quadratisch("1:16"), 13, 0.553, 0},
      {"its sheet halved, and the tubes with it", "rahmen", halbieren("1:16"), 13, 0.532, 0},
      {"twice", "rahmen", halbieren("1:16") + halbieren("A"), 13, 0.545, 0},
      {"beside a mirror", "halber_stab", halbieren("17 18") + spiegeln + verschmelzen, 50, 0.00833, -1},
      {"the ends of a rigid plate", "zwei_staebe", verschmelzen, 99, 0.0157, 0},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    const Ergebnis ergebnis = bearbeiten(netz(f.netz), f.schritte);
    EXPECT_TRUE(f.haengende < 0 || ergebnis.haengende == f.haengende) << ergebnis.haengende;
    Lauf lauf;
    rechnen(lauf, ergebnis.deck);
    // Half a percent either way: for the strip with 1.163 that is 1.157 to 1.169. The sheet in the
    // frame gives 0.473, 0.553, 0.532 and 0.545 by its mesh, so each of these rows needs a value
    // of its own.
    EXPECT_NEAR(-lauf.werte(EB_VERSCHIEBUNG)[f.knoten][2], f.senkung, 0.005 * f.senkung);
  }
}

// Where only one of two neighbours was refined, no side of the one has all corners of the other's.
TEST_F(Netzdialoge, DruckImInnernBleibtNichtVerborgen) {
  // Two cubes with edges of 1, one on the other: element 1 is clamped at its bottom, and element 2
  // stands on it. The deck stops right behind *DLOAD, so that each case can add its load line and
  // the end of the step. Side 2 of element 1 is the face between both, and its side 4 is an outer
  // one.
  const std::string klotz =
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n"
      "3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n9, 0., 0., 2.\n10, 1., 0., 2.\n"
      "11, 1., 1., 2.\n12, 0., 1., 2.\n*ELEMENT, TYPE=C3D8R, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n2, 5, 6, 7, 8, 9, 10, 11, 12\n"
      "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 1, 3\n3, 1, 3\n4, 1, 3\n*NODE FILE\nU\n*DLOAD\n";
  const auto druecken = [](const char* seite) {
    return dialog("MI_FlaechenlastBearbeiten",
                  {std::string("EY_FlaechenlastSeite = ") + seite, "EY_FlaechenlastDruck = 5", "EY_Elementauswahl = A"});
  };
  // Each round presses one side of all elements, so after six rounds all nine elements are pressed
  // on all their sides. Element 2 has to be halved first, or its parts wouldn't get loads of their
  // own.
  Schritte ringsum = halbieren("2");
  for (const char* seite : {"1", "2", "3", "4", "5", "6"}) ringsum = ringsum + druecken(seite);
  // How "an 8 von 9" comes about: halving makes eight parts of element 2, and with element 1 there
  // are nine loads on side 1. The one of element 1 lies on the clamped bottom, outside. Four parts
  // have theirs against element 1, and the other four against the parts below them, so eight are
  // inside.
  const struct {
    const char *was, *lasten;
    Schritte schritte;
    const char* seiten;  // null: no warning
  } faelle[] = {
      {"behind it is a finer one", "1, P2, 5.\n", halbieren("2"), "an 1 von 1 "},
      {"a much finer one", "1, P2, 5.\n", halbieren("2") + halbieren("3:1000"), "an 1 von 1 "},
      {"it is the finer one", "1, P1, 5.\n", halbieren("2") + druecken("1"), "an 8 von 9 "},
      {"beside a finer one", "1, P4, 5.\n", halbieren("2"), nullptr},
      {"all sides of all elements", "1, P1, 5.\n", ringsum, nullptr},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    const Ergebnis e = bearbeiten(klotz + f.lasten + "*END STEP\n", f.schritte);
    // Without hanging nodes the neighbours would fit corner by corner, and the case wouldn't test
    // what it is for.
    EXPECT_GT(e.haengende, 0);
    Lauf lauf;
    // Not by the helper `rechnen`, since that one refuses warnings and three of the cases have to
    // give one.
    EXPECT_EQ(lauf.rechnen(e.deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(std::string(druck_im_bauteil)), f.seiten ? 1 : 0) << lauf.protokoll;
    if (f.seiten) {
      EXPECT_EQ(lauf.anzahl(f.seiten), 1) << lauf.protokoll;
    }
  }
}

// Supports, rigid plates and contacts come before the mesh is refined or after it: the part is the same one.
TEST_F(Netzdialoge, ReihenfolgeIstGleich) {
  // `klotz` is a single brick from x = 50 to 60 that touches the end of the bar. Its four corners
  // there have the places of bar nodes but numbers of their own, so only the contact joins the
  // two. The text ends within the *CONTACT line: `mit_klotz` adds the kind of contact, the two
  // sets and, if needed, more supports.
  const std::string stab = netz("halber_stab"),
                    klotz =
                        "*NSET, NSET=S\n46, 47, 48, 49, 50, 51, 52, 53, 54\n*NSET, NSET=M\n101, 102, 103, 104\n*NODE\n"
                        "101, 50., 0., 0.\n102, 50., 0., 10.\n103, 50., 10., 0.\n104, 50., 10., 10.\n"
                        "105, 60., 0., 0.\n106, 60., 0., 10.\n107, 60., 10., 0.\n108, 60., 10., 10.\n"
                        "*ELEMENT, TYPE=C3D8, ELSET=STAB\n101, 101, 105, 107, 103, 102, 106, 108, 104\n"
                        "*CONTACT, NAME=K, ";
  const auto mit_klotz = [&](const std::string& art) { return ersetzt(stab, "*STEP", klotz + art + "\n*STEP"); };
  // For the first two cases both lists hold the same steps in another order. The contacts stand in
  // the deck already, so there the coarse mesh is compared with the refined one; that changes the
  // result a little by itself, and they are allowed 5e-3 instead of 1e-3.
  const struct {
    const char* name;
    std::string deck;
    Schritte vorher, nachher;
    double genau = 1e-3;
  } faelle[] = {
      {"clamped", stab, einspannen(0) + halbieren("1 2"), halbieren("1 2") + einspannen(0)},
      {"rigid plate", stab, starr_fuehren(50) + halbieren("17 18"), halbieren("17 18") + starr_fuehren(50)},
      {"fixed contact", mit_klotz("FIXED\nS, M"), nichts, halbieren("17 18"), 5e-3},
      {"closed contact", mit_klotz("CLOSED\nS, M\n*BOUNDARY\n105, 2, 3\n106, 2, 3\n108, 2, 3"), nichts, halbieren("17 18"), 5e-3},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    const double erwartet = senkung(f.deck, 50, f.vorher);
    // The tolerance below is a share of this value. If nothing moved it would be 0, and two models
    // that both do nothing would agree.
    EXPECT_GT(erwartet, 0.001);
    EXPECT_NEAR(senkung(f.deck, 50, f.nachher), erwartet, f.genau * erwartet);
  }
}

// Two blocks grow together, or are tied by the dialog for this. Where one of them is finer its nodes hang on the other one.
TEST_F(Netzdialoge, VerschmolzeneMitVerschiedenenNetzen) {
  // `fein` halves nine elements of one block. The lists below differ mainly in when this happens:
  // before the blocks are joined, or after it. The sinking must not depend on that.
  const Schritte fein = halbieren("28 31 34 37 40 43 46 49 52"), alle_quadratisch = quadratisch("A"),
                 anbinden = dialog("MI_ElementErzeugenInkompatibel",
                                   {"CX_ElementinkompatibelProperty = LINKS", "EY_Elementauswahl = A"});
  // The 16 ties are the 4 x 4 nodes of one face at the seam, and merging removes them. When the
  // finer block is tied first and merged then, 10 ties remain beside 33 hanging nodes. Together
  // these are the same 43 as in the two rows above it, and the sinking is the same as well.
  const struct {
    Schritte schritte;
    int haengende, bindungen;
    double senkung;
  } faelle[] = {
      {verschmelzen, 0, 0, 1.101e-6},
      {anbinden, 0, 16, 1.101e-6},
      {anbinden + verschmelzen, 0, 0, 1.101e-6},
      {verschmelzen + fein, 43, 0, 1.159e-6},
      {fein + verschmelzen, 43, 0, 1.159e-6},
      {fein + anbinden + verschmelzen, 33, 10, 1.159e-6},
      {verschmelzen + fein + alle_quadratisch, -1, 0, 1.350e-6},
      {fein + alle_quadratisch + verschmelzen, -1, 0, 1.350e-6},
  };
  for (const auto& f : faelle) {
    // This is filled in by the added step, while the model is still loaded. That step is played
    // after those of the case and before the model is written, so both numbers belong to the deck
    // that is computed.
    int bindungen = 0;
    const Ergebnis ergebnis =
        bearbeiten(netz("zwei_bloecke"), f.schritte + Schritte{[&] { bindungen = mpc_anzahl() - haengende(); }});
    EXPECT_EQ(ergebnis.meldungen, "");
    EXPECT_TRUE(f.haengende < 0 || ergebnis.haengende == f.haengende) << ergebnis.haengende;
    EXPECT_EQ(bindungen, f.bindungen);
    Lauf lauf;
    rechnen(lauf, ergebnis.deck);
    EXPECT_NEAR(-lauf.werte(EB_VERSCHIEBUNG)[113][2], f.senkung, 0.002 * f.senkung);
  }
}

// A part is refined in places, repeated and merged: its end turns and sinks as if it had been made in one piece.
TEST_F(Netzdialoge, WiederholtesIstEinStueck) {
  const std::string material = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n", ende = "*STEP\n*STATIC\n*NODE FILE\nU\n*END STEP\n";
  const Quader stueck{.typ = "C3D8R", .teile = {5, 2, 2}, .laenge = {25, 10, 10}};
  const std::string stab = stueck.netz("STAB") + "*SOLID SECTION, ELSET=STAB, MATERIAL=M\n" + material + ende;
  std::string blech = "*NODE\n";
  // Two rows of six nodes, 5 apart along x and 10 apart along y. Element 1 gets the nodes 1, 2, 8,
  // 7, since the node beside another one has a number that is higher by 6.
  for (int k = 0; k < 12; ++k) blech += formatiert("%i, %i., %i.\n", k + 1, 5 * (k % 6), 10 * (k / 6));
  blech += "*ELEMENT, TYPE=S4, ELSET=BLECH\n";
  for (int e = 1; e <= 5; ++e) blech += formatiert("%i, %i, %i, %i, %i\n", e, e, e + 1, e + 7, e + 6);
  blech += "*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n3.\n" + material + ende;

  // Used for the sheet only: the nodes of shells can turn, so clamping them means holding their
  // rotations too. For the bricks of the bar the displacements are enough.
  const Schritte drehungen = {"EY_LagerungXDrehung = 0", "EY_LagerungYDrehung = 0", "EY_LagerungZDrehung = 0"};
  // Three repetitions of a piece that is 25 long make four pieces and a length of 100. That is why
  // the rigid plate below is set at x = 100; change both together.
  const Schritte wiederholen =
      dialog("MI_ElementErzeugenVerschieben",
             {"EY_ElementverschiebenVerschieben = 25 0 0", "EY_ElementverschiebenWiederholung = 3", "EY_Elementauswahl = A"});
  const auto schichten = [](const std::string& elemente) {
    return dialog("MI_ElementZerlegung",
                  {"EY_ElementzerlegungTeiler = 3", "RB_Elementzerlegung2Kante", "EY_Elementauswahl = " + elemente});
  };
  // In the third case the first elements get three layers, and the last ones are halved twice,
  // which makes four. Once the piece is repeated, the beginning of each copy meets the end of the
  // one before, three against four, and neither side's inner nodes fit the other's.
  const struct {
    const char* name;
    std::string deck, anfang;  // its elements at x = 0
    Schritte vorher, nachher;
  } faelle[] = {
      {"bar", stab, "1 6 11 16", halbieren("1 6 11 16"), nichts},
      {"quadratic bar", stab, "1 6 11 16", halbieren("1 6 11 16"), quadratisch("A")},
      {"three meet four", stab, "1 6 11 16", schichten("1 6 11 16") + halbieren("5 10 15 20") + halbieren("21:52"), nichts},
      {"sheet", blech, "1", halbieren("1"), nichts},
      {"quadratic sheet", blech, "1", halbieren("1"), quadratisch("A")},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    // Support and load come last in both runs. They pick their nodes by place, so they need the
    // finished part, with all copies and all refinements in it.
    const Schritte last = einspannen(0, f.deck == blech ? drehungen : Schritte{}) + starr_fuehren(100);
    const double erwartet = senkung(f.deck, 9999, wiederholen + verschmelzen + last);
    EXPECT_GT(erwartet, 0.01);
    EXPECT_NEAR(senkung(f.deck, 9999, f.vorher + wiederholen + verschmelzen + f.nachher + last), erwartet, 0.02 * erwartet);
  }
}

// A sheet between two blocks is clamped there, whichever of the two properties is named.
TEST_F(Netzdialoge, BlechHaengtAmKlotz) {
  for (const std::string property : {"KLOETZE", "BLECH"}) {
    const Schritte anbinden =
        dialog("MI_ElementErzeugenInkompatibel", {"CX_ElementinkompatibelProperty = " + property, "EY_Elementauswahl = A"});
    Lauf lauf;
    rechnen(lauf, bearbeiten(netz("steg"), anbinden).deck);
    // The steepest sinking of all nodes is taken, so the test needs no node number. Both
    // properties have to lead to the same 0.0178, as the part doesn't change with the name that is
    // picked in the dialog.
    double groesste = 0;
    for (const auto& [k, u] : lauf.werte(EB_VERSCHIEBUNG)) groesste = std::max(groesste, -u[2]);
    EXPECT_NEAR(groesste, 0.0178, 0.0001) << property;
  }
}

// Free to grow, a warm bar has no stress: also where its temperature stands node by node, or hanging nodes have none.
TEST_F(Netzdialoge, WarmesBleibtOhneSpannung) {
  const std::string alle = netz("warm");
  std::string einzeln;
  for (int k = 1; k <= 45; ++k) einzeln += std::to_string(k) + ", 100.\n";
  // Takes the hanging nodes out of node set 1, which the temperatures refer to. The members are
  // copied before the set is replaced, because `vorher` only looks into the model's own storage.
  // More than 20 must go, or else the case would be the same as the first one.
  const Schritte temperaturen_verlieren = {[] {
    const std::vector<bool> haengt = haengende_knoten();
    const std::span<const int> vorher = zaehlinhalt(knotensetknoten_lesen(1));
    std::vector<int> uebrige(vorher.begin(), vorher.end());
    EXPECT_GT(std::erase_if(uebrige, [&](int k) { return haengt[k]; }), 20u);
    knotensetknoten_ersetzen(1, uebrige);
  }};
  const struct {
    const char* name;
    std::string deck;
    Schritte schritte;
  } faelle[] = {{"halved", alle, halbieren("9 10")},
                {"quadratic", alle, quadratisch("9 10")},
                {"node by node", ersetzt(alle, "ALLE, 100.\n", einzeln), halbieren("9 10")},
                {"without temperatures", alle, halbieren("9 10") + temperaturen_verlieren}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    Lauf lauf;
    rechnen(lauf, bearbeiten(f.deck, f.schritte).deck);
    // The strain is 1.2e-5 * 100 = 0.0012, and over a length of 40 that makes 0.048. The
    // displacement alone could be right while the seam between fine and coarse is under stress, so
    // the largest stress component is checked as well, whatever its sign.
    EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG)[45][0], 0.048, 1e-5);
    double groesste = 0;
    for (const Lauf::Zeile& z : lauf.zeilen(EB_ELEMENTSPANNUNG))
      for (const double s : z.werte) groesste = std::max(groesste, std::abs(s));
    EXPECT_LT(groesste, 0.01);
  }
}

// Between its walls heat flows evenly, and so does oil in a gap, wherever the mesh is finer.
TEST_F(Netzdialoge, WaermeUndStroemung) {
  // The warm bar becomes a bar that conducts heat. Its supports and its expansion go, nodes 1 to 9
  // at one end are kept at 100 and nodes 37 to 45 at the other at 0. Each replacement must find
  // its text, so changing the net "warm" means changing these lines too.
  std::string stab = ersetzt(netz("warm"), "*EXPANSION\n1.2e-5\n", "*CONDUCTIVITY\n50.\n");
  stab = ersetzt(
      stab, "*NSET, NSET=ALLE, GENERATE\n1, 45\n",
      "*SECTION PHYSICS, TYPE=TEMPERATURE\nSTAB\n*NSET, NSET=HEISS, GENERATE\n1, 9\n*NSET, NSET=KALT, GENERATE\n37, 45\n");
  stab = ersetzt(stab, "*BOUNDARY\n1, 1, 3\n7, 1, 1\n7, 3, 3\n3, 1, 2\n", "");
  stab = ersetzt(stab, "ALLE, 100.\n*NODE FILE\nU\n", "HEISS, 100.\nKALT, 0.\n*NODE FILE\nNT\n");
  Lauf waerme;
  rechnen(waerme, bearbeiten(stab, halbieren("1 2")).deck);
  // The 45 nodes lie in five planes of nine, and 23 is in the third one, half way between the
  // walls: (100 + 0) / 2 = 50.
  EXPECT_NEAR(waerme.werte(EB_TEMPERATUR)[23][0], 50, 0.01);

  // The deck for the flow is the first code block under "## Flow" in the manual, and the 4 skips
  // the opening fence with its line break. Whoever edits that example or its heading changes this
  // test: node 8 and the elements 5 to 8 are used below.
  const std::string seite = dateiinhalt(std::string(KORVEX_QUELLE) + "/docs/deck.md");
  const std::size_t anfang = seite.find("```\n", seite.find("## Flow")) + 4;
  const std::string spalt = seite.substr(anfang, seite.find("```", anfang) - anfang);
  Lauf stroemung;
  rechnen(stroemung, bearbeiten(spalt, halbieren("5:8")).deck);
  EXPECT_NEAR(stroemung.werte(EB_STROEMUNG)[8][0], 0.1, 0.003);
}

// Layers on a sheet hang together as the sheet does; a copy without the neighbours has nothing to hang on.
TEST_F(Netzdialoge, KopienHaengenWoSieKoennen) {
  // The deck gets a section for solids, since the layers on the sheet become bricks and need a
  // property that fits them.
  const std::string blech = ersetzt(netz("streifen"), "*STEP", "*SOLID SECTION, ELSET=KLOTZ, MATERIAL=M\n*STEP");
  const Schritte extrudieren =
      dialog("MI_ElementErzeugenParallel", {"EY_ElementparallelHoehe = 10", "EY_ElementparallelSchichten = 2",
                                            "CX_ElementparallelProperty = KLOTZ", "EY_Elementauswahl = A"});
  EXPECT_EQ(bearbeiten(blech, halbieren("9:12") + extrudieren).haengende, 12);
  const double grob = senkung(blech, 11, extrudieren);
  EXPECT_NEAR(senkung(blech, 11, halbieren("9:12") + extrudieren), grob, 0.002 * grob);

  const Schritte kopieren =
      dialog("MI_ElementErzeugenVerschieben", {"EY_ElementverschiebenVerschieben = 0 0 50", "EY_Elementauswahl = 21:52"});
  // Halving one slice of the bar turns the nine nodes on each of its two faces into 25. So 16 new
  // ones hang on either side, 32 altogether.
  const int vorher = bearbeiten(netz("halber_stab"), halbieren("9:12")).haengende;
  EXPECT_EQ(vorher, 32);
  // The copy of the 32 small bricks lies 50 higher, where no coarse neighbour is. If its nodes
  // took over the ties of the originals, the count would go up.
  EXPECT_EQ(bearbeiten(netz("halber_stab"), halbieren("9:12") + kopieren).haengende, vorher);
}

// The end hangs on a pin, and the lever leans on its middle. The pin goes along with the hole.
TEST_F(Netzdialoge, BolzenFolgtDemHebel) {
  std::string hebel = netz("halber_stab"), lager;
  // The clamping of nodes 1 to 9 is taken out, one line for each node, and a cylindrical support
  // for the same nodes comes in its place. Its axis passes x = -5, and all checks of the axis
  // below start from there.
  for (int k = 1; k <= 9; ++k) {
    hebel = ersetzt(hebel, std::to_string(k) + ", 1, 3\n", "");
    lager += std::to_string(k) + ", 2, -5., 5., 5.\n";
  }
  hebel = ersetzt(hebel, "*CLOAD", "28, 2, 3\n31, 2, 3\n34, 2, 3\n*BOUNDARY, TYPE=ROTATION\n" + lager + "*CLOAD");
  const auto verlegen = [](const std::string& formel, const Handlung& knoten) {
    return dialog("MI_KnotenModifizieren", {"EY_KnotenmodifizierenXWert = " + formel, knoten});
  };
  // `loch` looks up the nodes at x = 0 when it is played, because `knoten_bei` needs the loaded
  // model. `alle` is plain text and can wait as it is.
  const Handlung alle = "EY_Knotenauswahl = A", loch = [] { ausfuehren("EY_Knotenauswahl =" + knoten_bei(0)); };
  // A step that looks at the model and changes nothing. It runs behind the move and compares the x
  // of the axis in the supports themselves: -5 + 200 = 195 when everything moves, and -5 - 2 = -7
  // when only the hole does.
  const auto achse_bei = [](double x) {
    return Schritte{[x] {
      for (int i = 1; i <= randbedingungen_anzahl(); ++i)
        if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_ZYLINDERLAGERUNG) {
          EXPECT_NEAR(integer2float(b[RW_WERT]), x, 1e-4);
        }
    }};
  };
  const double erwartet = senkung(hebel, 50, nichts);
  EXPECT_GT(erwartet, 0.001);
  EXPECT_NEAR(senkung(hebel, 50, verlegen("=$x+200", alle) + achse_bei(195)), erwartet, 1e-3 * erwartet);
  EXPECT_EQ(bearbeiten(hebel, verlegen("=$x-2", loch) + achse_bei(-7)).meldungen, "");
  EXPECT_EQ(
      bearbeiten(hebel, dialog("MI_KnotenModifizieren", {"EY_KnotenmodifizierenYWert = =2*$y", alle}) + achse_bei(-5)).meldungen,
      "");
  // Stretched along y, the part keeps its axis without a word. Stretched along z, the axis stays
  // where it was too, but the user has to be told so. That is why this call expects a message and
  // the one above expects none.
  EXPECT_EQ(
      bearbeiten(hebel, dialog("MI_KnotenModifizieren", {"EY_KnotenmodifizierenZWert = =2*$z", alle}) + achse_bei(-5)).meldungen,
      nachrichten("die Achse einer zylindrischen Lagerung ist geblieben, wo sie war"));
}

// A block that is glued on a plate slides along it, off its end, and with all of it.
TEST_F(Netzdialoge, GeklebtesHaengtWoEsLiegt) {
  const auto modell = [](double ort) {
    std::ostringstream deck;
    // Nodes are counted along x first, then along y, and then in the upper layer. The plate has 11
    // x 3 nodes in each layer, 1 to 66, and the block has 4 x 4, 101 to 132. Elements count from
    // `erste` as well.
    const auto quader = [&](int erste, int nx, int ny, double x, double z, double breite, double hoehe, const char* name) {
      deck << "*NODE\n";
      for (int i = 0; i < 2 * (nx + 1) * (ny + 1); ++i)
        deck << erste + i << ", " << x + breite * (i % (nx + 1)) << ", " << 20. / ny * (i / (nx + 1) % (ny + 1)) << ", "
             << z + (i < (nx + 1) * (ny + 1) ? 0 : hoehe) << "\n";
      deck << "*ELEMENT, TYPE=C3D8, ELSET=" << name << "\n";
      for (int i = 0; i < nx * ny; ++i) {
        // `a` is the first corner of the element, `b` its neighbour along y, and `oben` the step
        // to the upper layer. For element 11 of the plate: a = 1 + 1 * 11 + 0 = 12, b = 23, oben =
        // 33.
        const int a = erste + i / nx * (nx + 1) + i % nx, b = a + nx + 1, oben = (nx + 1) * (ny + 1);
        deck << erste + i;
        for (const int k : {a, a + 1, b + 1, b, a + oben, a + 1 + oben, b + 1 + oben, b + oben}) deck << ", " << k;
        deck << "\n";
      }
    };
    quader(1, 10, 2, 0, 0, 10, 4, "PLATTE");
    quader(101, 3, 3, ort, 4, 20. / 3, 10, "KLOTZ");
    deck
        << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=PLATTE, MATERIAL=M\n"
           "*SOLID SECTION, ELSET=KLOTZ, MATERIAL=M\n*ELSET, ELSET=K, GENERATE\n101, 109\n*ELSET, ELSET=P, GENERATE\n1, 20\n*SURFACE, NAME=UNTEN\nK, S1\n*SURFACE, NAME=OBEN\nP, S2\n"
           "*TIE, NAME=KLEBER\nUNTEN, OBEN\n*NSET, NSET=LAST, GENERATE\n117, 132\n*STEP\n*STATIC\n*BOUNDARY\n"
           "1, 1, 3\n12, 1, 3\n23, 1, 3\n34, 1, 3\n45, 1, 3\n56, 1, 3\n*CLOAD\nLAST, 3, -6.25\n*NODE FILE\nU\n*END STEP\n";
    return deck.str();
  };
  const auto schieben = [](const std::string& formel, const std::string& knoten) {
    return dialog("MI_KnotenModifizieren", {"EY_KnotenmodifizierenXWert = " + formel, "EY_Knotenauswahl = " + knoten});
  };
  const double anfangs = senkung(modell(10), 22, nichts);
  // The block is 20 long and starts at 10, so it ends up at 23 to 43, 70 to 90 or 85 to 105. The
  // plate is 100 long: only the last move pushes a row of glued nodes past its end, and only then
  // is the message expected.
  for (const int weit : {13, 60, 75}) {
    SCOPED_TRACE(weit);
    const double erwartet = senkung(modell(10 + weit), 22, nichts);
    // Makes sure that the place of the block matters. If the sinking hardly changed, a block that
    // stayed tied to its old place would pass as well.
    EXPECT_GT(erwartet, 1.2 * anfangs);
    const std::string formel = "=$x+" + std::to_string(weit);
    const Ergebnis ergebnis = bearbeiten(modell(10), schieben(formel, "101:132"));
    EXPECT_EQ(ergebnis.meldungen,
              weit < 70 ? "" : nachrichten("geklebte Knoten liegen auf keiner Flaeche mehr: sie sind jetzt lose"));
    Lauf lauf;
    rechnen(lauf, ergebnis.deck);
    EXPECT_NEAR(-lauf.werte(EB_VERSCHIEBUNG)[22][2], erwartet, 1e-4 * erwartet);
  }
  // Compares the text from the first *ELEMENT on, so that the changed coordinates before it don't
  // count. When plate and block move together, each node keeps its place on the other part, and
  // the couplings must come out letter by letter the same.
  const auto kopplungen = [](const std::string& deck) { return deck.substr(deck.find("*ELEMENT")); };
  EXPECT_EQ(kopplungen(bearbeiten(modell(10), schieben("=$x+40", "A")).deck), kopplungen(bearbeiten(modell(10), nichts).deck));
}

// A block is glued on a plate, and then the mesh changes: the part is the same one as if it had been changed first.
TEST_F(Netzdialoge, GeklebtesFolgtDemNetz) {
  // The block stands on the plate from x = 20 to 40. Places in a `Quader` are counted in half
  // elements, so twice the divisions is its last corner, and the load sits there. Its numbers
  // start at 10001, which lets the steps below pick plate or block by a range.
  const auto modell = [](std::array<int, 3> platte, std::array<int, 3> block) {
    const Quader p{.typ = "C3D8R", .teile = platte, .laenge = {100, 20, 4}},
        b{.typ = "C3D8R", .teile = block, .laenge = {20, 20, 10}, .ecke = {20, 0, 4}, .erster = 10001};
    return p.netz("PLATTE") + b.netz("BLOCK") + "*NSET, NSET=FEST\n" + p.ebene(0, 0) +
           "*SOLID SECTION, ELSET=PLATTE, MATERIAL=ST\n*SOLID SECTION, ELSET=BLOCK, MATERIAL=ST\n*MATERIAL, NAME=ST\n"
           "*ELASTIC\n210000., 0.3\n*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\n" +
           std::to_string(b.nummer({2 * block[0], 2 * block[1], 2 * block[2]})) + ", 3, -100.\n*NODE FILE\nU\n*END STEP\n";
  };
  const std::string fein = modell({20, 4, 2}, {5, 5, 3}), grob = modell({40, 8, 2}, {2, 2, 1});
  const auto loeschen = [](const std::string& elemente) {
    return dialog("MI_ElementLoeschen", {"EY_Elementauswahl = " + elemente});
  };
  const auto schieben = [](const std::string& formel, const std::string& knoten) {
    return dialog("MI_KnotenModifizieren", {"EY_KnotenmodifizierenXWert = " + formel, "EY_Knotenauswahl = " + knoten});
  };
  // Elements of the plate's upper layer, each 5 x 5, in rows of 20. The first list lies at x = 20
  // to 30, below one half of the block. The recess is x = 45 to 60: moved by 30 the block covers
  // 50 to 70, so half of it hangs over the recess.
  const std::string unter_dem_klotz = "85 86 105 106 125 126 145 146", mulde = "90:92 110:112 130:132 150:152";
  const struct {
    const char *name, *traeger;
    std::string deck;
    Schritte vorher, aendern;
    bool lose;
  } faelle[] = {
      {"the plate below it deleted in part", "PLATTE", fein, {}, loeschen(unter_dem_klotz), true},
      {"elements far away deleted", "PLATTE", fein, {}, loeschen("99 100"), false},
      {"moved half over a recess", "PLATTE", fein, loeschen(mulde), schieben("=$x+30", "10001:20000"), true},
      {"a coarse block moved", "BLOCK", grob, {}, schieben("=$x+40", "10001:20000"), false},
      {"the plate moved below it", "BLOCK", grob, {}, schieben("=$x-40", "1:10000"), false},
      {"block halved", "PLATTE", fein, {}, halbieren("10001:10075"), false},
      {"plate halved", "PLATTE", fein, {}, halbieren("1:160"), false},
      {"both quadratic", "PLATTE", fein, {}, quadratisch("A"), false},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    const Schritte kleben = dialog("MI_ElementErzeugenInkompatibel",
                                   {std::string("CX_ElementinkompatibelProperty = ") + f.traeger, "EY_Elementauswahl = A"});
    const auto groesste = [](const std::string& deck) {
      Lauf lauf;
      EXPECT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
      double u = 0;
      for (const auto& [k, wege] : lauf.werte(EB_VERSCHIEBUNG)) u = std::max(u, -wege[2]);
      return u;
    };
    // What is expected comes from the same steps, with the gluing at the end. `vorher` belongs to
    // the starting model and is played first both times. So only the order of gluing and changing
    // differs, and loose nodes must be loose either way.
    const double erwartet = groesste(bearbeiten(f.deck, f.vorher + f.aendern + kleben).deck);
    const Ergebnis ergebnis = bearbeiten(f.deck, f.vorher + kleben + f.aendern);
    EXPECT_EQ(ergebnis.meldungen,
              f.lose ? nachrichten("geklebte Knoten liegen auf keiner Flaeche mehr: sie sind jetzt lose") : "");
    EXPECT_NEAR(groesste(ergebnis.deck), erwartet, 0.01 * erwartet);
  }
}

// Whichever part one picks, and in however many picks, the joint is the same.
Schritte kleben(const std::string& traeger, const std::vector<std::string>& auswahlen, const std::string& abstand = "2.5") {
  // Property and distance are set once, and then each selection is entered in the same visit,
  // before the one save at its end. Several picks in this list are therefore one joint; adding two
  // calls of `kleben` makes two.
  Schritte eingaben = {"CX_ElementinkompatibelProperty = " + traeger, "EY_ElementinkompatibelAbstand = " + abstand};
  for (const std::string& elemente : auswahlen) eingaben.push_back("EY_Elementauswahl = " + elemente);
  return dialog("MI_ElementErzeugenInkompatibel", eingaben);
}

// A coarse plate hangs on a small, fine foot, and has three nodes over it. In one piece, with edges of 2 mm, it sinks by 0.0777.
TEST_F(Netzdialoge, PlatteAmKleinenFuss) {
  const Quader platte{.typ = "C3D20", .teile = {8, 4, 1}, .laenge = {80, 40, 4}},
      fuss{.typ = "C3D20", .teile = {6, 4, 2}, .laenge = {24, 16, 8}, .ecke = {12, 12, 4}, .erster = 10001};
  // The end of the plate at x = 80, which is half step 16 of its 8 elements. The list has one line
  // for each node, so counting the line breaks below gives the share of the load of 100 that each
  // node takes.
  const std::string ende = platte.ebene(0, 16);
  const std::string deck =
      platte.netz("PLATTE") + fuss.netz("FUSS") +
      "*SOLID SECTION, ELSET=PLATTE, MATERIAL=M\n*SOLID SECTION, ELSET=FUSS, MATERIAL=M\n*MATERIAL, NAME=M\n"
      "*ELASTIC\n210000., 0.3\n*NSET, NSET=FEST\n" +
      fuss.ebene(2, 4) + "*NSET, NSET=ENDE\n" + ende + "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nENDE, 3, " +
      std::to_string(-100. / static_cast<double>(std::ranges::count(ende, '\n'))) + "\n*NODE FILE\nU\n*END STEP\n";
  // Once the foot is named and the whole plate picked, once the same in two picks, and once the
  // other way round with the plate named and the foot's 48 elements picked. All three must lie
  // within 9 percent, which is 0.0707 to 0.0847.
  for (const Schritte& schritte :
       {kleben("FUSS", {"1:32"}), kleben("FUSS", {"5:20", "1:4 21:32"}), kleben("PLATTE", {"10001:10048"})})
    EXPECT_NEAR(senkung(deck, platte.nummer({16, 4, 0}), schritte), 0.0777, 0.09 * 0.0777);
}

// The plate's nodes beside a coarse web stay free, however large the distance is that one types. In one piece, with edges of 2
// mm, its edge sinks by 0.00266.
TEST_F(Netzdialoge, AbstandReichtNichtDaneben) {
  // The web reaches from y = 16 to 24, and the plate has nodes at each 2.5. Those at y = 15 and 25
  // lie only 1 beside the web, nearer than the distance of 2.5 that is typed. Tied along with the
  // others, they would make the joint wider and the plate too stiff.
  const Quader platte{.typ = "C3D20", .teile = {16, 8, 1}, .laenge = {80, 40, 4}},
      steg{.typ = "C3D20", .teile = {4, 1, 1}, .laenge = {80, 8, 12}, .ecke = {0, 16, 4}, .erster = 10001};
  const std::string rand = platte.ebene(1, 16);
  const std::string deck =
      platte.netz("PLATTE") + steg.netz("STEG") +
      "*SOLID SECTION, ELSET=PLATTE, MATERIAL=M\n*SOLID SECTION, ELSET=STEG, MATERIAL=M\n*MATERIAL, NAME=M\n"
      "*ELASTIC\n210000., 0.3\n*NSET, NSET=FEST\n" +
      steg.ebene(2, 2) + "*NSET, NSET=RAND\n" + rand + "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nRAND, 3, " +
      std::to_string(-100. / static_cast<double>(std::ranges::count(rand, '\n'))) + "\n*NODE FILE\nU\n*END STEP\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(bearbeiten(deck, kleben("STEG", {"A"})).deck), 0) << lauf.protokoll;
  EXPECT_NEAR(-lauf.werte(EB_VERSCHIEBUNG)[platte.nummer({16, 16, 0})][2], 0.00266, 0.09 * 0.00266);
}

// Between plates that lie 0.5 apart everywhere, this distance ties nobody: rounding doesn't choose a few.
TEST_F(Netzdialoge, AbstandGiltFuerAlleGleich) {
  const Quader unten{.typ = "C3D8R", .teile = {20, 4, 1}, .laenge = {100, 20, 4}},
      oben{.typ = "C3D8R", .teile = {14, 3, 1}, .laenge = {100, 20, 4}, .ecke = {0, 0, 4.5}, .erster = 10001};
  const std::string deck = unten.netz("UNTEN") + oben.netz("OBEN") +
                           "*SOLID SECTION, ELSET=UNTEN, MATERIAL=M\n*SOLID SECTION, ELSET=OBEN, MATERIAL=M\n*MATERIAL, NAME=M\n"
                           "*ELASTIC\n210000., 0.3\n*STEP\n*STATIC\n*NODE FILE\nU\n*END STEP\n";
  // With 0.51 all nodes of the lower plate's face are tied: (20 + 1) * (4 + 1) = 105. With 0.5,
  // the exact gap, it has to be none. Any number between them would mean that rounding has decided
  // node by node.
  for (const auto& [abstand, erwartet] : {std::pair("0.5", 0), std::pair("0.51", 105)}) {
    // Starts at -1, so that a step that wasn't played can't be taken for the expected 0.
    int bindungen = -1;
    bearbeiten(deck, kleben("UNTEN", {"A"}, abstand) + Schritte{[&] { bindungen = mpc_anzahl(); }});
    EXPECT_EQ(bindungen, erwartet) << abstand;
  }
}

// A sheet, 20 wide, ends 1 before another one, or at a coarse wall whose nodes are near, too. It bends as one piece, however
// large the distance is that one types; whoever glues both sides adds nothing.
TEST_F(Netzdialoge, BlechkantenHaengenAmNaechsten) {
  // Sheet `nummer` has its nodes and elements from 1000 * nummer on. It runs along the axis
  // `richtung` and is 20 wide along y, starting at y = 0 whatever `ecke` says there.
  const auto blech = [](int nummer, std::array<int, 2> teile, double laenge, std::array<double, 3> ecke, int richtung) {
    std::ostringstream text;
    const int erster = 1000 * nummer, reihe = teile[0] + 1;
    text << "*SHELL SECTION, ELSET=BLECH" << nummer << ", MATERIAL=M\n2.\n*NODE\n";
    for (int k = 0; k < reihe * (teile[1] + 1); ++k) {
      std::array<double, 3> ort = ecke;
      ort[richtung] += laenge * (k % reihe) / teile[0];
      text << erster + k << ", " << ort[0] << ", " << 20. * (k / reihe) / teile[1] << ", " << ort[2] << "\n";
    }
    text << "*ELEMENT, TYPE=S4, ELSET=BLECH" << nummer << "\n";
    for (int e = 0; e < teile[0] * teile[1]; ++e) {
      // Each row has one node more than it has elements, so a row further on skips one number.
      // With 12 elements in a row, element 1012 starts at node 1013, the first of the second row.
      const int k = erster + e + e / teile[0];
      text << erster + e << ", " << k << ", " << k + 1 << ", " << k + 1 + reihe << ", " << k + reihe << "\n";
    }
    return text.str();
  };
  const std::string material = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n", lager = "*STEP\n*STATIC\n*BOUNDARY\n";
  // Beam theory, with F = 10 and I = 20 * 2^3 / 12 = 13.33. In one plane: 10 * 121^3 / (3 * 210000
  // * 13.33) = 2.109. At the wall, the part above the joint bends by 0.257, and the sheet turns
  // under the moment of 600 and adds 60 * 0.01286 = 0.771, together 1.029. Poisson's ratio is 0,
  // so that a sheet bends like a beam.
  const struct {
    const char* name;
    std::string deck;
    int spitze, richtung;
    double weg;  // of a beam
  } faelle[] = {
      {"in one plane",
       material + blech(1, {12, 4}, 60, {0, 0, 0}, 0) + blech(2, {12, 5}, 60, {61, 0, 0}, 0) + lager +
           "1000, 1, 6\n1013, 1, 6\n1026, 1, 6\n1039, 1, 6\n1052, 1, 6\n*CLOAD\n2012, 3, 5.\n2077, 3, 5.\n",
       2012, 2, 2.109},
      {"at a wall",
       material + blech(1, {4, 1}, 60, {0, 0, 0}, 0) + blech(2, {5, 2}, 80, {60, 0, -20}, 2) + lager +
           "1000, 1, 6\n1005, 1, 6\n*CLOAD\n2005, 1, 5.\n2017, 1, 5.\n",
       2005, 0, 1.029},
  };
  for (const auto& f : faelle)
    for (const std::string abstand : {"2.5", "100"}) {
      SCOPED_TRACE(f.name + (" " + abstand));
      const Schritte eines = kleben("BLECH1", {"2000:2999"}, abstand), anderes = kleben("BLECH2", {"1000:1999"}, abstand);
      // The third list glues the same edge twice, once from each side. If that added couplings
      // that hold more than the edge, the sheets would come out too stiff.
      for (const Schritte& schritte : {eines, anderes, eines + anderes}) {
        Lauf lauf;
        rechnen(lauf, bearbeiten(f.deck + "*NODE FILE\nU\n*END STEP\n", schritte).deck);
        EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG)[f.spitze][f.richtung], f.weg, 0.04 * f.weg);
      }
    }
}

// Three strips of unlike length of elements, each 2 thick, bend as one that is 6 thick: F L^3 / (3 E I).
TEST_F(Netzdialoge, MittleresBlechHaengtAnBeiden) {
  std::ostringstream deck;
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n";
  // The strips lie at z = 2, 4 and 6 and have their nodes from 101, 201 and 301 on, in pairs
  // across the width. With 20 elements the last pair of the lowest strip is 141 and 142, where the
  // load is.
  for (int blech = 0; const int teile : {20, 20, 15}) {
    const int erster = 100 * ++blech + 1;
    deck << "*SHELL SECTION, ELSET=BLECH" << blech << ", MATERIAL=M\n2.\n*NODE\n";
    for (int k = 0; k < 2 * teile + 2; ++k)
      deck << erster + k << ", " << 100. * (k / 2) / teile << ", " << 10 * (k % 2) << ", " << 2 * blech << "\n";
    deck << "*ELEMENT, TYPE=S4, ELSET=BLECH" << blech << "\n";
    for (int e = erster; e < erster + teile; ++e) {
      const int k = 2 * e - erster;
      deck << e << ", " << k << ", " << k + 2 << ", " << k + 3 << ", " << k + 1 << "\n";
    }
  }
  deck << "*STEP\n*STATIC\n*BOUNDARY\n";
  for (const int k : {101, 102, 201, 202, 301, 302}) deck << k << ", 1, 6\n";
  deck << "*CLOAD\n141, 3, -10.\n142, 3, -10.\n*NODE FILE\nU\n*END STEP\n";
  // Three ways to the same stack: the middle strip holds both others, it is tied to each of them,
  // or each strip is tied to the one below it. The 0.1764 is 20 * 100^3 / (3 * 210000 * 180), with
  // I = 10 * 6^3 / 12 = 180. Strips that slide on each other would bend much further.
  for (const Schritte& schritte : {kleben("BLECH2", {"A"}), kleben("BLECH1", {"201:220"}) + kleben("BLECH3", {"201:220"}),
                                   kleben("BLECH1", {"201:220"}) + kleben("BLECH2", {"301:315"})})
    EXPECT_NEAR(senkung(deck.str(), 141, schritte), 0.1764, 0.005 * 0.1764);
}

// A bracket or a post is glued on a coarse block, which is refined below it then: it stays clamped by its whole thickness.
TEST_F(Netzdialoge, StehendesBleibtEingespannt) {
  const Schritte kleben_als_elemente =
      dialog("MI_ElementErzeugenInkompatibel", {"CX_ElementinkompatibelProperty = KLOTZ", "EY_Elementauswahl = A"});
  const auto kleben_als_knoten = [](const std::string& knoten) {
    return dialog("MI_ElementErzeugenInkompatibel", {"CX_ElementinkompatibelAuswahl = Knoten anbinden",
                                                     "CX_ElementinkompatibelProperty = KLOTZ", "EY_Knotenauswahl = " + knoten});
  };
  const Schritte am_fuss = halbieren("1:10000");
  // Each way of gluing is played before and after the refinement, and all rows of one shape share
  // one value: 0.552 for the sheet and 0.204 for the post. A joint that kept to the old, coarse
  // nodes or lost its hold on rotation would show here.
  const struct {
    const char* name;
    Stehend modell;
    Schritte schritte;
    double weg;  // solids alone
  } faelle[] = {
      {"sheet, by its elements", {.fuge = ""}, kleben_als_elemente + am_fuss, 0.552},
      {"refined first", {.fuge = ""}, am_fuss + kleben_als_elemente, 0.552},
      {"twice", {.fuge = ""}, kleben_als_elemente + am_fuss + am_fuss, 0.552},
      {"by its nodes", {.fuge = ""}, am_fuss + kleben_als_knoten("90000:90002"), 0.552},
      {"post", {.blech = false, .fuge = "", .kraft = "1, 100."}, kleben_als_knoten("90000") + am_fuss, 0.204},
      {"refined first", {.blech = false, .fuge = "", .kraft = "1, 100."}, am_fuss + kleben_als_knoten("90000"), 0.204},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    Lauf lauf;
    rechnen(lauf, bearbeiten(f.modell.deck(), f.schritte).deck);
    EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG)[Stehend::spitze][0], f.weg, 0.05 * f.weg);
  }
}

// Both halves of a mirrored part are glued, and stay so when they are refined.
TEST_F(Netzdialoge, KopienBleibenGeklebt) {
  // Counts the couplings that join parts, not the hanging nodes. The seam has 4 x 4 nodes, and
  // halving everything makes them 7 x 7 = 49; a mirrored part has two such seams. The count is a
  // step, since the model has to be loaded for it.
  const auto geklebte = [](const Schritte& kopieren) {
    int anzahl = 0;
    const auto zaehlen = [&] {
      for (int m = 1; m <= mpc_anzahl(); ++m) anzahl += verbindet_teile(m);
    };
    bearbeiten(netz("zwei_bloecke"),
               dialog("MI_ElementErzeugenInkompatibel", {"CX_ElementinkompatibelProperty = LINKS", "EY_Elementauswahl = A"}) +
                   kopieren + halbieren("A") + Schritte{zaehlen});
    return anzahl;
  };
  EXPECT_EQ(geklebte(nichts), 49);
  EXPECT_EQ(geklebte(spiegeln), 2 * 49);
}

// What was quadratic and became linear leaves no nodes behind that would take forces and bear nothing.
TEST_F(Netzdialoge, KraefteFindenIhreKnoten) {
  const Schritte linear = dialog("MI_ElementTyp", {"CX_ElementtypAuswahl = serendipity zu linear", "EY_Elementauswahl = A"});
  std::size_t knoten = 0;
  // The nodes at the end are looked up and counted when the step is played, after all changes to
  // the mesh. Each of them gets a force of 1 downwards, so the reactions in z must add up to their
  // number. A force on a node that no element uses would be missing there.
  const Schritte kraefte = dialog("MI_KraftBearbeiten", {"EY_LagerungZVerschiebung = -1", "EY_LagerungXVerschiebung = ", [&] {
                                                           const std::string liste = knoten_bei(50);
                                                           knoten = static_cast<std::size_t>(std::ranges::count(liste, ' '));
                                                           ausfuehren("EY_Knotenauswahl =" + liste);
                                                         }});
  // Node 50 has a load in the deck already. It is set to the same -1 that the dialog gives, and
  // reaction forces are added to the output for the sum below.
  const std::string stab =
      ersetzt(ersetzt(netz("halber_stab"), "50, 3, -50.", "50, 3, -1."), "*NODE FILE\nU", "*NODE FILE\nU, RF");
  for (const Schritte& danach : {nichts, quadratisch("A")}) {
    Lauf lauf;
    rechnen(lauf, bearbeiten(stab, quadratisch("A") + linear + halbieren("A") + danach + kraefte).deck);
    // The end has 4 x 4 small faces after halving: 5 x 5 = 25 corners. Quadratic, it also has the
    // middles of its 2 * 4 * 5 = 40 edges, 65 in all.
    EXPECT_EQ(knoten, danach.size() == 1 ? 25u : 65u);
    EXPECT_NEAR(lauf.summe(EB_REAKTIONSKRAFT, 2), static_cast<double>(knoten), 1e-3);
  }
}

// A section of 4 x 10 at the radius 25, revolved by a full turn and pulled apart with 100 N. A ring with a slit would open ten
// times as far.
TEST_F(Netzdialoge, VollerRing) {
  const std::string querschnitt =
      "*NODE\n1, 23., 0., 0.\n2, 25., 0., 0.\n3, 27., 0., 0.\n4, 23., 0., 5.\n5, 25., 0., 5.\n6, 27., 0., 5.\n"
      "7, 23., 0., 10.\n8, 25., 0., 10.\n9, 27., 0., 10.\n*ELEMENT, TYPE=S4, ELSET=SCHNITT\n"
      "1, 1, 2, 5, 4\n2, 2, 3, 6, 5\n3, 4, 5, 8, 7\n4, 5, 6, 9, 8\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=SCHNITT, MATERIAL=M\n1.\n"
      "*SOLID SECTION, ELSET=RING, MATERIAL=M\n*STEP\n*STATIC\n*BOUNDARY\n5, 2, 2\n*CLOAD\n2, 1, 25.\n5, 1, 50.\n8, 1, 25.\n"
      "*NODE FILE\nU\n*END STEP\n";
  // 60 layers over a full turn are 6 degrees each, so layer 30 lies exactly opposite and there are
  // nodes at x = -25 to clamp. An odd number of layers would have none there. The clamping
  // therefore has to come after the revolving.
  const Schritte drehen =
      dialog("MI_ElementErzeugenParallel",
             {"CX_ElementparallelAuswahl = Rotationsvolumen", "EY_ElementparallelHoehe = 360", "EY_ElementparallelSchichten = 60",
              "EY_ElementparallelStuetz = 0 0 0", "EY_ElementparallelAchse = 0 0 1", "CX_ElementparallelProperty = RING",
              "EY_Elementauswahl = A"}) +
      einspannen(-25);
  const struct {
    const char* name;
    Schritte schritte;
  } faelle[] = {{"quadrilaterals", drehen},
                {"triangles", dialog("MI_ElementTyp", {"CX_ElementtypAuswahl = Viereck zu Dreiecke", "EY_Elementauswahl = A"}) +
                                  drehen + quadratisch("A")},
                {"refined in part", halbieren("2") + drehen}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    Lauf lauf;
    rechnen(lauf, bearbeiten(querschnitt, f.schritte).deck);
    EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG)[5][0], 0.0212, 0.0003);
  }
}

// Who hangs before and after a change keeps what the user gave him, and what he took away.
TEST_F(Netzdialoge, LagerKommenNichtVonSelbst) {
  // Supports each of the four nodes by itself and puts them into a set as well, so that both ways
  // of naming nodes are tested. It is played after the halving, as the nodes have to exist by
  // then.
  const auto ecken_lagern = [] {
    const std::vector<int> ecken = {2, 3, 13, 14};
    knotensetknoten_ersetzen(knotenset_schreiben("ECKEN"), ecken);
    for (const int k : ecken) {
      const int lager[] = {5, R_VERSCHIEBUNG, k, 2, 0, 0};
      randbedingungen_schreiben(lager);
    }
  };
  int lager = 0;
  // The number of supports is noted right after they were set. Deleting an element then makes the
  // program work out anew which nodes hang. Neither the supports nor the members of the set may
  // become more or fewer by that.
  bearbeiten(netz("streifen"), halbieren("3") + Schritte{ecken_lagern, [&] { lager = randbedingungen_anzahl(); }} +
                                   dialog("MI_ElementLoeschen", {"EY_Elementauswahl = 20"}) + Schritte{[&] {
                                     EXPECT_EQ(randbedingungen_anzahl(), lager);
                                     EXPECT_EQ(zaehlinhalt(knotensetknoten_lesen(knotensetnummer_bestimmen("ECKEN"))).size(), 4u);
                                   }});
}

// Two halves of a cantilever that meet with 21 nodes each, 9 of them corners. A box that takes them all joins them all.
TEST_F(Netzdialoge, QuadratischeBloeckeMitDerBoxVerbunden) {
  const Quader links{.typ = "C3D20", .teile = {5, 2, 2}, .laenge = {50, 10, 10}},
      rechts{.typ = "C3D20", .teile = {5, 2, 2}, .laenge = {50, 10, 10}, .ecke = {50, 0, 0}, .erster = 1001};
  const std::string deck = links.netz("LINKS") + rechts.netz("RECHTS") + "*NSET, NSET=FEST\n" + links.ebene(0, 0) +
                           "*NSET, NSET=ENDE\n" + rechts.ebene(0, 10) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=LINKS, MATERIAL=M\n"
                           "*SOLID SECTION, ELSET=RECHTS, MATERIAL=M\n*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nENDE, 3, " +
                           std::to_string(-100. / 21) + "\n*NODE FILE\nU\n*END STEP\n";
  // Places in half elements: `ecke` and `gegenueber` are two corners of the right block's face at
  // the joint, and the box is drawn between them. The command wants internal numbers, so they are
  // looked up when the box is drawn.
  const int ende = rechts.nummer({10, 2, 2}), ecke = rechts.nummer({0, 0, 0}), gegenueber = rechts.nummer({0, 4, 0});
  const auto box = [=] {
    ausfuehren(
        formatiert("Rahmen Knoten %i %i", interne_knotennummer_bestimmen(ecke), interne_knotennummer_bestimmen(gegenueber)));
  };
  const Schritte faelle[] = {
      dialog("MI_KnotenVerschmelzen", {"BT_KnotenverschmelzenSuchradius", "CX_Knotenauswahl1 = Box", box}),
      dialog("MI_ElementErzeugenInkompatibel", {"CX_ElementinkompatibelAuswahl = Knoten anbinden",
                                                "CX_ElementinkompatibelProperty = LINKS", "CX_Knotenauswahl1 = Box", box})};
  // The same as a beam in one piece: 100 * 100^3 / (3 * 210000 * 833.3) = 0.1905. Were only the 9
  // corners joined, the middles between them could come apart, and the end would sink further.
  for (const Schritte& schritte : faelle) EXPECT_NEAR(senkung(deck, ende, schritte), 0.1905, 0.002);
}

// Other programs refuse a degree of freedom that is both held and dependent.
TEST_F(Netzdialoge, BulkdatenHaltenNichtsDoppelt) {
  const Lauf ordner;
  const std::string pfad = ordner.ordner / "stab.bdf";
  bearbeiten(netz("halber_stab"), starr_fuehren(50) + halbieren("1 2 17 18") + Schritte{[&] { nastrandaten_schreiben(pfad); }});
  // The pairs of node and degree of freedom that something has taken already. A second entry of
  // the same pair is what other programs refuse, whether it comes from a support, an equation or a
  // rigid plate.
  std::set<std::pair<int, char>> abhaengige;
  std::istringstream karten(dateiinhalt(pfad));
  std::string karte;
  int doppelte = 0, gehaltene = 0;
  for (std::string zeile; std::getline(karten, zeile);) {
    std::vector<std::string> felder;
    std::istringstream strom(zeile);
    for (std::string feld; std::getline(strom, feld, ',');) felder.emplace_back(gekuerzt(feld));
    if (felder.empty()) continue;
    // A line whose first field is empty continues the card before it, so `karte` keeps its name.
    // For MPC and SPC only the first line counts: it has the dependent or held node and its
    // degrees of freedom in fields 2 and 3. The nodes of an RBE2 begin in field 4, and in field 1
    // of the lines that continue it.
    const bool weiter = felder[0].empty();
    if (!weiter) karte = felder[0];
    const auto vergeben = [&](const std::string& knoten, const std::string& grade) {
      for (const char grad : grade) ++gehaltene, doppelte += !abhaengige.insert({std::stoi(knoten), grad}).second;
    };
    if ((karte == "MPC" || karte == "SPC") && !weiter) vergeben(felder[2], felder[3]);
    if (karte == "RBE2")
      for (std::size_t i = weiter ? 1 : 4; i < felder.size(); ++i) vergeben(felder[i], "123456");
  }
  // Shows that cards were found at all. With an empty file or another format nothing would be
  // counted twice either.
  EXPECT_GT(gehaltene, 100);
  EXPECT_EQ(doppelte, 0);
}

// A hub that is turned by a loose node: in the window it gets what a deck without weights gets. Weights of a deck stay.
TEST_F(Netzdialoge, VerteilteKopplungWieImDeck) {
  // Half an element: six quadratic elements around make twelve half steps, 2 pi / 12. The radius
  // goes from 10 at the bore to 18 outside, and the loose node lies on the axis at half height, z
  // = 8.
  constexpr double halbes = std::numbers::pi / 6;  // element around the bore
  Quader q{.typ = "C3D10", .teile = {1, 6, 1}, .ring = true};
  q.form = [](const Stelle& s) {
    const double r = 10 + 4 * s[0];
    return std::array{r * std::cos(halbes * s[1]), r * std::sin(halbes * s[1]), 8. * s[2]};
  };
  // Writes the nodes at one radius, 0 for the bore and 2 for the outer face, and puts another
  // ending behind each number. The same list serves as supports, as a surface with or without
  // weights, and as a selection to type.
  const auto zeilen = [&](int halbe, const std::string& dahinter) {
    return std::regex_replace(q.knoten([=](const Stelle& s) { return s[0] == halbe; }), std::regex(",\n"), dahinter);
  };
  const std::string nabe = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n" + q.netz("E") +
                           "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NODE\n9999, 0., 0., 8.\n",
                    last = "*STEP\n*STATIC\n*BOUNDARY\n" + zeilen(2, ", 1, 3\n") +
                           "*CLOAD\n9999, 6, 1e5\n*NODE FILE\nU\n*END STEP\n",
                    kopplung =
                        "*COUPLING, CONSTRAINT NAME=C, REF NODE=9999, SURFACE=S\n*DISTRIBUTING\n*SURFACE, NAME=S, TYPE=NODE\n",
                    ohne_gewichte = nabe + kopplung + zeilen(0, "\n") + last,
                    einer = nabe + kopplung + zeilen(0, ", 1.\n") + last;
  const Schritte verbinden =
      dialog("MI_ElementErzeugenKnoten", {"CX_ElementknotenTyp = RBE3", "EY_Knotenauswahl = 9999 " + zeilen(0, " ")});
  const auto drehung = [](const std::string& deck) {
    Lauf lauf;
    rechnen(lauf, deck);
    return lauf.werte(EB_VERSCHIEBUNG)[9999][5];
  };
  const double wie_im_netz = drehung(ohne_gewichte), je_eins = drehung(einer);
  // Equal weights must give a clearly different rotation than weights from the mesh. Otherwise the
  // three comparisons below would pass whichever weights were used.
  EXPECT_GT(std::abs(je_eins / wie_im_netz - 1), 0.01);
  EXPECT_NEAR(drehung(bearbeiten(nabe + last, verbinden).deck) / wie_im_netz, 1, 1e-6);
  EXPECT_NEAR(drehung(bearbeiten(ohne_gewichte, nichts).deck) / wie_im_netz, 1, 1e-6);
  EXPECT_NEAR(drehung(bearbeiten(einer, nichts).deck) / je_eins, 1, 1e-6);
}

// A force pulls the end of a bar that is meshed finer on one side. Refined altogether, no face has its corners among the nodes of
// the coupling: they still share the force as before, and the bar stays straight.
TEST_F(Netzdialoge, VerfeinertesVerteiltWieVorher) {
  Quader q{.typ = "C3D8R", .teile = {4, 1, 6}};
  // The square makes the elements wider along x: their corners lie at 0, 1, 4, 9 and 16. The force
  // pulls in the middle at x = 8, but the mean of these nodes is at 6. Shared equally by the
  // nodes, it would pull beside the middle and bend the bar.
  q.form = [](const Stelle& s) { return std::array{0.25 * s[0] * s[0], 2. * s[1], 10. * s[2]}; };
  const std::string deck = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n" + q.netz("E") +
                           "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NODE\n9999, 8., 2., 120.\n*COUPLING, CONSTRAINT NAME=C, REF "
                           "NODE=9999, SURFACE=S\n*DISTRIBUTING\n*SURFACE, NAME=S, TYPE=NODE\n" +
                           q.ebene(2, 12) + "*STEP\n*STATIC\n*BOUNDARY\n" +
                           std::regex_replace(q.ebene(2, 0), std::regex(","), ", 1, 3") +
                           "*CLOAD\n9999, 3, 1000.\n*NODE FILE\nU\n*END STEP\n";
  for (const Schritte& schritte : {nichts, halbieren("A")}) {
    Lauf lauf;
    rechnen(lauf, bearbeiten(deck, schritte).deck);
    const std::vector<double> u = lauf.werte(EB_VERSCHIEBUNG)[9999];
    // Sideways the end may move by a tenth of what the bar gets longer, no more. The halved mesh
    // has to keep to this just as the coarse one does.
    EXPECT_NEAR(u[0], 0, 0.1 * u[2]);
  }
}

}  // namespace
}  // namespace korvex
