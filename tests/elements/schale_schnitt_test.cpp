/*
 * Checks the stiffness, thermal strain and thickness points of a shell's cross-section against
 * values worked out by hand, with no mesh and no equation system. Material data go into a model
 * started with modell_beginnen, and the number that comes back is handed, directly or through a
 * layered section, to the function under test. The model is shared state, so the cases start it
 * afresh before they define materials. The thickness rule alone needs none.
 */
#include "elements/schale_schnitt.h"

#include <gtest/gtest.h>

#include <cmath>

#include "elements/materialwerte.h"
#include "schalennetz.h"

namespace korvex {
namespace {

const std::vector<float> stahl = {ISOTROP, 210000, 0.3f, -275};
const std::vector<float> lamina = {LAMINA, 100000, 10000, 0.25f, 5000, 4000, 3000, -275};
// 777 and both 0.4 belong to the thickness direction. The expected values equal those of lamina,
// so they must not show in D.
const std::vector<float> dreiachsig = {INGENIEURKONSTANTEN, 100000, 10000, 777, 0.25f, 0.4f, 0.4f, 5000, 4000, 3000, -275};

TEST(Schalenschnitt, Materialmatrix) {
  // nu21 = 0.25 / 10 = 0.025, hence f = 1 - 0.25 * 0.025 = 0.99375. Transverse shear carries 5/6:
  // for steel 80769.23 becomes 67307.69.
  const double f = 1 - 0.25 * 0.25 / 10, schub = 5. / 6;
  struct {
    std::vector<float> werte;
    double winkel, soll[6];  // xx, yy, xx yy, xy, xz, yz
  } const faelle[] = {
      {stahl, 0, {230769.23, 230769.23, 69230.77, 80769.23, 67307.69, 67307.69}},
      {stahl, 33, {230769.23, 230769.23, 69230.77, 80769.23, 67307.69, 67307.69}},
      {lamina, 0, {100000 / f, 10000 / f, 2500 / f, 5000, 4000 * schub, 3000 * schub}},
      {dreiachsig, 0, {100000 / f, 10000 / f, 2500 / f, 5000, 4000 * schub, 3000 * schub}},
      {lamina, 90, {10000 / f, 100000 / f, 2500 / f, 5000, 3000 * schub, 4000 * schub}},
  };
  for (const auto& fall : faelle) {
    modell_beginnen();
    double D[25];
    ASSERT_EQ(schale_materialmatrix(material({{MATERIAL_ELASTIZITAET, fall.werte}}), fall.winkel, 0, D), 1);
    // D is 5 x 5: 0, 6, 12, 18 and 24 lie on its diagonal, 1 couples xx with yy.
    const int stellen[] = {0, 6, 1, 12, 18, 24};
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(D[stellen[i]], fall.soll[i], 1e-6 * fall.soll[0]) << i;
  }
  modell_beginnen();
  double D[25];
  EXPECT_EQ(schale_materialmatrix(material({{MATERIAL_ELASTIZITAET, {NEO_HOOKE, 1, 1, -275}}}), 0, 0, D), 0);
}

// The fibre of a layer at 30 degrees lies 30 degrees from e1 towards e2: a strain that way meets the greatest
// resistance, and here it doesn't grow with the temperature.
TEST(Schalenschnitt, FaserLiegtImWinkel) {
  modell_beginnen();
  const int m = material({{MATERIAL_ELASTIZITAET, lamina}, {MATERIAL_AUSDEHNUNG, {2, 0, 1e-5f, 0, -275}}});
  double D[25], waerme[5], steifste = 0;
  schale_materialmatrix(m, 30, 0, D);
  schale_temperaturdehnung(m, 30, 100, waerme);
  int richtung = 0;
  for (int grad = -90; grad < 90; ++grad) {
    // Unit strain along grad as xx, yy and engineering shear, hence the 2; v D v is the stiffness
    // that way.
    const double c = std::cos(grad * M_PI / 180), s = std::sin(grad * M_PI / 180), v[] = {c * c, s * s, 2 * c * s};
    double steifigkeit = 0;
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) steifigkeit += v[i] * D[5 * i + j] * v[j];
    if (steifigkeit > steifste) steifste = steifigkeit, richtung = grad;
    // waerme[2] is engineering shear as well, so it counts with c s, half of v[2].
    const double dehnung = v[0] * waerme[0] + v[1] * waerme[1] + v[2] * waerme[2] / 2;
    EXPECT_NEAR(dehnung, 1e-3 * std::pow(std::sin((grad - 30) * M_PI / 180), 2), 1e-10);
  }
  EXPECT_EQ(richtung, 30);
}

// Between thin faces a honeycomb shears by itself, G d^2 / c, along its own axes: whatever angle the faces are given, which have
// none.
TEST(Schalenschnitt, KernSchertInSeinenAchsen) {
  constexpr double G13 = 80, G23 = 40, kern = 10, haut = 0.1, d = kern + haut;
  for (const float winkel : {0.f, 30.f, 45.f, 90.f})
    for (const float angegeben : {0.f, 45.f, winkel}) {
      modell_beginnen();
      const int blech = material({{MATERIAL_ELASTIZITAET, stahl}});
      const int wabe = material({{MATERIAL_ELASTIZITAET, {INGENIEURKONSTANTEN, 1, 1, 400, 0, 0, 0, 1, G13, G23, -275}}});
      const int section =
          schichtsection(PROPERTY_SCHALE, {{haut, blech, angegeben}, {kern, wabe, winkel}, {haut, blech, angegeben}});
      Schalenschnitt s;
      ASSERT_EQ(schnitt_bestimmen({section, {0, 0}, 0, 0}, &s), 1);
      const double x = std::cos(winkel * M_PI / 180), y = std::sin(winkel * M_PI / 180);
      // The core's shear moduli turned by its angle: 30 degrees give 70, 17.32 and 50.
      const double soll[] = {G13 * x * x + G23 * y * y, (G13 - G23) * x * y, G13 * y * y + G23 * x * x};
      const double ist[] = {s.steifigkeit[6][6], s.steifigkeit[6][7], s.steifigkeit[7][7]};
      for (int i = 0; i < 3; ++i) EXPECT_NEAR(ist[i] / (d * d / kern), soll[i], 0.005 * G13) << winkel << " " << angegeben;
    }
}

// Every rule across the thickness finds the mean of 1, z^2 and, from three points on, of z^4.
TEST(Schalenschnitt, PunkteDurchDieDicke) {
  for (int m = 1; m <= 5; ++m) {
    double summe[3] = {}, vorher = -1;
    for (int i = 0; i < m; ++i) {
      double z, w;
      schale_stuetzstelle_normale(i, m, &z, &w);
      // Points must come in ascending z; -1 lies below the section, which reaches from -0.5 to
      // 0.5.
      EXPECT_GT(z, vorher);
      vorher = z;
      for (int k = 0; k < 3; ++k) summe[k] += w * std::pow(z, 2 * k);
    }
    EXPECT_NEAR(summe[0], 1, 1e-14);
    EXPECT_NEAR(summe[1], m > 1 ? 1. / 12 : 0, 1e-14) << m;
    // Two points sit at z^2 = 1/12, so z^4 gives 1/144 instead of 1/80; a single one sits at 0.
    EXPECT_NEAR(summe[2], m > 2 ? 1. / 80 : m > 1 ? 1. / 144 : 0, 1e-14) << m;
  }
}

}  // namespace
}  // namespace korvex
