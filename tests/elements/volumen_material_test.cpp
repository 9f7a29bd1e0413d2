#include "elements/volumen_material.h"

#include <gtest/gtest.h>

#include <cmath>

#include "elements/materialwerte.h"
#include "modell.h"

namespace korvex {
namespace {

int system(const std::vector<float>& achsen) {
  std::vector<int> werte = {9};
  for (int i = 0; i < 9; ++i) werte.push_back(float2integer(i < static_cast<int>(achsen.size()) ? achsen[i] : 0));
  return koordinatensystem_schreiben("SYSTEM", werte.data());
}

TEST(Volumenmaterial, IsotropUndTemperatur) {
  modell_beginnen();
  double D[36];
  ASSERT_EQ(solid_materialmatrix(material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}}), 0, 0, D), 1);
  EXPECT_NEAR(D[0], 282692.3, 0.1);
  EXPECT_NEAR(D[1], 121153.8, 0.1);
  for (const int i : {21, 28, 35}) EXPECT_NEAR(D[i], 80769.2, 0.1);
  const int zwei = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 100, 0.25f, 0, 200, 0.25f, 100}}});
  for (const auto& [temperatur, E] : {std::pair{50., 150.}, {-10., 100.}, {150., 200.}}) {
    solid_materialmatrix(zwei, 0, temperatur, D);
    EXPECT_NEAR(D[0], 1.2 * E, 1e-9);
  }
  // Values that no solid can be computed with.
  EXPECT_EQ(solid_materialmatrix(material({}), 0, 0, D), 0);
  EXPECT_EQ(solid_materialmatrix(material({{MATERIAL_ELASTIZITAET, {ISOTROP, 100, 0.5f, -275}}}), 0, 0, D), 0);
  EXPECT_EQ(solid_materialmatrix(material({{MATERIAL_ELASTIZITAET, {ISOTROP, 100, -1, -275}}}), 0, 0, D), 0);
}

// Axis 1 along the global y axis: x and y change places, and with them the shear planes xz and yz. Small moduli in N/m2 and
// large ones are treated alike.
TEST(Volumenmaterial, KoordinatensystemDrehtWerteUndAusdehnung) {
  for (const float einheit : {1.f, 1e9f}) {
    modell_beginnen();
    const std::vector<float> elastisch = {INGENIEURKONSTANTEN, 9 * einheit, 4 * einheit, 2 * einheit, 0.3f, 0.2f, 0.1f,
                                          3 * einheit,         2 * einheit, 1 * einheit, -275};
    const int m = material({{MATERIAL_ELASTIZITAET, elastisch}, {MATERIAL_AUSDEHNUNG, {2, 1e-5f, 2e-5f, 3e-5f, -275}}});
    const int y_achse = system({0, 1, 0, -1, 0, 0}), schraeg = system({1, 1, 0, -1, 1, 0});
    double G[36], L[36], warm[6];
    ASSERT_EQ(solid_materialmatrix(m, 0, 0, G), 1);
    ASSERT_EQ(solid_materialmatrix(m, y_achse, 0, L), 1);
    constexpr int platz[] = {1, 0, 2, 3, 5, 4};
    for (int i = 0; i < 6; ++i)
      for (int j = 0; j < 6; ++j) EXPECT_NEAR(L[6 * i + j], G[6 * platz[i] + platz[j]], 1e-6 * einheit) << i << j;
    EXPECT_NEAR(G[28], 2 * einheit, 1e-6 * einheit);

    solid_temperaturdehnung(m, y_achse, 100, warm);
    for (const auto& [i, soll] : {std::pair{0, 2e-3}, {1, 1e-3}, {2, 3e-3}, {3, 0.}}) EXPECT_NEAR(warm[i], soll, 1e-9);
    solid_temperaturdehnung(m, schraeg, 100, warm);  // turned by 45 degrees about z: 1.5 in x and y, and they shear
    for (const auto& [i, soll] : {std::pair{0, 1.5e-3}, {1, 1.5e-3}, {2, 3e-3}, {3, -1e-3}}) EXPECT_NEAR(warm[i], soll, 1e-9);
    EXPECT_EQ(solid_temperaturdehnung(m, schraeg, 0, warm), 0);

    const int lamina = material({{MATERIAL_ELASTIZITAET, {LAMINA, 9, 4, 0.3f, 3, 2, 1, -275}}});
    solid_materialmatrix(lamina, 0, 0, G);
    solid_materialmatrix(lamina, y_achse, 0, L);
    for (int i = 0; i < 36; ++i) EXPECT_EQ(G[i], L[i]);
  }
}

// A bar of cross-section A is pulled along x to twice its length, gets thinner, and is turned by 90 degrees about z. The true
// stress points along y and belongs to the cross-section as it is now.
TEST(Volumenmaterial, WahreSpannungUndZurueck) {
  const double F[] = {0, -0.8, 0, 2, 0, 0, 0, 0, 0.8};
  double zug[] = {100, 0, 0, 0, 0, 0};
  cauchyspannung_bestimmen(F, zug);
  for (int i = 0; i < 6; ++i) EXPECT_NEAR(zug[i], i == 1 ? 100 * 2 / 0.64 : 0, 1e-9) << i;
  spannungen_transformieren(F, zug);
  for (int i = 0; i < 6; ++i) EXPECT_NEAR(zug[i], i == 0 ? 100 : 0, 1e-9) << i;

  const double schief[] = {1.2, 0.3, -0.1, 0.2, 0.9, 0.4, 0, -0.2, 1.1};
  double spannung[] = {100, -50, 30, 20, -10, 5};
  const double vorher[] = {100, -50, 30, 20, -10, 5};
  spannungen_transformieren(schief, spannung);
  cauchyspannung_bestimmen(schief, spannung);
  for (int i = 0; i < 6; ++i) EXPECT_NEAR(spannung[i], vorher[i], 1e-9) << i;
}

// The stress is the derivative of the energy, the tangent that of the stress, and both stresses are the same one. Heat that
// stretches the material by G leaves the elastic part F inv(G) and a volume of det G.
void neohooke_pruefen(double temperatur, const Vektor& G) {
  modell_beginnen();
  constexpr double c10 = 0.5, d1 = 0.1, h = 1e-5;
  const int m =
      material({{MATERIAL_ELASTIZITAET, {NEO_HOOKE, c10, d1, -275}}, {MATERIAL_AUSDEHNUNG, {2, 1e-3f, 0, -5e-4f, -275}}});
  const double F[9] = {1.2, 0.1, -0.2, 0.05, 0.9, 0.3, 0.1, -0.1, 1.1};
  const auto determinante = [](const double* f) {
    return f[0] * (f[4] * f[8] - f[5] * f[7]) - f[1] * (f[3] * f[8] - f[5] * f[6]) + f[2] * (f[3] * f[7] - f[4] * f[6]);
  };
  const auto energie = [&](const double* f) {
    const double strecken[] = {G.x, G.y, G.z}, volumen = G.x * G.y * G.z, J = determinante(f) / volumen;
    double spur = 0;
    for (int i = 0; i < 9; ++i) spur += f[i] * f[i] / (strecken[i % 3] * strecken[i % 3]);
    return volumen * (c10 * (std::pow(J, -2. / 3) * spur - 3) + (J - 1) * (J - 1) / d1);
  };
  const auto dehnung = [](const double* f, int r) {  // Green-Lagrange, engineering shear
    const auto [i, j] = voigt[r];
    const double c = f[i] * f[j] + f[3 + i] * f[3 + j] + f[6 + i] * f[6 + j];
    return i == j ? (c - 1) / 2 : c;
  };
  double S[6], D[36], sigma[6], egal[36];
  neohooke_spannung(m, 0, temperatur, F, S, D);
  std::copy_n(S, 6, sigma);
  cauchyspannung_bestimmen(F, sigma);
  for (int i = 0; i < 9; ++i) {
    double plus[9], minus[9], Splus[6], Sminus[6], arbeit = 0, dE[6];
    std::copy_n(F, 9, plus), std::copy_n(F, 9, minus);
    plus[i] += h, minus[i] -= h;
    neohooke_spannung(m, 0, temperatur, plus, Splus, egal);
    neohooke_spannung(m, 0, temperatur, minus, Sminus, egal);
    for (int r = 0; r < 6; ++r) dE[r] = (dehnung(plus, r) - dehnung(minus, r)) / (2 * h);
    for (int r = 0; r < 6; ++r) {
      arbeit += S[r] * dE[r];
      double dS = 0;
      for (int c = 0; c < 6; ++c) dS += D[6 * r + c] * dE[c];
      EXPECT_NEAR((Splus[r] - Sminus[r]) / (2 * h), dS, 1e-6) << r << " " << i;
    }
    EXPECT_NEAR((energie(plus) - energie(minus)) / (2 * h), arbeit, 1e-6) << i;
  }
  const double T[3][3] = {{S[0], S[3], S[4]}, {S[3], S[1], S[5]}, {S[4], S[5], S[2]}};
  for (int r = 0; r < 6; ++r) {  // sigma = F S F' / J
    double summe = 0;
    for (int a = 0; a < 3; ++a)
      for (int b = 0; b < 3; ++b) summe += F[3 * voigt[r][0] + a] * T[a][b] * F[3 * voigt[r][1] + b];
    EXPECT_NEAR(sigma[r], summe / determinante(F), 1e-12);
  }
}
TEST(Volumenmaterial, NeoHookeFolgtAusDerEnergie) {
  neohooke_pruefen(0, {1, 1, 1});
  neohooke_pruefen(100, {1.1, 1, 0.95});
}

}  // namespace
}  // namespace korvex
