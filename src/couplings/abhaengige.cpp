/*
 * Carries vectors across the couplings in both directions: values from the leading terms to the
 * dependent one, forces and amounts back. The third entry of a coupling names its dependent one as
 * ten times the node plus the component. Values run from the last coupling to the first, the rest
 * the other way, so a leading term may itself depend on others through a later coupling.
 */
#include "couplings/abhaengige.h"

#include <cmath>
#include <utility>

#include "couplings/hebelarme.h"
#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"

namespace korvex {

namespace {

// Term 23 is component 3 of node 2, so bit 2 of that node's mask.
bool fixiert(int term) { return *knotenfixierung(term / 10) >> (term % 10 - 1) & 1; }

}  // namespace

std::vector<int> abhaengige_freiheitsgrade() {
  std::vector<int> masken(knoten_anzahl() + 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int stelle = kopplungen_lesen(i)[2];
    // Term 52 sets bit 1 at node 5; entry 0 stays empty, since nodes count from 1.
    masken[stelle / 10] |= 1 << (stelle % 10 - 1);
  }
  return masken;
}

void abhaengige_freiheitsgrade_bestimmen(bool nur_fixierte) {
  const auto wert = [](int term) -> float& { return knotenberechnungsgroessen(term / 10)[term % 10 - 1]; };
  for (int i = kopplungs_anzahl(); i > 0; --i) {
    const int* k = kopplungen_lesen(i);
    if (nur_fixierte && !fixiert(k[2])) continue;
    double summe = 0;
    for (const Kopplungsterm& t : kopplungsterme(k)) summe += t.anteil() * static_cast<double>(wert(t.stelle));
    // Where the lever turns, the linear sum doesn't hold and the value comes from the lever
    // itself. Sums are kept in double and rounded once, here.
    wert(k[2]) = static_cast<float>(hebelarm_dreht_sich(k) ? verschiebung_am_hebelarm(k) : summe);
    const int knoten = k[2] / 10;  // materials read the temperature of the node
    if (temperaturknoten(knoten) && k[2] % 10 == knotenfreiheitsgradanzahl(knoten)) *knotentemperatur(knoten) = wert(k[2]);
  }
}

void abhaengige_werte_bestimmen(double* x, bool nur_fixierte) {
  for (int i = kopplungs_anzahl(); i > 0; --i) {
    const int* k = kopplungen_lesen(i);
    if (nur_fixierte && !fixiert(k[2])) continue;
    double summe = 0;
    for (const Kopplungsterm& t : kopplungsterme(k)) summe += t.anteil() * x[t.freiheitsgrad()];
    // This stays the linear sum even where a lever turns, unlike for the node values above.
    x[termfreiheitsgrad(k[2])] = summe;
  }
}

void abhaengige_schritte_bestimmen() {
  std::vector<Bewegung>& bewegungen = laufzustand.bewegungen;
  for (int i = kopplungs_anzahl(); i > 0; --i) {
    const int* k = kopplungen_lesen(i);
    if (!fixiert(k[2])) continue;
    double summe = 0;
    for (const Kopplungsterm& t : kopplungsterme(k)) summe += t.anteil() * bewegungen[t.freiheitsgrad()].schritt;
    bewegungen[termfreiheitsgrad(k[2])].schritt = hebelarm_dreht_sich(k) ? schritt_am_hebelarm(k) : summe;
  }
}

void abhaengige_entlasten(double* f) {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    const double kraft = std::exchange(f[termfreiheitsgrad(k[2])], 0.);
    if (kraft == 0) continue;
    // The same coefficients as for the values, so the forces do the same work on the leading ones
    // as before.
    for (const Kopplungsterm& t : kopplungsterme(k)) f[t.freiheitsgrad()] += t.anteil() * kraft;
  }
}

void feste_entlasten(double* f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0, bits = *knotenfixierung(k); bits >> i; ++i)
      if (bits >> i & 1) f[ersterknotenfreiheitsgrad(k) + i] = 0;
}

void abhaengige_verteilen(double* menge) {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    const double eigene = std::exchange(menge[termfreiheitsgrad(k[2])], 0.);
    double summe = 0;
    for (const Kopplungsterm& t : kopplungsterme(k)) summe += std::abs(t.anteil());
    if (summe == 0) continue;
    // With u1 = u2 - 3 u6 an amount of 8 splits into 2 and 6: the total stays, and no share
    // changes its sign.
    for (const Kopplungsterm& t : kopplungsterme(k)) menge[t.freiheitsgrad()] += std::abs(t.anteil()) / summe * eigene;
  }
}

}  // namespace korvex
