#include "analysis/loesung.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <string>
#include <vector>

#include "analysis/gleichgewicht.h"
#include "analysis/physik.h"
#include "analysis/stroemungsloesung.h"
#include "analysis/stroemungspruefung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "solver/drehhalt.h"
#include "solver/gradientenverfahren.h"
#include "solver/hebelarme.h"
#include "solver/ilu.h"
#include "solver/kopplungen.h"
#include "solver/ldlt.h"
#include "solver/prozesse.h"

namespace korvex {

namespace {

template <class F>
void knoten_jeder_physik(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (const Physik* p : physiken)
      if (knotenphysik_lesen(k) & p->knotenbit) f(*p, k);
}

// ---- Does the solution carry the load?
//
// Of K x = f the solver leaves r = f - K x in the place of f. Where K has no stiffness against a load, no x makes r small.

// By kind of physics: newtons and watts have nothing in common.
std::vector<double> laengen_messen(const double* f) {
  std::vector<double> laengen;
  for (const Physik* p : physiken) {
    double summe = 0;
    for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
      if (!(knotenphysik_lesen(k) & p->knotenbit)) continue;
      const auto [erster, anzahl] = p->am_knoten(k);
      const double* werte = f + ersterknotenfreiheitsgrad(k) + erster;
      summe = std::inner_product(werte, werte + anzahl, werte, summe);
    }
    laengen.push_back(std::sqrt(summe));
  }
  return laengen;
}

Schwachstelle groessten_rest_suchen(const double* rest) {
  double groesster = 0;
  Schwachstelle s;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
      if (const double r = std::abs(rest[ersterknotenfreiheitsgrad(k) + i]); r > groesster) groesster = r, s = {k, i + 1};
  return s;
}

// Later iterations solve for what earlier ones have left over, which may be nothing but rounding: the largest load counts.
bool last_getragen(const std::vector<double>& last, const std::vector<double>& rest) {
  constexpr double zulaessig = 1e-3;  // good solutions leave less than 1e-8
  std::vector<double>& groesste = laufzustand.gleichungsloesung.groesste_last;
  groesste.resize(last.size());
  bool getragen = true;
  for (std::size_t i = 0; i < last.size(); ++i) {
    groesste[i] = std::max(groesste[i], last[i]);
    getragen &= !(rest[i] > zulaessig * groesste[i]);
  }
  return getragen;
}

bool haelt_nur_staebe(int knoten) {
  const Knotenelemente netz = knotenelemente_bestimmen();
  const std::span<const int> elemente = setinhalt(netz.am_knoten(knoten));
  return !elemente.empty() && std::ranges::all_of(elemente, [](int e) { return elementtyp_lesen(e) == E_STAB; });
}

// A part that could move, but isn't driven to, has right results all the same: then a warning is enough.
void lagerung_pruefen(const std::vector<double>& last) {
  bool& gemeldet = laufzustand.gleichungsloesung.lagerung_gemeldet;
  const bool getragen = last_getragen(last, laengen_messen(bvek_lesen()));
  if (getragen && gemeldet) return;
  Schwachstelle s = schwachstelle_suchen(Amat_lesen());
  if (!getragen && !s.knoten) s = groessten_rest_suchen(bvek_lesen());
  if (!s.knoten) return;
  gemeldet = true;
  constexpr const char* seil =
      "\n Dort enden nur Staebe: quer traegt ein Seil erst mit einer Vorspannung,\n"
      " zum Beispiel durch *TEMPERATURE, und mit *PARAMETER, NONLINEAR STRAIN";
  const std::string stelle =
      formatiert(" Knoten %i, Freiheitsgrad %i hat keine Steifigkeit", knotennummer_lesen(s.knoten), s.freiheitsgrad) +
      (s.freiheitsgrad <= 3 && haelt_nur_staebe(s.knoten) ? seil : "");
  if (getragen && s.freiheitsgrad <= 3)  // whoever forgot to join it to the rest counts on it
    berechnung_fehler(WARNUNG, std::string(loses_teil) + "\n" + stelle);
  else
    berechnung_fehler(getragen ? WARNUNG : FEHLER, " Das Bauteil ist nicht ausreichend gelagert:" + stelle);
}

}  // namespace

void feste_entlasten(double* f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0, bits = *knotenfixierung(k); bits >> i; ++i)
      if (bits >> i & 1) f[ersterknotenfreiheitsgrad(k) + i] = 0;
}

void matrix_zerlegen() {
  if (vorkonditionierung() == 1)
    unvollstaendige_ldlt_zerlegung(Amat_lesen());
  else
    ldlt_zerlegung(Amat_lesen());
}

void lineares_gleichungssystem_loesen() {
  if (selbst_gewaehlt() && ein_knoten_beweglich(Amat_lesen()) && !auf_ldlt_wechseln()) return;
  matrix_zerlegen();
  feste_entlasten(bvek_lesen());
  if (stroemung_vorhanden()) {
    stroemungsgleichungen_loesen();
  } else {
    const std::vector<double> f(bvek_lesen(), bvek_lesen() + vektorlaenge()), last = laengen_messen(f.data());
    konjugiertes_gradientenverfahren(Amat_lesen());
    if (iterieren_aufgegeben()) {
      if (!auf_ldlt_wechseln()) return;
      std::ranges::copy(f, bvek_lesen());
      matrix_zerlegen();
      konjugiertes_gradientenverfahren(Amat_lesen());
    }
    if (vorkonditionierung() == 2 && !fehler_anzahl()) lagerung_pruefen(last);
  }
  parallel_stoerung_melden();
}

bool berechnungsgroessen_zuweisen(Iterationsbericht& bericht) {
  debug("  Berechnungsgroessen aktualisieren");
  const double* x = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  if (!std::all_of(x + 1, x + 1 + gesamtfreiheitsgrade_lesen(), [](double wert) { return std::abs(wert) < 1e30; })) {
    // A turbulence that begins in other units than the flow is nothing beside it. Where it is missing, a warning has said so.
    const bool ohne_geschwindigkeit = turbulenz() && charakteristische_geschwindigkeit() == 1 && !zuflussturbulenz_fehlt();
    bewegungsfehler_melden(std::string(" Die Loesung des Gleichungssystems enthaelt keine endlichen Werte") +
                           (ohne_geschwindigkeit ? "\n Eine turbulente Stroemung in mm braucht ihre Geschwindigkeit:\n"
                                                   " *PARAMETER, CHARACTERISTIC VELOCITY=<mm/s>"
                                                 : ""));
    return false;
  }
  knoten_jeder_physik([&](const Physik& p, int knoten) {
    p.aktualisieren(knoten, x + ersterknotenfreiheitsgrad(knoten) + p.am_knoten(knoten).erster, bericht);
  });
  abhaengige_freiheitsgrade_bestimmen(true);
  return std::all_of(physiken.begin(), physiken.end(), [&](const Physik* p) { return p->pruefen(bericht); });
}

void instationaere_berechnungsgroessen_zuweisen() {
  if (stationaer()) return;
  if (!laufzustand.bewegungen.empty()) abhaengige_schritte_bestimmen();
  knoten_jeder_physik([](const Physik& p, int knoten) { p.verlauf(knoten); });
  if (!laufzustand.bewegungen.empty()) hebelarme_beschleunigen();
}

}  // namespace korvex
