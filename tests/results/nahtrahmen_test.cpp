/*
 * Packs the first and the third axis of a weld frame into three floats and unpacks all three axes
 * again. The second axis isn't stored but comes back as the cross product of the third and the
 * first.
 */
#include "results/nahtrahmen.h"

#include <gtest/gtest.h>

#include <random>

#include "model/vektor.h"

using namespace korvex;

TEST(Nahtrahmen, InDreiZahlen) {
  struct Fall {
    float a[3], c[3], gepackt[3];
  };
  // A packed number is a sign digit, three digits of a and three of c: a = -0.8 and c = 0 give 0.3
  // 800 000, a = 0 and c = -1 give 0.2 000 999. A 1 is held as 999, which is why the way back
  // needs a tolerance.
  constexpr Fall faelle[] = {{{1, 0, 0}, {0, 0.6f, 0.8f}, {0.1999f, 0.10006f, 0.10008f}},
                             {{0.6f, -0.8f, 0}, {0, 0, 1}, {0.16f, 0.38f, 0.1000999f}},
                             {{0, -0.6f, -0.8f}, {-1, 0, 0}, {0.2000999f, 0.36f, 0.38f}}};
  for (const Fall& f : faelle) {
    float rahmen[9] = {f.a[0], f.a[1], f.a[2], 0, 0, 0, f.c[0], f.c[1], f.c[2]}, gepackt[3], zurueck[9];
    normale_komprimieren(1, rahmen, gepackt);
    normale_komprimieren(0, zurueck, gepackt);
    const float b[] = {f.c[1] * f.a[2] - f.c[2] * f.a[1], f.c[2] * f.a[0] - f.c[0] * f.a[2], f.c[0] * f.a[1] - f.c[1] * f.a[0]};
    for (int i = 0; i < 3; ++i) {
      EXPECT_NEAR(gepackt[i], f.gepackt[i], 1e-7);
      EXPECT_NEAR(zurueck[i], f.a[i], 2e-3);
      EXPECT_NEAR(zurueck[3 + i], b[i], 2e-3);
      EXPECT_NEAR(zurueck[6 + i], f.c[i], 2e-3);
    }
  }
}

TEST(Nahtrahmen, VerliertKaumStellen) {
  std::mt19937 zufall(3);
  std::normal_distribution<double> verteilung;
  for (int i = 0; i < 1000; ++i) {
    Vektor v[2];
    for (Vektor& r : v) r = {verteilung(zufall), verteilung(zufall), verteilung(zufall)};
    // The cross product makes c perpendicular to a, as a frame needs.
    const Vektor a = normiert(v[0]), q = kreuzprodukt(a, v[1]), c = normiert(q);
    float rahmen[9] = {}, gepackt[3], zurueck[9];
    ablegen(a, rahmen);
    ablegen(c, rahmen + 6);
    normale_komprimieren(1, rahmen, gepackt);
    normale_komprimieren(0, zurueck, gepackt);
    // Slots 3 to 5 are left out because rahmen has no second axis to compare with.
    for (const int j : {0, 1, 2, 6, 7, 8}) EXPECT_NEAR(zurueck[j], rahmen[j], 0.0011f);
  }
}
