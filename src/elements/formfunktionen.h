// Natural coordinates, shape functions and integration points of every element shape.
//
// Natural coordinates run from 0 to 1. Local nodes count from 0, corners first, then the middles of the edges:
//
//   3 ---6--- 2          quadrilateral: 0 (0,0), 1 (1,0), 2 (1,1), 3 (0,1)
//   |         |          hexahedron: this face at zeta = 0, the same again at zeta = 1
//   7         5          weights sum to the size of the reference shape: triangle 1/2, square 1,
//   |         |          tetrahedron 1/6, wedge 1/2, hexahedron 1
//   0 ---4--- 1
//
// `knoten` is always a counted node list {n, node indices}; its first word chooses the shape.
// What is asked for an unknown shape, rule or node leaves the outputs as they are.
#pragma once

#include "model/vektor.h"

namespace korvex {

void stab_stuetzstellen(int punkt, int anzahl, double* xi, double* gewicht);
void schalen_stuetzstellen(const int* knoten, int punkt, int anzahl, double* xi, double* eta, double* gewicht);
void solid_stuetzstellen(const int* knoten, int punkt, int anzahl, double* xi, double* eta, double* zeta, double* gewicht);

// Value and derivatives of one node's function. Dimension 2 writes dzeta = 0, a line (1) only n and dxi.
void lokale_formfunktionen(int dimension, int anzahl, int knoten, double xi, double eta, double zeta, double* n, double* dxi,
                           double* deta, double* dzeta);

// A Jacobian record is {det J, d xi_a / d x_b at 1 + 3a + b}. It always comes from the corner nodes: edges count as
// straight. Shapes without a rule here (pyramids) give ten zeros.
void elementjacobimatrix(int anzahl, double xi, double eta, double zeta, const double* x, const double* y, const double* z,
                         double* jacobi);
inline void jacobi_umkehren(const double (&j)[3][3], double* jacobi) {  // j[a][b] = d x_b / d xi_a
  const Vektor zeilen[] = {vektor(j[0]), vektor(j[1]), vektor(j[2])};
  jacobi[0] = spatprodukt(zeilen[0], zeilen[1], zeilen[2]);
  for (int a = 0; a < 3; ++a) {
    const Vektor kofaktoren = kreuzprodukt(zeilen[(a + 1) % 3], zeilen[(a + 2) % 3]);
    jacobi[1 + 3 * a] = kofaktoren.x / jacobi[0];
    jacobi[2 + 3 * a] = kofaktoren.y / jacobi[0];
    jacobi[3 + 3 * a] = kofaktoren.z / jacobi[0];
  }
}

// The point at (xi, eta) of a surface and its frame {e1, e2, normal}. e1 is the global x axis laid into the surface (the
// z axis where x is the normal), so the frame does not follow the element's edges.
Vektor flaechenachse(const Vektor& normale);  // e1 from the unit normal
void schale_transformationsmatrix_bestimmen(const int* knoten, double xi, double eta, const double* x, const double* y,
                                            const double* z, double* x0, double* y0, double* z0, double* rahmen);

// All functions of a solid or a surface at all points of one rule, computed once per run:
//
//   const Punkttabelle& t = solid_punkttabelle(20, 27);
//   t.n[punkt][knoten];  t.dn[punkt][knoten][a];  t.gewicht[punkt];
//
// `an_den_knoten` in place of the point count gives them at the element's own nodes (weight 0).
struct Punkttabelle {
  int knoten, punkte;
  double gewicht[27];
  double xi[27][3];
  double n[27][20];
  double dn[27][20][3];
};
constexpr int an_den_knoten = 0;
const Punkttabelle& solid_punkttabelle(int knoten, int punkte);
const Punkttabelle& schalen_punkttabelle(int knoten, int punkte);

// Offered, and not called yet.

// dimension 2: triangles and quadrilaterals, with zeta = 0; otherwise solids. By element type code.
void knotenstuetzstellen_bestimmen(int dimension, int typ, int knoten, double* xi, double* eta, double* zeta);

}  // namespace korvex
