// Dense matrices, row by row in the caller's arrays: entry (i, j) of an m x n matrix is at i * n + j.
//
//   double M[] = {0, 1, 1,
//                 1, 0, 2}, x[2];
//   double_gaussgleichungssystem_loesen(2, M, x);   // x == {2, 1}; M is used up
//
// Packed lower triangle: row i holds (i, 0) ... (i, i) from position i (i + 1) / 2, see fakultaet in model/mathe.h.
//
// Run list of a compressed block: {rows present, c, c, ...}; c > 0: the next c rows of the full block are present,
// c < 0: the next -c rows are absent. {3, 2, -3, 1} holds rows 0, 1 and 5 of the full block.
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

// Work matrices of the solver, 180 x 180 each. Flag 1 creates them zeroed, 0 frees them.
constexpr int hilfsmatrixgroesse = 32400;
extern double* Emat;
extern double* Vmat;
void algebra_hilfsmatrizen(int flag);

// Blocks of the equation solver.
void blas_double_matrixvektor(int transponiert, int m, int n, double alpha, double* y, const double* A, const double* x);
void blas_double_matrixmatrix(int m, int k, int n, double* C, const double* A, const double* B);  // C -= A B
void blas_double_matrixmatrix_verdichten(int, int, int schritt, const int* zeilen, const int* innen, const int* spalten,
                                         double* ziel, const double* A, const double* B, double* hilfsfeld);
int blas_double_gleichungssystem(int m, int n, double* B, const double* A);  // B := B inv(A)', A lower triangle; 0
void blas_double_matrix_aufblaehen(int, int schritt, const int* zeilen, const int* spalten, double* ziel, double* quelle);

// Packed triangles: P -= A diag(D) A', P -= V Q R', the unit triangle solved or multiplied, P = L diag(D) L'.
void blas_double_matrixmatrix_dreieck(int m, int k, double* P, const double* A, const double* D);
void blas_double_matrixmatrix_dreieck_verdichten(int, int, const int* zeilen, const int* innen, double* ziel, const double* A,
                                                 const double* D, double* hilfsfeld);
void blas_double_matrixmatrixmatrixt_dreieck(int m, int a, int n, int, double* P, const double* V, const double* Q,
                                             const double* R);
void blas_double_matrixvektor_dreieck(int transponiert, int versatz, int n, double alpha, double* y, const double* L);
void blas_double_ldltzerlegung(int n, double* P, double* D);

// C += s op(A) op(B), C m x n, inner size k. Mode 1: A B, 2: A' B, 3: A B', 4: A' B'.
void blas_double_skalarmatrixmatrix(int modus, int m, int k, int n, double s, double* C, const double* A, const double* B);
void blas_float_skalarmatrixmatrix(int modus, int m, int k, int n, float s, float* C, const float* A, const float* B);
void CSkalar_AMatrix_BMatrix_Multiplikation(double* C, int m, int k, int n, double s, const double* A, const double* B,
                                            const char* modus);  // "NN", "TN", "NT", "TT"

// D += s op(A) B op(C), D m x n, B k x l. Mode 1: A B C, 2: A' B C, 3: A B C', 4: A' B C'.
void blas_double_skalarmatrixmatrixmatrix(int modus, int m, int k, int l, int n, double s, double* D, const double* A,
                                          const double* B, const double* C);
void DSkalar_AMatrix_BMatrix_CMatrix_Multiplikation(double* D, int m, int k, int l, int n, double s, const double* A,
                                                    const double* B, const double* C);
void DSkalar_AMatrixT_BMatrix_CMatrix_Multiplikation(double* D, int m, int k, int l, int n, double s, const double* A,
                                                     const double* B, const double* C);

// Eliminates the last unknown of K u = f; K becomes (n - 1) x (n - 1).
void double_statische_kondensation(int n, double* K, double* f);

}  // namespace korvex
