// The ways of the two selection panels, seen by a dialog that only remembers what was picked.
#include "viewer/auswahl.h"

#include "model/mpc.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "toolkit/eingabe.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// Checks how typed numbers, box choices, clicks and frames become a list of nodes or elements, and
// how begun picks behave in the real dialogs. Many tests hand their cases to Auswahl::pruefen,
// which opens the small dialog merker on the mesh of netz() and plays the steps. auswerten puts
// each pick into gewaehlt, and a step behind the case compares it with what was expected. The
// other tests play their own steps, some through menu entries such as deleting elements, and count
// what is left in the model or still waits for OK.
constexpr int knotendialog = 990011, elementdialog = 990012;
// auswerten gets nothing but the event, so the pick travels to the tests through this variable.
std::vector<int> gewaehlt;

// One dialog with two modes. The key decides which panel shows and, in auswerten, whether nodes or
// elements are taken over.
constexpr Dialogmodus modi[] = {
    {.schluessel = knotendialog, .zeigen = "CO_Merker_Knotenauswahl", .knotenmodi = 255},
    {.schluessel = elementdialog, .zeigen = "CO_Merker_Elementauswahl", .elementmodi = 511, .elementfilter = 0x61FF}};
constexpr Dialogteil teile[] = {{"CO_Merker_Knotenauswahl", "", 0, 0, 215, 10}, {"CO_Merker_Elementauswahl", "", 0, 0, 215, 10}};
// Takes the pick over as soon as it is reported, without an OK. Other events give -1.
int auswerten(int ereignis) {
  if (ereignis != AUSWAHL && ereignis != EINGABE) return -1;
  gewaehlt = key_lesen() == knotendialog ? knoten_uebernehmen() : elemente_uebernehmen();
  return 0;
}
const Dialog merker = {.name = "Merker", .auswerten = auswerten, .modi = modi, .teile = teile};

// Squares 1 to 4 and a triangle, the third one hidden; property 1, the triangle 2. Node k shows the result k. Constraint 1.
void netz() {
  Pruefnetz n;
  property_schreiben("BLECH", PROPERTY_SCHALE, 0);
  property_schreiben("ECKE", PROPERTY_SCHALE, 0);
  property_schreiben("KERN", PROPERTY_SOLID, 0);
  // Four squares in a row have 2 * 5 = 10 nodes, and the triangle that stands apart brings three
  // more. That makes the 13 nodes on which the tests count.
  n.gitter(104, 4, 1, 1);
  n.element(103, zelle(9, 0, 0), 2);
  // Hidden means out of reach for a click and for S, but not for a typed number: "3 : 4" still
  // picks 3.
  elementshow_setzen(3, -1);
  elementset_schreiben("RAND");
  for (const int e : {1, 5}) elementsetelement_schreiben(e);
  knotenset_schreiben("ECKEN");
  for (const int k : {2, 5}) knotensetknoten_schreiben(k);
  const int rbe2[] = {MPC_RBE2, 63, 0, 100, 4, 1, 0, 2, 0};
  mpc_schreiben(rbe2);
  mpcnamen_schreiben("", "");
  mpcshow_setzen(1, 1);
  for (const int k : {1, 2}) element_am_knoten(k);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    *knotenprepostergebnis(k) = static_cast<float>(k);
    // The deformed places equal the plain ones, so showing results moves no node away from where
    // the clicks expect it.
    std::copy_n(knotenkoordinaten(k), 3, knotenprepostverformung(k));
  }
  Ergebniskey_schreiben(231);
}

// Steps, and the pick that they must leave. An empty list says that nothing may be picked.
struct Fall {
  std::vector<Handlung> handlungen;
  std::vector<int> gewaehlt;
};

struct Auswahl : Spieler {
  // All cases run in one session, so entries and box choices live on into the next case. Some
  // cases rely on that: the second "4,5 1" in Elemente still picks by results because the case
  // before it chose so. Whoever moves or removes a case must look at those behind it.
  static void pruefen(int schluessel, const std::vector<Fall>& faelle) {
    std::vector<Handlung> alle = {[schluessel] {
      dialog_anlegen(merker);
      dialog_oeffnen(schluessel);
      Ergebnis_schreiben(1);
    }};
    for (const Fall& f : faelle) {
      // Otherwise a case that picks nothing would find the list of the case before.
      alle.push_back([] { gewaehlt.clear(); });
      alle.insert(alle.end(), f.handlungen.begin(), f.handlungen.end());
      // f is held by reference, which works because the steps run inside spielen below, while
      // faelle still exists. The last step of the case names it in a failure.
      alle.push_back([&f] { EXPECT_EQ(gewaehlt, f.gewaehlt) << f.handlungen.back().text; });
    }
    spielen(netz, alle);
  }
};

// A range may run backwards, doubles count once and unknown numbers drop out: "4:2 1" gives 1 to
// 4, and "5 5 99" gives 5. With the triangles switched off the set RAND still brings triangle 5,
// while A leaves it out.
TEST_F(Auswahl, Elemente) {
  // "4,5 1" is the range from 1 to 4.5, with a decimal comma. By nodes only square 1 fits, as its
  // values are 1 to 4. Square 2 has the values 2, 5, 6 and 3: two are too large, but their mean is
  // 16 / 4 = 4, so it joins when the result is a mean.
  pruefen(elementdialog, {{{"EY_Elementauswahl = 4:2 1"}, {1, 2, 3, 4}},
                          {{"EY_Elementauswahl = 3 : 4"}, {3, 4}},
                          {{"EY_Elementauswahl = 5 5 99"}, {5}},
                          {{"EY_Elementauswahl = 77"}, {}},
                          {{"EY_Elementauswahl = a"}, {1, 2, 3, 4, 5}},
                          {{"EY_Elementauswahl = S"}, {1, 2, 4, 5}},
                          {{"CX_Elementauswahl1 = Property", "CX_Elementauswahl2 = BLECH"}, {1, 2, 3, 4}},
                          {{"CX_Elementauswahl1 = Ergebnisse", "EY_Elementauswahl = 4,5 1"}, {1}},
                          {{[] { Ergebniskey_schreiben(239); }, "EY_Elementauswahl = 4,5 1"}, {1, 2}},  // the mean density
                          {{"CB_ElementauswahlDreieck", "CX_Elementauswahl1 = Elementset", "CX_Elementauswahl2 = RAND"}, {1, 5}},
                          {{"CX_Elementauswahl1 = Elementnummer", "EY_Elementauswahl = A"}, {1, 2, 3, 4}}});
}

TEST_F(Auswahl, Knoten) {
  // The limits of a result range may stand in either order: "3.5 2" takes the nodes with the
  // values 2 and 3.
  pruefen(knotendialog, {{{"EY_Knotenauswahl = 12:10 3"}, {3, 10, 11, 12}},
                         {{"EY_Knotenauswahl = s"}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}},
                         {{"CX_Knotenauswahl1 = Knotenset", "CX_Knotenauswahl2 = ECKEN"}, {2, 5}},
                         {{"CX_Knotenauswahl1 = Ergebnisse", "EY_Knotenauswahl = 3.5 2"}, {2, 3}},
                         {{[] { Ergebniskey_schreiben(599); }, "EY_Knotenauswahl = 3.5 2"}, {}}});
}

// Of the 12 only its 1 has room, which is another node.
TEST_F(Auswahl, VolleListeEndetVorDerHalbenNummer) {
  std::string liste = "EY_Knotenauswahl = ";
  // Fifty times five characters are 250, so "5 6 1" fills the 255 and the 2 is cut off. Node 1
  // exists and would be a wrong pick, therefore the list ends behind 6. There is no node 1000, so
  // the filling itself picks nothing.
  for (int i = 0; i < 50; ++i) liste += "1000 ";
  const Spiel spiel = spielen(netz, {[] { dialog_anlegen(merker), dialog_oeffnen(knotendialog); }, liste + "5 6 12"});
  EXPECT_EQ(gewaehlt, (std::vector{5, 6}));
  EXPECT_EQ(spiel.meldungen, nachrichten("hoechstens 255 Zeichen, die Liste in zwei Teilen eingeben\n"
                                         "hoechstens 255 Zeichen, es fehlt noch die Liste hinter Nummer 6"));
}

// The legend has no room for all digits: 52.0004 reads 52.00 there, and 206904.4 reads 206904 between neighbours.
TEST_F(Auswahl, GrenzenWieInDerLegende) {
  const auto werte_ab = [](float null) {
    return [null] {
      for (int k = 1; k <= knoten_anzahl(); ++k) *knotenprepostergebnis(k) = null + 4 * static_cast<float>(k);
      // The extremes must fit the loop above: 4 * 1 and 4 * 13 above null, for the 13 nodes of
      // netz().
      Ergebnisminimum_schreiben(null + 4), Ergebnismaximum_schreiben(null + 52);
    };
  };
  // Node 13 has 52.0004 and then 206904.4, a little more than the typed limit, and still belongs
  // to the range. The last range ends at 206800, below the smallest value 206856.4, so rounding
  // must not reach that far.
  pruefen(knotendialog, {{{"CX_Knotenauswahl1 = Ergebnisse", werte_ab(0.0004f), "EY_Knotenauswahl = 48 52.00"}, {12, 13}},
                         {{werte_ab(206852.4f), "EY_Knotenauswahl = 206900 206904"}, {12, 13}},
                         {{"EY_Knotenauswahl = 206000 206800"}, {}}});
}

// Whoever saves behind typed numbers means them. Unknown ones stop it, and stay to be mended.
TEST_F(Auswahl, GetipptesGiltAuchOhneReturn) {
  // Empties the entry, types into it and presses save at once. No Return comes between, and that
  // is the point of the test.
  const auto speichern_nach = [](Text entry, Text text) {
    return [=] {
      kwEntry_Text_setzen(entry, "");
      druecken(entry);
      tippen(text);
      druecken("BT_MenuSpeichern");
    };
  };
  const auto verlassen = [] { druecken("BT_MenuVerlassen"); };
  // A refused save leaves all five elements and the typed 77, so that the user can mend it.
  const auto unveraendert = [] {
    EXPECT_EQ(element_anzahl(), 5);
    EXPECT_EQ(text_lesen("EY_Elementauswahl"), "77");
  };
  // The counts build on each other. The typed coordinates make node 14 out of 13, "14 99" merges
  // nothing because 99 is unknown, and three nodes between 1 and 2 make 17.
  const Spiel spiel = spielen(netz, {"MI_KnotenErzeugenKoordinaten",
                                     speichern_nach("EY_KnotenXYZKoordinaten", "7 8 9"),
                                     [] { EXPECT_EQ(knoten_anzahl(), 14); },
                                     verlassen,
                                     "MI_ElementLoeschen",
                                     speichern_nach("EY_Elementauswahl", "77"),
                                     unveraendert,
                                     speichern_nach("EY_Elementauswahl", "2"),
                                     [] { EXPECT_EQ(element_anzahl(), 4); },
                                     verlassen,
                                     "MI_KnotenVerschmelzen",
                                     "CX_KnotenverschmelzenAuswahl = Knotenpaar",
                                     speichern_nach("EY_KnotenverschmelzenKnotenpaar", "14 99"),
                                     [] { EXPECT_EQ(knoten_anzahl(), 14); },
                                     verlassen,
                                     "MI_KnotenErzeugenZwischenknoten",
                                     "EY_ZwischenknotenAnzahl = ",
                                     "EY_ZwischenknotenKnoten = 1 2",
                                     speichern_nach("EY_ZwischenknotenAnzahl", "3"),
                                     [] { EXPECT_EQ(knoten_anzahl(), 17) << "refused before, now whole"; }});
  EXPECT_EQ(spiel.meldungen, nachrichten("es sind keine Elemente ausgewaehlt\nein oder zwei Knoten existieren nicht\n"
                                         "die Anzahl der Zwischenknoten muss angegeben werden\n"));
}

// With the mouse. Nodes 1 2 5 .. stand in a row, 4 3 6 .. above them.
TEST_F(Auswahl, ElementeImBild) {
  const std::vector<Handlung> vieleck = {"Klick Punkt 20 300", "Klick Punkt 240 300", "Klick Punkt 240 450",
                                         "Klick Punkt 20 450", "Rechtsklick",         "MI_OK"};
  // For the loop only the corners 1, 5, 6 and 4 are clicked; the nodes 2 and 3 on its way are
  // found, and squares 1 and 2 lie inside. The edge angle also ends at square 2, because the third
  // one is hidden.
  pruefen(elementdialog, {{{"Klick Element 2"}, {2}},
                          {{"Klick Element 3"}, {}},
                          {{"CX_Elementauswahl1 = Box", "Rahmen Knoten 1 6"}, {1, 2, -1}},
                          {{"CX_Elementauswahl1 = Polygonzug"}, {}},
                          {vieleck, {1, 2, -1}},
                          {{"CX_Elementauswahl1 = Knotenschleife", "Klick Knoten 1", "Klick Knoten 5", "Klick Knoten 6",
                            "Klick Knoten 4", "Rechtsklick", "MI_OK"},
                           {1, 2}},
                          {{"CX_Elementauswahl1 = Property", "Klick Element 1"}, {1, 2, 3, 4}},
                          {{"BT_Flaechenkanten", "CX_Elementauswahl1 = Kantenwinkel", "Klick Element 1"}, {1, 2}}});
}

TEST_F(Auswahl, KnotenImBild) {
  // A chain needs only its ends: clicks on 1 and 5 bring node 2 between them as well. The last
  // case takes the nodes 1 to 6 of the two squares before the hidden one.
  pruefen(knotendialog,
          {{{"Klick Knoten 5"}, {5}},
           {{"Klick Punkt 500 50"}, {}},
           {{"CX_Knotenauswahl1 = Box", "Rahmen Knoten 1 5"}, {1, 2, 5}},
           {{"CX_Knotenauswahl1 = Knotenzug", "Klick Knoten 1", "Klick Knoten 5", "Rechtsklick", "MI_OK"}, {1, 2, 5}},
           {{"BT_Flaechenkanten", "CX_Knotenauswahl1 = Kantenwinkel", "Klick Element 1"}, {1, 2, 3, 4, 5, 6}}});
}

// All edges are drawn at first. The angle between faces counts, not what is drawn.
TEST_F(Auswahl, KantenwinkelFragtDieFlaechen) {
  const auto flaeche = [](int dialog, const char* art, const char* klick, std::size_t anzahl) {
    return std::vector<Handlung>{[=] { dialog_anlegen(merker), dialog_oeffnen(dialog); }, art, klick,
                                 [=] { EXPECT_EQ(gewaehlt.size(), anzahl); }};
  };
  // The flat mesh of 4 by 4 squares is one face with 5 * 5 = 25 nodes.
  spielen([] { Pruefnetz().gitter(104, 4, 4); },
          flaeche(knotendialog, "CX_Knotenauswahl1 = Kantenwinkel", "Klick Element 6", 25));
  // A face of the cube has 4 * 4 = 16 elements, and the pick must end at its edges.
  spielen([] { Pruefnetz().wuerfel(112, 4); },
          flaeche(elementdialog, "CX_Elementauswahl1 = Kantenwinkel", "Klick Element 54", 16));
}

// Squares 1 to 16; nodes 1 2 5 7 9 stand in the first row, 4 3 6 8 10 above them.
void blech() { Pruefnetz().gitter(104, 4, 4); }
// Both numbers are checked together, so a refused save shows as a model that hasn't changed.
Handlung haben(int elemente, int bedingungen) {
  return [=] {
    EXPECT_EQ(element_anzahl(), elemente);
    EXPECT_EQ(randbedingungen_anzahl(), bedingungen);
  };
}
// Counts what is picked but not saved: the entries of the pick, and the corners of an open
// polygon, which are stored as two numbers each.
Handlung warten(int eintraege, int ecken) {
  return [=] {
    EXPECT_EQ(prepost_anzahl(), eintraege);
    EXPECT_EQ(ausschnitt_lesen()[1], 2 * ecken);
  };
}

// OK finishes a chain, a loop or a polygon that is begun, and Undo takes back its last step. What can't be finished stays.
TEST_F(Auswahl, BegonnenesGehtNichtVerloren) {
  constexpr const char *offen = "die Umrandung ist nicht geschlossen", *schleife = "CX_Elementauswahl1 = Knotenschleife",
                       *polygon = "CX_Elementauswahl1 = Polygonzug";
  // In the third case the typed element 16 and the first node of the loop are two entries. Save
  // refuses the open loop, Undo takes the node back, and the next save deletes element 16, which
  // leaves 15. In the fourth one "1:5" is a single entry, so three Undos take back two corners and
  // then all five elements.
  const struct {
    std::vector<Handlung> handlungen;
    std::string meldungen;
  } faelle[] = {
      {{"MI_LagerungBearbeiten", "CX_Knotenauswahl1 = Knotenzug", "Klick Knoten 1", "Klick Knoten 5", "BT_MenuSpeichern",
        haben(16, 3),
        [] {
          // Conditions count from 1, so the 0 in front only fills the place of index 0. The nodes
          // are 1, 2 and 5.
          for (const int i : {1, 2, 3}) EXPECT_EQ(randbedingungen_lesen(i)[2], (std::array{0, 1, 2, 5})[i]);
          EXPECT_TRUE(Randbedingungen_lesen() & ZEIGE_LAGER);
        }},
       ""},
      {{"MI_ElementLoeschen", schleife, "Klick Knoten 1", "Klick Knoten 5", "Klick Knoten 6", "Klick Knoten 4",
        "BT_MenuSpeichern", haben(14, 0)},
       ""},
      {{"MI_ElementLoeschen", "EY_Elementauswahl = 16", schleife, "Klick Knoten 1", "BT_MenuSpeichern", haben(16, 0),
        warten(2, 0), "BT_ElementauswahlUndo", "BT_MenuSpeichern", haben(15, 0)},
       offen},
      {{"MI_ElementLoeschen", "EY_Elementauswahl = 1:5", polygon, "Klick Punkt 20 300", "Klick Punkt 240 300", "BT_MenuSpeichern",
        haben(16, 0), warten(1, 2), "BT_ElementauswahlUndo", warten(1, 1), "BT_ElementauswahlUndo", warten(1, 0),
        "BT_ElementauswahlUndo", warten(0, 0)},
       offen},
      {{"MI_ElementLoeschen", polygon, "Klick Punkt 1 1", "Klick Punkt 9 1", "Klick Punkt 9 9", "BT_MenuSpeichern", haben(16, 0),
        warten(0, 3)},
       "es sind keine Elemente ausgewaehlt"},
      {{"MI_ElementLoeschen", schleife, "Klick Knoten 1", "Klick Knoten 5", "CX_Elementauswahl1 = Box", warten(0, 0)}, ""},
  };
  for (const auto& f : faelle) EXPECT_EQ(spielen(blech, f.handlungen).meldungen, nachrichten(f.meldungen));
}

// A release that belongs to a menu, or to a drag that was to turn the part, is no click.
TEST_F(Auswahl, KnotenNurDurchKlick) {
  // With a distance of 0 only the release comes, without a press. Otherwise the press lies that
  // many pixels to the right of the node: 30 are a drag and pick nothing, 3 still count as a
  // click.
  const auto loslassen_bei = [](int knoten, int abstand) {
    return [=] {
      const Bildort ort = bildort(knotenkoordinaten(knoten));
      const int x = static_cast<int>(std::lround(ort.x)), y = static_cast<int>(std::lround(ort.y));
      if (abstand) kwRueckrufe.kwUserOpenGL_Mausevent("OpenGL", {MAUS_DRUECKEN, MAUS_LINKS, MAUS_LINKS, x + abstand, y});
      kwRueckrufe.kwUserOpenGL_Mausevent("OpenGL", {MAUS_LOSLASSEN, MAUS_LINKS, MAUS_LINKS, x, y});
    };
  };
  spielen(blech, {"MI_KnotenInfoAnzahl", loslassen_bei(5, 0), warten(0, 0), loslassen_bei(5, 30), warten(0, 0),
                  loslassen_bei(5, 3), warten(1, 0)});
}

}  // namespace
}  // namespace korvex
