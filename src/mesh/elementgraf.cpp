#include "mesh/elementgraf.h"

#include <climits>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Calls `tun` once for each node that shares an element with this one, and for the node itself.
struct Nachbarschaft {
  Knotenelemente elemente = knotenelemente_bestimmen();
  std::vector<int> besucht_von = std::vector<int>(static_cast<std::size_t>(knoten_anzahl()) + 1);

  template <class Tun>
  void besuchen(int knoten, Tun tun) {
    const auto melden = [&](int nachbar) {
      int& zuletzt = besucht_von[nachbar];
      if (zuletzt != knoten) tun(nachbar);
      zuletzt = knoten;
    };
    melden(knoten);
    for (const int e : elemente.am_knoten(knoten))
      if (elementtyp_lesen(e) > 0) std::ranges::for_each(zaehlinhalt(elementknoten_lesen(e)), melden);
  }
  void von_vorn() { std::fill(besucht_von.begin(), besucht_von.end(), 0); }
};

}  // namespace

int elementgraf_erzeugen() {
  if (fehler_anzahl()) return fehler_anzahl();
  if (parallel_nummer() == 1) debug("  Elementgraf erzeugen");

  const int n = knoten_anzahl();
  Nachbarschaft nachbarschaft;
  int* zeiger = grafzeiger_erzeugen(n + 1LL);
  long long eintraege = 0;
  for (int k = 1; k <= n; ++k) {
    zeiger[k] = static_cast<int>(eintraege) + 1;
    nachbarschaft.besuchen(k, [&](int) { ++eintraege; });
    if (eintraege >= INT_MAX) fehlender_arbeitsspeicher(1);
  }
  zeiger[0] = n;

  // Neighbours are mutual: with k ascending every row fills in ascending order, and nothing has to be sorted.
  int* feld = graffeld_erzeugen(eintraege);
  feld[0] = static_cast<int>(eintraege);
  nachbarschaft.von_vorn();
  for (int k = 1; k <= n; ++k) nachbarschaft.besuchen(k, [&](int nachbar) { feld[zeiger[nachbar]++] = k; });
  for (int k = n + 1; k > 1; --k) zeiger[k] = zeiger[k - 1];  // each start has moved to the end of its row
  zeiger[1] = 1;
  return 0;
}

}  // namespace korvex
