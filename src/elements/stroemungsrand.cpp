/*
 * Adds up gradient times volume over the points of the flow elements into one outward area vector
 * per node. The two functions after it each build that sum anew, then pass through the fluid nodes
 * and combine it with their velocities and fixed directions.
 */
#include "elements/stroemungsrand.h"

#include <algorithm>
#include <cmath>

#include "elements/stroemung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"

namespace korvex {

std::vector<Vektor> randflaechen_bestimmen() {
  std::vector<Vektor> rand(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {  // also those that a free surface leaves empty
    Stroemungselement s;
    if (!stroemungselement(e) || !stroemungselement_lesen(e, &s)) continue;
    for (int i = 0; i < s.punktzahl; ++i)
      for (int k = 0; k < s.anzahl; ++k) {
        Vektor& r = rand[s.knoten[k + 1]];
        r = r + s.punkte[i].dv * s.punkte[i].dn[k];
      }
  }
  return rand;
}

double erzwungener_abfluss() {
  constexpr double rundung = 1e-6;
  const std::vector<Vektor> rand = randflaechen_bestimmen();
  double groesste = 0, abfluss = 0, beide = 0;
  for (const Vektor& r : rand) groesste = std::max(groesste, laenge(r));
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor r = rand[k];
    // Inside, the shares cancel but for rounding, so only what exceeds a millionth of the largest
    // counts as edge.
    if (!fluidknoten(k) || laenge(r) < rundung * groesste) continue;
    const double flaeche[] = {r.x, r.y, r.z};
    double teil = 0;
    for (int c = 0; c < 3; ++c) {
      if (std::abs(flaeche[c]) <= rundung * groesste) continue;  // along a wall what flows leaves nothing
      // One free direction with a face across it is another way out, so nothing is forced.
      if (!(*knotenfixierung(k) >> c & 1)) return 0;
      teil += static_cast<double>(knotenstroemungsgroessen(k)[c]) * flaeche[c];
    }
    abfluss += teil, beide += std::abs(teil);
  }
  // Inflow -2 and outflow 2 make beide 4; a remainder up to 4e-6 is then rounding.
  return std::abs(abfluss) > rundung * beide ? abfluss : 0;
}

double zustromleistung() {
  const std::vector<Vektor> rand = randflaechen_bestimmen();
  double leistung = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    const Vektor u = vektor(knotenstroemungsgroessen(k)), r = rand[k];
    const int fest = *knotenfixierung(k);
    const Vektor vorgegeben = {fest & 1 ? u.x : 0, fest & 2 ? u.y : 0, fest & 4 ? u.z : 0};
    // The share points outwards, so a negative product is inflow. The energy takes the whole
    // velocity, free components included.
    leistung += std::max(-punktprodukt(vorgegeben, r), 0.) * punktprodukt(u, u) / 2;
  }
  return leistung;
}

}  // namespace korvex
