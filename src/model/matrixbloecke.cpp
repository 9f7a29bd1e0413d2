/*
 * Adds products of dense and packed blocks to a target, factors packed triangles and removes the
 * last unknown from a small system. General products meet in skalarmatrixmatrix, which chooses
 * between the BLAS and its own loops by size; updates of packed triangles meet in
 * dreieck_abziehen. The compressed variants first compute into the caller's work field and then
 * scatter it into the full block along the run lists. Products are added to what their target
 * holds, so a buffer has to be zero before one goes in.
 */
#include "model/matrixbloecke.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "model/mathe.h"
#include "model/matrizen.h"
#include "model/parameter.h"

namespace korvex {

double* Emat = nullptr;
double* Vmat = nullptr;

namespace {

// Products of at least this many multiplications go to the BLAS. One thread alone would gain from smaller ones too, but
// the threads of the element loop queue at a lock inside the BLAS: bench/matrizen.cpp.
constexpr long long blas_ab = 2000;
// Smaller products turn a transposed second factor around on the stack.
constexpr int stapelwoerter = 1024;
// Not 0: the triple products report each step.
constexpr int slot_ablaufausgabe = 988;

// The first factor is widened before the multiplication: 50000 x 50000 gives 2500000000, which an
// int can't hold.
std::size_t groesse(int m, int n) { return static_cast<std::size_t>(m) * n; }

// Four sums side by side: they fill the vector registers, which one sum can't.
double punktprodukt(int n, const double* a, const double* b) {
  double s[4] = {0, 0, 0, 0};
  int i = 0;
  for (; i + 4 <= n; i += 4)
    for (int k = 0; k < 4; ++k) s[k] += a[i + k] * b[i + k];
  // Up to three entries are left over and go to the first sum: with n = 7, entries 0 to 3 run side
  // by side and 4 to 6 come here.
  for (; i < n; ++i) s[0] += a[i] * b[i];
  return (s[0] + s[1]) + (s[2] + s[3]);
}

void gemm(int modus, int m, int k, int n, double s, double* C, const double* A, const double* B) {
  // op(A) is m x k, so a transposed A is stored k x m and its row length is m; likewise a
  // transposed B is n x k with row length k. The factor 1 before C makes the BLAS add to C instead
  // of overwriting it.
  const bool at = modus == 2 || modus == 4, bt = modus >= 3;
  cblas_dgemm(CblasRowMajor, at ? CblasTrans : CblasNoTrans, bt ? CblasTrans : CblasNoTrans, m, n, k, s, A, at ? m : k, B,
              bt ? k : n, 1., C, n);
}
void gemm(int modus, int m, int k, int n, float s, float* C, const float* A, const float* B) {
  const bool at = modus == 2 || modus == 4, bt = modus >= 3;
  cblas_sgemm(CblasRowMajor, at ? CblasTrans : CblasNoTrans, bt ? CblasTrans : CblasNoTrans, m, n, k, s, A, at ? m : k, B,
              bt ? k : n, 1.f, C, n);
}

// c += s a B for one row: element matrices are sparse, so only the entries of a that aren't 0 take part, four at a
// time to load and store c less often.
template <class T>
void zeile_addieren(int k, int n, T s, T* c, const T* a, int schritt, const T* B) {
  T f[4];
  const T* b[4];
  int anzahl = 0;
  for (int l = 0; l < k; ++l) {
    // schritt is the distance between neighbours in a row of op(A): 1 for a plain A, m for a
    // transposed one, whose rows stand as columns.
    const T faktor = s * a[static_cast<std::ptrdiff_t>(l) * schritt];
    if (faktor == 0) continue;
    f[anzahl] = faktor;
    b[anzahl++] = B + groesse(l, n);
    if (anzahl < 4) continue;
    for (int j = 0; j < n; ++j) c[j] += (f[0] * b[0][j] + f[1] * b[1][j]) + (f[2] * b[2][j] + f[3] * b[3][j]);
    anzahl = 0;
  }
  // The one to three factors that didn't fill a group of four.
  for (int i = 0; i < anzahl; ++i)
    for (int j = 0; j < n; ++j) c[j] += f[i] * b[i][j];
}

template <class T>
void skalarmatrixmatrix(int modus, int m, int k, int n, T s, T* C, const T* A, const T* B) {
  if (s == 0 || m <= 0 || k <= 0 || n <= 0) return;
  const bool at = modus == 2 || modus == 4, bt = modus >= 3;
  if (modus == 4) std::puts(" Noch nicht getestet");
  // 12 x 12 x 12 makes 1728 multiplications and stays here, 13 x 13 x 13 makes 2197 and goes to
  // the BLAS. A transposed B that would overflow gedreht goes there too, however small m is: 1 x
  // 40 x 30 makes just 1200, but needs 1200 words.
  if (static_cast<long long>(m) * k * n >= blas_ab || (bt && k * n > stapelwoerter)) return gemm(modus, m, k, n, s, C, A, B);
  T gedreht[stapelwoerter];
  // zeile_addieren runs along the rows of its second factor, so B' is laid out as a k x n block
  // first.
  if (bt) {
    for (int i = 0; i < k; ++i)
      for (int j = 0; j < n; ++j) gedreht[i * n + j] = B[j * k + i];
    B = gedreht;
  }
  for (int i = 0; i < m; ++i) zeile_addieren(k, n, s, C + i * n, at ? A + i : A + i * k, at ? m : 1, B);
}

// P -= A B' on the packed lower triangle; A and B are m x k. Strips of rows go through one product each.
void dreieck_abziehen(int m, int k, double* P, const double* A, const double* B) {
  if (k <= 0) return;
  constexpr int streifen = 48;
  // Up to 48 rows there is just the first strip, which has no rectangle and needs no buffer.
  std::vector<double> puffer(m > streifen ? groesse(streifen, m) : 0);
  // Left of column anfang a strip is a full rectangle and goes to the BLAS; the small triangle at
  // the diagonal is done by dot products, so nothing above the diagonal is computed or written.
  // With m = 100 the strips are the rows 0 to 47, 48 to 95 and 96 to 99.
  for (int anfang = 0; anfang < m; anfang += streifen) {
    const int ende = std::min(anfang + streifen, m);
    if (anfang > 0) {
      // gemm adds, so the product of the previous strip must be gone.
      std::fill(puffer.begin(), puffer.end(), 0.);
      gemm(3, ende - anfang, k, anfang, 1., puffer.data(), A + groesse(anfang, k), B);
    }
    for (int i = anfang; i < ende; ++i) {
      double* zeile = P + fakultaet(i);
      const double* produkt = puffer.data() + groesse(i - anfang, anfang);
      for (int j = 0; j < anfang; ++j) zeile[j] -= produkt[j];
      for (int j = anfang; j <= i; ++j) zeile[j] -= punktprodukt(k, A + groesse(i, k), B + groesse(j, k));
    }
  }
}

// Calls f(row in the compressed block, row in the full block) for every row present.
template <class F>
void laeufe_durchgehen(const int* laeufe, F f) {
  // {3, 2, -3, 1} gives f(0, 0) and f(1, 1), then voll moves on to 5 and f(2, 5) follows. The
  // count in entry 0 ends the walk, so absent rows behind the last present one need no run.
  for (int dicht = 0, voll = 0, i = 1; dicht < laeufe[0]; ++i)
    if (laeufe[i] < 0)
      voll -= laeufe[i];
    else
      for (int k = 0; k < laeufe[i] && dicht < laeufe[0]; ++k) f(dicht++, voll++);
}

}  // namespace

void algebra_hilfsmatrizen(int flag) {
  // Vmat is the second half of Emat's allocation, so this one call releases both. Creating twice
  // frees the first pair, and pointers kept to it become invalid.
  std::free(Emat);
  Emat = Vmat = nullptr;
  if (!flag) return;
  Emat = static_cast<double*>(std::calloc(2 * hilfsmatrixgroesse, sizeof(double)));
  if (!Emat) fehlender_arbeitsspeicher(1);
  Vmat = Emat + hilfsmatrixgroesse;
}

void blas_double_matrixvektor(int transponiert, int m, int n, double alpha, double* y, const double* A, const double* x) {
  // y += alpha op(A) x. A is m x n in both cases; transposed, x has m entries and y has n.
  if (m <= 0 || n <= 0) return;
  cblas_dgemv(CblasRowMajor, transponiert ? CblasTrans : CblasNoTrans, m, n, alpha, A, n, x, 1, 1., y, 1);
}

void blas_double_matrixmatrix(int m, int k, int n, double* C, const double* A, const double* B) {
  skalarmatrixmatrix(1, m, k, n, -1., C, A, B);
}

void blas_double_matrixmatrix_verdichten(int, int, int schritt, const int* zeilen, const int* innen, const int* spalten,
                                         double* ziel, const double* A, const double* B, double* hilfsfeld) {
  // The sizes are those of the compressed blocks, and hilfsfeld needs m n words. It receives -A B,
  // which the scatter adds to ziel.
  const int m = zeilen[0], k = innen[0], n = spalten[0];
  if (m == 0 || k == 0 || n == 0) return;
  std::fill(hilfsfeld, hilfsfeld + groesse(m, n), 0.);
  blas_double_matrixmatrix(m, k, n, hilfsfeld, A, B);
  blas_double_matrix_aufblaehen(0, schritt, zeilen, spalten, ziel, hilfsfeld);
}

int blas_double_gleichungssystem(int m, int n, double* B, const double* A) {
  // Solves X A' = B for the m rows of B. Of A the lower triangle is read, including the diagonal,
  // which must hold no 0.
  if (m > 0 && n > 0) cblas_dtrsm(CblasRowMajor, CblasRight, CblasLower, CblasTrans, CblasNonUnit, m, n, 1., A, n, B, n);
  return 0;
}

void blas_double_matrix_aufblaehen(int, int schritt, const int* zeilen, const int* spalten, double* ziel, double* quelle) {
  // A schritt above 0 is the row length of a full target. Otherwise both sides are packed
  // triangles and spalten isn't read, so it may be null. With the runs {3, 2, -3, 1}, packed row 2
  // at positions 3 to 5 is then added to row 5 of the target, at 15, 16 and 20.
  laeufe_durchgehen(zeilen, [&](int i, int zeile) {
    double* nach = ziel + (schritt > 0 ? static_cast<long long>(schritt) * zeile : fakultaet(zeile));
    double* von = quelle + (schritt > 0 ? static_cast<long long>(spalten[0]) * i : fakultaet(i));
    laeufe_durchgehen(schritt > 0 ? spalten : zeilen, [&](int j, int spalte) {
      // Both indices rise together along the same runs, so j <= i also keeps spalte <= zeile,
      // inside the packed row.
      if (schritt <= 0 && j > i) return;
      nach[spalte] += von[j];
      // Clearing while adding leaves the moved part of the work field zeroed.
      von[j] = 0;
    });
  });
}

void blas_double_matrixmatrix_dreieck(int m, int k, double* P, const double* A, const double* D) {
  std::vector<double> AD(groesse(m, k));
  for (int i = 0; i < m; ++i)
    for (int l = 0; l < k; ++l) AD[groesse(i, k) + l] = A[groesse(i, k) + l] * D[l];
  dreieck_abziehen(m, k, P, AD.data(), A);
}

void blas_double_matrixmatrix_dreieck_verdichten(int, int, const int* zeilen, const int* innen, double* ziel, const double* A,
                                                 const double* D, double* hilfsfeld) {
  const int m = zeilen[0], k = innen[0];
  // hilfsfeld needs m (m + 1) / 2 + k words: the packed triangle, then the pivots. A comes with
  // compressed columns but D in full length, so the entries of D that innen marks as present are
  // gathered here.
  double* pivots = hilfsfeld + fakultaet(m);
  std::fill(hilfsfeld, pivots, 0.);
  laeufe_durchgehen(innen, [&](int i, int voll) { pivots[i] = D[voll]; });
  blas_double_matrixmatrix_dreieck(m, k, hilfsfeld, A, pivots);
  blas_double_matrix_aufblaehen(0, 0, zeilen, nullptr, ziel, hilfsfeld);
  // The scatter has cleared the triangle; with the pivots cleared too, the used part of the work
  // field is zero again.
  std::fill(pivots, pivots + k, 0.);
}

void blas_double_matrixmatrixmatrixt_dreieck(int m, int a, int n, int, double* P, const double* V, const double* Q,
                                             const double* R) {
  // V is m x a, Q is a x n and R is m x n. V Q is formed in full, its product with R' just up to
  // the diagonal.
  std::vector<double> produkt(groesse(m, n));
  skalarmatrixmatrix(1, m, a, n, 1., produkt.data(), V, Q);
  dreieck_abziehen(m, n, P, produkt.data(), R);
}

void blas_double_matrixvektor_dreieck(int transponiert, int versatz, int n, double alpha, double* y, const double* L) {
  // With versatz the rows keep a place for the diagonal, as blas_double_ldltzerlegung leaves them;
  // without it row r starts at r (r - 1) / 2. The diagonal counts as 1 and isn't read.
  const auto zeile = [&](int r) { return L + (versatz ? fakultaet(r) : fakultaet(r - 1)); };
  // y changes in place, so the order matters: going down, row r uses finished entries before it;
  // going up, y[r] is final before it spreads to the entries before it. With alpha = -1 this
  // solves L x = y or L' x = y: L(1, 0) = 2 and y = {1, 5} give {1, 3}.
  if (!transponiert)
    for (int r = 1; r < n; ++r) y[r] += alpha * punktprodukt(r, zeile(r), y);
  else
    for (int r = n - 1; r > 0; --r)
      for (int j = r - 1; j >= 0; --j) y[j] += alpha * zeile(r)[j] * y[r];
}

// Row i first holds L(i, j) D(j), which is what the later columns of the row need, and is divided at its end.
void blas_double_ldltzerlegung(int n, double* P, double* D) {
  for (int i = 0; i < n; ++i) {
    double* zeile = P + fakultaet(i);
    // The rows above already hold their final L, this one still L D up to column j, so the dot
    // product is the part of L D L' that earlier columns explain.
    for (int j = 1; j < i; ++j) zeile[j] -= punktprodukt(j, zeile, P + fakultaet(j));
    double pivot = zeile[i];
    // Packed {4, 2, 5} becomes {0, 0.5, 0} with D = {4, 4}: l = 2 / 4, pivot = 5 - 0.5 * 2.
    for (int j = 0; j < i; ++j) {
      const double l = zeile[j] / D[j];
      pivot -= l * zeile[j];
      zeile[j] = l;
    }
    zeile[i] = 0;
    // Later rows divide by D, so a pivot near 0 is replaced; the replacement is positive whatever
    // the sign was.
    D[i] = std::abs(pivot) < 1e-12 ? 1e-12 : pivot;
  }
}

void blas_double_skalarmatrixmatrix(int modus, int m, int k, int n, double s, double* C, const double* A, const double* B) {
  skalarmatrixmatrix(modus, m, k, n, s, C, A, B);
}
void blas_float_skalarmatrixmatrix(int modus, int m, int k, int n, float s, float* C, const float* A, const float* B) {
  skalarmatrixmatrix(modus, m, k, n, s, C, A, B);
}

void CSkalar_AMatrix_BMatrix_Multiplikation(double* C, int m, int k, int n, double s, const double* A, const double* B,
                                            const char* modus) {
  const std::string_view text = modus;
  // Any text but "NN", "TN" and "TT" counts as "NT".
  skalarmatrixmatrix(text == "NN" ? 1 : text == "TN" ? 2 : text == "TT" ? 4 : 3, m, k, n, s, C, A, B);
}

void blas_double_skalarmatrixmatrixmatrix(int modus, int m, int k, int l, int n, double s, double* D, const double* A,
                                          const double* B, const double* C) {
  if (s == 0 || k <= 0 || n <= 0) return;
  // Element threads multiply side by side, so the intermediate is the function's own.
  double klein[stapelwoerter];
  std::vector<double> gross;
  double* BC = klein;
  if (parameter_lesen(slot_ablaufausgabe)) std::puts(" VOR EMAT");
  // Both buffers start at zero, the large one through resize, because the product is added to
  // them.
  if (groesse(k, n) > stapelwoerter) {
    gross.resize(groesse(k, n));
    BC = gross.data();
  } else {
    std::fill(klein, klein + groesse(k, n), 0.);
  }
  if (parameter_lesen(slot_ablaufausgabe)) std::puts(" NACH EMAT");
  // s enters here and 1 in the second product, so it counts once. Mode 4 transposes C in this step
  // and A in the next.
  skalarmatrixmatrix(modus == 1 || modus == 2 ? 1 : 3, k, l, n, s, BC, B, C);
  skalarmatrixmatrix(modus == 1 || modus == 3 ? 1 : 2, m, k, n, 1., D, A, BC);
}
void DSkalar_AMatrix_BMatrix_CMatrix_Multiplikation(double* D, int m, int k, int l, int n, double s, const double* A,
                                                    const double* B, const double* C) {
  blas_double_skalarmatrixmatrixmatrix(1, m, k, l, n, s, D, A, B, C);
}
void DSkalar_AMatrixT_BMatrix_CMatrix_Multiplikation(double* D, int m, int k, int l, int n, double s, const double* A,
                                                     const double* B, const double* C) {
  blas_double_skalarmatrixmatrixmatrix(2, m, k, l, n, s, D, A, B, C);
}

void double_statische_kondensation(int n, double* K, double* f) {
  const int m = n - 1;
  const double* letzte = K + groesse(m, n);
  // {4, 2, 2, 4} with f = {3, 2} gives the factor 0.5, then K = {3} and f[0] = 2. The last row is
  // left out of the loop, since the other rows still need it unchanged; its diagonal entry must
  // not be 0.
  for (int i = 0; i < m; ++i) {
    const double faktor = K[groesse(i, n) + m] / letzte[m];
    for (int j = 0; j < m; ++j) K[groesse(i, n) + j] -= faktor * letzte[j];
    f[i] -= faktor * f[m];
  }
  // Closes the gaps as the row length falls from n to m. Going upwards, a row lands before its
  // source and never on a row still to be moved; row 0 is already in place.
  for (int i = 1; i < m; ++i) std::copy(K + groesse(i, n), K + groesse(i, n) + m, K + groesse(i, m));
}

}  // namespace korvex
