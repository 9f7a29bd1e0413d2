/*
 * Checks quadrature rules, shape functions, the Jacobian of tetrahedra and the local frame of
 * shells against values known in closed form or from difference quotients. No model is built: each
 * test hands coordinates and node counts straight to the function and reads the results through
 * pointers. Rules are tested by summing monomials over the points, shape functions at the nodes
 * and at one inner point, matrices entry by entry.
 */
#include "elements/formfunktionen.h"

#include <gtest/gtest.h>

#include <cmath>

namespace korvex {
namespace {

double fakultaet(int n) { return std::tgamma(n + 1.); }

// Integral of xi^i eta^j zeta^k over the reference shape; dimension 2 for k < 0.
double monomintegral(int knoten, int i, int j, int k) {
  // i! j! / (i + j + 2)!, so the constant 1 gives 1 / 2, the area of the triangle.
  const double dreieck = fakultaet(i) * fakultaet(j) / fakultaet(i + j + 2);
  switch (knoten) {
    case 3: return dreieck;
    case 4:
    // The same formula one dimension up: the constant 1 gives 1 / 6, the volume of the
    // tetrahedron.
    case 10: return fakultaet(i) * fakultaet(j) * fakultaet(k) / fakultaet(i + j + k + 3);
    case 6: return dreieck / (k + 1);
    // The hexahedron runs from 0 to 1 on each axis, so the constant 1 gives 1 and not 8.
    default: return 1. / ((i + 1) * (j + 1) * (k + 1));
  }
}

TEST(Formfunktionen, IntegrationIstExaktBisZumGradDerRegel) {
  struct {
    int dimension, knoten, punkte, grad;
  } constexpr regeln[] = {{2, 3, 1, 1}, {2, 3, 3, 2},  {2, 3, 7, 5}, {2, 4, 1, 1},   {2, 4, 4, 3},
                          {2, 4, 9, 5}, {3, 4, 1, 1},  {3, 4, 4, 2}, {3, 10, 14, 5}, {3, 6, 1, 1},
                          {3, 6, 6, 2}, {3, 6, 21, 5}, {3, 8, 1, 1}, {3, 8, 8, 3},   {3, 8, 27, 5}};
  // Takes the monomials up to the total degree of the rule. In two dimensions the bound of k
  // shrinks to i + j, which leaves k = 0 alone.
  for (const auto& r : regeln)
    for (int i = 0; i <= r.grad; ++i)
      for (int j = 0; i + j <= r.grad; ++j)
        for (int k = 0; i + j + k <= (r.dimension == 3 ? r.grad : i + j); ++k) {
          double summe = 0;
          for (int p = 0; p < r.punkte; ++p) {
            // zeta stays 1 for shells, so that its power does not change the sum.
            double xi = 0, eta = 0, zeta = 1, gewicht = 0;
            if (r.dimension == 2)
              schalen_stuetzstellen(&r.knoten, p, r.punkte, &xi, &eta, &gewicht);
            else
              solid_stuetzstellen(&r.knoten, p, r.punkte, &xi, &eta, &zeta, &gewicht);
            summe += gewicht * std::pow(xi, i) * std::pow(eta, j) * std::pow(zeta, k);
          }
          // Four nodes mean a tetrahedron to monomintegral, so the quadrilateral needs its own
          // value: for the constant 1 it is 1, not 1 / 6.
          const double soll = r.dimension == 2 && r.knoten == 4 ? 1. / ((i + 1) * (j + 1)) : monomintegral(r.knoten, i, j, k);
          EXPECT_NEAR(summe, soll, 1e-8) << r.knoten << " Knoten, " << r.punkte << " Punkte, Monom " << i << j << k;
        }
}

// 1 at the own node and 0 at the others, sum 1, and derivatives that agree with differences of the values.
TEST(Formfunktionen, JedeFunktionGehoertIhremKnoten) {
  struct {
    int dimension, typ, anzahl;
  } constexpr formen[] = {{2, 103, 3},  {2, 191, 6}, {2, 104, 4},  {2, 105, 8}, {3, 106, 4},
                          {3, 107, 10}, {3, 109, 6}, {3, 110, 15}, {3, 112, 8}, {3, 113, 20}};
  for (const auto& f : formen) {
    SCOPED_TRACE(f.typ);
    const auto wert = [&](int k, double a, double b, double c, double* ableitung) {
      // Starts at a wrong value, so that a function which leaves n unset fails.
      double n = -1;
      lokale_formfunktionen(f.dimension, f.anzahl, k, a, b, c, &n, &ableitung[0], &ableitung[1], &ableitung[2]);
      return n;
    };
    double d[3], egal[3], summe = 0;
    for (int k = 0; k < f.anzahl; ++k) {
      for (int am = 0; am < f.anzahl; ++am) {
        double x[3];
        knotenstuetzstellen_bestimmen(f.dimension, f.typ, am, &x[0], &x[1], &x[2]);
        EXPECT_NEAR(wert(k, x[0], x[1], x[2], d), k == am, 1e-14) << k << " an " << am;
      }
      // a + b + c = 0.72 keeps the point inside the triangle and the tetrahedron as well as the
      // square and the cube. The error of a central difference goes with h * h = 1e-10, well below
      // the tolerance.
      constexpr double h = 1e-5, a = 0.21, b = 0.34, c = 0.17;
      // This call also fills d for the three comparisons below; the loop over the nodes has left
      // derivatives of another point in it.
      summe += wert(k, a, b, c, d);
      EXPECT_NEAR(d[0], (wert(k, a + h, b, c, egal) - wert(k, a - h, b, c, egal)) / (2 * h), 1e-8);
      EXPECT_NEAR(d[1], (wert(k, a, b + h, c, egal) - wert(k, a, b - h, c, egal)) / (2 * h), 1e-8);
      EXPECT_NEAR(d[2], (wert(k, a, b, c + h, egal) - wert(k, a, b, c - h, egal)) / (2 * h), 1e-8);
    }
    EXPECT_NEAR(summe, 1, 1e-14);
  }
}

TEST(Formfunktionen, JacobiAusDenEcken) {
  // A tetrahedron twice as long in y; the mid-side nodes of the second row are bent and must not matter.
  const double x[] = {0, 1, 0, 0, .5, .5, 0, 0, .5, 0.2}, y[] = {0, 0, 2, 0, 0.3, 1, 1, 0, 0, 1};
  const double z[] = {0, 0, 0, 1, 0, 0, 0, .5, .5, .5};
  for (const int anzahl : {4, 10}) {
    double j[10];
    elementjacobimatrix(anzahl, 0.1, 0.2, 0.3, x, y, z, j);
    // The determinant 1 * 2 * 1 comes first, then the nine entries of the inverse, where the
    // double length in y gives 1 / 2.
    const double soll[] = {2, 1, 0, 0, 0, .5, 0, 0, 0, 1};
    for (int i = 0; i < 10; ++i) EXPECT_NEAR(j[i], soll[i], 1e-14);
  }
  // Five nodes are no tetrahedron, and all ten values must come back as 0. The sevens show that
  // they are really written.
  double pyramide[10] = {7, 7, 7};
  elementjacobimatrix(5, 0.1, 0.2, 0.3, x, y, z, pyramide);
  for (const double wert : pyramide) EXPECT_EQ(wert, 0);
}

TEST(Formfunktionen, RahmenFolgtDerGlobalenXAchse) {
  const int viereck = 4, dreieck = 3;
  double p[3], r[9];
  const double null[] = {0, 0, 0, 0}, x[] = {0, 2, 2, 0}, y[] = {0, 0, 2, 2};
  schale_transformationsmatrix_bestimmen(&viereck, 0.25, 0.5, x, y, null, &p[0], &p[1], &p[2], r);
  const double eben[] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  for (int i = 0; i < 9; ++i) EXPECT_NEAR(r[i], eben[i], 1e-14);
  // A square of side 2: 0.25 and 0.5 of it lie at x = 0.5 and y = 1.
  EXPECT_NEAR(p[0], 0.5, 1e-14);
  EXPECT_NEAR(p[1], 1, 1e-14);
  // Normal along x: e1 from the z axis. A slight tilt (n_x = 0.9998) goes back to the x axis, which then points along -z.
  schale_transformationsmatrix_bestimmen(&dreieck, 0.2, 0.2, null, x, y, &p[0], &p[1], &p[2], r);
  EXPECT_NEAR(r[2], 1, 1e-14);
  // The edges (0, 2, 0) and (0.04, 2, 2) have the cross product (4, 0, -0.08), hence n_x = 4 /
  // 4.0008 = 0.9998.
  const double gekippt[] = {0, 0, 0.04, 0};
  schale_transformationsmatrix_bestimmen(&dreieck, 0.2, 0.2, gekippt, x, y, &p[0], &p[1], &p[2], r);
  EXPECT_GT(std::abs(r[2]), 0.99);
  EXPECT_NEAR(r[6], 0.9998, 1e-4);
  EXPECT_NEAR(r[0] * r[6] + r[1] * r[7] + r[2] * r[8], 0, 1e-12);
  EXPECT_GT(r[0], 0);
}

}  // namespace
}  // namespace korvex
