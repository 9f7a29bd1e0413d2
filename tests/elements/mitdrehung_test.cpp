// Trusses and beams under NONLINEAR STRAIN.
#include "elements/mitdrehung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "elements/materialwerte.h"
#include "rechnung.h"

namespace korvex {
namespace {

const int typen[] = {E_STAB, E_BALKEN};

// Along a skew axis, two long.
int stab_oder_balken(int typ) {
  modell_beginnen();
  parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, 1);
  const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 1000, 0.3f, -275}}});
  const int p = typ == E_STAB ? section(PROPERTY_STAB, m, {0.5})
                              : section(PROPERTY_BALKEN, m, {1, 0.5, 0.2f, 0.05f, 0.1f, 0.3f, 0, 1, 0.2f});
  // section() passes its values on as floats, but the kind of cross-section is an integer and has
  // to be put in afterwards.
  if (typ == E_BALKEN) propertywerte_lesen(p)[1] = QUERSCHNITT_ALLGEMEIN;
  const int e = element(typ, p, {knoten(1, 1, 1), knoten(1 + 4. / 3, 1 + 2. / 3, 1 + 4. / 3)});
  knotenwerte_anlegen(strukturfreiheitsgrade(typ));
  return e;
}

// Largest magnitude among the first n values, without its sign. n must be at least 1.
double groesster(const std::vector<double>& werte, int n) {
  return std::abs(
      *std::max_element(werte.begin(), werte.begin() + n, [](double a, double b) { return std::abs(a) < std::abs(b); }));
}

// Iterations find the balance quickly only when the matrix is the derivative of the forces.
TEST(Mitdrehung, MatrixIstAbleitungDerKraefte) {
  // Six values for each node. h is a power of two and so exact as a float.
  constexpr float weg[] = {0.1f, -0.4f, 0.3f, 0.5f, -0.8f, 0.3f, -0.2f, 0.5f, 0.7f, 0.9f, -0.6f, 0.1f}, h = 1.f / 256;
  for (const int typ : typen) {
    const int e = stab_oder_balken(typ), d = strukturfreiheitsgrade(typ);
    // Refers into the global displacements, so that elementsystem sees each change. With three
    // degrees of freedom i = 4 is the second component of node 2.
    const auto wert = [=](int i) -> float& { return knotenberechnungsgroessen(1 + i / d)[i % d]; };
    // A truss skips the rotations in the list: i = 4 reads weg[7].
    for (int i = 0; i < 2 * d; ++i) wert(i) = weg[i / d * 6 + i % d];
    const Elementsystem s = elementsystem(e);
    for (int j = 0; j < s.n; ++j) {
      const float mitte = wert(j);
      wert(j) = mitte + h;
      const Elementsystem danach = elementsystem(e);
      wert(j) = mitte - h;
      const Elementsystem davor = elementsystem(e);
      // Put back from the copy, since subtracting h again could leave a rounding error for the
      // next column.
      wert(j) = mitte;
      // The forces f fall as the displacement grows against the stiffness, hence before minus
      // after.
      for (int i = 0; i < s.n; ++i)
        EXPECT_NEAR(s.K[s.n * i + j], (davor.f[i] - danach.f[i]) / (2 * h), 2e-4 * groesster(s.K, s.n * s.n))
            << typ << " " << i << " " << j;
    }
  }
}

// Half a turn about a skew axis.
TEST(Mitdrehung, StarreDrehungIstSpannungsfrei) {
  const Vektor achse = {2. / 3, -1. / 3, 2. / 3};
  for (const int typ : typen) {
    const int e = stab_oder_balken(typ), d = strukturfreiheitsgrade(typ);
    for (int k = 1; k <= 2; ++k) {
      const Vektor x = knotenort(k);
      float* u = knotenberechnungsgroessen(k);
      // Half a turn about the unit axis a takes x to 2 (x a) a - x; less x itself, that is the
      // displacement.
      ablegen(2 * punktprodukt(x, achse) * achse - 2 * x, u);
      // The rotation vector of a beam node has the angle pi as its length.
      if (d == 6) ablegen(std::acos(-1.) * achse, u + 3);
    }
    const Elementsystem s = elementsystem(e);
    EXPECT_LT(groesster(s.f, s.n), 1e-6 * groesster(s.K, s.n * s.n)) << typ;
  }
}

}  // namespace
}  // namespace korvex
