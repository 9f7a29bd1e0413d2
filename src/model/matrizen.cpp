#include "model/matrizen.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <utility>
#include <vector>

#include "model/mathe.h"
#include "model/parameter.h"
#include "platform/arbeitsspeicher.h"
#include "platform/faeden.h"

// From the same library as the BLAS, which brings no header for it.
extern "C" void dpotrf_(const char* uplo, const int* n, double* a, const int* lda, int* info);
extern "C" void dsyevd_(const char* job, const char* uplo, const int* n, double* a, const int* lda, double* w, double* work,
                        const int* lwork, int* iwork, const int* liwork, int* info);
extern "C" [[gnu::weak]] void* blas_memory_alloc(int);
extern "C" [[gnu::weak]] void blas_memory_free(void* puffer);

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

std::size_t groesse(int m, int n) { return static_cast<std::size_t>(m) * n; }

// Four sums side by side: they fill the vector registers, which one sum can't.
double punktprodukt(int n, const double* a, const double* b) {
  double s[4] = {0, 0, 0, 0};
  int i = 0;
  for (; i + 4 <= n; i += 4)
    for (int k = 0; k < 4; ++k) s[k] += a[i + k] * b[i + k];
  for (; i < n; ++i) s[0] += a[i] * b[i];
  return (s[0] + s[1]) + (s[2] + s[3]);
}

void gemm(int modus, int m, int k, int n, double s, double* C, const double* A, const double* B) {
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
    const T faktor = s * a[static_cast<std::ptrdiff_t>(l) * schritt];
    if (faktor == 0) continue;
    f[anzahl] = faktor;
    b[anzahl++] = B + groesse(l, n);
    if (anzahl < 4) continue;
    for (int j = 0; j < n; ++j) c[j] += (f[0] * b[0][j] + f[1] * b[1][j]) + (f[2] * b[2][j] + f[3] * b[3][j]);
    anzahl = 0;
  }
  for (int i = 0; i < anzahl; ++i)
    for (int j = 0; j < n; ++j) c[j] += f[i] * b[i][j];
}

template <class T>
void skalarmatrixmatrix(int modus, int m, int k, int n, T s, T* C, const T* A, const T* B) {
  if (s == 0 || m <= 0 || k <= 0 || n <= 0) return;
  const bool at = modus == 2 || modus == 4, bt = modus >= 3;
  if (modus == 4) std::puts(" Noch nicht getestet");
  if (static_cast<long long>(m) * k * n >= blas_ab || (bt && k * n > stapelwoerter)) return gemm(modus, m, k, n, s, C, A, B);
  T gedreht[stapelwoerter];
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
  std::vector<double> puffer(m > streifen ? groesse(streifen, m) : 0);
  for (int anfang = 0; anfang < m; anfang += streifen) {
    const int ende = std::min(anfang + streifen, m);
    if (anfang > 0) {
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
  for (int dicht = 0, voll = 0, i = 1; dicht < laeufe[0]; ++i)
    if (laeufe[i] < 0)
      voll -= laeufe[i];
    else
      for (int k = 0; k < laeufe[i] && dicht < laeufe[0]; ++k) f(dicht++, voll++);
}

// In place A = L D R, for instance {4, 2, 2, 5} -> {4, 0.5, 0.5, 4}.
template <class T>
void ldr_zerlegen(int n, T* A) {
  for (int c = 0; c < n; ++c) {
    T* pivotzeile = A + groesse(c, n);
    for (int r = c + 1; r < n; ++r) {
      T* zeile = A + groesse(r, n);
      zeile[c] /= pivotzeile[c];
      if (zeile[c] == 0) continue;
      for (int j = c + 1; j < n; ++j) zeile[j] -= zeile[c] * pivotzeile[j];
    }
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
      zeile[c] -= l;
      for (int j = 0; j < c; ++j) zeile[j] -= l * A[groesse(c, n) + j];
    }
    std::copy(zeile.begin(), zeile.begin() + r, A + groesse(r, n));
  }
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
    if (p != c) std::swap_ranges(pivotzeile + c, pivotzeile + breite, M + groesse(p, breite) + c);
    if (pivotzeile[c] == 0) return false;
    for (int r = c + 1; r < n; ++r) {
      T* zeile = M + groesse(r, breite);
      if (zeile[c] == 0) continue;
      for (int j = c + 1; j <= n; ++j) zeile[j] = zeile[j] * pivotzeile[c] - pivotzeile[j] * zeile[c];
      zeile_normieren(n, c + 1, zeile);
    }
  }
  return true;
}

template <class T>
void gaussgleichungssystem_loesen(int n, T* M, T* x) {
  if (!gauss_eliminieren(n, M)) return std::fill(x, x + n, T(-1e9));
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
  const double theta = (A[groesse(q, n) + q] - A[groesse(p, n) + p]) / (2 * pq);
  const double t = theta == 0 ? 1 : 1 / (theta + std::copysign(std::sqrt(theta * theta + 1), theta));
  const double c = 1 / std::sqrt(t * t + 1), s = t * c;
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
  double summe = 0;
  for (int i = 0; i < n; ++i)
    for (int j = i + 1; j < n; ++j) summe += A[groesse(i, n) + j] * A[groesse(i, n) + j];
  return std::sqrt(summe);
}

void eigenvektor_normieren(int n, double* V, int spalte) {
  double groesster = 0;
  for (int i = 0; i < n; ++i)
    if (std::abs(V[groesse(i, n) + spalte]) > std::abs(groesster)) groesster = V[groesse(i, n) + spalte];
  for (int i = 0; i < n; ++i) V[groesse(i, n) + spalte] /= groesster;
}

void eigenwerte_sortieren(int n, double* A, double* V) {
  const auto wert = [&](int i) -> double& { return A[groesse(i, n) + i]; };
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
  std::vector<void*> puffer(static_cast<std::size_t>(faeden_anzahl()));
  for (void*& p : puffer) p = blas_memory_alloc(0);
  for (void* p : puffer) blas_memory_free(p);
}

void algebra_hilfsmatrizen(int flag) {
  std::free(Emat);
  Emat = Vmat = nullptr;
  if (!flag) return;
  Emat = static_cast<double*>(std::calloc(2 * hilfsmatrixgroesse, sizeof(double)));
  if (!Emat) fehlender_arbeitsspeicher(1);
  Vmat = Emat + hilfsmatrixgroesse;
}

void blas_double_matrixvektor(int transponiert, int m, int n, double alpha, double* y, const double* A, const double* x) {
  if (m <= 0 || n <= 0) return;
  cblas_dgemv(CblasRowMajor, transponiert ? CblasTrans : CblasNoTrans, m, n, alpha, A, n, x, 1, 1., y, 1);
}

void blas_double_matrixmatrix(int m, int k, int n, double* C, const double* A, const double* B) {
  skalarmatrixmatrix(1, m, k, n, -1., C, A, B);
}

void blas_double_matrixmatrix_verdichten(int, int, int schritt, const int* zeilen, const int* innen, const int* spalten,
                                         double* ziel, const double* A, const double* B, double* hilfsfeld) {
  const int m = zeilen[0], k = innen[0], n = spalten[0];
  if (m == 0 || k == 0 || n == 0) return;
  std::fill(hilfsfeld, hilfsfeld + groesse(m, n), 0.);
  blas_double_matrixmatrix(m, k, n, hilfsfeld, A, B);
  blas_double_matrix_aufblaehen(0, schritt, zeilen, spalten, ziel, hilfsfeld);
}

int blas_double_gleichungssystem(int m, int n, double* B, const double* A) {
  if (m > 0 && n > 0) cblas_dtrsm(CblasRowMajor, CblasRight, CblasLower, CblasTrans, CblasNonUnit, m, n, 1., A, n, B, n);
  return 0;
}

void blas_double_matrix_aufblaehen(int, int schritt, const int* zeilen, const int* spalten, double* ziel, double* quelle) {
  laeufe_durchgehen(zeilen, [&](int i, int zeile) {
    double* nach = ziel + (schritt > 0 ? static_cast<long long>(schritt) * zeile : fakultaet(zeile));
    double* von = quelle + (schritt > 0 ? static_cast<long long>(spalten[0]) * i : fakultaet(i));
    laeufe_durchgehen(schritt > 0 ? spalten : zeilen, [&](int j, int spalte) {
      if (schritt <= 0 && j > i) return;
      nach[spalte] += von[j];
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
  double* pivots = hilfsfeld + fakultaet(m);
  std::fill(hilfsfeld, pivots, 0.);
  laeufe_durchgehen(innen, [&](int i, int voll) { pivots[i] = D[voll]; });
  blas_double_matrixmatrix_dreieck(m, k, hilfsfeld, A, pivots);
  blas_double_matrix_aufblaehen(0, 0, zeilen, nullptr, ziel, hilfsfeld);
  std::fill(pivots, pivots + k, 0.);
}

void blas_double_matrixmatrixmatrixt_dreieck(int m, int a, int n, int, double* P, const double* V, const double* Q,
                                             const double* R) {
  std::vector<double> produkt(groesse(m, n));
  skalarmatrixmatrix(1, m, a, n, 1., produkt.data(), V, Q);
  dreieck_abziehen(m, n, P, produkt.data(), R);
}

void blas_double_matrixvektor_dreieck(int transponiert, int versatz, int n, double alpha, double* y, const double* L) {
  const auto zeile = [&](int r) { return L + (versatz ? fakultaet(r) : fakultaet(r - 1)); };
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
    for (int j = 1; j < i; ++j) zeile[j] -= punktprodukt(j, zeile, P + fakultaet(j));
    double pivot = zeile[i];
    for (int j = 0; j < i; ++j) {
      const double l = zeile[j] / D[j];
      pivot -= l * zeile[j];
      zeile[j] = l;
    }
    zeile[i] = 0;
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
  if (groesse(k, n) > stapelwoerter) {
    gross.resize(groesse(k, n));
    BC = gross.data();
  } else {
    std::fill(klein, klein + groesse(k, n), 0.);
  }
  if (parameter_lesen(slot_ablaufausgabe)) std::puts(" NACH EMAT");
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

int blas_double_matrix_invertieren(int n, double* A) { return ldr_invertieren(n, A, 1e-12); }
int blas_float_matrix_invertieren(int n, float* A) { return ldr_invertieren(n, A, 1e-7f); }
void blas_double_LDRzerlegung(int n, double* A) { ldr_zerlegen(n, A); }
void blas_float_LDRzerlegung(int n, float* A) { ldr_zerlegen(n, A); }

void double_matrix_invertieren(int n, double* A) {
  constexpr int groesste = 12;
  if (n > groesste) {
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
    if (p != c) std::swap_ranges(M[c], M[c] + 2 * n, M[p]);
    const double pivot = M[c][c];
    for (int j = c; j < 2 * n; ++j) M[c][j] /= pivot;
    for (int r = 0; r < n; ++r) {
      const double f = M[r][c];
      if (r == c || f == 0) continue;
      for (int j = c; j < 2 * n; ++j) M[r][j] -= f * M[c][j];
    }
  }
  for (int i = 0; i < n; ++i) std::copy(M[i] + n, M[i] + 2 * n, A + i * n);
}

void float_gaussgleichungssystem_loesen(int n, float* M, float* x) { gaussgleichungssystem_loesen(n, M, x); }
void double_gaussgleichungssystem_loesen(int n, double* M, double* x) { gaussgleichungssystem_loesen(n, M, x); }

void double_statische_kondensation(int n, double* K, double* f) {
  const int m = n - 1;
  const double* letzte = K + groesse(m, n);
  for (int i = 0; i < m; ++i) {
    const double faktor = K[groesse(i, n) + m] / letzte[m];
    for (int j = 0; j < m; ++j) K[groesse(i, n) + j] -= faktor * letzte[j];
    f[i] -= faktor * f[m];
  }
  for (int i = 1; i < m; ++i) std::copy(K + groesse(i, n), K + groesse(i, n) + m, K + groesse(i, m));
}

void jacobiverfahren(int n, int invertieren, double* A, double* V) {
  std::fill(V, V + groesse(n, n), 0.);
  for (int i = 0; i < n; ++i) V[groesse(i, n) + i] = 1;
  // What counts as zero follows the matrix when its values are small: squares of frequencies inverted, for instance.
  double mass = 0;
  for (std::size_t i = 0; i < groesse(n, n); ++i) mass = std::max(mass, std::abs(A[i]));
  mass = std::min(mass, 1.);
  const double null = 1e-16 * mass;
  double toleranz = 1e-12 * mass;
  for (int durchgang = 1;; ++durchgang) {
    for (int p = 0; p < n - 1; ++p)
      for (int q = p + 1; q < n; ++q)
        if (std::abs(A[groesse(p, n) + q]) > null)
          jacobi_drehen(n, A, V, p, q);
        else
          A[groesse(p, n) + q] = A[groesse(q, n) + p] = 0;
    if (!(nebendiagonalnorm(n, A) > toleranz)) break;
    if (durchgang % 1000 == 0) toleranz *= 10;
  }
  for (int i = 0; i < n; ++i) {
    if (invertieren) A[groesse(i, n) + i] = 1 / A[groesse(i, n) + i];
    eigenvektor_normieren(n, V, i);
  }
  eigenwerte_sortieren(n, A, V);
}

void symmetrische_eigenwerte(int n, double* A, double* werte) {
  const int woerter = 1 + 6 * n + 2 * n * n, ganze = 3 + 5 * n;
  std::vector<double> platz(static_cast<std::size_t>(woerter));
  std::vector<int> ganzer_platz(static_cast<std::size_t>(ganze));
  int fehler = 0;
  dsyevd_("V", "L", &n, A, &n, werte, platz.data(), &woerter, ganzer_platz.data(), &ganze, &fehler);
}

bool cholesky_zerlegen(int n, double* A) {
  int fehler = 0;
  dpotrf_("L", &n, A, &n, &fehler);
  return fehler == 0;
}

void cholesky_einsetzen(int n, const double* A, double* x) {
  cblas_dtrsv(CblasColMajor, CblasLower, CblasNoTrans, CblasNonUnit, n, A, n, x, 1);
  cblas_dtrsv(CblasColMajor, CblasLower, CblasTrans, CblasNonUnit, n, A, n, x, 1);
}

}  // namespace korvex
