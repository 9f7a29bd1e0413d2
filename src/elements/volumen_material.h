// Material laws of the solids, at one point.
//
// Voigt order xx, yy, zz, xy, xz, yz with engineering shear strains; matrices are 6 x 6, row by row. The gradient
// H[3i + j] = d u_i / d x_j and the deformation gradient F = I + H have nine entries.
#pragma once

namespace korvex {

constexpr int voigt[6][2] = {{0, 0}, {1, 1}, {2, 2}, {0, 1}, {0, 2}, {1, 2}};
constexpr int voigtstelle[3][3] = {{0, 3, 4}, {3, 1, 5}, {4, 5, 2}};

// From the axes e, one a row, to global ones. The axes need not be of length 1: with the columns of F a stress becomes F S F'.
using Achsenmatrix = double[3][3];
void achsen_bestimmen(int koordinatensystem, Achsenmatrix& e);
void spannung_drehen(const Achsenmatrix& e, double* spannung);
void matrix_drehen(const Achsenmatrix& e, double* matrix);

// The second Piola-Kirchhoff stress becomes the true one: force by the cross-section as it is now.
void cauchyspannung_bestimmen(const double* F, double* spannung);

// What stretches a body apart from how it turns: U - 1 in place of (U² - 1) / 2, up to the square of the strain. A linear law
// for it gives a body that only stretches the forces of a linear run. Then its stress as the one for the Green-Lagrange strain.
void reine_streckung_bestimmen(const double* green_lagrange, double* streckung);
void von_reiner_streckung_umrechnen(const double* green_lagrange, double* spannung);

// Elastic matrix in global axes. A property's coordinate system turns engineering constants and expansions; a lamina stays
// in global axes. 0 = the material has no usable elastic values.
int solid_materialmatrix(int material, int koordinatensystem, double temperatur, double* matrix);
int solid_temperaturdehnung(int material, int koordinatensystem, double temperatur, double* dehnung);  // 1 = there is one

// Turns products of gradients into a stiffness. K has three rows for each displacement field; above its diagonal the block of
// the fields i and j holds G[c][d], the integral of dN_i/dx_c dN_j/dx_d, and becomes
//
//   K[a][b] = sum over c, d of D[ac][bd] G[c][d]
void materialmatrix_anwenden(int felder, int zeilenlaenge, const double* materialmatrix, double* K);

// Compressible neo-Hooke law, W = C10 (J^(-2/3) tr C - 3) + (J - 1)^2 / D1.
void neohooke_werte(int material, double temperatur, double* c10, double* d1);
// Second Piola-Kirchhoff stress S and its derivative by the Green-Lagrange strain. What heat stretches is free of stress.
void neohooke_spannung(int material, int koordinatensystem, double temperatur, const double* F, double* S, double* tangente);

// Offered, and not called yet.
void spannungen_transformieren(const double* F, double* spannung);  // undoes cauchyspannung_bestimmen: det F inv(F) s inv(F)'

}  // namespace korvex
