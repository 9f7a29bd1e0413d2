// What was typed in the window is what the solver takes: each dialog against a deck written by hand, row by row of the results.
#include <cmath>
#include <numeric>
#include <utility>

#include "formats/abaqus.h"
#include "formats/abaqus_schreiben.h"
#include "laeufe/lauf.h"
#include "model/ausgabewahl.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// The name has to match MATERIAL=Stahl in the sections and the entry that the dialogs choose.
const std::string stahl = "*MATERIAL, NAME=Stahl\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n";
// Closes the step, so it always comes last when a deck is put together.
const std::string ende = "*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";

// Cells and lengths along x, y and z. Node and element numbers run along x first.
std::string quader(std::array<int, 3> n, std::array<double, 3> l, int nummer = 0, double x0 = 0) {
  // `nummer` is added to node and element numbers alike and `x0` moves the block along x, so that
  // two blocks can stand in one deck without sharing a number.
  std::ostringstream deck;
  // Nodes in a row along x and in a layer of equal z. With cells {10, 1, 1} these are 11 and 22:
  // the end x = 0 then has the nodes 1, 12, 23, 34 and the far end 11, 22, 33, 44, numbers that
  // recur in the tests below.
  const int zeile = n[0] + 1, lage = zeile * (n[1] + 1);
  deck << "*NODE\n";
  for (int k = 0; k < lage * (n[2] + 1); ++k)
    deck << nummer + k + 1 << ", " << x0 + l[0] * (k % zeile) / n[0] << ", " << l[1] * (k / zeile % (n[1] + 1)) / n[1] << ", "
         << l[2] * (k / lage) / n[2] << "\n";
  deck << "*ELEMENT, TYPE=C3D8, ELSET=V\n";
  for (int e = 0; e < n[0] * n[1] * n[2]; ++e) {
    // The element's node with the lowest number. There is one node more than cells per row, hence
    // the steps of `zeile` and `lage`. With cells {2, 2, 2}, e = 3 gives 1 + 1 + 3 * 1 + 9 * 0 =
    // 5.
    const int a = nummer + 1 + e % n[0] + zeile * (e / n[0] % n[1]) + lage * (e / n[0] / n[1]);
    deck << nummer + e + 1;
    // Once around the lower face, then the same in the layer above. The sides of the element
    // follow from this order; side 4 is the one towards larger x, which the tests with pressure
    // load.
    for (const int b : {a, a + lage}) deck << ", " << b << ", " << b + 1 << ", " << b + zeile + 1 << ", " << b + zeile;
    deck << "\n";
  }
  return deck.str();
}
// Replaces the letter behind the first "ELSET=", six characters further on. The deck must contain
// ELSET=V; later places, such as a section line, keep their V.
std::string mit_elset(std::string deck, const std::string& name) { return deck.replace(deck.find("ELSET=V") + 6, 1, name); }
// Built from `stahl`, which has to be defined above it: constants of one file are initialized in
// the order in which they stand.
const std::string solid = "*SOLID SECTION, ELSET=V, MATERIAL=Stahl\n" + stahl;
// Two separate bars of length 10 and section 1. That keeps the sums short: 0.01 of stretch gives
// 210000 * 0.01 / 10 = 210, and 100 N lengthen a bar by 100 * 10 / 210000.
const std::string staebe =
    "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 0., 5., 0.\n4, 10., 5., 0.\n"
    "*ELEMENT, TYPE=T3D2, ELSET=V\n1, 1, 2\n2, 3, 4\n*SOLID SECTION, ELSET=V, MATERIAL=Stahl\n1.\n" +
    stahl;

void deck_oeffnen(const std::string& pfad) {
  // Set before the deck is read, as it is to be read for the window and not for a computation.
  parameter_schreiben(P_PREPOST, 1);
  EXPECT_EQ(eingabedatei_lesen(pfad), 0);
  einlesen_daten_anpassen(0, 0, {});
}

std::string deck_des_fensters(const std::string& pfad) {
  // The marks are needed just while the deck is written and are taken back at once, so they don't
  // stay in the model for the next action.
  ausgabegroessen_markieren(1);
  EXPECT_EQ(ausgabedatei_schreiben(pfad), 1);
  ausgabegroessen_markieren(0);
  return dateiinhalt(pfad);
}

struct Dialoglaeufe : Spieler {
  static void stahl_geben() {  // to a single property of solids
    ausfuehren("TI_Material");
    ausfuehren("MI_Material1Stahl");
  }
  // The decks that a model makes after these actions, in German and in English.
  static std::vector<std::string> bedienen(const std::string& deck, std::vector<Handlung> handlungen) {
    // This run computes nothing; it lends its folder, which has to last until the decks have been
    // read back.
    const Lauf ordner;
    const std::string pfad = ordner.ordner / "modell.inp";
    std::ofstream(pfad) << deck;
    std::vector<std::string> decks;
    // Appended as the last action, so that it writes the model as the others left it. The list is
    // a copy and the caller's stays as it was. It is played once per language and adds one deck
    // each time.
    handlungen.push_back([&] { decks.push_back(deck_des_fensters(ordner.ordner / "neu.inp")); });
    // A message that the window shows during the actions fails the test, even if the deck looks
    // right.
    EXPECT_EQ(spielen([&] { deck_oeffnen(pfad); }, handlungen).meldungen, "");
    return decks;
  }
};

// The largest absolute value of one component over the rows of a result block, and 0 if there are
// none. Components count from 0, so 0 is x for displacements.
double groesste(const Lauf& lauf, int block, std::size_t komponente) {
  double wert = 0;
  for (const Lauf::Zeile& z : lauf.zeilen(block)) wert = std::max(wert, std::abs(z.werte[komponente]));
  return wert;
}

// Each load acts in its own load case, and stays there when its value is corrected.
TEST_F(Dialoglaeufe, LastenBleibenInIhremLastfall) {
  // LF1 is 1 at time 1 and 0 at time 2, LF2 the other way round, so a load with one of these
  // curves acts in just one of the two load cases.
  const std::string modell = quader({10, 1, 1}, {100, 10, 10}) + solid +
                             "*BOUNDARY\n1, 1, 3\n12, 1, 3\n23, 1, 3\n34, 1, 3\n"
                             "*AMPLITUDE, NAME=LF1, DEFINITION=TABULAR\n1., 1., 2., 0.\n"
                             "*AMPLITUDE, NAME=LF2, DEFINITION=TABULAR\n1., 0., 2., 1.\n"
                             "*STEP\n*PARAMETER, LOADCASES\n*STATIC\n1., 2.\n";
  // In the first case four nodes carry -12.5 under LF1 and -25 under LF2, so the reactions are 50
  // and 100. In the second a pressure of 1 on a face of 100 is corrected to 2 without choosing the
  // curve again: 200 and 0 show that it was replaced, not added, and kept LF1.
  const struct {
    std::vector<Handlung> handlungen;
    std::array<double, 2> kraefte;
  } faelle[] = {
      {{"MI_KraftBearbeiten", "EY_LagerungXVerschiebung = -12.5", "CX_LagerungFunktion = LF1", "EY_Knotenauswahl = 11 22 33 44",
        "BT_MenuSpeichern", "EY_LagerungXVerschiebung = -25", "CX_LagerungFunktion = LF2", "EY_Knotenauswahl = 11 22 33 44",
        "BT_MenuSpeichern"},
       {50, 100}},
      {{"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 4", "EY_FlaechenlastDruck = 1", "CX_FlaechenlastFunktion = LF1",
        "EY_Elementauswahl = 10", "BT_MenuSpeichern", "BT_MenuVerlassen", "MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 4",
        "EY_FlaechenlastDruck = 2", "EY_Elementauswahl = 10", "BT_MenuSpeichern"},
       {200, 0}}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(bedienen(modell + ende, f.handlungen).at(0)), 0) << lauf.protokoll;
    // The index of the load case counts from 0, in the results as in `kraefte`.
    for (int fall = 0; fall < 2; ++fall) EXPECT_NEAR(lauf.summe(EB_REAKTIONSKRAFT, 0, fall), f.kraefte[fall], 1e-3);
  }
}

TEST_F(Dialoglaeufe, EingegebenesIstGerechnetes) {
  const std::string block = quader({10, 1, 1}, {100, 10, 10}) + solid;
  // Each case enters a model in two ways, through the dialogs and as lines of a deck. Comparing
  // both finds wrong entries; the measured value guards against both being wrong in the same way.
  const struct {
    const char* name;
    std::string modell;
    std::vector<Handlung> handlungen;
    std::string von_hand;  // the same in a deck
    // A plain function pointer, so the lambdas in the table must not capture anything.
    double (*messen)(const Lauf&);
    // From theory. Gravity: 7.85e-9 * 9810 * 10000 = 0.770085, against the load. Inertia relief:
    // 1000 N on a section of 100 fall off evenly towards the free end, and the middle of element 5
    // at x = 45 is left with 4.5. Surface loads: the pressure =$z is 2.5 and 7.5 at the middle of
    // the sides, each of 25, so 2 * 2.5 * 25 + 2 * 7.5 * 25 = 500.
    double soll;
    // A share of the largest value in the component. Left at 0 it demands rows that are equal to
    // the last digit.
    double abweichung = 0;  // of the rows
  } faelle[] = {
      {"supports",
       staebe,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 3 4", "EY_LagerungXVerschiebung = 0,01", "EY_Knotenauswahl = 2",
        "BT_MenuSpeichern"},
       "*BOUNDARY\n1, 1, 3\n3, 1, 3\n4, 1, 3\n2, 2, 3\n2, 1, 1, 0.01\n",
       [](const Lauf& l) { return groesste(l, EB_ELEMENTSPANNUNG, 0); },
       210},
      {"forces",
       staebe,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 3", "EY_LagerungXVerschiebung = ", "EY_Knotenauswahl = 2 4",
        "BT_MenuSpeichern", "MI_KraftBearbeiten", "EY_LagerungXVerschiebung = 1e2", "EY_Knotenauswahl = 2", "BT_MenuSpeichern"},
       "*BOUNDARY\n1, 1, 3\n3, 1, 3\n2, 2, 3\n4, 2, 3\n*CLOAD\n2, 1, 100.\n",
       [](const Lauf& l) { return groesste(l, EB_VERSCHIEBUNG, 0); },
       100 * 10 / 210000.},
      {"cylindrical supports",
       block,
       {"MI_LagerungBearbeiten",
        "EY_LagerungXVerschiebung = ",
        "EY_LagerungZVerschiebung = ",
        "EY_Knotenauswahl = 1:11 23:33",
        "BT_MenuSpeichern",
        "CX_LagerungTyp = zylindrische Lagerung",
        "EY_LagerungAchsenstuetzpunkt = 0 0 0",
        "RB_LagerungZAchse",
        "EY_Knotenauswahl = 2 24",
        "BT_MenuSpeichern",
        "CX_LagerungTyp = translatorische Lagerung",
        "EY_LagerungXVerschiebung = ",
        "EY_LagerungZVerschiebung = ",
        "EY_LagerungYVerschiebung = 0",
        "EY_Knotenauswahl = 2 24",
        "BT_MenuSpeichern",
        "MI_KraftBearbeiten",
        "EY_LagerungXVerschiebung = 100",
        "EY_Knotenauswahl = 11 22 33 44",
        "BT_MenuSpeichern"},
       "*NSET, NSET=Y, GENERATE\n1, 11\n23, 33\n*BOUNDARY\nY, 2, 2\n2, 1, 1\n24, 1, 1\n2, 3, 3\n24, 3, 3\n*CLOAD\n11, 1, 100.\n22, 1, 100.\n33, 1, 100.\n44, 1, 100.\n",
       [](const Lauf& l) { return l.werte(EB_ELEMENTSPANNUNG).at(8)[0]; },
       4,
       1e-6},
      {"surface loads",
       quader({2, 2, 2}, {10, 10, 10}) + solid,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 4 7 10 13 16 19 22 25", "BT_MenuSpeichern", "MI_FlaechenlastBearbeiten",
        "EY_FlaechenlastSeite = 4", "EY_FlaechenlastDruck = =$z", "EY_Elementauswahl = 2 4 6 8", "BT_MenuSpeichern"},
       "*NSET, NSET=X, GENERATE\n1, 25, 3\n*BOUNDARY\nX, 1, 3\n*DLOAD\n2, P4, 2.5\n4, P4, 2.5\n6, P4, 7.5\n8, P4, 7.5\n",
       [](const Lauf& l) { return l.summe(EB_REAKTIONSKRAFT, 0); },
       500},
      {"gravity",
       block,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 12 23 34", "BT_MenuSpeichern", "MI_SchwerkraftBearbeiten",
        "EY_SchwerkraftXWert = 9810", "EY_Elementauswahl = A", "BT_MenuSpeichern"},
       "*BOUNDARY\n1, 1, 3\n12, 1, 3\n23, 1, 3\n34, 1, 3\n*ELSET, ELSET=ALLE, GENERATE\n1, 10\n*DLOAD\nALLE, GRAV, 9810., 1., 0., 0.\n",
       [](const Lauf& l) { return l.summe(EB_REAKTIONSKRAFT, 0); },
       -0.770085},
      {"temperatures",
       block,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1", "EY_LagerungXVerschiebung = ", "EY_Knotenauswahl = 11",
        "EY_LagerungZVerschiebung = ", "EY_Knotenauswahl = 23", "BT_MenuSpeichern", "MI_TemperaturBearbeiten",
        "EY_TemperaturWert = 100", "EY_Knotenauswahl = A", "BT_MenuSpeichern"},
       "*NSET, NSET=ALLE, GENERATE\n1, 44\n*BOUNDARY\n1, 1, 3\n11, 2, 3\n23, 2, 2\n*TEMPERATURE\nALLE, 100.\n",
       [](const Lauf& l) { return groesste(l, EB_VERSCHIEBUNG, 0); },
       0.12},
      {"contacts",
       quader({5, 1, 1}, {50, 10, 10}) + quader({5, 1, 1}, {50, 10, 10}, 100, 50) +
           "*NSET, NSET=S\n101, 107, 113, 119\n*NSET, NSET=M\n6, 12, 18, 24\n" + solid,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 7 13 19", "BT_MenuSpeichern", "MI_Kontakt1Neu", "EY_KontaktName = K",
        "CX_KontaktSlave = S", "CX_KontaktMaster = M", "BT_MenuSpeichern", "MI_KraftBearbeiten", "EY_LagerungXVerschiebung = 100",
        "EY_Knotenauswahl = 106 112 118 124", "BT_MenuSpeichern"},
       "*CONTACT, NAME=K, FIXED\nS, M\n*BOUNDARY\n1, 1, 3\n7, 1, 3\n13, 1, 3\n19, 1, 3\n*CLOAD\n106, 1, 100.\n112, 1, 100.\n118, 1, 100.\n124, 1, 100.\n",
       [](const Lauf& l) { return l.summe(EB_REAKTIONSKRAFT, 0); },
       -400},
      {"meshes that do not fit",
       quader({5, 1, 1}, {50, 10, 10}) + mit_elset(quader({4, 2, 2}, {50, 10, 10}, 100, 50), "W") +
           "*ELSET, ELSET=GROB\n5\n*ELSET, ELSET=FEIN\n101, 105, 109, 113\n*SOLID SECTION, ELSET=W, MATERIAL=Stahl\n" + solid,
       {"MI_ElementErzeugenInkompatibel", "CX_ElementinkompatibelProperty = V", "EY_ElementinkompatibelAbstand = 0,1",
        "EY_Elementauswahl = 101:116", "BT_MenuSpeichern", "MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 7 13 19",
        "BT_MenuSpeichern", "MI_KraftBearbeiten", "EY_LagerungXVerschiebung = ", "EY_LagerungZVerschiebung = -100",
        "EY_Knotenauswahl = 125", "BT_MenuSpeichern"},
       "*SURFACE, NAME=M, TYPE=ELEMENT\nGROB, S4\n*SURFACE, NAME=S, TYPE=ELEMENT\nFEIN, S6\n*TIE, NAME=T, ADJUST=NO\nS, M\n"
       "*BOUNDARY\n1, 1, 3\n7, 1, 3\n13, 1, 3\n19, 1, 3\n*CLOAD\n125, 3, -100.\n",
       [](const Lauf& l) { return l.summe(EB_REAKTIONSKRAFT, 2); },
       100},
      {"inertia relief",
       block,
       {"MI_InertiaBearbeiten", "CB_InertiaReliefxTranslation", "CB_InertiaReliefyTranslation", "CB_InertiaReliefzTranslation",
        "CB_InertiaReliefxDrehung", "CB_InertiaReliefyDrehung", "CB_InertiaReliefzDrehung", "BT_MenuSpeichern",
        "MI_KraftBearbeiten", "EY_LagerungXVerschiebung = 250", "EY_Knotenauswahl = 11 22 33 44", "BT_MenuSpeichern"},
       "*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n*CLOAD\n11, 1, 250.\n22, 1, 250.\n33, 1, 250.\n44, 1, 250.\n",
       [](const Lauf& l) { return l.werte(EB_ELEMENTSPANNUNG).at(5)[0]; },
       4.5},
      {"equations",
       staebe,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 3", "EY_LagerungXVerschiebung = ", "EY_Knotenauswahl = 2 4",
        "BT_MenuSpeichern", "MI_MultipointBearbeiten", "TB_MultipointGleichungen = 2  1  1.0;4  1  -1", "BT_MenuSpeichern",
        "MI_KraftBearbeiten", "EY_LagerungXVerschiebung = 100", "EY_Knotenauswahl = 2", "BT_MenuSpeichern"},
       "*EQUATION\n2\n2, 1, 1., 4, 1, -1.\n*BOUNDARY\n1, 1, 3\n3, 1, 3\n2, 2, 3\n4, 2, 3\n*CLOAD\n2, 1, 100.\n",
       [](const Lauf& l) { return l.werte(EB_VERSCHIEBUNG).at(4)[0]; },
       50 * 10 / 210000.},
  };
  // Put before the loads on both sides, so that the two runs differ in nothing but the way the
  // loads were entered.
  const std::string schritt = "*STEP\n*PARAMETER, ITERATION=2\n*STATIC\n";
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    const std::vector<std::string> decks = bedienen(f.modell + schritt + ende, f.handlungen);
    ASSERT_EQ(decks.size(), 2u);
    // The language may change labels but not the deck. As both are equal, it is enough to compute
    // the first.
    EXPECT_EQ(decks[0], decks[1]);
    Lauf fenster, hand;
    ASSERT_EQ(fenster.rechnen(decks[0]), 0) << fenster.protokoll << decks[0];
    ASSERT_EQ(hand.rechnen(f.modell + schritt + f.von_hand + ende), 0) << hand.protokoll;
    // Not compared with 0, because a deck written by hand may draw warnings too; the window must
    // not add or lose one.
    EXPECT_EQ(fenster.anzahl("WARNING"), hand.anzahl("WARNING")) << fenster.protokoll << decks[0];
    // The floor of 1e-9 keeps the tolerance from vanishing for a tiny expected value.
    EXPECT_NEAR(f.messen(fenster), f.soll, std::max(1e-4 * std::abs(f.soll), 1e-9)) << decks[0];
    for (const int block : {EB_VERSCHIEBUNG, EB_REAKTIONSKRAFT, EB_ELEMENTSPANNUNG}) {
      if (f.abweichung > 0 && block == EB_REAKTIONSKRAFT) continue;  // a cylinder holds by a coupling
      const auto ist = fenster.zeilen(block), soll = hand.zeilen(block);
      // The rows are compared by position, so their number has to agree before the second list is
      // indexed with the first one's length.
      ASSERT_EQ(ist.size(), soll.size());
      for (std::size_t i = 0; i < ist.size(); ++i)
        for (std::size_t k = 0; k < ist[i].werte.size(); ++k)
          ASSERT_NEAR(ist[i].werte[k], soll[i].werte[k], f.abweichung * groesste(hand, block, k))
              << "block " << block << ", " << ist[i].nummer;
    }
  }
}

// From a bare mesh to a computed stress: a cantilever, pulled down at its end with 100 N. The manual leads its reader this way
// and names the results.
TEST_F(Dialoglaeufe, VomNetzZurSpannung) {
  Lauf lauf;
  // The mesh is opened as a copy in the folder of the run, so the example itself isn't touched.
  const std::string pfad = lauf.ordner / "netz.bdf";
  std::filesystem::copy_file(std::string(KORVEX_QUELLE) + "/examples/netz.bdf", pfad);
  std::string deck;
  const auto deck_schreiben = [&] {
    ausgaben_vorgeben();  // as before every run from the window
    deck = deck_des_fensters(lauf.ordner / "neu.inp");
  };
  // The actions build on each other: material, supports, forces, and the deck at the end. The
  // choice Box set for the supports is put back to Knotennummer before numbers are typed for the
  // force. An entry that begins with "=" is computed: -100/21 on each of 21 nodes makes the 100 N.
  const std::vector<Handlung> weg = {stahl_geben,
                                     "MI_LagerungBearbeiten",
                                     "MI_Klein",
                                     "CX_Knotenauswahl1 = Box",
                                     "Rahmen Knoten 5 21",
                                     "BT_MenuSpeichern",
                                     "MI_KraftBearbeiten",
                                     "CX_Knotenauswahl1 = Knotennummer",
                                     "EY_LagerungYVerschiebung = =-100/21",
                                     "EY_Knotenauswahl = 2001:2099",
                                     "BT_MenuSpeichern",
                                     deck_schreiben};
  // Played in one language, as the actions fill a single `deck`. The import returns a positive
  // number when it succeeded.
  const Spiel spiel = einmal_spielen(
      DEUTSCH, [&] { EXPECT_GT(modell_importieren(pfad), 0); }, weg);
  EXPECT_EQ(spiel.meldungen, "");
  // The deck was written while the window was being played; the solver gets its text and not the
  // model.
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll << deck;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG).at(2023)[1], -0.189, 0.0005);
  EXPECT_NEAR(lauf.werte(EB_KNOTENSPANNUNG).at(1043)[0], 30, 0.05);
}

// A box around a bar heats all of its nodes, those between the corners too: it grows by 1.2e-5 * 100 * 100 mm, and by a bit more
// at the clamped end, which can't become thicker.
TEST_F(Dialoglaeufe, BoxErwaermtAlleKnoten) {
  Lauf lauf;
  std::string deck;
  const Spiel spiel =
      einmal_spielen(DEUTSCH, [&] { EXPECT_GT(modell_importieren(std::string(KORVEX_QUELLE) + "/examples/netz.bdf"), 0); },
                     {"TI_Material", "MI_Material1Stahl", [] { ausfuehren("TI_Prop_" + std::string(propertyname(1))); },
                      "MI_Property2Bearbeiten", "CX_PropertyMaterial = Stahl", "BT_MenuSpeichern", "MI_LagerungBearbeiten",
                      "MI_Klein", "CX_Knotenauswahl1 = Box", "Rahmen Knoten 5 21", "BT_MenuSpeichern", "MI_TemperaturBearbeiten",
                      "EY_TemperaturWert = 100", "Rahmen Knoten 1 321", "BT_MenuSpeichern",
                      [&] {
                        // Entry 1 of a boundary condition is its kind. A comparison adds 0 or 1,
                        // so the sum equals the number of nodes if each got its temperature once;
                        // a box that caught just the corners would give less.
                        int warme = 0;
                        for (int i = 1; i <= randbedingungen_anzahl(); ++i) warme += randbedingungen_lesen(i)[1] == R_TEMPERATUR;
                        EXPECT_EQ(warme, knoten_anzahl());
                        ausgaben_vorgeben();
                        deck = deck_des_fensters(lauf.ordner / "neu.inp");
                      }});
  EXPECT_EQ(spiel.meldungen, "");
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll << deck;
  // Free growth would be 0.12. The tolerance is far smaller than the 0.0019 that the clamp adds,
  // so that share is checked as well.
  EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG).at(2023)[0], 0.1219, 1e-4);
}

// A cantilever of two quadratic meshes that share no node: tied in the middle it bends like one of a piece, by 0.1142 mm. With
// the corners alone it would be 0.1161.
TEST_F(Dialoglaeufe, VerbundeneQuadratischeNetze) {
  // `ende_rechts` copies the beginning of the entry here, before the loop adds numbers to `fest`.
  std::string fest = "EY_Knotenauswahl = ", ende_rechts = fest;
  // A row of the first mesh has 11 nodes, so its end x = 0 has 1, 12, 23 and so on, nine in all. A
  // row of the second has 8 and its numbers start after 100, so its far end has 108, 116 up to
  // 228, sixteen nodes with 60 N together.
  for (int k = 0; k < 9; ++k) fest += std::to_string(1 + 11 * k) + " ";
  for (int k = 1; k <= 16; ++k) ende_rechts += std::to_string(100 + 8 * k) + " ";
  // The node numbers are typed while the meshes still have nothing but corners. After that
  // MI_ElementTyp changes the elements, and the joining comes last so that it finds the nodes
  // between the corners too.
  const std::string deck = bedienen(
      quader({10, 2, 2}, {50, 10, 10}) + mit_elset(quader({7, 3, 3}, {50, 10, 10}, 100, 50), "W") +
          "*SOLID SECTION, ELSET=W, MATERIAL=Stahl\n" + solid + "*STEP\n*STATIC\n" + ende,
      {"MI_LagerungBearbeiten", fest, "BT_MenuSpeichern", "MI_KraftBearbeiten",
       "EY_LagerungXVerschiebung = ", "EY_LagerungZVerschiebung = -3.75", ende_rechts, "BT_MenuSpeichern", "MI_ElementTyp",
       "EY_Elementauswahl = A", "BT_MenuSpeichern", "MI_ElementErzeugenInkompatibel", "CX_ElementinkompatibelProperty = V",
       "EY_ElementinkompatibelAbstand = 0,1", "EY_Elementauswahl = 101:163", "BT_MenuSpeichern"})[0];
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  // The tolerance of 0.0006 is a third of the distance to 0.1161, so a tie of the corners alone
  // fails.
  EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG).at(108)[2], -0.1142, 0.0006);
}

// Two blocks in metres that touch, with nodes of their own: joined with the values that the dialogs offer they are one bar.
TEST_F(Dialoglaeufe, ZweiBloeckeWerdenEinStab) {
  std::string fest, rechts;
  // A row has 4 nodes, so 1 + 4 k runs over the 16 nodes at x = 0 and 104 + 4 k over those at the
  // far end of the second block. Sixteen times 6.25 make 100 N.
  for (int k = 0; k < 16; ++k) fest += std::to_string(1 + 4 * k) + "\n", rechts += std::to_string(104 + 4 * k) + ", 3, -6.25\n";
  // In metres the modulus is 2.1e11 and an edge 0.015. A search radius meant for millimetres would
  // swallow the block, which is why the offered values are put to the test.
  const std::string klotz = ", MATERIAL=M\n", stahl_in_metern = "*MATERIAL, NAME=M\n*ELASTIC\n2.1e11, 0.3\n";
  const std::string modell = quader({3, 3, 3}, {0.015, 0.015, 0.015}) +
                             mit_elset(quader({3, 3, 3}, {0.015, 0.015, 0.015}, 100, 0.015), "W") + "*SOLID SECTION, ELSET=V" +
                             klotz + "*SOLID SECTION, ELSET=W" + klotz + stahl_in_metern + "*NSET, NSET=FEST\n" + fest +
                             "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\n" + rechts + ende;
  // Each block has 64 nodes and 16 of them lie in the joint. Merging leaves 128 - 16 = 112, while
  // the second way keeps them and makes one constraint for each node of the second block in the
  // joint. Neither way types a distance.
  const std::vector<Handlung> wege[] = {{"MI_KnotenVerschmelzen", "BT_KnotenverschmelzenSuchradius", "EY_Knotenauswahl = A",
                                         "BT_MenuSpeichern", [] { EXPECT_EQ(knoten_anzahl(), 112); }},
                                        {"MI_ElementErzeugenInkompatibel", "CX_ElementinkompatibelProperty = V",
                                         "EY_Elementauswahl = 101:127", "BT_MenuSpeichern", [] { EXPECT_EQ(mpc_anzahl(), 16); }}};
  for (const std::vector<Handlung>& weg : wege) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(bedienen(modell, weg)[0]), 0) << lauf.protokoll;
    // One value for both ways: node 104 at the loaded end has to sink equally, however the blocks
    // were joined.
    EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG).at(104)[2], -1.10e-6, 0.01e-6);
  }
}

TEST_F(Dialoglaeufe, StroemungsgroessenStehenImDeck) {
  const std::vector<std::string> decks =
      bedienen(staebe + ende, {[] { dialog_oeffnen(2600); }, "EY_StroemungsgroessenXGeschwindigkeit = 1",
                               "EY_StroemungsgroessenDruck = 0", "EY_Knotenauswahl = 3", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  // The velocity goes to component 1 and the pressure to 4. The two lines follow each other
  // directly, so the components 2 and 3 that were left empty write nothing, while a pressure of 0
  // is a value and has its line.
  EXPECT_NE(decks[0].find("*BOUNDARY, TYPE=FLUID\n        3,        1,        1, 1.0\n        3,        4,        4, 0.0\n"),
            std::string::npos)
      << decks[0];
}

// The deck lacks the lines of the support that was deleted, and no other.
TEST_F(Dialoglaeufe, LoeschenNimmtNurSeineZeilen) {
  // The support of node 12 has a curve and therefore a block of its own in the deck. The force on
  // the same node must outlive the support.
  const std::string block =
      quader({10, 1, 1}, {100, 10, 10}) + solid +
      "*AMPLITUDE, NAME=k1\n0., 0., 1., 1.\n*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n*BOUNDARY, AMPLITUDE=k1\n12, 1, 3\n"
      "*CLOAD\n12, 1, 5.\n" +
      ende;
  // The deck before is written by the window too, after an action that changes no load, so both
  // texts come from the same writer and can be compared as a whole.
  const std::string vorher = bedienen(block, {"BT_Zentrieren"})[0];
  std::string erwartet = vorher;
  const std::string zeilen = "*BOUNDARY, AMPLITUDE=k1\n       12,        1,        3, 0.0\n";
  // Must hold before the erase below: std::string::npos as a position would throw there.
  ASSERT_NE(vorher.find(zeilen), std::string::npos) << vorher;
  erwartet.erase(vorher.find(zeilen), zeilen.size());
  EXPECT_EQ(bedienen(block, {"MI_LagerungLoeschen", "EY_Knotenauswahl = 12", "BT_MenuSpeichern", "BT_MenuVerlassen"})[0],
            erwartet);
}

// A bracket from its CAD file: one click loads the face z = 8, and the pressure counts once.
TEST_F(Dialoglaeufe, VomCadteilZurSpannung) {
  Lauf lauf;
  std::string deck;
  // Selects the nodes at x = 0 in portions, because the entry takes text of limited length.
  const auto wand_halten = [] {
    constexpr std::size_t platz = 200;  // in the entry
    std::string nummern;
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      // k is the place in the model; the entry wants the number that the node bears.
      if (std::abs(knotenkoordinaten(k)[0]) < 1e-4) nummern += " " + std::to_string(knotennummer_lesen(k));
      // A portion goes out once it is longer than `platz`, and what is left goes out with the last
      // node. std::exchange hands over the text and empties it in one go, so no number is sent
      // twice.
      if (nummern.size() > platz || k == knoten_anzahl()) ausfuehren("EY_Knotenauswahl = " + std::exchange(nummern, {}));
    }
  };
  // Clicks the first element whose first node lies on z = 8 beyond x = 40, and stops there: with
  // the choice Kantenwinkel this one click has to find the rest of the face.
  const auto flaeche_anklicken = [] {
    for (int e = 1; e <= element_anzahl(); ++e)
      if (const Vektor p = knotenort(elementknoten_lesen(e)[1]); p.x > 40 && std::abs(p.z - 8) < 1e-4)
        return zeigen("Klick Element " + std::to_string(e));
  };
  const auto deck_schreiben = [&] {
    ausgaben_vorgeben();
    // Asked for after the defaults have been set, as the check below adds up the reactions.
    ausgabe_verlangen(B_KNOTENDATEI, KG_REAKTION, true);
    deck = deck_des_fensters(lauf.ordner / "neu.inp");
  };
  // Starts from an empty model. The file name comes ahead of the menu entry that reads it, and the
  // wall is selected after the import, since its nodes don't exist earlier.
  const Spiel spiel = einmal_spielen(
      DEUTSCH, [] {},
      {std::string("Datei = ") + KORVEX_TEILE + "/proben/winkel.step", "MI_GeometrieEinlesen", "CB_ElementVDAVolumen",
       "BT_MenuSpeichern", "BT_MenuVerlassen", stahl_geben, "MI_LagerungBearbeiten", wand_halten, "BT_MenuSpeichern",
       "BT_Flaechenkanten", "MI_FlaechenlastBearbeiten", "EY_FlaechenlastDruck = 1", "CX_Elementauswahl1 = Kantenwinkel",
       flaeche_anklicken, "BT_MenuSpeichern", deck_schreiben});
  EXPECT_EQ(spiel.meldungen, "");
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  // The pressure of 1 acts on 46 by 40 less a circle of radius 5, which is 1761.46. Had it been
  // counted twice, the sum would be 3522.92.
  EXPECT_NEAR(lauf.summe(EB_REAKTIONSKRAFT, 2), 46 * 40 - std::acos(-1.) * 25, 0.5);
  EXPECT_NEAR(groesste(lauf, EB_VERSCHIEBUNG, 2), 0.1067, 0.001);
}

// A block on a plate, fixed to it by two node sets of one click each. The plate's foot is held, and 10 MPa press on the block:
// its top sinks by 7.67e-4, as `ccx` says of this mesh. With the corners of the faces alone it was 1.10e-3.
TEST_F(Dialoglaeufe, ZweiTeileFixiert) {
  Lauf lauf;
  std::string deck;
  // Gives back an action instead of acting. The name of the property is looked up when the action
  // is played, because there is no property yet when the list is put together. Capturing by value
  // keeps the arguments alive until then.
  const auto baum = [](int property, const char* befehl) {
    return [=] {
      ausfuehren("TI_Prop_" + std::string(propertyname(property)));
      ausfuehren(befehl);
    };
  };
  const auto anklicken = [](int property) {  // somewhere on its face towards the user
    return [=] {
      // Looked up at the time of the click for the same reason: the elements come from the import,
      // an action of this list.
      const int e = ersten_suchen(element_anzahl(), [=](int i) { return elementproperty_lesen(i) == property; });
      zeigen("Klick Element " + std::to_string(e));
    };
  };
  // Makes a node set of one face of `property`. The other part is hidden first, as it covers the
  // face where the two touch, and is shown again at the end for the steps that follow. The angle
  // turns the wanted face towards the user before the click.
  const auto seite = [&](int property, int andere, const char* winkel, const char* name) {
    return std::vector<Handlung>{baum(andere, "MI_Property2Ausblenden"),
                                 std::string("EY_Ansichtswinkel = ") + winkel,
                                 "TI_Knotenset",
                                 "MI_Knotenset1Neu",
                                 "CX_Knotenauswahl1 = Kantenwinkel",
                                 anklicken(property),
                                 std::string("EY_KnotensetName = ") + name,
                                 "BT_MenuSpeichern",
                                 "BT_MenuVerlassen",
                                 baum(andere, "MI_Property2Einblenden")};
  };
  std::vector<Handlung> weg = {std::string("Datei = ") + KORVEX_TEILE + "/proben/klotz_auf_platte.step",
                               "MI_GeometrieEinlesen",
                               "EY_ElementVDAGroesse = 4",
                               "CB_ElementVDAVolumen",
                               "BT_MenuSpeichern",
                               "BT_MenuVerlassen",
                               "Ja",
                               "TI_Material",
                               "MI_Material1Stahl",
                               "BT_Flaechenkanten"};
  // The plate is taken from the front with the block hidden, the block from behind with the plate
  // hidden. The names given here are those that the contact refers to.
  for (const auto& teil : {seite(1, 2, "0 0 0", "PLATTE"), seite(2, 1, "0 180 0", "KLOTZ")})
    weg.insert(weg.end(), teil.begin(), teil.end());
  // The order matters for the view. It still shows the back from the last set, so the click for
  // the support meets the foot of the plate. Then it is turned to 0 0 0, and the click for the
  // pressure meets the top of the block.
  const std::vector<Handlung> rest = {"TI_Kontakt",
                                      "MI_Kontakt1Neu",
                                      "CX_KontaktSlave = KLOTZ",
                                      "CX_KontaktMaster = PLATTE",
                                      "BT_MenuSpeichern",
                                      "BT_MenuVerlassen",
                                      "MI_LagerungBearbeiten",
                                      anklicken(1),
                                      "BT_MenuSpeichern",
                                      "BT_MenuVerlassen",
                                      "EY_Ansichtswinkel = 0 0 0",
                                      "MI_FlaechenlastBearbeiten",
                                      "EY_FlaechenlastDruck = 10",
                                      "CX_Elementauswahl1 = Kantenwinkel",
                                      anklicken(2),
                                      "BT_MenuSpeichern",
                                      [&] {
                                        ausgaben_vorgeben();
                                        deck = deck_des_fensters(lauf.ordner / "neu.inp");
                                      }};
  weg.insert(weg.end(), rest.begin(), rest.end());
  const Spiel spiel = einmal_spielen(
      DEUTSCH, [] {}, weg);
  EXPECT_EQ(spiel.meldungen, "");
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  // The tolerance of 0.02e-4 is small against the distance to 1.10e-3, so a joint that misses
  // nodes can't pass.
  EXPECT_NEAR(groesste(lauf, EB_VERSCHIEBUNG, 2), 7.67e-4, 0.02e-4);
}

// How much further than its rest at 1 each swing goes, as a share of the one before.
std::vector<double> abklingen(const Lauf& lauf) {
  // Collects the x of node 2 over the increments, finds the peaks and divides each by the one
  // before. Three peaks give two ratios.
  std::vector<double> u, gipfel, verhaeltnisse;
  for (int n = 0;; ++n) {
    const auto werte = lauf.werte(EB_VERSCHIEBUNG, n);
    // The number of increments isn't known here; the first one without values ends the loop.
    if (werte.empty()) break;
    u.push_back(werte.at(2)[0]);
    const std::size_t i = u.size() - 1;
    // The sample before the newest is a peak if it rose and the newest isn't higher. With ">=" two
    // equal samples at the top count once. Subtracting the rest at 1 leaves the swing itself.
    if (i > 1 && u[i - 1] > u[i - 2] && u[i - 1] >= u[i]) gipfel.push_back(u[i - 1] - 1);
  }
  for (std::size_t i = 1; i < gipfel.size(); ++i) verhaeltnisse.push_back(gipfel[i] / gipfel[i - 1]);
  return verhaeltnisse;
}

// Sections, curves and the way of computing, against theory.
TEST_F(Dialoglaeufe, QuerschnittKurveUndDaempfungWirken) {
  // The section CIRC with radius 1 is replaced in the dialogs. By F L^3 / (3 E I) with 100 N and L
  // = 100, a pipe of radius 5 and wall 1 has I = 289.8 and gives 0.5477 both ways. The moments
  // 1000 and 100 give 0.15873 and 1.5873, which also shows which moment belongs to which
  // direction.
  const std::string balken =
      "*NODE\n1, 0., 0., 0.\n2, 100., 0., 0.\n*ELEMENT, TYPE=B31, ELSET=V\n1, 1, 2\n"
      "*BEAM SECTION, ELSET=V, MATERIAL=Stahl, SECTION=CIRC\n1.\n0., 0., 1.\n" +
      stahl + "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 6\n*CLOAD\n2, 2, 100.\n2, 3, 100.\n" + ende;
  // Stiffness 1 * 1 / 1 = 1, mass 1 and force 1: it rests at 1 and turns by one radian per unit of
  // time. A mass damping of 0.1 is a damping ratio of 0.05, and a full swing leaves exp(-2 pi *
  // 0.05 / sqrt(1 - 0.05^2)) = 0.7301. The peaks come near 3.1, 9.4 and 15.7, so a duration of 17
  // holds three.
  const std::string feder =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=V\n1, 1, 2\n*ELEMENT, TYPE=MASS, ELSET=M\n2, 2\n"
      "*SOLID SECTION, ELSET=V, MATERIAL=Feder\n1.\n*MASS, ELSET=M\n1.\n*MATERIAL, NAME=Feder\n*ELASTIC\n1., 0.\n*DENSITY\n1.e-9\n"
      "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 1.\n*NODE FILE\nU\n*END STEP\n";
  const auto am_ende = [](const Lauf& l) {
    const std::vector<double> u = l.werte(EB_VERSCHIEBUNG).at(2);
    return std::vector{u[1], u[2]};
  };
  const struct {
    const char* name;
    std::string modell;
    std::vector<Handlung> handlungen;
    std::vector<double> (*messen)(const Lauf&);
    std::vector<double> soll;
  } faelle[] = {
      {"pipe",
       balken,
       {"TI_Prop_V", "MI_Property2Bearbeiten", "RB_PropertyBalkenHohlkreis", "EY_PropertyBalkenHohlkreis = 5 1",
        "BT_MenuSpeichern"},
       am_ende,
       {0.5477, 0.5477}},
      {"moments of inertia",
       balken,
       {"TI_Prop_V", "MI_Property2Bearbeiten", "RB_PropertyBalkenAllgemein", "EY_PropertyBalkenQuerschnitt = 100",
        "EY_PropertyBalkenBiegung = 1000 0 100", "EY_PropertyBalkenTorsion = 1000", "BT_MenuSpeichern"},
       am_ende,
       {0.15873, 1.5873}},
      {"a curve over two steps",
       staebe + "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n3, 1, 3\n4, 1, 3\n2, 2, 3\n" + ende,
       {"MI_Funktion1Neu", "EY_FunktionName = K", "TB_FunktionTabelle = =[0:0.5:1]$t", "BT_MenuSpeichern",
        "MI_LagerungBearbeiten", "EY_LagerungXVerschiebung = 0,01", "EY_LagerungYVerschiebung = ", "EY_LagerungZVerschiebung = ",
        "CX_LagerungFunktion = K", "EY_Knotenauswahl = 2", "BT_MenuSpeichern", "MI_BerechnungsparameterFEMDefinieren",
        "EY_BerechnungsartStatikZeitschritt = 0.5", "BT_MenuSpeichern"},
       [](const Lauf& l) {
         // The table of the curve is computed as the time itself at 0, 0.5 and 1. Steps of 0.5
         // therefore reach half of 0.01 and then the whole.
         return std::vector{l.werte(EB_VERSCHIEBUNG, 0).at(2)[0], l.werte(EB_VERSCHIEBUNG, 1).at(2)[0]};
       },
       {0.005, 0.01}},
      {"a mass on a damped spring",
       feder,
       {"MI_BerechnungsparameterFEMDefinieren", "RB_BerechnungsartDynamik", "EY_BerechnungsartDynamikZeitschritt = 0.01",
        "EY_BerechnungsartDynamikDauer = 17", "CX_BerechnungsparameterTyp = Daempfung", "RB_BerechnungRayleighDaempfung",
        "EY_BerechnungRayleighMasse = 0.1", "BT_MenuSpeichern"},
       abklingen,
       {0.7301, 0.7301}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    Lauf lauf;
    const std::string deck = bedienen(f.modell, f.handlungen).at(0);
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll << deck;
    const std::vector<double> ist = f.messen(lauf);
    // For the spring this also checks that the expected number of swings was found, before the
    // values are compared by index.
    ASSERT_EQ(ist.size(), f.soll.size());
    // The tolerance is a share of the expected value, which has to be positive for that.
    for (std::size_t i = 0; i < ist.size(); ++i) EXPECT_NEAR(ist[i], f.soll[i], 1e-4 * f.soll[i]) << deck;
  }
}

}  // namespace
}  // namespace korvex
