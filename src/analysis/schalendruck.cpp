/*
 * Warns when neighbouring shells under pressure of the same sign face opposite ways, so that the
 * load pushes them against each other. The pressures are summed by element, the edges of the
 * structural shells are sorted so that shared ones lie side by side, and each pair is then
 * compared. The result is one warning with the lowest element concerned and the number of edges.
 */
#include "analysis/schalendruck.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Two shells that face the same way run against each other along their edge:
//
//    ┌──►──┬──►──┐
//    │     ▲▼    │      Where three meet, two of them always run the same way.
//    └──◄──┴──◄──┘
struct Schalenkante {
  int ecke1, ecke2;  // ascending
  int element;
  // An edge that its element runs from node 7 to node 3 is kept as 3, 7 with true here.
  bool absteigend;  // in the element's own order
  auto ecken() const { return std::pair(ecke1, ecke2); }
};

std::vector<Schalenkante> schalenkanten_sammeln() {
  std::vector<Schalenkante> kanten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), *knoten = elementknoten_lesen(e);
    if (elementgestalt(typ).dimension == 2 && strukturknoten(knoten[1]))
      elementkanten_besuchen(typ, knoten, [&](int a, int b, int) {
        kanten.push_back({std::min(a, b), std::max(a, b), e, a > b});
      });
  }
  // Brings the shells of an edge together. Being stable, the sort leaves them in ascending order
  // of elements, so the first of a pair has the lower number.
  std::ranges::stable_sort(kanten, {}, &Schalenkante::ecken);
  return kanten;
}

}  // namespace

void gegenlaeufigen_druck_melden() {
  std::vector<float> druck(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_FLAECHENLAST && b[RW_STELLE] == 1)
      for (const int e : zielelemente(b)) druck[static_cast<std::size_t>(e)] += integer2float(b[RW_WERT]);
  // Without pressure on some element there is nothing to compare, and the edges need not be
  // collected.
  if (std::ranges::count(druck, 0.f) == std::ssize(druck)) return;
  const auto vorzeichen = [&](const Schalenkante& k) {
    const float p = druck[static_cast<std::size_t>(k.element)];
    return (p > 0) - (p < 0);
  };
  const auto gegenlaeufig = [&](const Schalenkante& a, const Schalenkante& b) {
    // Equal directions along the shared edge mean opposite faces. A shell without pressure has
    // sign 0, which makes the product 0 and rules the pair out.
    return a.absteigend == b.absteigend && vorzeichen(a) * vorzeichen(b) > 0;
  };
  int anzahl = 0, erstes = 0;
  const std::vector<Schalenkante> kanten = schalenkanten_sammeln();
  for (auto a = kanten.begin(), ende = a; a != kanten.end(); a = ende) {
    ende = std::find_if(a, kanten.end(), [&](const Schalenkante& k) { return k.ecken() != a->ecken(); });
    // Free edges and those where three or more shells meet are passed over.
    if (ende - a != 2 || !gegenlaeufig(a[0], a[1])) continue;
    if (++anzahl == 1 || a->element < erstes) erstes = a->element;
  }
  if (anzahl)
    berechnung_fehler(WARNUNG, std::string(druck_gegenlaeufig) +
                                   formatiert("\n zuerst am Element > %i <, insgesamt an %i Kanten.\n"
                                              " 'Orientierung angleichen' wendet die Schalen, die anders herum liegen",
                                              elementnummer_lesen(erstes), anzahl));
}

}  // namespace korvex
