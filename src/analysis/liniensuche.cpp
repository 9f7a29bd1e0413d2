/*
 * Shortens the last Newton step by a bracketing search on the work that the residual does along
 * it. After a solve, zuwachs_merken stores the increments and their work; in the next iteration
 * zuwachs_verkuerzen reads both, moves the nodes back along them and rebuilds the system at each
 * try. They share laufzustand.liniensuche, so one runs before the solve and the other after it.
 */
#include "analysis/liniensuche.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "analysis/physik.h"
#include "couplings/abhaengige.h"
#include "elements/materialwerte.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/material.h"

namespace korvex {

namespace {

// Degrees of freedom count from 1: entry 0 is copied too, so that their indices fit the copy.
std::vector<double> vektor_kopieren(const double* werte) { return {werte, werte + gesamtfreiheitsgrade_lesen() + 1}; }

template <class F>
void freie_freiheitsgrade_durchlaufen(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < strukturphysik.am_knoten(k).anzahl; ++i)
      if (!(*knotenfixierung(k) >> i & 1)) f(k, i, static_cast<std::size_t>(ersterknotenfreiheitsgrad(k) + i));
}

// Of the residual on the last increments: positive before the balance, negative behind it.
double arbeit_bestimmen(const double* residuum) {
  const std::vector<double>& zuwachs = laufzustand.liniensuche.zuwachs;
  double summe = 0;
  freie_freiheitsgrade_durchlaufen([&](int, int, std::size_t d) { summe += residuum[d] * zuwachs[d]; });
  return summe;
}

void knotenwerte_verschieben(double anteil) {
  const std::vector<double>& zuwachs = laufzustand.liniensuche.zuwachs;
  freie_freiheitsgrade_durchlaufen(
      [&](int k, int i, std::size_t d) { knotenberechnungsgroessen(k)[i] += static_cast<float>(anteil * zuwachs[d]); });
  abhaengige_freiheitsgrade_bestimmen(true);
}

bool noetig() { return plastizitaet_anzahl() != 0 || ersten_suchen(material_anzahl(), hyperelastisch) != 0; }

}  // namespace

void zuwachs_verkuerzen(void (*system_aufbauen)()) {
  if (!noetig()) return;
  constexpr int versuche = 8;
  constexpr double genug = 0.5;  // what is left of the work; Newton does the rest better
  const double anfangsarbeit = laufzustand.liniensuche.anfangsarbeit;
  if (iteration_lesen() > 1 && anfangsarbeit > 0) {
    double vorn = 0, arbeit_vorn = anfangsarbeit, hinten = 1, arbeit_hinten = arbeit_bestimmen(bvek_lesen());
    double stelle = hinten, arbeit = arbeit_hinten;
    // Both tests are negated so that NaN counts as too far.
    const auto zu_weit = [&] { return !(arbeit_hinten >= 0) && !(std::abs(arbeit) <= genug * anfangsarbeit); };
    for (int i = 0; i < versuche && zu_weit() && !fehler_anzahl(); ++i) {
      // Zero of the straight line between both ends: work 4 at 0 and -12 at 1 give 4 / 16 = 0.25.
      // The limits take at least a tenth off the bracket.
      const double anteil = std::clamp(arbeit_vorn / (arbeit_vorn - arbeit_hinten), 0.1, 0.9);
      const double neu = vorn + (hinten - vorn) * (std::isfinite(anteil) ? anteil : 0.5);  // rubber that is turned inside out
      // The nodes already stand at stelle: from 1 to 0.25 they move by -0.75.
      knotenwerte_verschieben(neu - stelle);
      stelle = neu;
      system_aufbauen();
      arbeit = arbeit_bestimmen(bvek_lesen());
      (arbeit > 0 ? vorn : hinten) = stelle;
      (arbeit > 0 ? arbeit_vorn : arbeit_hinten) = arbeit;
    }
  }
  // Kept for zuwachs_merken, as the solver overwrites it with what it leaves over.
  laufzustand.liniensuche.rechte_seite = vektor_kopieren(bvek_lesen());
}

void zuwachs_merken() {
  if (!noetig()) return;
  auto& [rechte_seite, zuwachs, anfangsarbeit] = laufzustand.liniensuche;
  // The solution lies behind the right-hand side in the same array.
  zuwachs = vektor_kopieren(bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1);
  for (double& wert : zuwachs) wert *= static_cast<double>(relaxation_lesen(6));
  anfangsarbeit = arbeit_bestimmen(rechte_seite.data());
}

}  // namespace korvex
