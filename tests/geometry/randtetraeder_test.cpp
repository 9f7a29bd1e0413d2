/*
 * Builds a small body of three tetrahedra with its surface, lets the flat top one be taken off,
 * and checks what is left. With a bent ridge the surface must change from edge a-b to edge c-d,
 * whether it began as two triangles or as one quadrilateral; with a straight ridge nothing may
 * change.
 */
#include "geometry/randtetraeder.h"

#include <gtest/gtest.h>

#include <map>

#include "geometry/stlnetz.h"

using namespace korvex;

// Two tetrahedra under a flat one, whose upper sides a-b-d and a-c-b are one plane as soon as a-b bends.
TEST(Randtetraeder, FlacheUnterEinerRundungGehen) {
  struct Fall {
    bool viereck, rund;
  };
  for (const Fall& f : {Fall{false, true}, {true, true}, {false, false}}) {
    SCOPED_TRACE(::testing::Message() << f.viereck << f.rund);
    stlfelder_definieren(1);
    const int a = stlknoten_schreiben({-1, 0, 0}), b = stlknoten_schreiben({1, 0, 0}), c = stlknoten_schreiben({0, -1, -0.04}),
              d = stlknoten_schreiben({0, 1, -0.04}), e = stlknoten_schreiben({0, 0, -1});
    // Sinks the middle of a-b to the height of c and d, so that the flat tetrahedron has no
    // thickness left there.
    if (f.rund) stlkantenmitte_schreiben(a, b, {0, 0, -0.04});
    if (f.viereck) {
      stlelement_schreiben({a, c, b, d}, 1);
    } else {
      stlelement_schreiben({a, c, b, 0}, 1);
      stlelement_schreiben({a, b, d, 0}, 1);
    }
    for (const auto& [p, q] : {std::pair(a, c), {c, b}, {b, d}, {d, a}}) stlelement_schreiben({q, p, e, 0}, 1);
    // The flat one lies on top; the other two share the side c-d-e below it.
    for (const Ecken& t : {Ecken{a, b, d, c}, {a, c, d, e}, {c, b, d, e}}) stlelement_schreiben(t, 1, true);
    flache_randtetraeder_abtragen();
    int tetraeder = 0;
    std::map<std::pair<int, int>, int> kanten;
    for (int i = 1; i <= stlelement_anzahl(); ++i) {
      const Ecken& ecken = stlelement(i).ecken;
      if (stlelement(i).volumen) ++tetraeder;
      for (int k = 0, n = eckenzahl(ecken); k < n && !stlelement(i).volumen; ++k) ++kanten[{ecken[k], ecken[(k + 1) % n]}];
    }
    EXPECT_EQ(tetraeder, f.rund ? 2 : 3);
    EXPECT_EQ(kanten.contains({c, d}), f.rund);
    // In a closed surface every edge is used once in each direction. A hole or a side turned over
    // would break this.
    for (const auto& [kante, anzahl] : kanten) {
      EXPECT_EQ(anzahl, 1);
      EXPECT_TRUE(kanten.contains({kante.second, kante.first}));
    }
    const Vektor* mitte = stlkantenmitte(c, d);
    ASSERT_EQ(mitte != nullptr, f.rund);
    EXPECT_NEAR(mitte ? mitte->z : -0.04, -0.04, 1e-3);
    stlfelder_definieren(0);
  }
}
