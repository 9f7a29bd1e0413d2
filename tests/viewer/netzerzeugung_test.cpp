// Dialogs that make new nodes and elements.
#include "formats/abaqus.h"
#include "formats/abaqus_schreiben.h"
#include "laeufe/lauf.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/property.h"
#include "viewer/spieler.h"
#include "viewer/start.h"

namespace korvex {
namespace {

struct Netzerzeugung : Spieler {};

TEST_F(Netzerzeugung, KnotenAnGetipptenOrten) {
  const Spiel spiel = spielen([] { Pruefnetz(); }, {"MI_KnotenErzeugenKoordinaten", "EY_KnotenXYZKoordinaten = 0.1 -2e-3 33",
                                                    "EY_KnotenXYZKoordinaten = 5", "EY_KnotenXYZKoordinaten = 6", "BT_NurUndo",
                                                    "EY_KnotenXYZKoordinaten = ", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, "");
  ASSERT_EQ(knoten_anzahl(), 2);
  EXPECT_EQ(knotenort(1), (Vektor{0.1f, -2e-3f, 33}));
  EXPECT_EQ(knotenort(2), (Vektor{5, 0, 0}));
  EXPECT_EQ(knotennummer_lesen(2), 2);
}

// Refused: a node with itself, one that does not exist, no count. Undo takes back the node that waits.
TEST_F(Netzerzeugung, Zwischenknoten) {
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 4, 1); },
              {"MI_KnotenErzeugenZwischenknoten", "EY_ZwischenknotenAnzahl = 3", "Klick Knoten 1", "BT_NurUndo", "Klick Knoten 1",
               "Klick Knoten 1", "Klick Knoten 5", "Klick Knoten 4", "EY_ZwischenknotenKnoten = 1 99",
               "EY_ZwischenknotenAnzahl = ", "EY_ZwischenknotenKnoten = 1 2", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: ein Knoten wurde doppelt ausgewaehlt\nNachricht: ein oder zwei angegebene Knoten existieren nicht\n"
            "Nachricht: die Anzahl der Zwischenknoten muss angegeben werden\n");
  ASSERT_EQ(knoten_anzahl(), 13);
  const Vektor von = knotenort(5), bis = knotenort(4);
  for (int i = 1; i <= 3; ++i) EXPECT_EQ(knotenort(10 + i), 0.25 * ((4 - i) * von + i * bis));
}

// Copies go where they are sent, the picked nodes stay. Refused: an axis and a plane without direction.
TEST_F(Netzerzeugung, KnotenVerschiebenDrehenSpiegeln) {
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); },
              {"MI_KnotenErzeugenVerschieben", "EY_KnotenverschiebenVektor = 1 2", "EY_Knotenauswahl = 1 5",
               "CX_KnotenverschiebenAuswahl = Knoten drehen", "EY_Knotenauswahl = 2", "EY_KnotenverschiebenAchse = 0 0 1",
               "EY_KnotenverschiebenWinkel = 90", "EY_Knotenauswahl = 5", "CX_KnotenverschiebenAuswahl = Knoten spiegeln",
               "EY_Knotenauswahl = 2", "EY_KnotenverschiebenSpiegeln = 0 0 2 5", "EY_Knotenauswahl = 2", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen\n"
            "Nachricht: mindestens einer der ersten drei Werte der Normalform muss ungleich null sein\n");
  ASSERT_EQ(knoten_anzahl(), 10);
  const Vektor erwartet[] = {{1, 2, 0}, {3, 2, 0}, {0, 2, 0}, {1, 0, 10}};
  for (int i = 0; i < 4; ++i) EXPECT_LT(laenge(knotenort(7 + i) - erwartet[i]), 1e-6) << i;
  EXPECT_EQ(knotenort(5), (Vektor{2, 0, 0}));
}

// Four corners make a square; the last one picked twice a triangle. The new property comes with the first OK.
TEST_F(Netzerzeugung, FlaechenAusKnoten) {
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); }, {"MI_ElementErzeugenKnoten",
                                                             "Klick Knoten 1",
                                                             "CX_ElementknotenProperty = neue Property",
                                                             "EY_ElementknotenProperty = HAUT",
                                                             "Klick Knoten 1",
                                                             "Klick Knoten 2",
                                                             "Klick Knoten 1",  // refused, and the two are forgotten
                                                             "Klick Knoten 1",
                                                             "Klick Knoten 5",
                                                             "BT_NurUndo",
                                                             "Klick Knoten 2",
                                                             "Klick Knoten 3",
                                                             "Klick Knoten 3",
                                                             "EY_ElementknotenKnoten = 1 5 6 4",
                                                             "EY_ElementknotenKnoten = 1 2",
                                                             "EY_ElementknotenKnoten = 1 2 3 1",
                                                             "EY_ElementknotenKnoten = 1 2 99",
                                                             "CX_ElementknotenTyp = Volumenelement",
                                                             "CX_ElementknotenProperty = neue Property",
                                                             "EY_ElementknotenProperty = HAUT",
                                                             "EY_ElementknotenKnoten = 1 2 3 4",
                                                             "BT_MenuSpeichern"});
  constexpr char zu_wenig[] = "Nachricht: es sind nicht genuegend Knoten angegeben, oder Knotennummern die nicht existieren\n";
  EXPECT_EQ(spiel.meldungen, std::string("Nachricht: es muss eine Property angegeben werden\n"
                                         "Nachricht: ein Knoten ist zweimal ausgewaehlt\n") +
                                 zu_wenig + "Nachricht: es sind doppelte Knotennummern angegeben\n" + zu_wenig +
                                 "Nachricht: es wuerden verdrehte Elemente entstehen\n");
  ASSERT_EQ(element_anzahl(), 4);
  EXPECT_EQ(elementtyp_lesen(3), E_DREIECK3);
  EXPECT_EQ(elementtyp_lesen(4), E_VIERECK4);
  EXPECT_EQ(propertyname(elementproperty_lesen(4)), "HAUT");
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(3)), PROPERTY_SCHALE);
  EXPECT_TRUE(zaehler_stimmen());
}

// Turned inside out it is mended, crosswise it is refused. A name that waits for shells is none for solids.
TEST_F(Netzerzeugung, VolumenAusKnoten) {
  const Spiel spiel = spielen(
      [] { Pruefnetz().wuerfel(E_HEXAEDER8, 1); },
      {"MI_ElementErzeugenKnoten", "CX_ElementknotenProperty = neue Property", "EY_ElementknotenProperty = TEIL",
       "EY_ElementknotenKnoten = 1 2 3", "CX_ElementknotenTyp = Volumenelement", "CX_ElementknotenProperty = neue Property",
       "EY_ElementknotenProperty = TEIL", "EY_ElementknotenKnoten = 1 2 3 4 5 6 7 8", "EY_ElementknotenProperty = FUELLUNG",
       "EY_ElementknotenKnoten = 1 4 3 2 5 8 7 6", "EY_ElementknotenKnoten = 1 3 2 4 5 7 6 8", "EY_ElementknotenKnoten = 1 2 4 5",
       "BT_MenuSpeichern", "Bild elemente_aus_knoten", "EY_ElementknotenKnoten = 1 2 3 4 5", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: die angegebene Property existiert bereits und passt nicht zum Elementtyp\n"
            "Nachricht: es wuerden verdrehte Elemente entstehen\n");
  ASSERT_EQ(element_anzahl(), 4);
  EXPECT_NEAR(volumen(3), 1, 1e-6);
  EXPECT_NEAR(volumen(4), 1 / 6., 1e-6);
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(3)), PROPERTY_SOLID);
}

// By clicks, the last node twice; and by numbers, the first one leading.
TEST_F(Netzerzeugung, KopplungenAusKnoten) {
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); },
              {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE2", "Klick Knoten 5", "Klick Knoten 5", "Klick Knoten 4",
               "Klick Knoten 1", "Klick Knoten 1", "CX_ElementknotenTyp = RBE3", "Bild kopplung", "CB_ElementknotenDrehung",
               "EY_Knotenauswahl = 6 1:4", "EY_Knotenauswahl = 99 1 2", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es sind zu wenige Knoten fuer ein RBE2 ausgewahlt\n"
            "Nachricht: der erste angegebene Knoten existiert nicht\n");
  ASSERT_EQ(mpc_anzahl(), 2);
  const auto knoten = [](int mpc) {
    std::vector<int> k;
    for (int i = 1; i < mpcknoten_lesen(mpc)[0]; i += 2) k.push_back(mpcknoten_lesen(mpc)[i]);
    return k;
  };
  EXPECT_EQ(knoten(1), (std::vector{5, 1, 4}));
  EXPECT_EQ(knoten(2), (std::vector{6, 1, 2, 3, 4}));
  EXPECT_EQ(mpctyp_lesen(2), MPC_RBE3);
  EXPECT_EQ(mpcfreiheitsgrad_lesen(1), 63);
  EXPECT_EQ(mpcfreiheitsgrad_lesen(2), 7);
  EXPECT_EQ(integer2float(mpcknoten_lesen(2)[4]), 1);
  EXPECT_TRUE(RBE_lesen());
}

// Each use refuses what it can't work with and keeps the earlier picks.
TEST_F(Netzerzeugung, ElementeVerschiebenDrehenSpiegeln) {
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); }, {"MI_ElementErzeugenVerschieben",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenVerschieben = 0 0 5",
                                                             "EY_ElementverschiebenWiederholung = 2",
                                                             "EY_Elementauswahl = A",
                                                             "CX_ElementverschiebenAuswahl = Elemente drehen",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenStuetz = 0 0 0",
                                                             "EY_Elementauswahl = 1",
                                                             "CX_ElementverschiebenAuswahl = Elemente spiegeln",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenSpiegeln = 0 0 0 5",
                                                             "EY_Elementauswahl = 1",
                                                             "CX_ElementverschiebenAuswahl = Koordinatentransformation",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenXKoordinate = =1/$x",
                                                             "EY_ElementverschiebenYKoordinate = =$y",
                                                             "EY_ElementverschiebenZKoordinate = =$z+20",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_Elementauswahl = 2",
                                                             "BT_MenuSpeichern"});
  EXPECT_EQ(
      spiel.meldungen,
      "Nachricht: ein Verschiebungsvektor muss angegeben werden\n"
      "Nachricht: ein Stuetzpunkt der Drehachse muss angegeben werden\n"
      "Nachricht: der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen\n"
      "Nachricht: mindestens einer der ersten drei Werte (Normale der Spiegelebene) der Normalform muss ungleich null sein\n"
      "Nachricht: die Normale der Spiegelebene (erste drei Werte der Normalform) muss einen Wert ungleich null besitzen\n"
      "Nachricht: fuer alle drei Koordinaten muss ein Wert vorgegeben werden\n"
      "Nachricht: ein analytischer Funktionsverlauf kann nicht ausgewertet werden\n");
  ASSERT_EQ(element_anzahl(), 7);
  EXPECT_EQ(knoten_anzahl(), 6 + 2 * 6 + 4);
  EXPECT_EQ(knotenort(elementknoten_lesen(6)[1]).z, 10);
  EXPECT_EQ(knotenort(elementknoten_lesen(7)[4]), (Vektor{0.5, 0, 20}));  // turned over: x runs backwards
}

TEST_F(Netzerzeugung, Extrudieren) {
  const Spiel spiel = spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); }, {"MI_ElementErzeugenParallel",
                                                                             "EY_Elementauswahl = A",
                                                                             "EY_ElementparallelHoehe = 4",
                                                                             "EY_Elementauswahl = A",
                                                                             "CX_ElementparallelProperty = neue Property",
                                                                             "EY_ElementparallelProperty = BLOCK",
                                                                             "EY_ElementparallelSchichten = 2",
                                                                             "EY_Elementauswahl = A",
                                                                             "CX_ElementparallelAuswahl = Rotationsvolumen",
                                                                             "Bild extrudieren",
                                                                             "EY_ElementparallelHoehe = 90",
                                                                             "EY_ElementparallelStuetz = 0.5 0 0",
                                                                             "EY_ElementparallelAchse = 0 1 0",
                                                                             "CX_ElementparallelProperty = neue Property",
                                                                             "EY_ElementparallelProperty = BLOCK",
                                                                             "EY_Elementauswahl = 1",  // the axis runs through it
                                                                             "EY_Elementauswahl = 2",
                                                                             "CX_ElementparallelAuswahl = Parallelflaeche",
                                                                             "EY_Elementauswahl = 1",
                                                                             "EY_ElementparallelAbstand = -2",
                                                                             "EY_Elementauswahl = 1",
                                                                             "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es muss eine Gesamthoehe ungleich null angegeben werden\n"
            "Nachricht: es muss eine Property angegeben werden\n"
            "Nachricht: es wuerden verdrehte Elemente entstehen\n"
            "Nachricht: es muss ein Abstand ungleich null angegeben werden\n");
  ASSERT_EQ(element_anzahl(), 2 + 4 + 1 + 1);
  EXPECT_EQ(property_anzahl(), 1);
  EXPECT_EQ(knotenort(elementknoten_lesen(8)[3]), (Vektor{1, 1, -2}));
}

// A closed skin on 27 cells, an outline around nine squares, a pyramid on one.
TEST_F(Netzerzeugung, ElementraenderUndPyramiden) {
  const std::string property = "CX_ElementoberflaechenProperty = neue Property";
  spielen([] { Pruefnetz().wuerfel(E_HEXAEDER8, 3); },
          {"MI_ElementErzeugenOberflaechen", property, "EY_ElementoberflaechenProperty = HAUT", "EY_Elementauswahl = A",
           "BT_MenuSpeichern", "BT_MenuVerlassen", [] {
             ASSERT_EQ(element_anzahl(), 27 + 54);
             double huelle = 0;
             for (int e = 28; e <= element_anzahl(); ++e) huelle += volumen(e);
             EXPECT_NEAR(huelle, -27, 1e-5) << "a skin looks inwards";
           }});
  const Spiel spiel = spielen(
      [] { Pruefnetz().gitter(E_VIERECK4, 3, 3); },
      {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenAuswahl = Flaechenumrandung", property,
       "EY_ElementoberflaechenProperty = SAUM", "EY_Elementauswahl = A", "BT_MenuSpeichern", "BT_MenuVerlassen",
       "MI_ElementErzeugenPyramiden", "EY_Elementauswahl = 5", "CX_ElementpyramidenProperty = neue Property",
       "EY_ElementpyramidenProperty = SPITZE", "EY_ElementpyramidenHoehe = 2", "EY_Elementauswahl = 5", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: es muss eine Pyramidenhoehe angegeben werden\n");
  ASSERT_EQ(element_anzahl(), 9 + 12 + 1);
  EXPECT_EQ(elementtyp_lesen(21), E_STAB);
  EXPECT_NEAR(volumen(22), 2 / 3., 1e-6);
  EXPECT_EQ(knotenort(elementknoten_lesen(22)[5]), (Vektor{1.5, 1.5, 2}));
}

// Ten elements are cut out of the middle of the cantilever. One is set in by hand, the others are its copies; then the nodes are
// merged. The end sinks as before.
TEST_F(Netzerzeugung, ReparierterKragarm) {
  const auto kragarm = [] {
    parameter_schreiben(P_PREPOST, 1);
    EXPECT_EQ(eingabedatei_lesen(std::string(KORVEX_QUELLE) + "/examples/kragarm.inp"), 0);
  };
  spielen(kragarm, {"MI_ElementLoeschen",
                    "EY_Elementauswahl = 2001:2008 2101 2102",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen",
                    "MI_ElementErzeugenKnoten",
                    "CX_ElementknotenTyp = Volumenelement",
                    "CX_ElementknotenProperty = KRAGARM",
                    "EY_ElementknotenKnoten = 2001 2101 2102 2002 2004 2104 2105 2005",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen",
                    "MI_ElementErzeugenVerschieben",
                    "EY_ElementverschiebenVerschieben = 0 5 0",
                    "EY_Elementauswahl = 3909",
                    "BT_MenuSpeichern",
                    "EY_ElementverschiebenVerschieben = 2.5 0 0",
                    "EY_Elementauswahl = 3909 3910",
                    "EY_ElementverschiebenVerschieben = 0 0 2.5",
                    "EY_ElementverschiebenWiederholung = 3",
                    "EY_Elementauswahl = 3909 3910",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen",
                    "MI_KnotenVerschmelzen",
                    "BT_KnotenverschmelzenSuchradius",
                    "EY_Knotenauswahl = A",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen"});
  EXPECT_EQ(element_anzahl(), 320);
  EXPECT_EQ(knoten_anzahl(), 615);
  Lauf lauf;
  const std::string stamm = (lauf.ordner / "teil").string();
  ausgabegroessen_markieren(1);
  ASSERT_EQ(ausgabedatei_schreiben(stamm + ".inp"), 1);
  std::string argumente[] = {"KORVEX", "INPUT=" + stamm + ".inp"};
  char* zeiger[] = {argumente[0].data(), argumente[1].data()};
  ASSERT_EQ(programm_starten(2, zeiger), 0);
  bof_bloecke_lesen(stamm + ".bof", lauf.bloecke);
  EXPECT_NEAR(lauf.werte(231)[4008][2], -0.10963, 2e-5);
}

}  // namespace
}  // namespace korvex
