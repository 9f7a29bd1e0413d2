/*
 * Inverts, factors and solves dense matrices in the caller's arrays and finds the eigenvalues of
 * symmetric ones. The LDR and Gauss templates serve both float and double. The LDR inverse runs
 * through factors, inverted triangles and their product in the same storage, while the Gauss
 * solver eliminates and then substitutes backwards. Cholesky and the large eigenvalue problem go
 * to LAPACK, which counts by columns, so its lower triangle is the upper one in the row order used
 * here.
 */
#include "model/matrizen.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>
#include <vector>

#include "model/parameter.h"
#include "platform/arbeitsspeicher.h"
#include "platform/faeden.h"

// From the same library as the BLAS, which brings no header for it.
extern "C" void dpotrf_(const char* uplo, const int* n, double* a, const int* lda, int* info);
extern "C" void dsyevd_(const char* job, const char* uplo, const int* n, double* a, const int* lda, double* w, double* work,
                        const int* lwork, int* iwork, const int* liwork, int* info);
// Weak: where the library lacks these functions their addresses are null, which
// blas_speicher_sichern tests before calling them.
extern "C" [[gnu::weak]] void* blas_memory_alloc(int);
extern "C" [[gnu::weak]] void blas_memory_free(void* puffer);

namespace korvex {

namespace {

std::size_t groesse(int m, int n) { return static_cast<std::size_t>(m) * n; }

// In place A = L D R, for instance {4, 2, 2, 5} -> {4, 0.5, 0.5, 4}.
template <class T>
void ldr_zerlegen(int n, T* A) {
  for (int c = 0; c < n; ++c) {
    T* pivotzeile = A + groesse(c, n);
    for (int r = c + 1; r < n; ++r) {
      T* zeile = A + groesse(r, n);
      // The multiplier takes the place of the entry it eliminates and so becomes L(r, c).
      zeile[c] /= pivotzeile[c];
      if (zeile[c] == 0) continue;
      for (int j = c + 1; j < n; ++j) zeile[j] -= zeile[c] * pivotzeile[j];
    }
    // Comes after the rows below, which need the pivot row undivided: there L(r, c) times this row
    // already contains D.
    for (int j = c + 1; j < n; ++j) pivotzeile[j] /= pivotzeile[c];
  }
}

// Both unit triangles of A become their inverses, row by row. Written for L, since R is its mirror image:
//   inv(L)(r, :) = -sum over c < r of L(r, c) inv(L)(c, :)
template <class T>
void dreiecke_invertieren(int n, T* A, std::vector<T>& zeile) {
  for (int r = 1; r < n; ++r) {
    std::fill(zeile.begin(), zeile.end(), T(0));
    for (int c = 0; c < r; ++c) {
      const T l = A[groesse(r, n) + c];
      // The unit diagonal of inv(L) isn't stored, so its share is subtracted separately. L(1, 0) =
      // 2, L(2, 0) = 3 and L(2, 1) = 4 turn row 2 into {5, -4}, since -3 - 4 * -2 = 5.
      zeile[c] -= l;
      for (int j = 0; j < c; ++j) zeile[j] -= l * A[groesse(c, n) + j];
    }
    std::copy(zeile.begin(), zeile.begin() + r, A + groesse(r, n));
  }
  // For R the rows go upwards, because row r needs the finished inverses of the rows below it. The
  // buffer is needed in both loops, as the old row is read until its inverse is complete.
  for (int r = n - 2; r >= 0; --r) {
    std::fill(zeile.begin(), zeile.end(), T(0));
    for (int c = r + 1; c < n; ++c) {
      const T u = A[groesse(r, n) + c];
      zeile[c] -= u;
      for (int j = c + 1; j < n; ++j) zeile[j] -= u * A[groesse(c, n) + j];
    }
    std::copy(zeile.begin() + r + 1, zeile.end(), A + groesse(r, n) + r + 1);
  }
}

template <class T>
int ldr_invertieren(int n, T* A, T schranke) {
  ldr_zerlegen(n, A);
  for (int i = 0; i < n; ++i) {
    T& pivot = A[groesse(i, n) + i];
    // Written as a negation so that a NaN, which a division by a zero pivot can leave behind, is
    // refused too. After a 1, A no longer holds the matrix but its overwritten factors.
    if (!(std::abs(pivot) > schranke)) return 1;
    pivot = 1 / pivot;
  }
  std::vector<T> zeile(n);
  dreiecke_invertieren(n, A, zeile);
  // inv(R) inv(D) inv(L), row by row from the top: row i needs only the rows of inv(L) from i on.
  for (int i = 0; i < n; ++i) {
    std::fill(zeile.begin(), zeile.end(), T(0));
    for (int c = i; c < n; ++c) {
      const T* untere = A + groesse(c, n);
      // The diagonal holds inv(D) by now, hence untere[c]. The ones of both unit triangles aren't
      // stored: T(1) stands in for that of inv(R), the separate addition to zeile[c] for that of
      // inv(L).
      const T f = (c == i ? T(1) : A[groesse(i, n) + c]) * untere[c];
      for (int j = 0; j < c; ++j) zeile[j] += f * untere[j];
      zeile[c] += f;
    }
    std::copy(zeile.begin(), zeile.end(), A + groesse(i, n));
  }
  return 0;
}

// Divides a row by its largest coefficient: sizes can be compared across rows, and what cancels cancels exactly.
template <class T>
void zeile_normieren(int n, int ab, T* zeile) {
  // The sign is kept, so the largest coefficient becomes +1. The right side at n is divided as
  // well but takes no part in the search: {2, -4, 6} with n = 2 becomes {-0.5, 1, -1.5}. A row
  // without coefficients stays as it is.
  T groesster = 0;
  for (int j = ab; j < n; ++j)
    if (std::abs(zeile[j]) > std::abs(groesster)) groesster = zeile[j];
  if (groesster == 0) return;
  for (int j = ab; j <= n; ++j) zeile[j] /= groesster;
}

template <class T>
bool gauss_eliminieren(int n, T* M) {
  const int breite = n + 1;
  for (int r = 0; r < n; ++r) zeile_normieren(n, 0, M + groesse(r, breite));
  for (int c = 0; c < n; ++c) {
    T* pivotzeile = M + groesse(c, breite);
    int p = c;
    for (int r = c + 1; r < n; ++r)
      if (std::abs(M[groesse(r, breite) + c]) > std::abs(M[groesse(p, breite) + c])) p = r;
    // What stands left of column c isn't read again, so the swap starts at c.
    if (p != c) std::swap_ranges(pivotzeile + c, pivotzeile + breite, M + groesse(p, breite) + c);
    // The pivot is the largest candidate of its column, so a 0 means that no row is left to
    // determine this unknown.
    if (pivotzeile[c] == 0) return false;
    for (int r = c + 1; r < n; ++r) {
      T* zeile = M + groesse(r, breite);
      if (zeile[c] == 0) continue;
      // Crosswise multiplication needs no quotient; it scales the row together with its right
      // side, so the solution stays the same. Column c isn't cleared, since the back substitution
      // reads just from the diagonal on.
      for (int j = c + 1; j <= n; ++j) zeile[j] = zeile[j] * pivotzeile[c] - pivotzeile[j] * zeile[c];
      zeile_normieren(n, c + 1, zeile);
    }
  }
  return true;
}

template <class T>
void gaussgleichungssystem_loesen(int n, T* M, T* x) {
  if (!gauss_eliminieren(n, M)) return std::fill(x, x + n, T(-1e9));
  // From the last unknown up, as each row needs the values of the unknowns behind it.
  for (int r = n - 1; r >= 0; --r) {
    const T* zeile = M + groesse(r, n + 1);
    T summe = zeile[n];
    for (int j = r + 1; j < n; ++j) summe -= zeile[j] * x[j];
    x[r] = summe / zeile[r];
  }
}

void spalten_drehen(int n, double* A, int p, int q, double c, double s) {
  for (int i = 0; i < n; ++i) {
    double *zeile = A + groesse(i, n), a = zeile[p], b = zeile[q];
    zeile[p] = c * a - s * b;
    zeile[q] = s * a + c * b;
  }
}

// Turns the plane (p, q) so that A(p, q) vanishes.
void jacobi_drehen(int n, double* A, double* V, int p, int q) {
  double &pq = A[groesse(p, n) + q], &qp = A[groesse(q, n) + p];
  // pq must not be 0, which the caller's threshold ensures. t is the smaller root of t * t + 2 *
  // theta * t = 1, so the plane turns by at most 45 degrees. {2, 1, 1, 2} gives theta = 0 and t =
  // 1, and the diagonal becomes 1 and 3.
  const double theta = (A[groesse(q, n) + q] - A[groesse(p, n) + p]) / (2 * pq);
  const double t = theta == 0 ? 1 : 1 / (theta + std::copysign(std::sqrt(theta * theta + 1), theta));
  const double c = 1 / std::sqrt(t * t + 1), s = t * c;
  // Rows first, then columns: A becomes R' A R and keeps its eigenvalues. V takes the column
  // rotation alone and so collects the product of the rotations.
  for (int j = 0; j < n; ++j) {
    double &a = A[groesse(p, n) + j], &b = A[groesse(q, n) + j];
    const double neu = c * a - s * b;
    b = s * a + c * b;
    a = neu;
  }
  spalten_drehen(n, A, p, q, c, s);
  spalten_drehen(n, V, p, q, c, s);
  pq = qp = 0;  // what rounding left would keep large matrices from ever converging
}

double nebendiagonalnorm(int n, const double* A) {
  // The upper half is enough, because A is symmetric.
  double summe = 0;
  for (int i = 0; i < n; ++i)
    for (int j = i + 1; j < n; ++j) summe += A[groesse(i, n) + j] * A[groesse(i, n) + j];
  return std::sqrt(summe);
}

void eigenvektor_normieren(int n, double* V, int spalte) {
  // The sign goes along, so the largest entry becomes +1 and not -1.
  double groesster = 0;
  for (int i = 0; i < n; ++i)
    if (std::abs(V[groesse(i, n) + spalte]) > std::abs(groesster)) groesster = V[groesse(i, n) + spalte];
  for (int i = 0; i < n; ++i) V[groesse(i, n) + spalte] /= groesster;
}

void eigenwerte_sortieren(int n, double* A, double* V) {
  const auto wert = [&](int i) -> double& { return A[groesse(i, n) + i]; };
  // Sorts by magnitude, so -1 comes before 3. Each swap takes the column of V with it, which keeps
  // vector i with value i.
  for (int i = 0; i < n - 1; ++i) {
    int kleinster = i;
    for (int j = i + 1; j < n; ++j)
      if (std::abs(wert(j)) < std::abs(wert(kleinster))) kleinster = j;
    if (kleinster == i) continue;
    std::swap(wert(i), wert(kleinster));
    for (int r = 0; r < n; ++r) std::swap(V[groesse(r, n) + i], V[groesse(r, n) + kleinster]);
  }
}

}  // namespace

// A buffer that was given back waits for the next thread.
void blas_speicher_sichern() {
  if (freie_adressen() == unbegrenzt || !blas_memory_alloc || !blas_memory_free) return;
  if (freie_adressen() < adressen_je_faden) fehlender_arbeitsspeicher(1);
  // The buffers are held together before the first goes back; returned one at a time, the same one
  // could be handed out again and again.
  std::vector<void*> puffer(static_cast<std::size_t>(faeden_anzahl()));
  for (void*& p : puffer) p = blas_memory_alloc(0);
  for (void* p : puffer) blas_memory_free(p);
}

// The bounds are absolute and don't follow the size of the entries: {1e-13} is refused, though its
// inverse exists.
int blas_double_matrix_invertieren(int n, double* A) { return ldr_invertieren(n, A, 1e-12); }
int blas_float_matrix_invertieren(int n, float* A) { return ldr_invertieren(n, A, 1e-7f); }
void blas_double_LDRzerlegung(int n, double* A) { ldr_zerlegen(n, A); }
void blas_float_LDRzerlegung(int n, float* A) { ldr_zerlegen(n, A); }

void double_matrix_invertieren(int n, double* A) {
  constexpr int groesste = 12;
  if (n > groesste) {
    // Entries off the diagonal are neither read nor changed.
    for (int i = 0; i < n; ++i) A[groesse(i, n) + i] = 1 / A[groesse(i, n) + i];
    return;
  }
  // Gauss-Jordan on {A, unit matrix}.
  double M[groesste][2 * groesste] = {};
  for (int i = 0; i < n; ++i) {
    std::copy(A + i * n, A + i * n + n, M[i]);
    M[i][n + i] = 1;
  }
  for (int c = 0; c < n; ++c) {
    int p = c;
    for (int r = c + 1; r < n; ++r)
      if (std::abs(M[r][c]) > std::abs(M[p][c])) p = r;
    // Left of column c both rows are zero, so moving them whole changes nothing there.
    if (p != c) std::swap_ranges(M[c], M[c] + 2 * n, M[p]);
    const double pivot = M[c][c];
    for (int j = c; j < 2 * n; ++j) M[c][j] /= pivot;
    for (int r = 0; r < n; ++r) {
      // A copy, because the loop below overwrites M[r][c] in its first step.
      const double f = M[r][c];
      if (r == c || f == 0) continue;
      for (int j = c; j < 2 * n; ++j) M[r][j] -= f * M[c][j];
    }
  }
  for (int i = 0; i < n; ++i) std::copy(M[i] + n, M[i] + 2 * n, A + i * n);
}

void float_gaussgleichungssystem_loesen(int n, float* M, float* x) { gaussgleichungssystem_loesen(n, M, x); }
void double_gaussgleichungssystem_loesen(int n, double* M, double* x) { gaussgleichungssystem_loesen(n, M, x); }

void jacobiverfahren(int n, int invertieren, double* A, double* V) {
  std::fill(V, V + groesse(n, n), 0.);
  for (int i = 0; i < n; ++i) V[groesse(i, n) + i] = 1;
  // What counts as zero follows the matrix when its values are small: squares of frequencies inverted, for instance.
  double mass = 0;
  for (std::size_t i = 0; i < groesse(n, n); ++i) mass = std::max(mass, std::abs(A[i]));
  // Values above 1 don't loosen the limits: a largest entry of 1e-6 gives a tolerance of 1e-18,
  // one of 1e6 still 1e-12.
  mass = std::min(mass, 1.);
  const double null = 1e-16 * mass;
  double toleranz = 1e-12 * mass;
  for (int durchgang = 1;; ++durchgang) {
    // One pass visits the pairs above the diagonal once. A later rotation can fill an entry that
    // was just cleared, so passes repeat until the norm is small enough.
    for (int p = 0; p < n - 1; ++p)
      for (int q = p + 1; q < n; ++q)
        if (std::abs(A[groesse(p, n) + q]) > null)
          jacobi_drehen(n, A, V, p, q);
        else
          A[groesse(p, n) + q] = A[groesse(q, n) + p] = 0;
    // The negation also ends the loop when the norm is NaN.
    if (!(nebendiagonalnorm(n, A) > toleranz)) break;
    // Where rounding keeps the norm above the limit, the limit gives way tenfold after each 1000
    // passes.
    if (durchgang % 1000 == 0) toleranz *= 10;
  }
  for (int i = 0; i < n; ++i) {
    // Inverted before the sorting, so the order is that of the reciprocals.
    if (invertieren) A[groesse(i, n) + i] = 1 / A[groesse(i, n) + i];
    eigenvektor_normieren(n, V, i);
  }
  eigenwerte_sortieren(n, A, V);
}

void symmetrische_eigenwerte(int n, double* A, double* werte) {
  // The least work space dsyevd accepts when it also returns vectors: n = 10 needs 261 doubles and
  // 53 ints.
  const int woerter = 1 + 6 * n + 2 * n * n, ganze = 3 + 5 * n;
  std::vector<double> platz(static_cast<std::size_t>(woerter));
  std::vector<int> ganzer_platz(static_cast<std::size_t>(ganze));
  int fehler = 0;
  // LAPACK returns the vectors as columns of its own order, which are rows here.
  dsyevd_("V", "L", &n, A, &n, werte, platz.data(), &woerter, ganzer_platz.data(), &ganze, &fehler);
}

bool cholesky_zerlegen(int n, double* A) {
  int fehler = 0;
  // The factor lands on and above the diagonal in row order; the entries below keep their old
  // values. After a failure A is partly overwritten.
  dpotrf_("L", &n, A, &n, &fehler);
  return fehler == 0;
}

void cholesky_einsetzen(int n, const double* A, double* x) {
  // Column order and lower triangle must match cholesky_zerlegen. First L z = x, then L' x = z,
  // both in place.
  cblas_dtrsv(CblasColMajor, CblasLower, CblasNoTrans, CblasNonUnit, n, A, n, x, 1);
  cblas_dtrsv(CblasColMajor, CblasLower, CblasTrans, CblasNonUnit, n, A, n, x, 1);
}

}  // namespace korvex
