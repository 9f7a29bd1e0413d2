/*
 * Checks on surfaces of several kinds that a point computed from two parameters leads back to
 * itself when its parameters are searched for. flaeche builds one sample of each kind, near the
 * origin or far from it, and flaeche_vorbereiten must run once the fields and points are complete.
 * Further tests start the search from the tip of a dome, use interval halving across kinks and a
 * seam, and cut a weighted spline that describes a circle.
 */
#include "geometry/grundflaeche.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using namespace korvex;

namespace {

// The cosine of 45 degrees, which is the weight that the middle point of a quadratic spline needs
// to form an exact quarter circle.
constexpr double w = 0.7071067811865476;

// A quarter of a circle with radius 2 around the origin, from (2, 0) to (0, 2), at a height.
std::vector<Splinepunkt> viertelkreis(double hoehe) { return {{2, 0, hoehe, 1}, {2 * w, 2 * w, hoehe * w, w}, {0, 2, hoehe, 1}}; }

// Fills the fields for different kinds alike and leaves it to typ which of them count. Whatever
// has a position is shifted by ort, so the same shape can be tested at a distance of 1000, where
// rounding weighs more.
Grundflaeche flaeche(int typ, const Vektor& ort) {
  Grundflaeche f;
  f.typ = typ;
  f.radius[0] = 3, f.radius[1] = typ == TORUS ? 1 : 0.4;
  f.achsen = achsen_bestimmen(ort, {1, 2, 3}, {1, 0, 0});
  f.weg = 5;
  f.linie.typ = typ == DREHFLAECHE ? SPLINELINIE : KREIS;
  f.linie.radius[0] = f.linie.radius[1] = 2;
  f.linie.achsen = achsen_bestimmen(ort, {1, 2, 4}, {0, 1, 0});
  f.linie.anfangspunkt = f.linie.endpunkt = ort + 2. * f.linie.achsen.x;
  f.linie.spline = {3, {0, 0, 0, 1, 1, 1}};
  for (const Vektor& p : {Vektor{2, 0, 0}, {3, 0, 1}, {2, 1, 4}}) {
    const Vektor q = p + ort;
    f.linie.punkte.push_back({q.x, q.y, q.z, 1});
  }
  if (typ == RATIONALE_SPLINEFLAECHE) {
    // Each spline is an order and its knots, and there are as many knots as points plus order: 2 +
    // 2 along the height, 3 + 3 along the arc.
    f.spline[0] = {2, {0, 0, 1, 1}}, f.spline[1] = {3, {0, 0, 0, 1, 1, 1}};
    // The second parameter runs fastest through the points. Coordinates are stored multiplied by
    // their weight, so the shift has to be multiplied by p[3] as well; otherwise the middle of the
    // arc would move too far.
    for (const double hoehe : {0., 7.})
      for (const Splinepunkt& p : viertelkreis(hoehe))
        f.punkte.push_back({p[0] + p[3] * ort.x, p[1] + p[3] * ort.y, p[2] + p[3] * ort.z, p[3]});
  }
  flaeche_vorbereiten(f);
  return f;
}

}  // namespace

TEST(Grundflaeche, PunktUndOrtGehoerenZusammenAuchAusDemSatz) {
  std::mt19937 zufall(1);
  std::uniform_real_distribution<double> u(0, 1);
  for (const int typ : {EBENE, ZYLINDER, KEGEL, KUGEL, TORUS, RATIONALE_SPLINEFLAECHE, ZUGFLAECHE, DREHFLAECHE})
    for (const double weit : {0., 1000.}) {
      SCOPED_TRACE(::testing::Message() << "Typ " << typ << ", Abstand " << weit);
      const Grundflaeche f = flaeche(typ, {weit, 0, 0}), gelesen = flaeche_lesen(flaeche_ablegen(f).data());
      for (int i = 0; i < 300; ++i) {
        // Every tenth point lies on a seam, a pole or a border.
        const Flaechenort o = {i % 10 ? u(zufall) : i / 10 % 2, i % 7 ? u(zufall) : i / 7 % 2};
        const Vektor p = flaechenpunkt_bestimmen(f, o);
        // Compares points and not parameters, because on a seam or at a pole several pairs of
        // parameters belong to one point.
        EXPECT_LT(laenge(flaechenpunkt_bestimmen(f, flaechenort_bestimmen(f, p)) - p), 1e-6);
        // The copy that went through the record may lose digits, and more of them far from the
        // origin.
        EXPECT_LT(laenge(flaechenpunkt_bestimmen(gelesen, o) - p), weit ? 1e-3 : 1e-5);
      }
    }
}

// An edge that runs on from the tip of half a dome comes from one side and leaves on another.
TEST(Grundflaeche, VonEinerSpitzeAufDieAndereSeite) {
  Grundflaeche kuppel;
  kuppel.typ = RATIONALE_SPLINEFLAECHE;
  kuppel.spline[0] = {3, {0, 0, 0, 1, 1, 1}}, kuppel.spline[1] = {3, {0, 0, 0, 0.5, 0.5, 1, 1, 1}};
  const Splinepunkt halbkreis[] = {{1, 0, 0, 1}, {w, w, 0, w}, {0, 1, 0, 1}, {-w, w, 0, w}, {-1, 0, 0, 1}};
  // Radius and height are already multiplied by the weight. At the first parameter 1 the radius is
  // 0, so that whole border shrinks to the tip (0, 0, 10).
  for (const auto& [radius, hoehe, gewicht] : {std::array{10., 0., 1.}, {10 * w, 10 * w, w}, {0., 10., 1.}})
    for (const Splinepunkt& p : halbkreis) kuppel.punkte.push_back({radius * p[0], radius * p[1], hoehe * p[3], gewicht * p[3]});
  flaeche_vorbereiten(kuppel);
  for (const double u : {0.99, 0.95, 0.9, 0.5})
    for (const double v : {0., 0.3, 1.}) {
      const Vektor p = flaechenpunkt_bestimmen(kuppel, {u, v});
      EXPECT_NEAR(laenge(p), 10, 1e-9);
      // Both starting places are the same tip in space but lie on opposite sides of the second
      // parameter, and the search must get away from either.
      for (const Flaechenort& spitze : {Flaechenort{1, 0}, {1, 1}})
        EXPECT_LT(laenge(flaechenpunkt_bestimmen(kuppel, flaechenort_bestimmen(kuppel, p, &spitze)) - p), 1e-6) << u << " " << v;
    }
}

TEST(Grundflaeche, IntervallhalbierungFindetNurPunkteDerFlaeche) {
  std::mt19937 zufall(2);
  std::uniform_real_distribution<double> u(0, 1);
  for (const double weit : {0., 1000.}) {
    const Grundflaeche f = flaeche(RATIONALE_SPLINEFLAECHE, {weit, 0, 0});
    for (int i = 0; i < 100; ++i) {
      const Flaechenort o = {i % 10 ? u(zufall) : i / 10 % 2, i % 7 ? u(zufall) : i / 7 % 2};
      const Vektor p = flaechenpunkt_bestimmen(f, o);
      // A value outside the range 0 to 1 shows below whether the search has written a result.
      Flaechenort gefunden = {-1, -1};
      ASSERT_TRUE(bsplineflaechenpunkt_ueber_intervallhalbierung(f, p, gefunden)) << o[0] << ", " << o[1];
      EXPECT_LT(laenge(flaechenpunkt_bestimmen(f, gefunden) - p), 1e-4);
      // A thousandth of the radius beside the surface, towards its axis.
      const Vektor daneben = p + 0.001 * (Vektor{weit, 0, p.z} - p);
      gefunden = {-1, -1};
      // The point lies 0.002 off the surface, well beyond the 1e-4 allowed above. A failed search
      // must leave the result untouched.
      EXPECT_FALSE(bsplineflaechenpunkt_ueber_intervallhalbierung(f, daneben, gefunden));
      EXPECT_EQ(gefunden, (Flaechenort{-1, -1}));
    }
  }
}

TEST(Grundflaeche, IntervallhalbierungUeberKnickeUndNaht) {
  Grundflaeche rohr;  // a square tube
  rohr.typ = SPLINEFLAECHE;
  // Order 2 gives straight pieces with kinks at the inner knots 0.25, 0.5 and 0.75. The first and
  // last points coincide, so 0 and 1 are the same seam.
  rohr.spline[0] = {2, {0, 0, 0.25, 0.5, 0.75, 1, 1}}, rohr.spline[1] = {2, {0, 0, 1, 1}};
  for (const Vektor& p : {Vektor{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {0, 0, 0}})
    for (const double hoehe : {0., 5.}) rohr.punkte.push_back({p.x, p.y, hoehe, 1});
  flaeche_vorbereiten(rohr);
  for (int i = 0; i <= 200; ++i) {
    const Flaechenort o = {i / 200., 0.37};
    Flaechenort gefunden = {-1, -1};
    ASSERT_TRUE(bsplineflaechenpunkt_ueber_intervallhalbierung(rohr, flaechenpunkt_bestimmen(rohr, o), gefunden)) << o[0];
    // The remainder counts 0 and 1 as equal on the seam: 0 found for 1 gives a difference of 0. It
    // would accept 1.25 for 0.25 too, hence the separate check of the range.
    EXPECT_NEAR(std::remainder(gefunden[0] - o[0], 1), 0, 1e-4);
    EXPECT_NEAR(gefunden[1], o[1], 1e-4);
    EXPECT_TRUE(gefunden[0] >= 0 && gefunden[0] <= 1) << gefunden[0];
  }
}

TEST(Grundlinie, SplineMitGewichtenIstEinKreis) {
  Grundlinie l;
  l.typ = RATIONALE_SPLINELINIE;
  l.spline = {3, {0, 0, 0, 1, 1, 1}};
  l.punkte = viertelkreis(0);
  // Taken before the cut, because spline_zuschneiden changes l. Afterwards the piece from 0.2 to
  // 0.7 runs from 0 to 1 again, so these two become its ends.
  const Vektor von = linienpunkt_bestimmen(l, 0.2), bis = linienpunkt_bestimmen(l, 0.7);
  for (const bool geschnitten : {false, true}) {
    if (geschnitten) spline_zuschneiden(l, 0.2, 0.7);
    for (int i = 0; i <= 20; ++i) EXPECT_NEAR(laenge(linienpunkt_bestimmen(l, i / 20.)), 2, 1e-12);
  }
  EXPECT_LT(laenge(linienpunkt_bestimmen(l, 0) - von) + laenge(linienpunkt_bestimmen(l, 1) - bis), 1e-12);
}
