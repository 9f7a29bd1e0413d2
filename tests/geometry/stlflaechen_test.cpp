/*
 * Checks how triangles in the work store are grouped into bodies and flat faces, and how they are
 * turned so that outside is outside. teile_aus writes boxes one after the other, twelve facets
 * each, so facet numbers tell the box: 1 to 12 for the first, 13 to 24 for the second. Tests that
 * turn facets over afterwards must find the neighbours again before aligning.
 */
#include "geometry/stlflaechen.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "geometry/stlkoerper.h"

using namespace korvex;

namespace {

struct Koerper {
  Vektor unten, oben;
  bool verkehrt = false;
};
std::vector<Stlteil> teile_aus(std::initializer_list<Koerper> koerper) {
  stlfelder_definieren(1);
  for (const Koerper& k : koerper) stlquader(k.unten, k.oben, k.verkehrt);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  return stlteile_bestimmen();
}

}  // namespace

// Along an edge, over a whole face, and at a corner.
TEST(Stlflaechen, KoerperDieSichBeruehrenBleibenGetrennt) {
  for (const Vektor& ort : {Vektor{2, 2, 0}, {2, 0, 0}, {2, 2, 2}}) {
    const std::vector<Stlteil> teile = teile_aus({{{0, 0, 0}, {2, 2, 2}}, {ort, ort + Vektor{2, 2, 2}}});
    // Entry 0 stands before the bodies, so two bodies give three entries.
    ASSERT_EQ(teile.size(), 3);
    for (const int i : {1, 2}) {
      EXPECT_EQ(teile[i].elemente, 12);
      EXPECT_EQ(teile[i].offene_kanten, 0);
      EXPECT_NEAR(teile[i].volumen, 8, 1e-12);
    }
  }
}

// Facets of files can be turned over: all of a body, or some of them.
TEST(Stlflaechen, KoerperAnEinerKanteAuchMitVerkehrtenFacetten) {
  struct Bereich {
    int von, bis;
  };
  // Both ends count, so {1, 0} turns nothing. {3, 17} turns ten facets of the first box and five
  // of the second.
  for (const auto& [von, bis] : {Bereich{1, 0}, {1, 12}, {1, 24}, {5, 5}, {3, 17}, {10, 13}}) {
    SCOPED_TRACE(von);
    teile_aus({{{0, 0, 0}, {2, 2, 2}}, {{2, 2, 0}, {4, 4, 2}}});
    // Exchanging two corners reverses the facet and also the order of its edges, so the neighbours
    // stored for them no longer fit.
    for (int i = von; i <= bis; ++i) std::swap(stlelement(i).ecken[0], stlelement(i).ecken[1]);
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    stlelemente_ausrichten();
    viewer_stldatei_elemente_ebene_flaechen(TEILE);
    const std::vector<Stlteil> teile = stlteile_bestimmen();
    ASSERT_EQ(teile.size(), 3);
    EXPECT_NEAR(teile[1].volumen, 8, 1e-12);
    EXPECT_NEAR(teile[2].volumen, 8, 1e-12);
  }
}

TEST(Stlflaechen, EbeneFlaechenEinesWuerfels) {
  teile_aus({{{0, 0, 0}, {1, 1, 1}}});
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  // stlquader writes the two triangles of a side in succession: 1 and 2 make face 1, 11 and 12
  // make face 6.
  for (int i = 1; i <= 12; ++i) EXPECT_EQ(stlelement(i).gruppe, (i + 1) / 2);
}

// A box in a cavity of a box, some of it inside out, and a single facet that is turned over.
TEST(Stlflaechen, AussenIstAussen) {
  // All three boxes start the wrong way round for their depth. After aligning, the signs
  // alternate: 9³ = 729 outside, -7³ = -343 for the cavity, 5³ = 125 for the box within.
  teile_aus({{{0, 0, 0}, {9, 9, 9}, true}, {{1, 1, 1}, {8, 8, 8}}, {{2, 2, 2}, {7, 7, 7}, true}});
  std::swap(stlelement(5).ecken[0], stlelement(5).ecken[1]);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  const std::vector<Stlteil> teile = stlteile_bestimmen();
  ASSERT_EQ(teile.size(), 4);
  EXPECT_NEAR(teile[1].volumen, 729, 1e-9);
  EXPECT_NEAR(teile[2].volumen, -343, 1e-9);
  EXPECT_NEAR(teile[3].volumen, 125, 1e-9);
  // The index names the body directly around this one; 0 means there is none.
  EXPECT_EQ(teile[1].umgebendes, 0);
  EXPECT_EQ(teile[2].umgebendes, 1);
  EXPECT_EQ(teile[3].umgebendes, 2);
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    for (const int n : {0, 1, 2}) {
      // Neighbours are not determined again after aligning, so turning a facet must have kept them
      // mutual: each neighbour names this facet exactly once.
      const Ecken nachbarn = stlelement(stlelement(i).nachbarn[n]).nachbarn;
      EXPECT_EQ(std::ranges::count(nachbarn, i), 1);
    }
}
