#include "analysis/aufbau.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "analysis/lasten.h"
#include "analysis/rechenprotokoll.h"
#include "elements/strukturelement.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

// Elements are computed a portion at a time, by all threads, and then added to the matrix by all threads, each of which
// owns some of the rows. Every entry gets its terms in element order, so the sum is the same for any number of threads.
constexpr int portion = 1024;

struct Elementsystem {
  int element, knoten, freiheitsgrade;  // degrees of freedom per node
  std::size_t anfang;                   // in the buffers
  int n() const { return knoten * freiheitsgrade; }
};

struct Puffer {
  std::vector<Elementsystem> elemente;
  std::vector<double> steifigkeit, masse, kraft;
};

void portion_planen(int von, int bis, bool mit_masse, Puffer& p) {
  p.elemente.clear();
  std::size_t woerter = 0;
  for (int e = von; e <= bis; ++e) {
    const int typ = elementtyp_lesen(e), freiheitsgrade = typ > 0 ? strukturfreiheitsgrade(typ) : 0;
    const int* knoten = elementknoten_lesen(e);
    if (freiheitsgrade == 0 || knoten[0] == 0 || !strukturknoten(knoten[1])) continue;
    p.elemente.push_back({e, knoten[0], freiheitsgrade, woerter});
    woerter += static_cast<std::size_t>(p.elemente.back().n()) * static_cast<std::size_t>(p.elemente.back().n());
  }
  if (p.steifigkeit.size() < woerter) p.steifigkeit.resize(woerter);
  if (mit_masse && p.masse.size() < woerter) p.masse.resize(woerter);
  p.kraft.resize(p.elemente.size() * elementvektor_woerter);
}

// f += A w, and A is scaled: how damping and inertia enter both sides.
void anteil_einrechnen(int n, double* matrix, const double* w, double faktor, double* f) {
  for (int i = 0; i < n; ++i) {
    double* zeile = matrix + static_cast<std::size_t>(i) * static_cast<std::size_t>(n);
    for (int j = 0; j < n; ++j) {
      f[i] += zeile[j] * w[j];
      zeile[j] *= faktor;
    }
  }
}

// For each degree of freedom of the element: c0 (u_n - u) + c1 v_n + c2 a_n.
void verlauf_bilden(const Elementsystem& s, double c0, double c1, double c2, double* w) {
  const int* knoten = elementknoten_lesen(s.element);
  for (int k = 1; k <= knoten[0]; ++k) {
    const float* u = knotenberechnungsgroessen(knoten[k]);
    const int z = knotenfreiheitsgradanzahl(knoten[k]);
    for (int i = 0; i < s.freiheitsgrade; ++i)
      *w++ = c0 * (static_cast<double>(u[z + i]) - static_cast<double>(u[i])) + c1 * static_cast<double>(u[2 * z + i]) +
             c2 * static_cast<double>(u[3 * z + i]);
  }
}

void steifigkeitsdaempfung(const Elementsystem& s, const Newmark& nm, double faktor, double* K, double* f) {
  if (faktor == 0 || elementtyp_lesen(s.element) == E_PUNKTMASSE) return;
  std::array<double, elementvektor_woerter> w;
  const double d = faktor * nm.gamma / (nm.beta * nm.dt);
  verlauf_bilden(s, d, faktor * (nm.gamma / nm.beta - 1), faktor * nm.dt * (nm.gamma / (2 * nm.beta) - 1), w.data());
  anteil_einrechnen(s.n(), K, w.data(), 1 + d, f);
}

void traegheit(const Elementsystem& s, const Newmark& nm, double alpha, double* M, double* K, double* f) {
  const auto [dt, gamma, beta] = nm;
  std::array<double, elementvektor_woerter> w;
  const double m = 1 / (beta * dt * dt) + alpha * gamma / (beta * dt);
  verlauf_bilden(s, m, 1 / (beta * dt) - (1 - gamma / beta) * alpha, (0.5 - beta) / beta - (1 - gamma / (2 * beta)) * alpha * dt,
                 w.data());
  anteil_einrechnen(s.n(), M, w.data(), m, f);
  for (int i = 0; i < s.n() * s.n(); ++i) K[i] += M[i];
}

void element_berechnen(const Elementsystem& s, std::size_t nummer, Puffer& p) {
  double *K = &p.steifigkeit[s.anfang], *f = &p.kraft[nummer * elementvektor_woerter];
  struktur_steifigkeitsmatrix_und_vektor_erzeugen(s.element, K, f);
  if (!stationaer()) {
    const Newmark nm = newmark_lesen();
    std::array<double, elementmatrix_woerter> M;
    steifigkeitsdaempfung(s, nm, static_cast<double>(rayleigh_daempfung_lesen(2)), K, f);
    struktur_massenmatrix_erzeugen(s.element, M.data());
    traegheit(s, nm, static_cast<double>(rayleigh_daempfung_lesen(1)), M.data(), K, f);
  }
  if (massenmatrix_noetig()) {
    double* M = &p.masse[s.anfang];
    struktur_massenmatrix_erzeugen(s.element, M);
    if (const double shift = static_cast<double>(shiftwert_lesen());
        berechnungsart() >= BERECHNUNG_EIGENWERTE && std::abs(shift) >= 1e-9)
      for (int i = 0; i < s.n() * s.n(); ++i) K[i] -= shift * M[i];
  }
}

// Adds the element's block of two nodes to theirs in the global matrix. `quelle` is its first value, n the row length.
void block_addieren(double* ziel, bool diagonal, int spalten, int freiheitsgrade, const double* quelle, int n) {
  for (int i = 0; i < freiheitsgrade; ++i, quelle += n) {
    const int anzahl = diagonal ? i + 1 : freiheitsgrade;
    for (int j = 0; j < anzahl; ++j) ziel[j] += quelle[j];
    ziel += diagonal ? i + 1 : spalten;
  }
}

// The rows of 64 neighbouring nodes belong to one thread.
bool zeile_gehoert(int knoten, int teil, int teile) { return (knoten >> 6) % teile == teil; }

void element_addieren(const Elementsystem& s, const double* quelle, double* matrix, int teil, int teile) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen(), *knoten = elementknoten_lesen(s.element) + 1;
  const long long* adresse = grafadresse_lesen();
  const int n = s.n(), d = s.freiheitsgrade;
  for (int i = 0; i < s.knoten; ++i) {
    const int r = knoten[i];
    if (!zeile_gehoert(r, teil, teile)) continue;
    for (int j = 0; j < s.knoten; ++j) {
      const int c = knoten[j];
      if (c > r) continue;
      const int* eintrag = std::lower_bound(feld + zeiger[r], feld + zeiger[r + 1], c);
      block_addieren(matrix + adresse[eintrag - feld], r == c, knotenfreiheitsgradanzahl(c), d,
                     quelle + static_cast<std::size_t>(i * d) * static_cast<std::size_t>(n) + j * d, n);
    }
  }
}

void portion_addieren(const Puffer& p, int teil, int teile) {
  double *matrix = laufzustand.felder.Amat.werte, *masse = massenmatrix_noetig() ? Mmat_lesen() : nullptr, *b = bvek_lesen();
  for (std::size_t i = 0; i < p.elemente.size(); ++i) {
    const Elementsystem& s = p.elemente[i];
    element_addieren(s, &p.steifigkeit[s.anfang], matrix, teil, teile);
    if (masse) element_addieren(s, &p.masse[s.anfang], masse, teil, teile);
    const int* knoten = elementknoten_lesen(s.element) + 1;
    const double* f = &p.kraft[i * elementvektor_woerter];
    for (int k = 0; k < s.knoten; ++k) {
      if (!zeile_gehoert(knoten[k], teil, teile)) continue;
      double* ziel = b + ersterknotenfreiheitsgrad(knoten[k]);
      for (int j = 0; j < s.freiheitsgrade; ++j) ziel[j] += f[k * s.freiheitsgrade + j];
    }
  }
}

// Increments that the conditions demand: x = e - u at each prescribed degree of freedom, whose value becomes e.
// Two conditions may name the same one; the second then adds what is still missing.
bool vorgaben_eintragen(double* x) {
  bool vorhanden = false;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[1] != R_VERSCHIEBUNG) continue;
    const float wert = integer2float(b[5]) == 0 ? 0 : integer2float(b[5]) * amplitudenwert_bestimmen(zeit_lesen(), b[4]);
    for (int k : zielknoten(b)) {
      if (!strukturknoten(k)) continue;
      float* u = knotenberechnungsgroessen(k);
      for (int j = 0; j < knotenfreiheitsgradanzahl(k); ++j) {
        if (!(b[3] >> j & 1) || u[j] == wert) continue;
        x[ersterknotenfreiheitsgrad(k) + j] += static_cast<double>(wert) - static_cast<double>(u[j]);
        u[j] = wert;
        vorhanden = true;
      }
    }
  }
  return vorhanden;
}

}  // namespace

Newmark newmark_lesen() {
  const double gamma = static_cast<double>(newmark_geschwindigkeitsrelaxation());
  return {static_cast<double>(schrittweite()), gamma, (gamma + 0.5) * (gamma + 0.5) / 4};
}

bool massenmatrix_noetig() { return berechnungsart() >= BERECHNUNG_EIGENWERTE || parameter_lesen(P_INERTIARELIEF) != 0; }

void matrix_und_vektor_auf_null_setzen() {
  debug("  Matrix und Vektor auf null setzen");
  std::fill_n(bvek_lesen(), gesamtfreiheitsgrade_lesen() + 1, 0.0);
  const long long werte = grafadresse_lesen()[0];
  parallel_schleife(1, werte, 1 << 20, [&](long long von, long long bis) {
    std::fill(laufzustand.felder.Amat.werte + von, laufzustand.felder.Amat.werte + bis + 1, 0.0);
    if (massenmatrix_noetig()) std::fill(Mmat_lesen() + von, Mmat_lesen() + bis + 1, 0.0);
  });
  if (topologie_optimierung() || parameter_lesen(410))
    for (int k = 1; k <= knoten_anzahl(); ++k) std::fill_n(knotenberechnungsgroessen(k), knotenfreiheitsgradanzahl(k), 0.f);
  parameter_schreiben(P_PLASTISCH_KONVERGIERT, 0);
  parameter_schreiben(P_PLASTISCH_NICHT_KONVERGIERT, 0);
}

void matrix_und_vektor_erzeugen() {
  const Zeitmessung zeit(ZEIT_AUFBAU);
  debug("  Beginn Matrix und Vektor erzeugen");
  strukturelemente_vorbereiten();
  Puffer puffer;
  const int teile = faeden_anzahl();
  for (int von = 1; von <= element_anzahl(); von += portion) {
    portion_planen(von, std::min(von + portion - 1, element_anzahl()), massenmatrix_noetig(), puffer);
    parallel_schleife(0, static_cast<long long>(puffer.elemente.size()) - 1, 16, [&](long long a, long long b) {
      for (auto i = static_cast<std::size_t>(a); i <= static_cast<std::size_t>(b); ++i)
        element_berechnen(puffer.elemente[i], i, puffer);
    });
    if (parameter_lesen(P_MATRIXAUSGABE))
      for (std::size_t i = 0; i < puffer.elemente.size(); ++i) {
        const Elementsystem& s = puffer.elemente[i];
        elementsystem_ausgeben(s.element, &puffer.steifigkeit[s.anfang], &puffer.kraft[i * elementvektor_woerter]);
      }
    parallel_aufgaben(teile, [&](int teil, int) { portion_addieren(puffer, teil, teile); });
  }
  elementfehler_melden();
  gesamtsystem_ausgeben();
  debug(formatiert("    - Berechnungsdauer: %.2f sec, Anzahl der Elemente: %i -", zeit.sekunden(), element_anzahl()));
  debug("  Ende Matrix und Vektor erzeugen");
}

void residuum_berechnen() {
  debug("  Residuum berechnen");
  double* x = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  std::fill_n(x, gesamtfreiheitsgrade_lesen() + 1, 0.0);
  if (vorgaben_eintragen(x)) bvek_minus_Amat_mal_xvek(1, bvek_lesen(), x);
}

}  // namespace korvex
