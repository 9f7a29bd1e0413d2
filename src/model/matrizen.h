// Dense matrices, row by row in the caller's arrays: entry (i, j) of an m x n matrix is at i * n + j.
//
//   double M[] = {0, 1, 1,
//                 1, 0, 2}, x[2];
//   double_gaussgleichungssystem_loesen(2, M, x);   // x == {2, 1}; M is used up
#pragma once

#include <cblas.h>

namespace korvex {

// The solver brings its own threads; small blocks on the threads of the BLAS run many times slower than on one.
inline const bool blas_auf_einem_faden = [] {
  openblas_set_num_threads(1);
  return true;
}();

// Every thread that calls the BLAS takes memory for it, and where there is none it tries for ever. So a run that has limited
// addresses (`ulimit -v`) gets that memory first of all, before the model needs it.
void blas_speicher_sichern();

// Inverse in place, without pivoting: 0, or 1 when a pivot is not above 1e-12.
int blas_double_matrix_invertieren(int n, double* A);

// Inverse in place with pivoting, for n up to 12. Larger matrices are taken for diagonal.
void double_matrix_invertieren(int n, double* A);

// M: n rows of n coefficients and the right side. A singular system gives -1e9 for every unknown.
void double_gaussgleichungssystem_loesen(int n, double* M, double* x);

// Eigenvalues of the symmetric A on its diagonal, smallest magnitude first, eigenvectors in the columns of V with
// largest entry 1. invertieren: 1 / eigenvalue instead.
void jacobiverfahren(int n, int invertieren, double* A, double* V);

// The same for large matrices: eigenvalues in ascending order, and A becomes their eigenvectors, each a row of length 1.
void symmetrische_eigenwerte(int n, double* A, double* werte);

// Cholesky's factor of a symmetric matrix takes its place; false where it is not positive definite. Then x := inv(A) x.
bool cholesky_zerlegen(int n, double* A);
void cholesky_einsetzen(int n, const double* A, double* x);

// Offered, and not called yet.
int blas_float_matrix_invertieren(int n, float* A);  // here pivots above 1e-7 do
void blas_double_LDRzerlegung(int n, double* A);     // the first step: A = L D R with unit triangles L and R
void blas_float_LDRzerlegung(int n, float* A);
void float_gaussgleichungssystem_loesen(int n, float* M, float* x);

}  // namespace korvex
