#include "solver/gradientenverfahren.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <string>

#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/ilu.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

constexpr int knoten_je_stueck = 512;

// Step lengths are kept apart: all of the structure in the last component, of flow and heat one per degree of freedom.
constexpr int komponenten = 7;
using Anteile = std::array<double, komponenten>;

int komponente(int knoten, int d) { return strukturknoten(knoten) ? komponenten - 1 : std::min(d, komponenten - 1); }
bool rechnet_mit(int knoten) { return knotenphysik_lesen(knoten) & (STRUKTURKNOTEN | FLUIDKNOTEN | TEMPERATURKNOTEN); }

// y += s A x for the rows of one node, through its whole row of the graph: the upper half is the mirror of the lower one.
void zeile_mal_vektor(const double* matrix, int i, double s, const double* x, double* y) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const int d = knotenfreiheitsgradanzahl(i);
  double summe[16] = {};
  for (int e = zeiger[i]; e < zeiger[i + 1] && feld[e] <= zeiger[0]; ++e) {
    const int k = feld[e], dk = knotenfreiheitsgradanzahl(k);
    const long long adresse = grafadresse_lesen()[e];
    const double *block = matrix + std::abs(adresse), *xk = x + ersterknotenfreiheitsgrad(k);
    if (diagonalknoten(i) && diagonalknoten(k)) {
      for (int r = 0; r < d; ++r) summe[r] += block[r] * xk[r];
    } else if (k == i) {
      for (int r = 0; r < d; ++r, block += r) {
        for (int c = 0; c < r; ++c) {
          summe[r] += block[c] * xk[c];
          summe[c] += block[c] * xk[r];
        }
        summe[r] += block[r] * xk[r];
      }
    } else if (adresse > 0) {
      for (int r = 0; r < d; ++r)
        for (int c = 0; c < dk; ++c) summe[r] += block[r * dk + c] * xk[c];
    } else {
      for (int c = 0; c < dk; ++c)
        for (int r = 0; r < d; ++r) summe[r] += block[c * d + r] * xk[c];
    }
  }
  for (int r = 0; r < d; ++r) y[ersterknotenfreiheitsgrad(i) + r] += s * summe[r];
}

void matrix_mal_vektor(const double* matrix, int von, int bis, double s, const double* x, double* y) {
  parallel_schleife(von, bis, knoten_je_stueck, [&](long long a, long long b) {
    for (long long i = a; i <= b; ++i) zeile_mal_vektor(matrix, static_cast<int>(i), s, x, y);
  });
}

// f(degree of freedom, component) for every value that takes part.
template <class F>
void fuer_alle_werte(F f) {
  for (int i = 1; i <= grafzeiger_lesen()[0]; ++i) {
    if (!rechnet_mit(i)) continue;
    const int erster = ersterknotenfreiheitsgrad(i), anzahl = knotenfreiheitsgradanzahl(i);
    for (int d = 0; d < anzahl; ++d) f(erster + d, komponente(i, d));
  }
}

Anteile skalarprodukt(const double* a, const double* b) {
  Anteile summe{};
  fuer_alle_werte([&](int g, int c) { summe[c] += a[g] * b[g]; });
  return summe;
}

void vorkonditionieren(double* v) {
  if (vorkonditionierung() == 1)
    ilu_gleichungsloeser(Cmat_lesen(), v);
  else
    ldlt_einsetzen(1, v);
}

// x += alpha p, r -= alpha q with alpha = rho / (p q); returns the length of r.
double schritt_machen(const Anteile& rho, const double* p, const double* q, double* x, double* r) {
  Anteile alpha = skalarprodukt(p, q);
  for (int c = 0; c < komponenten; ++c) alpha[c] = alpha[c] == 0 ? 0 : rho[c] / alpha[c];
  double summe = 0;
  fuer_alle_werte([&](int g, int c) {
    x[g] += alpha[c] * p[g];
    r[g] -= alpha[c] * q[g];
    summe += r[g] * r[g];
  });
  return std::sqrt(summe);
}

struct Ergebnis {
  int iterationen = 0;
  double norm = 0;
};

Ergebnis iterieren(double* r, double* x, double* p, double* q, double* z, long long n) {
  const int hoechstens = parameter_lesen(P_CG_ITERATIONEN);
  double toleranz = static_cast<double>(gleitparameter(P_CG_TOLERANZ));
  const double dynamisch = static_cast<double>(gleitparameter(P_CG_TOLERANZ_DYNAMIK));
  std::copy_n(r, n, p);
  vorkonditionieren(p);
  Anteile rho = skalarprodukt(p, r);
  Ergebnis e;
  for (bool genau = false; e.iterationen < hoechstens || genau;) {
    std::fill_n(q, n, 0.);
    konjugiertes_gradientenverfahren_matrix_mal_vektor(1, p, q);
    e.norm = schritt_machen(rho, p, q, x, r);
    if (vorkonditionierung() == 2) return {1, e.norm};
    if (genau) break;  // one step more than the tolerance asks for
    if (e.iterationen == 0 && dynamisch != 0 && e.norm > toleranz)
      toleranz = e.norm * dynamisch;
    else
      genau = e.norm < toleranz;
    std::copy_n(r, n, z);
    vorkonditionieren(z);
    const Anteile neu = skalarprodukt(z, r);
    fuer_alle_werte([&](int g, int c) { p[g] = z[g] + (rho[c] == 0 ? neu[c] : neu[c] / rho[c]) * p[g]; });
    rho = neu;
    ++e.iterationen;
  }
  return e;
}

}  // namespace

void konjugiertes_gradientenverfahren() {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  const double start = uhr_sekunden();
  debug("  Beginn konjugiertes Gradientenverfahren");
  const long long n = gesamtfreiheitsgrade_lesen() + 1;
  double* b = bvek_lesen();
  std::fill_n(b + n, n, 0.);
  const Ergebnis e = iterieren(b, b + n, b + 2 * n, b + 3 * n, b + 4 * n, n);
  char text[120];
  std::snprintf(text, sizeof text, "    - Berechnungsdauer: %.2f sec, Anzahl der Iterationen: %i, Toleranz: %.2e -",
                uhr_sekunden() - start, e.iterationen, e.norm);
  debug(text);
  debug("  Ende konjugiertes Gradientenverfahren");
}

void konjugiertes_gradientenverfahren_matrix_mal_vektor(double s, const double* x, double* q) {
  matrix_mal_vektor(Amat_lesen(), 1, grafzeiger_lesen()[0], s, x, q);
  for (int i = 1; i <= grafzeiger_lesen()[0]; ++i)
    for (int d = 0, bits = *knotenfixierung(i); d < knotenfreiheitsgradanzahl(i); ++d)
      if (bits >> d & 1) q[ersterknotenfreiheitsgrad(i) + d] = 0;
}

int bvek_minus_Amat_mal_xvek(int art, double* b, const double* x) {
  matrix_mal_vektor((art == 1 ? arbeitsfelder.Amat : arbeitsfelder.Mmat).werte, startwert_matrixmalvektor(),
                    endwert_matrixmalvektor(), -1, x, b);
  return vorkonditionierung();
}

long long grafdiagonaladresse(int knoten) {
  const int e = grafeintrag_bestimmen(knoten, knoten);
  return e ? grafadresse_lesen()[e] : 0;
}

}  // namespace korvex
