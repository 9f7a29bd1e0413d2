/*
 * Subtracts products with a column-major matrix and solves triangles for a few right-hand sides,
 * four values at a time. vierer_teilen walks the triangle in strips of four columns, solves each
 * small diagonal block directly and leaves everything below it to vierer_abziehen. That one cuts
 * its matrix into strips and the right-hand sides into groups of four, and streifen_abziehen works
 * off one strip for one group.
 */
#include "solver/vierer.h"

#include <algorithm>

namespace korvex {

namespace {

// A Vier wants an address divisible by 32, but a row of X or Y may begin at any double. Packing
// lowers the demand to one byte, so that loads and stores work there.
struct __attribute__((packed)) Ort {  // at any address
  Vier werte;
};
inline const Ort* ort(const double* p) { return reinterpret_cast<const Ort*>(p); }
inline Ort* ort(double* p) { return reinterpret_cast<Ort*>(p); }

constexpr int streifen = 4;  // columns of A side by side: the processor follows no more of them
constexpr int werte_je_speicherzeile = 8;

template <int breite>
IN_DER_SCHLEIFE void streifen_abziehen(bool transponiert, int zeilen, const double* a, long long schritt, const double* x,
                                       double* y, int n) {
  // One request per eight rows covers one cache line in each column of the next strip. Behind the
  // last strip these addresses may lie outside the matrix, which a prefetch tolerates.
  const auto naechsten_holen = [&](int r) {
    if (r % werte_je_speicherzeile == 0)
      for (int s = breite; s < 2 * breite; ++s) __builtin_prefetch(a + s * schritt + r);
  };
  Vier w[breite] = {};
  if (transponiert) {
    for (int r = 0; r < zeilen; ++r) {
      naechsten_holen(r);
      for (int s = 0; s < breite; ++s) w[s] += a[s * schritt + r] * ort(x + r * n)->werte;
    }
    for (int s = 0; s < breite; ++s) ort(y + s * n)->werte -= w[s];
  } else {
    for (int s = 0; s < breite; ++s) w[s] = ort(x + s * n)->werte;
    for (int r = 0; r < zeilen; ++r) {
      naechsten_holen(r);
      Vier summe = a[r] * w[0];
      for (int s = 1; s < breite; ++s) summe += a[s * schritt + r] * w[s];
      ort(y + r * n)->werte -= summe;
    }
  }
}

// Up to one strip wide.
void kleines_dreieck_teilen(bool transponiert, int zeilen, const double* l, long long schritt, double* x, int n) {
  for (int i = 0; i < zeilen; ++i) {
    // With L' the last unknown comes first. For three rows r runs 2, 1, 0, and at r = 1 the loop
    // below subtracts l[schritt + 2] * x[2].
    const int r = transponiert ? zeilen - 1 - i : i;
    for (int k = 0; k < n; ++k) {
      double rest = x[r * n + k];
      for (int s = transponiert ? r + 1 : 0; s < (transponiert ? zeilen : r); ++s)
        rest -= l[transponiert ? r * schritt + s : s * schritt + r] * x[s * n + k];
      x[r * n + k] = rest / l[r * schritt + r];
    }
  }
}

}  // namespace

AUCH_MIT_AVX2
void vierer_abziehen(bool transponiert, int zeilen, int spalten, const double* a, int schritt, const double* x, double* y,
                     int n) {
  // Ten columns give strips at 0 and 4, then single columns 8 and 9.
  for (int s = 0; s < spalten;) {
    const bool ganz = s + streifen <= spalten;
    const double* as = a + static_cast<long long>(s) * schritt;
    for (int i = 0; i < n; i += 4) {
      // Column s of A meets row s of X, or yields row s of Y when transposed; only that side moves
      // along with the strip.
      const double* xs = x + i + (transponiert ? 0 : s * n);
      double* ys = y + i + (transponiert ? s * n : 0);
      if (ganz)
        streifen_abziehen<streifen>(transponiert, zeilen, as, schritt, xs, ys, n);
      else
        streifen_abziehen<1>(transponiert, zeilen, as, schritt, xs, ys, n);
    }
    s += ganz ? streifen : 1;
  }
}

void vierer_teilen(bool transponiert, int zeilen, const double* l, int schritt, double* x, int n) {
  // Rounded up: ten rows make three strips, at 0, 4 and 8, the last two wide.
  const int anzahl = (zeilen + streifen - 1) / streifen;
  for (int i = 0; i < anzahl; ++i) {
    const int s = streifen * (transponiert ? anzahl - 1 - i : i), breite = std::min(streifen, zeilen - s);
    const double *dreieck = l + s * (schritt + 1ll), *darunter = dreieck + breite;
    double *xs = x + s * n, *unten = xs + breite * n;
    const int rest = zeilen - s - breite;
    // Transposed, the rows below are already solved and must be taken off before the division.
    // Otherwise the strip is solved first and then taken off the rows below.
    if (transponiert) vierer_abziehen(true, rest, breite, darunter, schritt, unten, xs, n);
    kleines_dreieck_teilen(transponiert, breite, dreieck, schritt, xs, n);
    if (!transponiert) vierer_abziehen(false, rest, breite, darunter, schritt, xs, unten, n);
  }
}

}  // namespace korvex
