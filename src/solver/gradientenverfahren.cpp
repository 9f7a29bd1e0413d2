#include "solver/gradientenverfahren.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "platform/uhr.h"
#include "solver/gesamtmatrix.h"
#include "solver/ilu.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

// Step lengths are kept apart: all of the structure in the last component, of flow and heat one per degree of freedom.
constexpr int komponenten = 7;
using Anteile = std::array<double, komponenten>;

// Degrees of freedom that take part, in runs of one component each.
struct Abschnitt {
  int von, bis, komponente;
};
std::vector<Abschnitt> abschnitte_bestimmen() {
  std::vector<Abschnitt> a;
  const auto anhaengen = [&](int g, int komponente) {
    if (!a.empty() && a.back().bis == g && a.back().komponente == komponente)
      ++a.back().bis;
    else
      a.push_back({g, g + 1, komponente});
  };
  for (int i = 1; i <= grafzeiger_lesen()[0]; ++i) {
    if (!(knotenphysik_lesen(i) & (STRUKTURKNOTEN | FLUIDKNOTEN | TEMPERATURKNOTEN))) continue;
    for (int d = 0; d < knotenfreiheitsgradanzahl(i); ++d)
      anhaengen(ersterknotenfreiheitsgrad(i) + d, strukturknoten(i) ? komponenten - 1 : std::min(d, komponenten - 1));
  }
  return a;
}

struct Verfahren {
  Gesamtmatrix gesamt;
  std::vector<Abschnitt> abschnitte = abschnitte_bestimmen();

  template <class F>
  void fuer_alle_werte(F f) const {
    for (const Abschnitt& a : abschnitte)
      for (int g = a.von; g < a.bis; ++g) f(g, a.komponente);
  }

  Anteile skalarprodukt(const double* a, const double* b) const {
    Anteile summe{};
    fuer_alle_werte([&](int g, int c) { summe[c] += a[g] * b[g]; });
    return summe;
  }

  void vorkonditionieren(double* v) const {
    if (vorkonditionierung() == 1)
      ilu_gleichungsloeser(v);
    else
      ldlt_einsetzen(1, v);
  }

  // q = A p, and 0 where a degree of freedom is fixed
  void multiplizieren(const double* p, double* q) const {
    std::fill_n(q, gesamt.fest.size(), 0.);
    matrix_mal_vektor(gesamt.matrix, 1, gesamt.matrix.graf.knoten, 1, p, q);
    for (std::size_t g = 1; g < gesamt.fest.size(); ++g)
      if (gesamt.fest[g]) q[g] = 0;
  }

  // x += alpha p, r -= alpha q with alpha = rho / (p q); returns the length of r.
  double schritt_machen(const Anteile& rho, const double* p, const double* q, double* x, double* r) const {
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
};

struct Ergebnis {
  int iterationen = 0;
  double norm = 0;
};

// r: right-hand side, then residual; x = 0 at the start; p, q and z are work vectors.
Ergebnis iterieren(const Verfahren& v, double* r, double* x, double* p, double* q, double* z, long long n) {
  const int hoechstens = parameter_lesen(P_CG_ITERATIONEN);
  double toleranz = static_cast<double>(gleitparameter(P_CG_TOLERANZ));
  const double dynamisch = static_cast<double>(gleitparameter(P_CG_TOLERANZ_DYNAMIK));
  std::copy_n(r, n, p);
  v.vorkonditionieren(p);
  Anteile rho = v.skalarprodukt(p, r);
  Ergebnis e;
  for (bool genau = false; e.iterationen < hoechstens || genau;) {
    v.multiplizieren(p, q);
    e.norm = v.schritt_machen(rho, p, q, x, r);
    if (vorkonditionierung() == 2) return {1, e.norm};
    if (genau) break;  // one step more than the tolerance asks for
    if (e.iterationen == 0 && dynamisch != 0 && e.norm > toleranz)
      toleranz = e.norm * dynamisch;
    else
      genau = e.norm < toleranz;
    std::copy_n(r, n, z);
    v.vorkonditionieren(z);
    const Anteile neu = v.skalarprodukt(z, r);
    v.fuer_alle_werte([&](int g, int c) { p[g] = z[g] + (rho[c] == 0 ? neu[c] : neu[c] / rho[c]) * p[g]; });
    rho = neu;
    ++e.iterationen;
  }
  return e;
}

}  // namespace

void konjugiertes_gradientenverfahren(const double* matrix) {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  const double start = uhr_sekunden();
  debug("  Beginn konjugiertes Gradientenverfahren");
  const long long n = gesamtfreiheitsgrade_lesen() + 1;
  double* b = bvek_lesen();
  std::fill_n(b + n, n, 0.);
  const Ergebnis e = iterieren({gesamtmatrix_beschreiben(matrix)}, b, b + n, b + 2 * n, b + 3 * n, b + 4 * n, n);
  char text[120];
  std::snprintf(text, sizeof text, "    - Berechnungsdauer: %.2f sec, Anzahl der Iterationen: %i, Toleranz: %.2e -",
                uhr_sekunden() - start, e.iterationen, e.norm);
  debug(text);
  debug("  Ende konjugiertes Gradientenverfahren");
}

int bvek_minus_Amat_mal_xvek(const double* matrix, double* b, const double* x) {
  const Gesamtmatrix m = gesamtmatrix_beschreiben(matrix);
  matrix_mal_vektor(m.matrix, startwert_matrixmalvektor(), endwert_matrixmalvektor(), -1, x, b);
  return vorkonditionierung();
}

long long grafdiagonaladresse(int knoten) {
  const int e = grafeintrag_bestimmen(knoten, knoten);
  return e ? grafadresse_lesen()[e] : 0;
}

}  // namespace korvex
