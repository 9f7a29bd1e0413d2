/*
 * Gives a transient run its accelerations at time zero: it assembles and solves one step of only
 * 1e-5 of the usual length, then turns the solution into accelerations with
 * newmark_beschleunigung. The step length in the parameters is shortened for this and put back
 * afterwards.
 */
#include "analysis/anfangsbeschleunigung.h"

#include <algorithm>

#include "analysis/aufbau.h"
#include "analysis/loesung.h"
#include "analysis/newmark.h"
#include "analysis/physik.h"
#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "solver/kopplungen.h"

namespace korvex {

namespace {

// The values of a node lie in blocks of z, velocities in the third and accelerations in the
// fourth: with z = 3 they start at 6 and 9. f also gets the global number of the degree of
// freedom.
template <class F>
void bewegungen_besuchen(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!strukturknoten(k)) continue;
    const int z = knotenfreiheitsgradanzahl(k);
    float* v = knotenberechnungsgroessen(k) + 2 * z;
    for (int i = 0; i < strukturphysik.am_knoten(k).anzahl; ++i) f(ersterknotenfreiheitsgrad(k) + i, v[i], v[z + i]);
  }
}

template <class F>
bool irgendwo(F f) {
  bool gefunden = false;
  bewegungen_besuchen([&](int g, float, float a) { gefunden |= f(g, a); });
  return gefunden;
}

}  // namespace

// A step so short that neither springs nor dampers have time to answer: what is left of the system is M a = f.
void anfangsbeschleunigung_bestimmen() {
  constexpr float augenblick = 1e-5f;
  if (stationaer() || !ersten_suchen(knoten_anzahl(), strukturknoten) || irgendwo([](int, float a) { return a != 0; })) return;
  debug("  Beginn Anfangsbeschleunigung bestimmen");
  const float schritt = schrittweite();
  gleitparameter_schreiben(P_SCHRITTWEITE, augenblick * schritt);
  zeit_setzen(0, 0);
  iteration_setzen(1);
  const int n = gesamtfreiheitsgrade_lesen();
  double *b = bvek_lesen(), *x = b + n + 1;
  // Without a force the accelerations stay zero and the solve is saved.
  if (ohne_abhaengige_aufbauen() && irgendwo([&](int g, float) { return b[g] != 0; })) {
    std::fill_n(x, n + 1, 0.);
    lineares_gleichungssystem_loesen();
    abhaengige_werte_bestimmen(x);
    const Newmark nm = newmark_lesen();
    bewegungen_besuchen([&](int g, float v, float& a) { a = static_cast<float>(newmark_beschleunigung(nm, x[g], v, 0)); });
  }
  // Outside the branch, so that the length comes back after a failed assembly too.
  gleitparameter_schreiben(P_SCHRITTWEITE, schritt);
  debug("  Ende Anfangsbeschleunigung bestimmen");
}

}  // namespace korvex
