#include "geometry/abwicklung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/flaechendreiecke.h"
#include "model/delaunay.h"

using namespace korvex;

// The same circle on a ball bounds a small cap, or all the rest: its direction tells. Neither holds a pole or a seam.
TEST(Abwicklung, KreisAufEinerKugel) {
  constexpr double pi = std::numbers::pi, r = 5, winkel = 0.3;
  Grundflaeche f;
  f.typ = KUGEL, f.radius[0] = r;
  f.achsen = achsen_bestimmen({1, 2, 3}, {0, 0, 1}, {1, 0, 0});
  flaeche_vorbereiten(f);
  const Achsen mitte = achsen_bestimmen(f.achsen.ursprung, {1, 0.1, 0.5}, {0, 0, 0});
  tetfelder_definieren(1);
  for (const bool kappe : {true, false}) {
    Randzug ring;
    for (int i = 0; i < 72; ++i) {
      const double a = (kappe ? i : -i) * pi / 36, quer = r * std::sin(winkel);
      ring.push_back({i + 1, in_lage(mitte, {quer * std::cos(a), quer * std::sin(a), r * std::cos(winkel)})});
    }
    std::vector<Randzug> ringe = {ring};
    ASSERT_TRUE(ringe_abwickeln(f, 1, ringe));
    Flaechendreiecke d;
    ASSERT_TRUE(flaeche_in_dreiecke_zerlegen(f, 1, ringe, &d));
    double inhalt = 0;
    for (const auto& [rand, p] : d.dreiecke) {
      const Vektor a = d.punkte[p[0] - 1].ort;
      inhalt += laenge(kreuzprodukt(d.punkte[p[1] - 1].ort - a, d.punkte[p[2] - 1].ort - a)) / 2;
    }
    const double soll = 2 * pi * r * r * (kappe ? 1 - std::cos(winkel) : 1 + std::cos(winkel));
    EXPECT_NEAR(inhalt, soll, 0.01 * soll);
  }
  tetfelder_definieren(0);
}
