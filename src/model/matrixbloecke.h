// Products, triangles and factors of the blocks that a matrix is taken apart into. The equation solver has its own: it is
// solver/fronten. Dense blocks stand as in model/matrizen.h.
//
// Packed lower triangle: row i holds (i, 0) ... (i, i) from position i (i + 1) / 2, see fakultaet in model/mathe.h.
//
// Run list of a compressed block: {rows present, c, c, ...}; c > 0: the next c rows of the full block are present,
// c < 0: the next -c rows are absent. {3, 2, -3, 1} holds rows 0, 1 and 5 of the full block.
#pragma once

namespace korvex {

// Offered, and not called yet.
// Work matrices, 180 x 180 each. Flag 1 creates them zeroed, 0 frees them.
constexpr int hilfsmatrixgroesse = 32400;
extern double* Emat;
extern double* Vmat;
void algebra_hilfsmatrizen(int flag);

// Full and compressed blocks.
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
