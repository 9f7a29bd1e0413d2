#include "geometry/tetraederauswahl.h"

#include <gtest/gtest.h>

#include <array>

#include "geometry/stlkoerper.h"
#include "geometry/stlmodell.h"
#include "model/element.h"
#include "model/elementmass.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/property.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Shells around two cubes of 3 x 3 x 3 cells, 108 triangles each.
struct Modell {
  Modell() {
    daten_initialisieren();
    prepost_definieren();
    stlfelder_definieren(1);
    stlquader({0, 0, 0}, {3, 3, 3}, false, 3);
    stlquader({5, 0, 0}, {8, 3, 3}, false, 3);
    viewer_stldatei_elemente_schreiben(1, stl_propertyname, [](const Stlelement&) { return true; });
  }
  ~Modell() {
    prepost_schliessen();
    daten_initialisieren();
  }
};
void waehlen(int von, int bis) {
  prepost_eintrag(FLAECHENAUSWAHL, 0);
  for (int e = von; e <= bis; ++e) prepost_eintrag(0, e);
}

}  // namespace

TEST(Tetraederauswahl, ZweiErgebnisseWerdenUebernommen) {
  const Modell modell;
  std::vector<int> name = packname("KERN");
  name[0] = -name[0];
  const int knoten = knoten_anzahl();
  waehlen(1, 50);
  waehlen(30, 108);  // picked twice counts once
  ASSERT_EQ(tetraeder_erzeugen(name), 0);
  waehlen(109, 216);
  ASSERT_EQ(tetraeder_erzeugen(std::array{elementproperty_lesen(1)}), 0);
  ASSERT_EQ(prepost_anzahl(), 2);
  const int neue = prepost_lesen(1)[2] + prepost_lesen(2)[2], zellen = prepost_lesen(1)[3];
  EXPECT_GT(prepost_lesen(1)[2], 0);

  volumenelemente_uebernehmen();
  EXPECT_EQ(prepost_anzahl(), 0);
  EXPECT_EQ(modellfehler_bestimmen(), "");
  EXPECT_EQ(knoten_anzahl(), knoten + neue);
  double inhalt[2] = {};
  for (int e = 217; e <= element_anzahl(); ++e) {
    ASSERT_EQ(elementtyp_lesen(e), E_TETRAEDER4);
    inhalt[e > 216 + zellen] += elementvolumen_bestimmen(E_TETRAEDER4, elementknoten_lesen(e));
  }
  EXPECT_NEAR(inhalt[0], 27, 1e-4);
  EXPECT_NEAR(inhalt[1], 27, 1e-4);
  EXPECT_EQ(propertyname(elementproperty_lesen(217)), "KERN");
  EXPECT_EQ(elementproperty_lesen(217 + zellen), elementproperty_lesen(1));
}

// A box of 4 x 3 x 3 hexahedra, and tetrahedra in the next one: both in the journal before OK.
TEST(Tetraederauswahl, HexaederNebenTetraedern) {
  const Modell modell;
  stlfelder_definieren(1);
  stlquadrate(4, 3, 3);
  for (int k = 1; k <= stlknoten_anzahl(); ++k) stlknoten_anpassen(k, stlknoten(k) + Vektor{10, 0, 0});
  viewer_stldatei_elemente_schreiben(1, stl_propertyname, [](const Stlelement&) { return true; });
  const std::array property = {elementproperty_lesen(1)};
  const int letztes = element_anzahl();
  waehlen(1, 108);
  ASSERT_EQ(tetraeder_erzeugen(property), 0);
  waehlen(217, letztes);
  ASSERT_EQ(tetraeder_erzeugen(property, HEXAEDERERGEBNIS), 0);
  const int tetraeder = prepost_lesen(1)[3];

  volumenelemente_uebernehmen();
  EXPECT_EQ(modellfehler_bestimmen(), "");
  ASSERT_EQ(element_anzahl(), letztes + tetraeder + 4 * 3 * 3);
  for (int e = letztes + tetraeder + 1; e <= element_anzahl(); ++e) {
    ASSERT_EQ(elementtyp_lesen(e), E_HEXAEDER8);
    EXPECT_NEAR(elementvolumen_bestimmen(E_HEXAEDER8, elementknoten_lesen(e)), 1, 1e-3);
  }
}

TEST(Tetraederauswahl, GruendeStehenImJournal) {
  const Modell modell;
  const std::array property = {1};
  EXPECT_EQ(tetraeder_erzeugen(property), NICHTS_GEWAEHLT);

  waehlen(2, 108);
  EXPECT_EQ(tetraeder_erzeugen(property), HUELLE_OFFEN);
  ASSERT_EQ(prepost_anzahl(), 1);
  const int* eintrag = prepost_lesen(1);
  EXPECT_EQ(eintrag[0], FEHLERSTELLEN);
  EXPECT_EQ(eintrag[1], 3 * 3);
  const int* ecken = elementknoten_lesen(1);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(std::find(ecken + 1, ecken + 4, eintrag[3 + 3 * i]) != ecken + 4);

  // A node within a side, moved beyond its neighbours in the plane of that side.
  const int k = ersten_suchen(knoten_anzahl(), [](int i) {
    const float* p = knotenkoordinaten(i);
    return p[0] == 1 && p[1] == 1 && p[2] == 0;
  });
  knotenkoordinaten(k)[0] = 2.5;
  waehlen(1, 108);
  EXPECT_EQ(tetraeder_erzeugen(property), HUELLE_GEFALTET);
  EXPECT_EQ(prepost_anzahl(), 1);
  EXPECT_EQ(prepost_lesen(1)[2], HUELLE_GEFALTET);
}
