/*
 * Splits those elements of a plane grid that become too long once a function lifts them into
 * space, and checks that the result still covers the same square without gaps. The mesh itself
 * stays in the plane; the height enters only through ort, which the splitting and the length check
 * share.
 */
#include "geometry/elementteilung.h"

#include <gtest/gtest.h>

#include <set>

using namespace korvex;

namespace {

constexpr int breite = 6;

// Squares, every third of them cut into two triangles.
Plannetz gitter() {
  Plannetz netz;
  for (int s = 0; s <= breite; ++s)
    for (int r = 0; r <= breite; ++r) netz.knoten.push_back({1. * r, 1. * s});
  for (int s = 0; s < breite; ++s)
    for (int r = 0; r < breite; ++r) {
      // Node numbers start at 1 and run along r first. The square at r = 1, s = 0 has a = 2, b =
      // 3, c = 10, d = 9, listed counterclockwise.
      const int a = 1 + r + s * (breite + 1), b = a + 1, d = a + breite + 1, c = d + 1;
      if ((r + s) % 3) {
        netzelement_anfuegen(netz, {a, b, c, d});
      } else {
        netzelement_anfuegen(netz, {a, b, c, 0});
        netzelement_anfuegen(netz, {a, c, d, 0});
      }
    }
  return netz;
}

}  // namespace

// Domes over a square whose border stays in the plane, from flat to steep.
TEST(Elementteilung, InnenKurzAussenUnveraendertUndOhneLuecken) {
  for (const double hoehe : {1., 6., 10., 20., 40.}) {
    SCOPED_TRACE(hoehe);
    const auto ort = [=](const Planpunkt& p) {
      // The product reaches 81 at the centre (3, 3), so hoehe is the height of the top.
      return Vektor{p.r, p.s, hoehe * p.r * (breite - p.r) * p.s * (breite - p.s) / 81};
    };
    Plannetz netz = gitter();
    const std::size_t vorher = netz.elemente.size();
    viewer_zu_grosse_elemente_teilen(netz, 1, ort);
    EXPECT_EQ(netz.elemente.size() > vorher, hoehe > 1);
    std::set<std::pair<int, int>> kanten;
    double inhalt = 0;
    for (const Ecken& e : netz.elemente)
      for (int i = 0, n = eckenzahl(e); i < n && e[0]; ++i) {
        const int a = e[i], b = e[(i + 1) % n], c = e[(i + 2) % n];
        EXPECT_TRUE(kanten.insert({a, b}).second) << "two elements on one side of an edge";
        EXPECT_GT(doppelflaeche(netz.knoten[a], netz.knoten[b], netz.knoten[c]), 0);
        inhalt += kreuzprodukt(netz.knoten[a], netz.knoten[b]) / 2;
      }
    EXPECT_NEAR(inhalt, breite * breite, 1e-9);
    int offene = 0;
    // An inner edge is run once each way, a border edge only once. Splitting an inner edge from
    // one side alone would leave three runs without a partner, so 27 instead of 24.
    for (const auto& [a, b] : kanten) {
      if (kanten.contains({b, a}))
        EXPECT_LE(laenge(ort(netz.knoten[a]) - ort(netz.knoten[b])), 3);
      else
        ++offene;
    }
    EXPECT_EQ(offene, 4 * breite);
  }
}
