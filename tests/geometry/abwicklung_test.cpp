#include "geometry/abwicklung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/flaechendreiecke.h"
#include "mesh/delaunay.h"

using namespace korvex;

namespace {

constexpr double pi = std::numbers::pi;

double inhalt_nach_zerlegung(const Grundflaeche& f, std::vector<Randzug> ringe) {
  EXPECT_TRUE(ringe_abwickeln(f, 1, ringe));
  Flaechendreiecke d;
  tetfelder_definieren(1);
  EXPECT_TRUE(flaeche_in_dreiecke_zerlegen(f, 1, ringe, &d));
  tetfelder_definieren(0);
  double inhalt = 0;
  for (const auto& [rand, p] : d.dreiecke) {
    const Vektor a = d.punkte[p[0] - 1].ort;
    inhalt += laenge(kreuzprodukt(d.punkte[p[1] - 1].ort - a, d.punkte[p[2] - 1].ort - a)) / 2;
  }
  return inhalt;
}

// Loops by their corners in (u, v), as the file gives them: points in space, whose places are still to be found.
std::vector<Randzug> ringe_anlegen(const Grundflaeche& f, const std::vector<std::vector<Flaechenort>>& umrisse) {
  constexpr int teile = 36;
  std::vector<Randzug> ringe;
  int nummer = 0;
  for (const std::vector<Flaechenort>& ecken : umrisse) {
    ringe.emplace_back();
    for (std::size_t i = 0; i + 1 < ecken.size(); ++i)
      for (int k = 0; k < teile; ++k) {
        const double t = static_cast<double>(k) / teile;
        const Flaechenort o = {(1 - t) * ecken[i][0] + t * ecken[i + 1][0], (1 - t) * ecken[i][1] + t * ecken[i + 1][1]};
        ringe.back().push_back({++nummer, flaechenpunkt_bestimmen(f, o)});
      }
  }
  return ringe;
}
std::vector<Flaechenort> rundum(double v, bool zurueck) { return {{zurueck ? 2. : 0, v}, {zurueck ? 0. : 2, v}}; }
std::vector<Flaechenort> loch(double u0, double u1, double v0, double v1) {
  return {{u0, v0}, {u0, v1}, {u1, v1}, {u1, v0}, {u0, v0}};
}

}  // namespace

// Faces as many CAD systems write them: without a seam, their loops stand alone.
TEST(Abwicklung, FlaechenOhneNahtWerdenAufgeschnitten) {
  struct Fall {
    const char* name;
    Flaechentyp typ;
    std::vector<std::vector<Flaechenort>> umrisse;
    double inhalt;  // at a radius of 10, and 2 of the tube
  };
  std::vector<Fall> faelle;
  for (const double versatz : {0., 1e-12, -1e-12})  // where the gap begins, the cut would run along its side
    faelle.push_back({"halber Umfang", ZYLINDER, {rundum(0, false), rundum(1, true), loch(versatz, 1 + versatz, 0.3, 0.6)}, 1.7});
  faelle.push_back({"Schlitze ringsum", ZYLINDER, {rundum(0, false), rundum(1, true)}, 2 - 4 * 1.4 * 0.1});
  for (const int i : {0, 1, 2, 3}) faelle.back().umrisse.push_back(loch(i % 2, i % 2 + 1.4, 0.1 + 0.2 * i, 0.2 + 0.2 * i));
  faelle.push_back({"Nut", TORUS, {rundum(1, false), rundum(-1, true)}, 2 * (pi * 10 - 2 * 2) * 2 / (100 * pi)});
  faelle.push_back({"Kuppel", KUGEL, {rundum(0, false)}, 2 / pi});
  for (const double u : {-0.25, 0.75}) faelle.back().umrisse.push_back(loch(u, u + 0.5, 0.2, 1. / 3));
  faelle.back().inhalt -= (std::sin(pi / 6) - std::sin(0.1 * pi)) / pi;
  faelle.push_back({"Sieb", KUGEL, {}, 4 / pi});
  for (const int i : {0, 1, 2, 3})
    faelle.back().umrisse.push_back(i % 2 ? loch(0.5 * i, 0.5 * i + 0.6, -1. / 3, -0.1)
                                          : loch(0.5 * i, 0.5 * i + 0.6, 0.1, 1. / 3));
  faelle.back().inhalt -= 4 * 0.6 * (std::sin(pi / 6) - std::sin(0.05 * pi)) / pi;
  faelle.push_back({"Ring mit Loechern", TORUS, {}, 0.8});  // across both places where its parameters begin anew
  for (const double u : {-0.3, 0.5, 1.}) {
    faelle.back().umrisse.push_back(loch(u, u + 0.4, -2.3, -1.7));
    faelle.back().inhalt -= 0.4 * 2 * (10 * 0.3 * pi - 2 * 2 * std::sin(0.15 * pi)) / (100 * pi);
  }
  for (const Fall& fall : faelle) {
    SCOPED_TRACE(fall.name);
    Grundflaeche f;
    f.typ = fall.typ, f.radius[0] = 10, f.radius[1] = 2;
    f.achsen = achsen_bestimmen({1, 2, 3}, {0, 0, 1}, {1, 0, 0});
    flaeche_vorbereiten(f);
    const double soll = 100 * pi * pi * fall.inhalt;
    EXPECT_NEAR(inhalt_nach_zerlegung(f, ringe_anlegen(f, fall.umrisse)), soll, 0.01 * soll);
  }
}

// The same circle on a ball bounds a small cap, or all the rest: its direction tells. Neither holds a pole or a seam.
TEST(Abwicklung, KreisAufEinerKugel) {
  constexpr double r = 5, winkel = 0.3;
  Grundflaeche f;
  f.typ = KUGEL, f.radius[0] = r;
  f.achsen = achsen_bestimmen({1, 2, 3}, {0, 0, 1}, {1, 0, 0});
  flaeche_vorbereiten(f);
  const Achsen mitte = achsen_bestimmen(f.achsen.ursprung, {1, 0.1, 0.5}, {0, 0, 0});
  for (const bool kappe : {true, false}) {
    Randzug ring;
    for (int i = 0; i < 72; ++i) {
      const double a = (kappe ? i : -i) * pi / 36, quer = r * std::sin(winkel);
      ring.push_back({i + 1, in_lage(mitte, {quer * std::cos(a), quer * std::sin(a), r * std::cos(winkel)})});
    }
    const double soll = 2 * pi * r * r * (kappe ? 1 - std::cos(winkel) : 1 + std::cos(winkel));
    EXPECT_NEAR(inhalt_nach_zerlegung(f, {ring}), soll, 0.01 * soll);
  }
}
