/*
 * Checks that tetraederkanten_bestimmen splits tetrahedra along a bent edge without touching the
 * surface triangles. The same body is built in the STL store twice, with a-b straight and with a
 * middle node on it; then volume, orientation and the number of outer sides are compared.
 */
#include "geometry/tetraederkanten.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <vector>

#include "geometry/stlnetz.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

Ecken sortiert(Ecken e) {
  std::ranges::sort(e);
  return e;
}

std::vector<Ecken> oberflaeche() {
  std::vector<Ecken> seiten;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (!stlelement(i).volumen) seiten.push_back(stlelement(i).ecken);
  return seiten;
}

}  // namespace

// Two tetrahedra under a flat one, whose upper sides a-b-d and a-c-b are one plane as soon as a-b bends.
TEST(Tetraederkanten, JedeSeiteEinerRundungHatEinEigenesTetraeder) {
  for (const bool rund : {false, true}) {
    SCOPED_TRACE(rund);
    stlfelder_definieren(1);
    const int a = stlknoten_schreiben({-1, 0, 0}), b = stlknoten_schreiben({1, 0, 0}), c = stlknoten_schreiben({0, -1, -0.04}),
              d = stlknoten_schreiben({0, 1, -0.04}), e = stlknoten_schreiben({0, 0, -1});
    const Vektor mitte = {0, 0, -0.04};
    if (rund) stlkantenmitte_schreiben(a, b, mitte);
    for (const Ecken& s : {Ecken{a, c, b, 0}, {a, b, d, 0}, {c, a, e, 0}, {b, c, e, 0}, {d, b, e, 0}, {a, d, e, 0}})
      stlelement_schreiben(s, 1);
    const std::vector<Ecken> vorher = oberflaeche();
    for (const Ecken& t : {Ecken{a, b, c, d}, {c, a, d, e}, {b, c, d, e}}) stlelement_schreiben(t, 1, true);

    const Tetraederkanten kanten = tetraederkanten_bestimmen();
    EXPECT_EQ(oberflaeche(), vorher);
    double volumen = 0;
    std::map<Ecken, int> seiten;  // of all tetrahedra: how many outer ones each of them has
    for (int i = 1; i <= stlelement_anzahl(); ++i) {
      const Ecken& t = stlelement(i).ecken;
      if (!stlelement(i).volumen) continue;
      EXPECT_GT(tetraedervolumen(kanten, t), 0);
      volumen += tetraedervolumen(kanten, t);
      // The fourth corner of a triangle is 0 and is passed over. A tetrahedron without an outer
      // side gets an entry too, so the size of the map counts them all.
      for (const Ecken& s : vorher)
        seiten[sortiert(t)] += std::ranges::all_of(s, [&](int k) { return !k || std::ranges::find(t, k) != t.end(); });
    }
    // The surface has six triangles: three tetrahedra with two each, or six with one each.
    EXPECT_EQ(seiten.size(), rund ? 6 : 3);
    for (const auto& [t, aussen] : seiten) EXPECT_EQ(aussen, rund ? 1 : 2);
    const Vektor soll = rund ? mitte : Vektor{0, 0, 0};
    EXPECT_NEAR(laenge(kantenmitte(kanten, kante_suchen(kanten, a, b)) - soll), 0, 1e-12);
    // Straight, two tetrahedra over a-b-e hold 1 / 3 each. Bent, each loses 0.04 / 3, which leaves
    // 0.64.
    EXPECT_NEAR(volumen, rund ? 0.64 : 2. / 3, 1e-9);
    stlfelder_definieren(0);
  }
}
