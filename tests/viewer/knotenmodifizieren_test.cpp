/*
 * Plays the dialog that changes nodes, with its numbers, coordinates and kinematics, and compares
 * messages and model afterwards. A list of actions runs in order on a small mesh; an entry in the
 * node selection applies the fields filled before it, and later picks build on what earlier ones
 * left. Functions within the list check or fill fields at that point of the play.
 */
#include "model/netzmass.h"
#include "model/topologie.h"
#include "model/sets.h"
#include "toolkit/textfeld.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct KnotenModifizieren : Spieler {};

// Picked nodes give their numbers free, those that wait for OK keep theirs.
TEST_F(KnotenModifizieren, Nummern) {
  // Node 6 holds 11, so nodes 1 and 2 get 10 and 12, and the field goes on to 13. Starting at 10
  // again, nodes 3 and 4 find 10 to 12 taken and get 13 and 14. Node 3 has thereby given up its 3,
  // which node 5 can take.
  const Spiel spiel = spielen(
      [] {
        Pruefnetz().gitter(E_VIERECK4, 2, 1);
        knotennummer_modifizieren(6, 11);
      },
      {"MI_KnotenModifizieren", "CX_KnotenmodifizierenAuswahl = Knotennummer", "EY_Knotenauswahl = 1",
       "EY_KnotenmodifizierenNummer = 10", "EY_Knotenauswahl = 1 2",
       [] { EXPECT_EQ(text_lesen("EY_KnotenmodifizierenNummer"), "13"); }, "EY_KnotenmodifizierenNummer = 10",
       "EY_Knotenauswahl = 3 4", "EY_KnotenmodifizierenNummer = 3", "EY_Knotenauswahl = 5", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: es muss eine erste Knotennummer angegeben werden\n");
  std::vector<int> nummern;
  for (int k = 1; k <= knoten_anzahl(); ++k) nummern.push_back(knotennummer_lesen(k));
  EXPECT_EQ(nummern, (std::vector{10, 12, 13, 14, 3, 11}));
}

// A later pick goes on from an earlier one; what is left empty stays.
TEST_F(KnotenModifizieren, Koordinaten) {
  // Node 2 starts at x = 1: the first pick makes it 3, the second 2 * 3 + 1 = 7, and z stays 0.1
  // as its field is empty by then. Node 1 has y = 0, so 1/$y has no value there and its x stays 1.
  const Spiel spiel = spielen(
      [] { Pruefnetz().gitter(E_VIERECK4, 2, 1); },
      {"MI_KnotenModifizieren", "EY_Knotenauswahl = 1", "EY_KnotenmodifizierenXWert = =$x*2+1",
       "EY_KnotenmodifizierenZWert = 0.1", "EY_Knotenauswahl = 1 2", "EY_KnotenmodifizierenZWert = ", "EY_Knotenauswahl = 2",
       "EY_KnotenmodifizierenXWert = =1/$y", "EY_Knotenauswahl = 1 3", "Ja", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: mindestens eine Koordinate muss angegeben werden\n"
            "Nachricht: ein analytischer Funktionsverlauf kann nicht ausgewertet werden\n");
  EXPECT_EQ(knotenort(1), (Vektor{1, 0, 0.1f}));
  EXPECT_EQ(knotenort(2), (Vektor{7, 0, 0.1f}));
  EXPECT_EQ(knotenort(3), (Vektor{1, 1, 0}));
}

// The corners of a quadratic cell are moved: each edge keeps its middle.
TEST_F(KnotenModifizieren, KantenFaltenSichNicht) {
  // The corners are sheared by 5 times their z, the middle nodes are not picked. Each has to
  // follow to the mean of its two ends, or the edge would get a kink.
  spielen([] { Pruefnetz().wuerfel(E_HEXAEDER20, 2); },
          {"MI_KnotenModifizieren", "EY_KnotenmodifizierenXWert = =$x+5*$z", "EY_Knotenauswahl = 1:8", "BT_MenuSpeichern", [] {
             for (int e = 1; e <= element_anzahl(); ++e)
               for (const auto& [mitte, a, b] : kantenmitten(E_HEXAEDER20)) {
                 const int* k = elementknoten_lesen(e);
                 EXPECT_LT(laenge(knotenort(k[mitte]) - 0.5 * (knotenort(k[a]) + knotenort(k[b]))), 1e-6);
               }
           }});
}

// A lever turns by a quarter; the solved values become the start of the next step.
TEST_F(KnotenModifizieren, Mechanismus) {
  const auto netz = [] {
    Pruefnetz().gitter(E_VIERECK4, 2, 1);
    knotenset_schreiben("HEBEL");
    for (int k = 1; k <= 6; ++k) knotensetknoten_schreiben(k);
  };
  // The returned action runs later, so it holds copies of the box name and the lines.
  const auto zeile = [](const char* box, std::vector<std::string> zeilen) {
    return [=] {
      kwTextbox_Zeilen_loeschen(box, 1, textende);
      for (const std::string& z : zeilen) kwTextbox_Zeile_einfuegen(box, textende, z);
      kwTextbox_Update(box);
    };
  };
  // The first press meets the sets named in the boxes at the start, which this mesh lacks. The
  // second turns node 5 from 2, 0, 0 to 0, 2, 0. The third starts from the solved u00 = 0, v00 = 1
  // and turns nothing; from the old values it would end at -2, 0, 0.
  const Spiel spiel =
      spielen(netz, {"MI_KnotenModifizieren", "CX_KnotenmodifizierenAuswahl = Knotenkinematik", "Bild kinematik",
                     "BT_KnotenmodifizierenKinematik", zeile("TB_KnotenmodifizierenStartwerte", {"u00=1", "v00=0"}),
                     zeile("TB_KnotenmodifizierenZwangsbedingungen", {"$u00", "$v00-1"}),
                     zeile("TB_KnotenmodifizierenKoordinatensystem", {"HEBEL 0 0 $u00 $v00"}), "CB_KnotenmodifizierenEndwerte",
                     "BT_KnotenmodifizierenKinematik", "BT_KnotenmodifizierenKinematik", "BT_MenuSpeichern", [] {
                       char text[kwtextpuffer];
                       kwTextbox_Zeile_lesen("TB_KnotenmodifizierenStartwerte", 2, text);
                       EXPECT_NEAR(std::atof(text + 4), 1, 1e-3) << text;
                     }});
  EXPECT_EQ(spiel.meldungen, "Nachricht: ein oder mehr angegebene Knotensets existieren nicht\n");
  EXPECT_LT(laenge(knotenort(5) - Vektor{0, 2, 0}), 1e-3);
}

}  // namespace
}  // namespace korvex
