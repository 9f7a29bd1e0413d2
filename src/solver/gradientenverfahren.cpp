#include "solver/gradientenverfahren.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/grobraum.h"
#include "solver/helfer.h"
#include "solver/ilu.h"
#include "solver/ldlt.h"
#include "solver/prozesse.h"
#include "solver/revier.h"

namespace korvex {

namespace {

// Step lengths and accuracy are kept apart: of a flow each degree of freedom has its own, but for velocities that couplings mix;
// so have all temperatures, and all of the structure.
constexpr int temperatur = 6, struktur = 7, komponenten = 8;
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
  const Revier& revier;
  Vektoren v;
  std::vector<Abschnitt> abschnitte;
  std::vector<int> erster_abschnitt;  // of each of its parts
  std::vector<Anteile> summen;        // of each part

  template <class F>
  void fuer_werte(int teil, F f) const {
    const int* erster = &erster_abschnitt[teil - revier.von];
    for (int i = erster[0]; i < erster[1]; ++i)
      for (int g = abschnitte[i].von; g < abschnitte[i].bis; ++g) f(g, abschnitte[i].komponente);
  }
  Anteile skalarprodukt(int teil, const double* a, const double* b) const {
    const int* erster = &erster_abschnitt[teil - revier.von];
    Anteile s{};
    for (int i = erster[0]; i < erster[1]; ++i) {
      double summe = 0;
      for (int g = abschnitte[i].von; g < abschnitte[i].bis; ++g) summe += a[g] * b[g];
      s[abschnitte[i].komponente] += summe;
    }
    return s;
  }

  template <class F>
  void fuer_teile(F f) const {
    parallel_schleife(revier.von, revier.bis - 1, teile_je_aufgabe, [&](long long von, long long bis) {
      for (long long t = von; t <= bis; ++t) f(static_cast<int>(t));
    });
  }
  // Every process fills the places of its own areas, so that the total has the same bits for any number of them.
  template <class F>
  Anteile summe_ueber_teile(F f) {
    fuer_teile([&](int t) { summen[t] = f(t); });
    std::array<Anteile, gebiete> gebietssummen{};
    for (int g = 0; g < gebiete; ++g)
      for (int t = std::max(revier.von, revier.teile.gebiet[g]); t < std::min(revier.bis, revier.teile.gebiet[g + 1]); ++t)
        for (int c = 0; c < komponenten; ++c) gebietssummen[g][c] += summen[t][c];
    if (revier.prozesse > 1)
      parallel_double_reduzieren(SUMME, gebiete * komponenten, gebietssummen[0].data(), gebietssummen[0].data());
    Anteile gesamtsumme{};
    for (const Anteile& s : gebietssummen)
      for (int c = 0; c < komponenten; ++c) gesamtsumme[c] += s[c];
    return gesamtsumme;
  }

  // q = A p, and 0 where a degree of freedom is fixed; returns p q.
  Anteile multiplizieren() {
    parallele_vektor_kommunikation(revier, v.p);
    return summe_ueber_teile([&](int t) {
      const Gesamtmatrix& gesamt = revier.gesamt;
      const int von = revier.teile.anfang[t], bis = revier.teile.anfang[t + 1] - 1;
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

  template <class F>
  void fuer_alle_werte(F f) const {
    fuer_teile([&](int t) { fuer_werte(t, f); });
  }
  Anteile produkt(const double* a, const double* b) {
    return summe_ueber_teile([&](int t) { return skalarprodukt(t, a, b); });
  }

  // ziel = (A + S) a, and 0 where a degree of freedom is fixed.
  void transportieren(const double* schief, double* a, double* ziel) const {
    parallele_vektor_kommunikation(revier, a);
    const Gesamtmatrix& gesamt = revier.gesamt;
    Blockmatrix s = gesamt.matrix;
    s.werte = schief;
    fuer_teile([&](int t) {
      const int von = revier.teile.anfang[t], bis = revier.teile.anfang[t + 1] - 1;
      const int anfang = gesamt.freiheitsgrad[von], ende = gesamt.freiheitsgrad[bis + 1];
      std::fill(ziel + anfang, ziel + ende, 0.);
      matrix_mal_vektor(gesamt.matrix, von, bis, 1, a, ziel);
      schiefmatrix_mal_vektor(s, von, bis, 1, a, ziel);
      for (int g = anfang; g < ende; ++g)
        if (gesamt.fest[g]) ziel[g] = 0;
    });
  }

  // ziel = inv(M) r; returns their product.
  Anteile vorkonditionieren(double* ziel) {
    if (vorkonditionierung() == 2) {
      std::copy_n(v.r, revier.gesamt.fest.size(), ziel);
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

// Only nodes that take part in a coupling have full blocks.
bool geschwindigkeiten_gekoppelt(const Gesamtmatrix& gesamt) {
  return std::ranges::any_of(gesamt.physik,
                             [](int p) { return (p & (FLUIDKNOTEN | STRUKTURKNOTEN | DIAGONALKNOTEN)) == FLUIDKNOTEN; });
}

// x = 0, and who computes what. Parts keep their nodes, so that every value of a vector belongs to one of them.
Verfahren verfahren_vorbereiten(const Revier& revier, double* b) {
  const Gesamtmatrix& gesamt = revier.gesamt;
  const std::size_t n = gesamt.fest.size();
  const int geschwindigkeiten = geschwindigkeiten_gekoppelt(gesamt) ? 3 : 1;
  Verfahren v{revier, {b, b + n, b + 2 * n, b + 3 * n, b + 4 * n}, {}, {}, std::vector<Anteile>(revier.teile.anzahl())};
  for (int t = revier.von; t < revier.bis; ++t) {
    const std::size_t erster = v.abschnitte.size();
    v.erster_abschnitt.push_back(static_cast<int>(erster));
    for (int i = revier.teile.anfang[t]; i < revier.teile.anfang[t + 1]; ++i) {
      if (!(gesamt.physik[i] & (STRUKTURKNOTEN | FLUIDKNOTEN | TEMPERATURKNOTEN))) continue;
      for (int d = 0; d < gesamt.matrix.graf.breite(i); ++d) {
        const int g = gesamt.freiheitsgrad[i] + d;
        const bool warm = gesamt.physik[i] & TEMPERATURKNOTEN && d == gesamt.matrix.graf.breite(i) - 1;
        const int komponente = warm ? temperatur : gesamt.struktur(i) ? struktur : d < geschwindigkeiten ? 0 : d;
        if (v.abschnitte.size() > erster && v.abschnitte.back().bis == g && v.abschnitte.back().komponente == komponente)
          ++v.abschnitte.back().bis;
        else
          v.abschnitte.push_back({g, g + 1, komponente});
      }
    }
  }
  v.erster_abschnitt.push_back(static_cast<int>(v.abschnitte.size()));
  const std::vector<int>& anfang = revier.teile.anfang;
  std::fill(v.v.x + gesamt.freiheitsgrad[anfang[revier.von]], v.v.x + gesamt.freiheitsgrad[anfang[revier.bis]], 0.);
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

// What a step leaves of a flow is taken up by the next iteration, with the matrix of then. Who has not asked for iterations
// expects the digits of the direct solver. Heat that passes thin insulation beside a good conductor is a small part of all.
double genauer_als_toleranz(const Gesamtmatrix& gesamt) {
  if (Smat_lesen()) return 1;
  if (!selbst_gewaehlt()) return 100;
  return std::ranges::any_of(gesamt.physik, [](int p) { return (p & STRUKTURKNOTEN) != 0; }) ? 1e3 : 1e5;
}

// The length of a residual says nothing about the result, so a structure is never left before it is right to 1 %.
double genauigkeit_fordern(const Gesamtmatrix& gesamt, bool nach_norm) {
  constexpr double wenigstens = 0.01;
  if (!nach_norm) return static_cast<double>(gleitparameter(P_CG_TOLERANZ)) / genauer_als_toleranz(gesamt);
  return Smat_lesen() ? HUGE_VAL : wenigstens;
}

// All steps would take longer than a factor, which costs as much as so many, if it went on as in the second half of those so far:
// the first ones lead further than others. Looked at twice, since single steps say little, and early, before much is lost.
bool faktor_ist_schneller(const std::vector<double>& genauigkeiten, double ziel, int faktor) {
  const int k = static_cast<int>(genauigkeiten.size());
  if (k != faktor / 4 && k != faktor / 2) return k >= 2 * faktor;
  const double g = genauigkeiten.back(), je_schritt = std::log(genauigkeiten[k / 2 - 1] / g) / (k - k / 2);
  return std::log(g / ziel) > (faktor - k) * je_schritt;
}

// The same matrix asks for as many steps again: who gave up after the first solve would have lost them.
void naechste_zu_ende_fuehren() {
  int& loesungen = laufzustand.loeserwahl.loesungen;
  if (!selbst_gewaehlt() || loesungen < 2) return;
  parameter_schreiben(P_CG_ITERATIONEN, 2 * loesungen * parameter_lesen(P_CG_ITERATIONEN));
  loesungen = 1;
}

Loesungsbericht iterieren(Verfahren& v) {
  constexpr double genau_genug = 1e-6;  // no warning, even if the deck asks for a shorter residual than numbers allow
  const int hoechstens = parameter_lesen(P_CG_ITERATIONEN);
  double toleranz = static_cast<double>(gleitparameter(P_CG_TOLERANZ));
  const double dynamisch = static_cast<double>(gleitparameter(P_CG_TOLERANZ_DYNAMIK));
  const bool nach_norm = nach_norm_beenden();
  const double ziel = genauigkeit_fordern(v.revier.gesamt, nach_norm);
  Anteile rho = v.vorkonditionieren(v.v.p);
  Genauigkeit genauigkeit;
  Loesungsbericht e;
  double g = genauigkeit.messen(rho);
  std::vector<double> bisher;  // the best after each step
  for (bool genau = false; selbst_gewaehlt() || e.iterationen < hoechstens || genau; ++e.iterationen) {
    e.norm = v.schritt_machen(rho);
    if (vorkonditionierung() == 2) return {1, e.norm, 0};
    if (genau) return e;  // one step more than the tolerance asks for
    const Anteile neu = v.vorkonditionieren(v.v.z);
    g = genauigkeit.messen(neu);
    if (!std::isfinite(g) || parallel_gestoert()) break;
    bisher.push_back(bisher.empty() ? g : std::min(g, bisher.back()));
    if (selbst_gewaehlt() && faktor_ist_schneller(bisher, ziel, hoechstens)) {
      ++e.iterationen;
      break;
    }
    if (e.iterationen == 0 && dynamisch != 0 && e.norm > toleranz)
      toleranz = e.norm * dynamisch;
    else
      genau = g < ziel && (!nach_norm || e.norm < toleranz);
    v.richtung_erneuern(neu, rho);
    rho = neu;
  }
  e.verfehlt = !std::isfinite(g) ? 1 : nach_norm && g < genau_genug ? 0 : g;
  return e;
}

Anteile quotient(const Anteile& a, const Anteile& b) {
  Anteile q{};
  for (int c = 0; c < komponenten; ++c) q[c] = b[c] == 0 ? 0 : a[c] / b[c];
  return q;
}

// BiCGStab, each component with steps of its own: to them it is a system by itself. While others still need theirs, one goes on
// as long as half of its digits are right: what is left then are rounding errors, and quotients of these lead anywhere.
Loesungsbericht transport_iterieren(Verfahren& v, const double* schief) {
  constexpr int wenigstens = 100;  // the direct solver bounds its steps at 1
  const int hoechstens = std::max(wenigstens, parameter_lesen(P_CG_ITERATIONEN));
  const double toleranz = static_cast<double>(gleitparameter(P_CG_TOLERANZ)) / genauer_als_toleranz(v.revier.gesamt);
  const std::size_t n = v.revier.gesamt.fest.size();
  const std::vector<double> schatten(v.v.r, v.v.r + n);
  std::vector<double> richtung = schatten, t(n);
  double *r = v.v.r, *x = v.v.x, *p = richtung.data(), *q = v.v.q, *z = v.v.z;
  const auto faktor_einsetzen = [&](double* rechte_seite) {
    v.v.r = rechte_seite;
    v.vorkonditionieren(z);
    v.v.r = r;
  };
  const Anteile anfang = v.produkt(r, r);
  Anteile rho = anfang, rest = quotient(anfang, anfang);
  const double ausgeschoepft = std::min(toleranz * toleranz, std::numeric_limits<double>::epsilon());
  const auto wo_sinnvoll = [&](Anteile schritt) {
    for (int c = 0; c < komponenten; ++c)
      if (rest[c] <= ausgeschoepft) schritt[c] = 0;
    return schritt;
  };
  Loesungsbericht e;
  for (e.verfehlt = 1; e.iterationen < hoechstens && e.verfehlt > toleranz; ++e.iterationen) {
    faktor_einsetzen(p);
    v.transportieren(schief, z, q);
    const Anteile alpha = wo_sinnvoll(quotient(rho, v.produkt(schatten.data(), q)));
    v.fuer_alle_werte([&](int g, int c) { x[g] += alpha[c] * z[g], r[g] -= alpha[c] * q[g]; });
    faktor_einsetzen(r);
    v.transportieren(schief, z, t.data());
    const Anteile omega = wo_sinnvoll(quotient(v.produkt(t.data(), r), v.produkt(t.data(), t.data())));
    v.fuer_alle_werte([&](int g, int c) { x[g] += omega[c] * z[g], r[g] -= omega[c] * t[g]; });
    const Anteile neu = v.produkt(schatten.data(), r);
    rest = quotient(v.produkt(r, r), anfang);
    Anteile beta = quotient(neu, rho);
    for (int c = 0; c < komponenten; ++c) beta[c] *= omega[c] == 0 ? 0 : alpha[c] / omega[c];
    v.fuer_alle_werte([&](int g, int c) { p[g] = r[g] + beta[c] * (p[g] - omega[c] * q[g]); });
    rho = neu;
    e.verfehlt = std::sqrt(*std::ranges::max_element(rest));
    if (!std::isfinite(std::accumulate(rest.begin(), rest.end(), 0.)) || parallel_gestoert()) break;
  }
  const auto schlechter_als_nichts = [](double anteil) { return !(anteil <= 1); };  // or not finite
  v.fuer_alle_werte([&](int g, int c) { x[g] = schlechter_als_nichts(rest[c]) ? 0 : x[g]; });
  if (std::ranges::any_of(rest, schlechter_als_nichts))
    e.verfehlt = 1;
  else if (e.verfehlt <= toleranz)
    e.verfehlt = 0;
  return e;
}

void bericht_festhalten(const Loesungsbericht& e, double start) {
  laufzustand.gleichungsloesung.iterationen = e.iterationen;
  laufzustand.gleichungsloesung.letzte = e.verfehlt;
  debug(formatiert("    - Berechnungsdauer: %.2f sec, Anzahl der Iterationen: %i, Toleranz: %.2e -", uhr_sekunden() - start,
                   e.iterationen, e.norm));
}

// The whole system on this process.
std::shared_ptr<Revier> alles_abstecken(const double* matrix) {
  return revier_abstecken(gesamtmatrix_beschreiben(matrix), teile_des_laufs(grafzeiger_lesen()[0]), 1);
}

// Every process gets its part of the right-hand side, and process 1 all of the solution.
template <class Loesen>
Loesungsbericht gemeinsam_loesen(double* b, Loesen loesen) {
  const Revier& r = *laufzustand.revier;
  const Fadenzahl faeden(faeden_im_revier(r));
  const auto verschicken = [&](int von, int an, int wer, double* vektor) {
    const int anfang = r.wertgrenze(wer - 1);
    parallel_double_verschicken(von, an, r.wertgrenze(wer) - anfang, vektor + anfang);
  };
  double* x = b + r.gesamt.fest.size();
  for (int p = 2; p <= r.prozesse; ++p) verschicken(1, p, p, b);
  Verfahren v = verfahren_vorbereiten(r, b);
  const Loesungsbericht bericht = loesen(v);
  for (int p = 2; p <= r.prozesse; ++p) verschicken(p, 1, p, x);
  return bericht;
}

// ---- The pressure of a flow alone: one row a node

// Nothing but flow, or its rows would also hold degrees of freedom that the pressure has no share in.
bool nur_stroemung() {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (knotenfreiheitsgradanzahl(k) > 0 && !fluidknoten(k)) return false;
  return true;
}

constexpr int druckstelle = 3;  // behind the velocities

struct Druckmatrix {
  std::vector<double> werte;  // both halves, in the order of the graph
  std::vector<long long> adresse;
};

Gesamtmatrix druckmatrix_entnehmen(const double* matrix, Druckmatrix& druck) {
  const Gesamtmatrix ganze = gesamtmatrix_beschreiben(matrix);
  const Blockmatrix& m = ganze.matrix;
  const int knoten = m.graf.knoten;
  Gesamtmatrix g;
  g.freiheitsgrad.assign(knoten + 2, 1);
  for (int k = 1; k <= knoten; ++k) g.freiheitsgrad[k + 1] = g.freiheitsgrad[k] + (m.graf.breite(k) > 0);
  g.physik.assign(knoten + 1, FLUIDKNOTEN | DIAGONALKNOTEN);
  g.diagonal.assign(knoten + 1, 1);
  g.fest.resize(g.freiheitsgrad.back());
  druck.werte.resize(m.graf.zeiger[knoten + 1]);
  druck.adresse.resize(druck.werte.size());
  std::iota(druck.adresse.begin(), druck.adresse.end(), 0);
  for (int i = 1; i <= knoten; ++i) {
    const int d = m.graf.breite(i);
    if (d == 0) continue;
    g.fest[g.freiheitsgrad[i]] = m.fest[m.graf.freiheitsgrad[i] + druckstelle];
    for (int e = m.graf.zeiger[i]; e < m.graf.zeiger[i + 1] && m.graf.feld[e] <= knoten; ++e) {
      const int k = m.graf.feld[e];
      const int stelle = m.diagonal[i] && m.diagonal[k] ? druckstelle
                         : i == k                       ? druckstelle * (druckstelle + 3) / 2
                                                        : druckstelle * (i > k ? m.graf.breite(k) : d) + druckstelle;
      druck.werte[e] = m.werte[std::abs(m.adresse[e]) + stelle];
    }
  }
  g.matrix = {{knoten, m.graf.zeiger, m.graf.feld, g.freiheitsgrad.data()},
              druck.adresse.data(),
              druck.werte.data(),
              g.fest.data(),
              g.diagonal.data()};
  return g;
}

// Its factor stands in the place of that of the run while it is needed.
void loeser_tauschen() {
  std::swap(laufzustand.revier, laufzustand.druckloeser.revier);
  std::swap(laufzustand.ilufaktor, laufzustand.druckloeser.ilufaktor);
  std::swap(laufzustand.grobraum, laufzustand.druckloeser.grobraum);
}

}  // namespace

void druckgleichung_loesen(double* matrix) {
  if (vorkonditionierung() != 1 || !nur_stroemung()) return konjugiertes_gradientenverfahren(matrix);
  const Zeitmessung zeit(ZEIT_LOESUNG);
  const double start = uhr_sekunden();
  debug("  Beginn Druckgleichung");
  Druckmatrix druck;
  loeser_tauschen();
  laufzustand.revier = revier_abstecken(druckmatrix_entnehmen(matrix, druck), teile_des_laufs(grafzeiger_lesen()[0]), 1);
  vorkonditionierung_berechnen({});
  const Gesamtmatrix& g = laufzustand.revier->gesamt;
  const std::size_t n = g.fest.size();
  std::vector<double> vektoren(5 * n);
  double *b = bvek_lesen(), *x = b + gesamtfreiheitsgrade_lesen() + 1;
  const auto je_knoten = [&](auto tun) {
    for (int k = 1; k <= g.matrix.graf.knoten; ++k)
      if (g.matrix.graf.breite(k) > 0)
        tun(ersterknotenfreiheitsgrad(k) + druckstelle, static_cast<std::size_t>(g.freiheitsgrad[k]));
  };
  je_knoten([&](int hier, std::size_t dort) { vektoren[dort] = b[hier]; });
  Verfahren v = verfahren_vorbereiten(*laufzustand.revier, vektoren.data());
  const Loesungsbericht e = iterieren(v);
  std::fill_n(x, gesamtfreiheitsgrade_lesen() + 1, 0.);
  je_knoten([&](int hier, std::size_t dort) { x[hier] = vektoren[n + dort]; });
  laufzustand.revier.reset();  // its matrix ends here
  loeser_tauschen();
  bericht_festhalten(e, start);
  debug("  Ende Druckgleichung");
}

Loesungsbericht gemeinsam_iterieren(double* b) { return gemeinsam_loesen(b, iterieren); }

Loesungsbericht gemeinsam_transportieren(double* b, const double* schief) {
  return gemeinsam_loesen(b, [schief](Verfahren& v) { return transport_iterieren(v, schief); });
}

void konjugiertes_gradientenverfahren(double* matrix) {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  const double start = uhr_sekunden();
  debug("  Beginn konjugiertes Gradientenverfahren");
  double* b = bvek_lesen();
  Loesungsbericht e;
  if (vorkonditionierung() == 1) {
    const std::vector<Haltewert> halt = freie_drehungen_halten(matrix);
    if (laufzustand.revier->prozesse > 1) helfer_beauftragen(ITERIEREN);
    e = gemeinsam_iterieren(b);
    halt_loesen(halt);
    naechste_zu_ende_fuehren();
  } else {
    const std::shared_ptr<Revier> alles = alles_abstecken(matrix);
    Verfahren v = verfahren_vorbereiten(*alles, b);
    e = iterieren(v);
  }
  bericht_festhalten(e, start);
  debug("  Ende konjugiertes Gradientenverfahren");
}

void transportgleichungen_loesen(double* matrix, const double* schief) {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  const double start = uhr_sekunden();
  debug("  Beginn Transportgleichungen");
  if (vorkonditionierung() == 1) {
    if (laufzustand.revier->prozesse > 1) helfer_beauftragen(TRANSPORTIEREN);
    bericht_festhalten(gemeinsam_transportieren(bvek_lesen(), schief), start);
  } else {
    const std::shared_ptr<Revier> alles = alles_abstecken(matrix);
    Verfahren v = verfahren_vorbereiten(*alles, bvek_lesen());
    bericht_festhalten(transport_iterieren(v, schief), start);
  }
  debug("  Ende Transportgleichungen");
}

// A tolerance that the deck gives is the length of the residual, in the units of the deck. The preset one is a share: as a length
// it is too coarse for small parts in metres. In flows each of them is one.
bool nach_norm_beenden() {
  constexpr float vorbelegt = 0.0001f;
  const bool eigene = gleitparameter(P_CG_TOLERANZ) != vorbelegt && !Smat_lesen();
  return eigene || gleitparameter(P_CG_TOLERANZ_DYNAMIK) != 0;
}

bool selbst_gewaehlt() { return vorkonditionierung() == 1 && laufzustand.loeserwahl.iteriert; }
bool iterieren_aufgegeben() { return selbst_gewaehlt() && laufzustand.gleichungsloesung.letzte > 0 && !parallel_gestoert(); }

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
  berechnung_fehler(WARNUNG, std::string(loesung_ungenau) + formatiert("\n der relative Fehler ist > %.1e <", schlechteste));
}

int bvek_minus_Amat_mal_xvek(const double* matrix, double* b, const double* x, const double* schief) {
  Gesamtmatrix m = gesamtmatrix_beschreiben(matrix);
  matrix_mal_vektor(m.matrix, startwert_matrixmalvektor(), endwert_matrixmalvektor(), -1, x, b);
  m.matrix.werte = schief;
  if (schief) schiefmatrix_mal_vektor(m.matrix, startwert_matrixmalvektor(), endwert_matrixmalvektor(), -1, x, b);
  return vorkonditionierung();
}

}  // namespace korvex
