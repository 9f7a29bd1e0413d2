#include "analysis/loesung.h"

#include <algorithm>
#include <cmath>

#include "analysis/physik.h"
#include "analysis/stroemungsloesung.h"
#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "solver/gradientenverfahren.h"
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

}  // namespace

void feste_entlasten(double* f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0, bits = *knotenfixierung(k); bits >> i; ++i)
      if (bits >> i & 1) f[ersterknotenfreiheitsgrad(k) + i] = 0;
}

void lineares_gleichungssystem_loesen() {
  if (vorkonditionierung() == 1)
    unvollstaendige_ldlt_zerlegung(Amat_lesen());
  else
    ldlt_zerlegung(Amat_lesen());
  feste_entlasten(bvek_lesen());
  if (stroemung_vorhanden())
    stroemungsgleichungen_loesen();
  else
    konjugiertes_gradientenverfahren(Amat_lesen());
  parallel_stoerung_melden();
}

bool berechnungsgroessen_zuweisen(Iterationsbericht& bericht) {
  debug("  Berechnungsgroessen aktualisieren");
  const double* x = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  if (!std::all_of(x + 1, x + 1 + gesamtfreiheitsgrade_lesen(), [](double wert) { return std::abs(wert) < 1e30; })) {
    berechnung_fehler(FEHLER, " Die Loesung des Gleichungssystems enthaelt keine endlichen Werte");
    return false;
  }
  knoten_jeder_physik([&](const Physik& p, int knoten) {
    p.aktualisieren(knoten, x + ersterknotenfreiheitsgrad(knoten) + p.am_knoten(knoten).erster, bericht);
  });
  abhaengige_freiheitsgrade_bestimmen(true);
  return std::all_of(physiken.begin(), physiken.end(), [&](const Physik* p) { return p->pruefen(bericht); });
}

void instationaere_berechnungsgroessen_zuweisen() {
  if (!stationaer()) knoten_jeder_physik([](const Physik& p, int knoten) { p.verlauf(knoten); });
}

}  // namespace korvex
