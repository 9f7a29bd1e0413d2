#include "elements/logdehnung.h"

#include <gtest/gtest.h>

#include <cmath>

#include "elements/materialwerte.h"
#include "elements/volumen_material.h"
#include "modell.h"

namespace korvex {
namespace {

using Sechs = std::array<double, 6>;

// Stress by the Green-Lagrange strain E when the material answers linearly to ln U, and the work it has done.
struct Antwort {
  Sechs S{};
  double D[36], arbeit = 0;

  Antwort(int material, const Sechs& E) {
    Logdehnung l;
    logdehnung_bestimmen(E.data(), &l);
    solid_materialmatrix(material, 0, 0, D);
    for (int i = 0; i < 6; ++i)
      for (int j = 0; j < 6; ++j) S[i] += D[6 * i + j] * l.dehnung[j];
    for (int i = 0; i < 6; ++i) arbeit += l.dehnung[i] * S[i] / 2;
    auf_green_lagrange_umrechnen(l, S.data(), D);
  }
};

}  // namespace

// The stress is the derivative of the work, the tangent that of the stress: also where principal strains meet, and in a
// material whose stiffest direction is none of theirs.
TEST(Logdehnung, SpannungUndTangenteSindAbleitungen) {
  modell_beginnen();
  const std::vector<float> holz = {INGENIEURKONSTANTEN, 9, 4, 2, 0.3f, 0.2f, 0.1f, 3, 2, 1, -275};
  const int materialien[] = {material({{MATERIAL_ELASTIZITAET, {ISOTROP, 10, 0.3f, -275}}}),
                             material({{MATERIAL_ELASTIZITAET, holz}})};
  const Sechs dehnungen[] = {{0, 0, 0, 0, 0, 0},       {0.3, 0.3, 0.3, 0, 0, 0},         {0.6, -0.2, -0.2, 0, 0, 0},
                             {0.1, 0.1, 0.4, 0, 0, 0}, {0.2, 0.1, -0.1, 0.3, -0.2, 0.1}, {0.2, 0.2001, 0.2, 1e-4, 0, 2e-4}};
  for (const int m : materialien)
    for (const Sechs& E : dehnungen) {
      SCOPED_TRACE(testing::Message() << m << " " << &E - dehnungen);
      const Antwort a(m, E);
      for (int r = 0; r < 6; ++r) {
        constexpr double h = 1e-4;
        Sechs mehr = E, weniger = E;
        mehr[r] += h, weniger[r] -= h;
        const Antwort b(m, mehr), c(m, weniger);
        EXPECT_NEAR((b.arbeit - c.arbeit) / (2 * h), a.S[r], 2e-6) << r;
        for (int q = 0; q < 6; ++q) EXPECT_NEAR((b.S[q] - c.S[q]) / (2 * h), a.D[6 * r + q], 2e-5) << r << q;
      }
    }
}

TEST(Logdehnung, DoppelteLaenge) {
  Logdehnung l;
  const double gezogen[] = {1.5, 0, -0.375, 0, 0, 0};  // stretches 2, 1 and 1 / 2
  logdehnung_bestimmen(gezogen, &l);
  for (int r = 0; r < 6; ++r) EXPECT_NEAR(l.dehnung[r], r == 0 ? std::log(2) : r == 2 ? -std::log(2) : 0, 1e-12);
}

}  // namespace korvex
