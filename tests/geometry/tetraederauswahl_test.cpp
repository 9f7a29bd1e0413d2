/*
 * Fills selected shell elements of the model with tetrahedra or hexahedra and checks volume, node
 * sharing and the reasons for a refusal. Surfaces are made in the STL store and written into the
 * model as elements, then tetraeder_erzeugen takes their numbers and returns a filling that leaves
 * the model as it is until zuwachs_anfuegen appends it. A filling that can't be made carries its
 * reason in hindernis and the places in stellen. The model is global, so the tests start from an
 * initialised one and leave an empty one behind.
 */
#include "geometry/tetraederauswahl.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <set>

#include "editing/elementumbau.h"
#include "geometry/stlkoerper.h"
#include "geometry/stlmodell.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Shells around two cubes of 3 x 3 x 3 cells, 108 triangles each.
struct Modell {
  Modell() {
    daten_initialisieren();
    stlfelder_definieren(1);
    stlquader({0, 0, 0}, {3, 3, 3}, false, 3);
    stlquader({5, 0, 0}, {8, 3, 3}, false, 3);
    viewer_stldatei_elemente_schreiben(1, stl_propertyname, [](const Stlelement&) { return true; });
  }
  ~Modell() { daten_initialisieren(); }
};
// Both ends belong to the range, so auswahl(1, 108) is the first cube and auswahl(109, 216) the
// second. bis must not be below von - 1, or the size would wrap around.
std::vector<int> auswahl(int von, int bis) {
  std::vector<int> elemente(static_cast<std::size_t>(bis - von + 1));
  std::iota(elemente.begin(), elemente.end(), von);
  return elemente;
}

}  // namespace

// Both wait for OK: their new nodes are their own.
TEST(Tetraederauswahl, ZweiFuellungenWerdenUebernommen) {
  const Modell modell;
  const int knoten = knoten_anzahl();
  std::vector<int> erste = auswahl(1, 108);
  erste.push_back(30);  // picked twice it counts once
  const Volumenfuellung fuellungen[] = {tetraeder_erzeugen(erste), tetraeder_erzeugen(auswahl(109, 216))};
  for (const Volumenfuellung& f : fuellungen) {
    ASSERT_EQ(f.hindernis, 0);
    EXPECT_GT(f.neu.knoten.size(), 0u);
    const int vorhandene = element_anzahl();
    zuwachs_anfuegen({&f.neu, 1});
    double inhalt = 0;
    for (int e = vorhandene + 1; e <= element_anzahl(); ++e) {
      ASSERT_EQ(elementtyp_lesen(e), E_TETRAEDER10);
      inhalt += elementvolumen_bestimmen(E_TETRAEDER10, elementknoten_lesen(e));
    }
    EXPECT_NEAR(inhalt, 27, 1e-4);
  }
  EXPECT_EQ(modellfehler_bestimmen(), "");
  // Each filling adds just its own new nodes: the corners on the skin are those of the shells and
  // are not written twice.
  EXPECT_EQ(knoten_anzahl(), knoten + std::ssize(fuellungen[0].neu.knoten) + std::ssize(fuellungen[1].neu.knoten));
}

TEST(Tetraederauswahl, KantenmittenDerHautSindGemeinsam) {
  const Modell modell;
  prepost_definieren();
  prepost_eintragen(ZU_QUADRATISCH, auswahl(1, 108));
  element_typ_modifizieren_speichern(ZU_QUADRATISCH);
  prepost_schliessen();
  const Volumenfuellung f = tetraeder_erzeugen(auswahl(1, 108));
  ASSERT_EQ(f.hindernis, 0);
  std::set<int> haut, kern;
  // The six nodes of a quadratic triangle stand at places 1 to 6 of its record: three corners and
  // three edge middles.
  for (int e = 1; e <= 108; ++e) haut.insert(elementknoten_lesen(e) + 1, elementknoten_lesen(e) + 7);
  // In these records the number of nodes stands at place 2 and the nodes follow from place 3.
  neue_elemente_besuchen(f.neu, [&](const int* e) { kern.insert(e + 3, e + 3 + e[2]); });
  EXPECT_TRUE(std::ranges::includes(kern, haut));
}

// The wall belongs to both chambers, whichever way it and the shell around them face.
TEST(Tetraederauswahl, BeideKammernNebenEinerWand) {
  for (const int verkehrte : {0, 3, 14}) {
    SCOPED_TRACE(verkehrte);
    daten_initialisieren();
    stlfelder_definieren(1);
    stlquadrate(2, 2, 2);
    for (const double y : {0., 1.})
      for (const double z : {0., 1.})
        stlelement_schreiben({stlpunkt({1, y, z}), stlpunkt({1, y + 1, z}), stlpunkt({1, y + 1, z + 1}), stlpunkt({1, y, z + 1})},
                             0);
    // Exchanging the second and fourth corner turns a quadrilateral over without moving it. With 3
    // this meets elements 2, 4 and 6 of the shell, with 14 every second one, among them 26 and 28
    // of the wall.
    for (int i = 1; i <= verkehrte; ++i) std::swap(stlelement(2 * i).ecken[1], stlelement(2 * i).ecken[3]);
    viewer_stldatei_elemente_schreiben(1, stl_propertyname, [](const Stlelement&) { return true; });
    // The shell has 6 * 4 quadrilaterals, the wall at x = 1 adds four, numbers 25 to 28.
    ASSERT_EQ(element_anzahl(), 28);
    const Volumenfuellung f = tetraeder_erzeugen(auswahl(1, 28));
    ASSERT_EQ(f.hindernis, 0);
    zuwachs_anfuegen({&f.neu, 1});
    double links = 0, rechts = 0;
    for (int e = 29; e <= element_anzahl(); ++e) {
      const int* k = elementknoten_lesen(e);
      const double inhalt = elementvolumen_bestimmen(E_TETRAEDER10, k);
      float x = 0;
      // The mean x of the four corners tells the chamber, since no tetrahedron may reach through
      // the wall.
      for (int i = 1; i <= 4; ++i) x += knotenkoordinaten(k[i])[0] / 4;
      (x < 1 ? links : rechts) += inhalt;
    }
    EXPECT_NEAR(links, 4, 1e-4);
    EXPECT_NEAR(rechts, 4, 1e-4);
    EXPECT_EQ(modellfehler_bestimmen(), "");

    // Without a face of the outside one chamber is open, and a wall that ends within the body is no wall.
    EXPECT_EQ(tetraeder_erzeugen(auswahl(2, 28)).hindernis, HUELLE_OFFEN);
    // Element 28 is a quarter of the wall, so the other three quarters end within the body.
    EXPECT_EQ(tetraeder_erzeugen(auswahl(1, 27)).hindernis, HUELLE_OFFEN);
  }
  daten_initialisieren();
}

TEST(Tetraederauswahl, HexaederWoSiePassen) {
  const Modell modell;
  // The store is emptied but the model is not, so the new quadrilaterals follow the 216 triangles
  // and start at 217.
  stlfelder_definieren(1);
  stlquadrate(4, 3, 3);
  viewer_stldatei_elemente_schreiben(1, stl_propertyname, [](const Stlelement&) { return true; });
  const int letztes = element_anzahl();
  const Volumenfuellung f = tetraeder_erzeugen(auswahl(217, letztes), true);
  ASSERT_EQ(f.hindernis, 0);
  zuwachs_anfuegen({&f.neu, 1});
  EXPECT_EQ(modellfehler_bestimmen(), "");
  ASSERT_EQ(element_anzahl(), letztes + 4 * 3 * 3);
  for (int e = letztes + 1; e <= element_anzahl(); ++e) {
    ASSERT_EQ(elementtyp_lesen(e), E_HEXAEDER8_REDUZIERT);
    EXPECT_NEAR(elementvolumen_bestimmen(E_HEXAEDER8, elementknoten_lesen(e)), 1, 1e-3);
  }
}

TEST(Tetraederauswahl, GruendeMitIhrenStellen) {
  const Modell modell;
  EXPECT_EQ(tetraeder_erzeugen({}).hindernis, NICHTS_GEWAEHLT);

  const Volumenfuellung offen = tetraeder_erzeugen(auswahl(2, 108));
  EXPECT_EQ(offen.hindernis, HUELLE_OFFEN);
  // A missing triangle leaves three open edges, and each place takes three numbers, the reason
  // first.
  ASSERT_EQ(offen.stellen.size(), 3u * 3u);
  const int* ecken = elementknoten_lesen(1);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NE(std::find(ecken + 1, ecken + 4, offen.stellen[3 * i + 1]), ecken + 4);

  // A node within a side, moved beyond its neighbours in the plane of that side.
  const int k = ersten_suchen(knoten_anzahl(), [](int i) {
    const float* p = knotenkoordinaten(i);
    return p[0] == 1 && p[1] == 1 && p[2] == 0;
  });
  // The neighbour is at x = 2, so at 2.5 the triangles between them fold over. The surface stays
  // closed, which makes this another case than the one above.
  knotenkoordinaten(k)[0] = 2.5;
  const Volumenfuellung gefaltet = tetraeder_erzeugen(auswahl(1, 108));
  EXPECT_EQ(gefaltet.hindernis, HUELLE_GEFALTET);
  EXPECT_EQ(gefaltet.stellen[0], HUELLE_GEFALTET);
}
