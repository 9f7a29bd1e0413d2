/*
 * Checks principal stresses and the stresses along a free surface against values worked out by
 * hand and against invariants. Plane states hold xx, yy, xy in three slots, solid ones xx, yy, zz
 * and then the shears. hauptspannungen_bestimmen overwrites its input, so a test that still needs
 * the tensor works on a copy. The surface value depends on a global setting, which has to be
 * written before the call.
 */
#include "results/hauptspannungen.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>

#include "elements/modell.h"
#include "model/einstellungen.h"

using namespace korvex;

// A plane state {50, 50, 30} has the mean 50 and the radius 30, hence 80 and 20. Its third value
// stays 0 and isn't sorted in, as {-3, -7, 0} shows, while the solid {-5, -1, -9} comes out in
// descending order.
TEST(Hauptspannungen, BekannteZustaende) {
  struct {
    int dimension;
    std::array<float, 6> s, ergebnis;
  } faelle[] = {
      {2, {100, 0, 0}, {100, 0, 0}},          {2, {0, 0, 50}, {50, -50, 0}},          {2, {-3, -7, 0}, {-3, -7, 0}},
      {2, {50, 50, 30}, {80, 20, 0}},         {3, {0, 0, 0, 1e-7f, 0, 0}, {0, 0, 0}}, {3, {-5, -1, -9, 0, 0, 0}, {-1, -5, -9}},
      {3, {0, 0, 0, 10, 0, 0}, {10, 0, -10}}, {3, {2, 2, 2, 1, 1, 1}, {4, 1, 1}},     {1, {7, 7, 7, 7, 7, 7}, {0, 0, 0}},
  };
  for (auto& f : faelle) {
    hauptspannungen_bestimmen(f.dimension, f.s.data());
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(f.s[i], f.ergebnis[i], 1e-5) << f.ergebnis[0];
  }
}

TEST(Hauptspannungen, InvariantenBleibenUndMisesStimmtUeberein) {
  std::mt19937 zufall(1);
  std::normal_distribution<float> normal(0, 100);
  for (int i = 0; i < 500; ++i) {
    std::array<float, 6> s, h;
    for (float& x : s) x = normal(zufall);
    h = s;
    hauptspannungen_bestimmen(3, h.data());
    ASSERT_GE(h[0], h[1]);
    ASSERT_GE(h[1], h[2]);
    EXPECT_NEAR(h[0] + h[1] + h[2], s[0] + s[1] + s[2], 1e-3);
    // The sum of the squares of a symmetric tensor doesn't change with its axes; the shears count
    // twice because they stand on both sides of the diagonal.
    const double quadrate = s[0] * s[0] + s[1] * s[1] + s[2] * s[2] + 2 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5]);
    // A ratio, since the sums are so large that an absolute bound would ask more than float can
    // hold.
    EXPECT_NEAR((h[0] * h[0] + h[1] * h[1] + h[2] * h[2]) / quadrate, 1, 1e-5);
    const float achsen[] = {h[0], h[1], h[2], 0, 0, 0};
    EXPECT_NEAR(lstdatei_misesspannung_bestimmen(s.data()), lstdatei_misesspannung_bestimmen(achsen), 1e-3);
  }
}

TEST(Hauptspannungen, SchalenpunktHatZweiEbenen) {
  // Two planes of three values each: pure tension, then pure shear of 50, which gives 50 and -50.
  const float s[] = {100, 0, 0, 0, 0, 50};
  float h[6];
  lstdatei_hauptspannungen_bestimmen(2, h, s);
  constexpr float erwartet[] = {100, 0, 0, 50, -50, 0};
  for (int i = 0; i < 6; ++i) EXPECT_NEAR(h[i], erwartet[i], 1e-5);
}

TEST(Oberflaeche, AchsenLiegenInDerFlaeche) {
  struct {
    std::array<float, 3> normale;
    // Three axes in rows, right-handed, with the normal last.
    std::array<double, 9> achsen;
  } faelle[] = {
      {{1, 0, 0}, {0, 0, 1, 0, -1, 0, 1, 0, 0}},
      {{0, 0, 1}, {1, 0, 0, 0, 1, 0, 0, 0, 1}},
      {{0, 1, 0}, {1, 0, 0, 0, 0, -1, 0, 1, 0}},
  };
  for (const auto& f : faelle) {
    double achsen[9];
    oberflaechenkoordinatensystem_bestimmen(f.normale.data(), achsen);
    for (std::size_t i = 0; i < 9; ++i) EXPECT_NEAR(achsen[i], f.achsen[i], 1e-12);
  }
}

// The tensor is 30 along the surface, 10 across it, 20 between the two, and 70 through it; slot 631 chooses what is shown.
TEST(Oberflaeche, AnzeigewertJeKomponente) {
  parameter_initialisieren();
  const float oben[] = {0, 0, 1}, innen[] = {0, 0, 0};
  // The mean of 30 and 10 is 20, half their difference 10, the shear 20: the root of 100 + 400
  // leads to 42.36 and -2.36.
  const double haupt = 20 + std::sqrt(100. + 400.), klein = 20 - std::sqrt(100. + 400.);
  struct {
    int komponente;
    const float* normale;
    double wert;
  } faelle[] = {{11, oben, 30},    {12, oben, 10},         {13, oben, 20}, {14, oben, haupt},
                {15, oben, klein}, {16, oben, haupt / 70}, {14, innen, 0}, {5, oben, -1}};
  for (const auto& f : faelle) {
    // Both are set anew for each case; the -1 shows that component 5 leaves the result as it was.
    float s[] = {30, 10, 70, 20, 0, 0}, wert = -1;
    Ergebniskomponente_schreiben(f.komponente);
    vergleich_oberflaechenspannungen_bestimmen(f.normale, s, &wert);
    EXPECT_NEAR(wert, f.wert, 1e-5) << f.komponente;
  }
}
