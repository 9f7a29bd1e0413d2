// Dialogs that make new nodes and elements.
#include "model/elementmass.h"
#include "model/netzmass.h"
#include "viewer/spieler.h"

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

}  // namespace
}  // namespace korvex
