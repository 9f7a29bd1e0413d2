#include "solver/gradientenverfahren.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/gesamtmatrix.h"
#include "solver/grobraum.h"
#include "solver/ilu.h"
#include "solver/ldlt.h"
#include "solver/teile.h"

namespace korvex {

namespace {

// Step lengths are kept apart: all of the structure in the last component, of flow and heat one per degree of freedom.
constexpr int komponenten = 7;
using Anteile = std::array<double, komponenten>;

// Degrees of freedom that take part, in runs of one component each.
struct Abschnitt {
  int von, bis, komponente;
};

constexpr int teile_je_aufgabe = 16;
constexpr double loesung_unbrauchbar = 1e-3;

struct Vektoren {
  double *r, *x, *p, *q, *z;  // r: right-hand side, then residual
};

struct Verfahren {
  Gesamtmatrix gesamt;
  Teile teile;
  std::vector<Abschnitt> abschnitte;
  std::vector<int> erster_abschnitt;  // of each part
  std::vector<Anteile> summen;        // of each part
  Vektoren v;

  template <class F>
  void fuer_werte(int teil, F f) const {
    for (int i = erster_abschnitt[teil]; i < erster_abschnitt[teil + 1]; ++i)
      for (int g = abschnitte[i].von; g < abschnitte[i].bis; ++g) f(g, abschnitte[i].komponente);
  }
  Anteile skalarprodukt(int teil, const double* a, const double* b) const {
    Anteile s{};
    for (int i = erster_abschnitt[teil]; i < erster_abschnitt[teil + 1]; ++i) {
      double summe = 0;
      for (int g = abschnitte[i].von; g < abschnitte[i].bis; ++g) summe += a[g] * b[g];
      s[abschnitte[i].komponente] += summe;
    }
    return s;
  }

  template <class F>
  void fuer_teile(F f) const {
    parallel_schleife(0, teile.anzahl() - 1, teile_je_aufgabe, [&](long long von, long long bis) {
      for (long long t = von; t <= bis; ++t) f(static_cast<int>(t));
    });
  }
  template <class F>
  Anteile summe_ueber_teile(F f) {
    fuer_teile([&](int t) { summen[t] = f(t); });
    Anteile gesamtsumme{};
    for (int g = 0; g < gebiete; ++g) {
      Anteile s{};
      for (int t = teile.gebiet[g]; t < teile.gebiet[g + 1]; ++t)
        for (int c = 0; c < komponenten; ++c) s[c] += summen[t][c];
      for (int c = 0; c < komponenten; ++c) gesamtsumme[c] += s[c];
    }
    return gesamtsumme;
  }

  // q = A p, and 0 where a degree of freedom is fixed; returns p q.
  Anteile multiplizieren() {
    return summe_ueber_teile([&](int t) {
      const int von = teile.anfang[t], bis = teile.anfang[t + 1] - 1;
      const int anfang = gesamt.freiheitsgrad[von], ende = gesamt.freiheitsgrad[bis + 1];
      std::fill(v.q + anfang, v.q + ende, 0.);
      matrix_mal_vektor(gesamt.matrix, von, bis, 1, v.p, v.q);
      for (int g = anfang; g < ende; ++g)
        if (gesamt.fest[g]) v.q[g] = 0;
      return skalarprodukt(t, v.p, v.q);
    });
  }

  // x += alpha p, r -= alpha q with alpha = rho / (p q); returns the length of r.
  double schritt_machen(const Anteile& rho) {
    Anteile alpha = multiplizieren();
    for (int c = 0; c < komponenten; ++c) alpha[c] = alpha[c] == 0 ? 0 : rho[c] / alpha[c];
    const Anteile quadrate = summe_ueber_teile([&](int t) {
      fuer_werte(t, [&](int g, int c) {
        v.x[g] += alpha[c] * v.p[g];
        v.r[g] -= alpha[c] * v.q[g];
      });
      return skalarprodukt(t, v.r, v.r);
    });
    return std::sqrt(std::accumulate(quadrate.begin(), quadrate.end(), 0.));
  }

  // ziel = inv(M) r; returns their product.
  Anteile vorkonditionieren(double* ziel) {
    if (vorkonditionierung() == 2) {
      std::copy_n(v.r, gesamt.fest.size(), ziel);
      ldlt_einsetzen(1, ziel);
      return summe_ueber_teile([&](int t) { return skalarprodukt(t, ziel, v.r); });
    }
    const Ilufaktor& faktor = *laufzustand.ilufaktor;
    Grobraum* grobraum = laufzustand.grobraum.get();
    fuer_teile([&](int t) {
      ilu_gleichungsloeser(faktor, t, v.r, ziel);
      if (grobraum) grobraum_sammeln(*grobraum, t, v.r);
    });
    if (grobraum) grobraum_loesen(*grobraum);
    return summe_ueber_teile([&](int t) {
      if (grobraum) grobraum_verteilen(*grobraum, t, ziel);
      return skalarprodukt(t, ziel, v.r);
    });
  }

  void richtung_erneuern(const Anteile& neu, const Anteile& rho) const {
    Anteile beta = neu;
    for (int c = 0; c < komponenten; ++c) beta[c] /= rho[c] == 0 ? 1 : rho[c];
    fuer_teile([&](int t) { fuer_werte(t, [&](int g, int c) { v.p[g] = v.z[g] + beta[c] * v.p[g]; }); });
  }
};

// Parts keep their nodes, so that every value of a vector belongs to one of them.
Verfahren verfahren_vorbereiten(const double* matrix, const Vektoren& vektoren) {
  Verfahren v;
  v.gesamt = gesamtmatrix_beschreiben(matrix);
  v.teile = teile_des_laufs(v.gesamt.matrix.graf.knoten);
  v.v = vektoren;
  v.summen.resize(v.teile.anzahl());
  for (int t = 0; t < v.teile.anzahl(); ++t) {
    const std::size_t erster = v.abschnitte.size();
    v.erster_abschnitt.push_back(static_cast<int>(erster));
    for (int i = v.teile.anfang[t]; i < v.teile.anfang[t + 1]; ++i) {
      if (!(knotenphysik_lesen(i) & (STRUKTURKNOTEN | FLUIDKNOTEN | TEMPERATURKNOTEN))) continue;
      for (int d = 0; d < knotenfreiheitsgradanzahl(i); ++d) {
        const int g = ersterknotenfreiheitsgrad(i) + d;
        const int komponente = strukturknoten(i) ? komponenten - 1 : std::min(d, komponenten - 1);
        if (v.abschnitte.size() > erster && v.abschnitte.back().bis == g && v.abschnitte.back().komponente == komponente)
          ++v.abschnitte.back().bis;
        else
          v.abschnitte.push_back({g, g + 1, komponente});
      }
    }
  }
  v.erster_abschnitt.push_back(static_cast<int>(v.abschnitte.size()));
  return v;
}

// How much of the energy is still missing, as a length: sqrt(r z / r0 z0), for the component that is furthest behind.
struct Genauigkeit {
  Anteile erste{};

  double messen(const Anteile& rho) {
    double g = 0;
    for (int c = 0; c < komponenten; ++c) {
      if (erste[c] == 0) erste[c] = rho[c];
      if (rho[c] != 0) g = std::max(g, std::sqrt(std::abs(rho[c] / erste[c])));
    }
    return g;
  }
};

struct Ergebnis {
  int iterationen = 0;
  double norm = 0;
  double verfehlt = 0;  // accuracy where the iterations were used up, else 0
};

// Flow, and whoever asks for a dynamic tolerance, ends by the length of the residual. It has the units of the deck: for a
// structure it says nothing.
Ergebnis iterieren(Verfahren& v) {
  const int hoechstens = parameter_lesen(P_CG_ITERATIONEN);
  double toleranz = static_cast<double>(gleitparameter(P_CG_TOLERANZ));
  const double dynamisch = static_cast<double>(gleitparameter(P_CG_TOLERANZ_DYNAMIK));
  const bool nach_norm = dynamisch != 0 || grobbreite_bestimmen(v.gesamt.matrix.graf.knoten).summe() == 0;
  Anteile rho = v.vorkonditionieren(v.v.p);
  Genauigkeit genauigkeit;
  Ergebnis e;
  double g = genauigkeit.messen(rho);
  for (bool genau = false; e.iterationen < hoechstens || genau; ++e.iterationen) {
    e.norm = v.schritt_machen(rho);
    if (vorkonditionierung() == 2) return {1, e.norm, 0};
    if (genau) return e;  // one step more than the tolerance asks for
    const Anteile neu = v.vorkonditionieren(v.v.z);
    g = genauigkeit.messen(neu);
    if (!std::isfinite(g)) break;
    if (nach_norm && e.iterationen == 0 && dynamisch != 0 && e.norm > toleranz)
      toleranz = e.norm * dynamisch;
    else
      genau = nach_norm ? e.norm < toleranz : g < toleranz / 100;
    v.richtung_erneuern(neu, rho);
    rho = neu;
  }
  e.verfehlt = std::isfinite(g) ? g : 1;
  return e;
}

}  // namespace

void konjugiertes_gradientenverfahren(double* matrix) {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  const double start = uhr_sekunden();
  debug("  Beginn konjugiertes Gradientenverfahren");
  const long long n = gesamtfreiheitsgrade_lesen() + 1;
  double* b = bvek_lesen();
  std::fill_n(b + n, n, 0.);
  const std::vector<Haltewert> halt = vorkonditionierung() == 1 ? freie_drehungen_halten(matrix) : std::vector<Haltewert>();
  Verfahren v = verfahren_vorbereiten(matrix, {b, b + n, b + 2 * n, b + 3 * n, b + 4 * n});
  const Ergebnis e = iterieren(v);
  halt_loesen(halt);
  laufzustand.gleichungsloesung.iterationen = e.iterationen;
  laufzustand.gleichungsloesung.letzte = e.verfehlt;
  char text[120];
  std::snprintf(text, sizeof text, "    - Berechnungsdauer: %.2f sec, Anzahl der Iterationen: %i, Toleranz: %.2e -",
                uhr_sekunden() - start, e.iterationen, e.norm);
  debug(text);
  debug("  Ende konjugiertes Gradientenverfahren");
}

void schrittloesung_pruefen() {
  auto& l = laufzustand.gleichungsloesung;
  l.schlechteste = std::max(l.schlechteste, l.letzte);
  if (l.letzte <= loesung_unbrauchbar || fehler_anzahl()) return;
  char text[120];
  std::snprintf(text, sizeof text, " Das Gleichungssystem ist nach %i Iterationen nicht geloest", l.iterationen);
  berechnung_fehler(FEHLER, text);
}

void ungenaue_loesungen_melden() {
  const double schlechteste = laufzustand.gleichungsloesung.schlechteste;
  if (schlechteste == 0 || fehler_anzahl()) return;
  char text[160];
  std::snprintf(text, sizeof text,
                " Das Gleichungssystem ist nur ungenau geloest: relativer Fehler %.1e. Mehr Schritte erlaubt CG-ITERATION",
                schlechteste);
  berechnung_fehler(WARNUNG, text);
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
