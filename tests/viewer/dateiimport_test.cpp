#include "model/element.h"
#include "model/property.h"
#include "orte.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Dateiimport : Spieler {};

void leer() {}
std::string datei(const char* name) { return std::string("Datei = ") + KORVEX_TEILE + "/" + name; }

TEST_F(Dateiimport, Facetten) {
  const Spiel spiel =
      spielen(leer, {"MI_GeometrieErzeugenSTL", "Bild stl_uebernehmen", datei("flansch.stl"), "BT_MenuSpeichern",
                     "Bild stl_flansch", [] { EXPECT_EQ(propertyname(1), "STL-Flaechen1"); }, "RB_ElementSTLOptimiert",
                     "EY_ElementSTLVorgeben = 0", "BT_MenuSpeichern", "EY_ElementSTLVorgeben = 3", "CB_ElementSTLFlaechen",
                     "Bild stl_optimieren", "BT_MenuSpeichern", "RB_ElementSTLVorgeben", "Bild stl_vorgeben",
                     "EY_ElementSTLSkalierung = 0", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: die Elementgroesse muss groesser null sein\n"
            "Nachricht: es muss ein oder beide Elementtypen ausgewaehlt werden\n"
            "Nachricht: der Skalierungsfaktor muss groesser gleich null sein\n");
}

TEST_F(Dateiimport, Cadkoerper) {
  const Spiel spiel =
      spielen(leer, {"MI_GeometrieErzeugenVDA", "EY_ElementVDAGroesse = 4", "CB_ElementVDAFlaechen", datei("winkel.step"),
                     "BT_MenuSpeichern", "Bild step_geometrie", [] { EXPECT_EQ(element_anzahl(), 0); }, "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, "");
  const Spiel netz = spielen(leer, {"MI_GeometrieErzeugenVDA", "EY_ElementVDAGroesse = 4", "CB_ElementVDAVolumen",
                                    datei("winkel.step"), "BT_MenuSpeichern", "Bild step_netz",
                                    [] {
                                      EXPECT_GT(element_anzahl(), 1000);
                                      EXPECT_EQ(property_anzahl(), 2);
                                    },
                                    datei("werte.tsv"), "BT_MenuSpeichern", "BT_MenuVerlassen"});
  EXPECT_EQ(netz.meldungen, "Nachricht: die Datei enthaelt keine lesbare Geometrie\n");
}

}  // namespace
}  // namespace korvex
