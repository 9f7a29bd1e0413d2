#include "geometry/cadimport.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "formats/deck.h"
#include "geometry/elementgroesse.h"
#include "model/element.h"
#include "model/elementmass.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/property.h"
#include "model/topologie.h"
#include "orte.h"

using namespace korvex;

namespace {

std::string teil(const std::string& name) { return std::string(KORVEX_TEILE) + "/" + name + ".step"; }

// Elements and volume of each property.
struct Inhalt {
  int schalen = 0, tetraeder = 0;
  double volumen = 0;
};
std::map<std::string, Inhalt> modell_messen() {
  EXPECT_EQ(modellfehler_bestimmen(), "");
  std::map<std::string, Inhalt> inhalt;
  for (int e = 1; e <= element_anzahl(); ++e) {
    Inhalt& i = inhalt[std::string(propertyname(elementproperty_lesen(e)))];
    if (elementtyp_lesen(e) == E_TETRAEDER4)
      ++i.tetraeder, i.volumen += elementvolumen_bestimmen(E_TETRAEDER4, elementknoten_lesen(e));
    else
      ++i.schalen;
  }
  return inhalt;
}

}  // namespace

TEST(Cadimport, BauteileWerdenWasAngekreuztIst) {
  for (const int arten : {0, int{FLAECHEN}, int{VOLUMEN}, FLAECHEN | VOLUMEN}) {
    SCOPED_TRACE(arten);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(caddatei_importieren({teil("baugruppe"), 5, arten, 1}).meldung, nullptr);
    const auto inhalt = modell_messen();
    EXPECT_GT(geometrie_anzahl(), 15);
    double volumen = 0;
    int schalen = 0;
    for (const auto& [name, i] : inhalt) volumen += i.volumen, schalen += i.schalen;
    EXPECT_EQ(schalen > 0, (arten & FLAECHEN) != 0);
    // Two plates, and a bolt that has eight sides at this size.
    EXPECT_NEAR(volumen, arten & VOLUMEN ? 2 * 40 * 40 * 5 + 30 * 2 * std::sqrt(2) * 36 : 0, 0.1);
  }
}

TEST(Cadimport, EinHohlraumBleibtLeerUndZweiDateienBleibenGetrennt) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(caddatei_importieren({teil("quader"), 2, VOLUMEN, 1}).meldung, nullptr);
  EXPECT_STREQ(caddatei_importieren({teil("hohlkasten"), 2, VOLUMEN, 1}).meldung, nullptr);
  double volumen = 0;
  for (const auto& [name, i] : modell_messen()) volumen += i.volumen;
  EXPECT_NEAR(volumen, 240 + 784, 1e-2);
}

TEST(Cadimport, ZuFeinLaesstDasModellWieEsWar) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(caddatei_importieren({teil("flansch"), 0.01, FLAECHEN, 1}).meldung, MELDUNG_ZU_FEIN);
  EXPECT_EQ(geometrie_anzahl() + knoten_anzahl() + element_anzahl() + property_anzahl(), 0);
}

TEST(Cadimport, DieGroesseKommtAusDemBauteil) {
  const Testdeck deck(IMPORT);
  const Importergebnis e = caddatei_importieren({teil("lochplatte"), 0, FLAECHEN, 1});
  EXPECT_STREQ(e.meldung, nullptr);
  EXPECT_NEAR(e.groesse, std::sqrt(21972. / 1500), 0.01);

  // A block of 400 x 300 x 150. What the message names is accepted.
  const Bauteilmass block = {450000, 3400, 18e6};
  const Importergebnis abgelehnt = groesse_festlegen(1, block, VOLUMEN);
  EXPECT_STREQ(abgelehnt.meldung, MELDUNG_ZU_FEIN);
  EXPECT_EQ(abgelehnt.betroffene, "2.1");
  EXPECT_EQ(groesse_festlegen(2.1, block, VOLUMEN).groesse, 2.1);
  EXPECT_EQ(groesse_festlegen(1, block, FLAECHEN).groesse, 1);
}
