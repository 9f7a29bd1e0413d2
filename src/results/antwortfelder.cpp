/*
 * Swaps the first set of values at each node with the second right behind it; another call undoes
 * this.
 */
#include "results/antwortfelder.h"

#include <algorithm>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"

namespace korvex {

void antwortfelder_tauschen() {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    float* werte = knotenberechnungsgroessen(k);
    const int anzahl = knotenfreiheitsgradanzahl(k);
    std::swap_ranges(werte, werte + anzahl, werte + anzahl);
  }
}

}  // namespace korvex
