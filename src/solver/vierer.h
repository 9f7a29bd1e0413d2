// Few right-hand sides, four at a time. The BLAS copies a matrix before it multiplies, which pays when many columns follow; with
// few the copy takes longer than the product. Here every value is read once, and asked for in advance.
//
// X and Y are row-major with n values a row, a multiple of 4; A and L are column-major.
#pragma once

// Processors that have registers for four values use them; the sums are the same. What such a function calls in its loops must
// become part of it.
#ifdef __x86_64__
#define AUCH_MIT_AVX2 __attribute__((target_clones("avx2", "default")))
#else
#define AUCH_MIT_AVX2
#endif
#define IN_DER_SCHLEIFE inline __attribute__((always_inline))

namespace korvex {

typedef double Vier __attribute__((vector_size(32)));

constexpr int vierer_maximal = 8;  // right-hand sides; more are the business of the BLAS

void vierer_abziehen(bool transponiert, int zeilen, int spalten, const double* a, int schritt, const double* x, double* y,
                     int n);                                                                        // Y -= A X or Y -= A' X
void vierer_teilen(bool transponiert, int zeilen, const double* l, int schritt, double* x, int n);  // X := inv(L) X or inv(L') X

}  // namespace korvex
