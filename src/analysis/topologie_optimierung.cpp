/*
 * Shifts the node densities of each region towards where strain energy gathers, while the volume
 * stays at the asked share. Element energies are computed in parallel and spread to the nodes, and
 * a common factor is then sought with which the damped density rule meets that volume. The first
 * adjustment also stores the energy of the starting distribution in laufzustand; the later warning
 * compares against it, so the adjustment has to run first.
 */
#include "analysis/topologie_optimierung.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "analysis/auszugsrichtung.h"
#include "analysis/lagrangefaktor.h"
#include "elements/strukturelement.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// By node: its share of the volume of the region's elements, 0 = outside, and the mean energy density there.
struct Gebiet {
  // Both are indexed by node number, so entry 0 stays unused. While the region is built,
  // energiedichte first gathers energies and is divided by the volume only at the end.
  std::vector<double> volumen, energiedichte;
  double energie = 0;
};

// What its stresses have done along its strains, all over the element: the work of the forces at its nodes.
double arbeit_bestimmen(int element) {
  double K[elementmatrix_woerter], f[elementvektor_woerter], arbeit = 0;
  struktur_steifigkeitsmatrix_und_vektor_erzeugen(element, K, f);
  const int typ = elementtyp_lesen(element);
  std::vector<double> u;
  for (const int k : zaehlinhalt(elementknoten_lesen(element))) {
    const float* werte = knotenberechnungsgroessen(k);
    u.insert(u.end(), werte, werte + strukturfreiheitsgrade(typ));
  }
  // While a part is optimised, its solids don't push; others push by their warmth as well.
  const bool schiebt = elementgestalt(typ).dimension < 3 || ist_solid_als_schale(element);
  // Where f does not push, row i adds u[i] times (K u)[i], so the sum is u^T K u. The start value
  // 0. keeps the inner product in double; an int 0 would cut off each partial sum.
  for (std::size_t i = 0; i < u.size(); ++i)
    arbeit += u[i] * (schiebt ? -f[i] : std::inner_product(u.begin(), u.end(), K + u.size() * i, 0.));
  return std::max(0., arbeit);  // what heat stretches may push back
}

double volumen_bestimmen(int element) {
  return static_cast<double>(elementvolumen_bestimmen(elementtyp_lesen(element), elementknoten_lesen(element)));
}

Gebiet gebiet_bestimmen(int property) {
  std::vector<double> arbeit(element_anzahl() + 1);
  // Each element writes its own entry, so the blocks can run side by side. The sums over nodes
  // follow serially, since neighbours share nodes.
  parallel_schleife(1, element_anzahl(), 256, [&](long long von, long long bis) {
    for (int e = static_cast<int>(von); e <= bis; ++e)
      if (elementproperty_lesen(e) == property) arbeit[e] = arbeit_bestimmen(e);
  });
  Gebiet g{std::vector<double>(knoten_anzahl() + 1), std::vector<double>(knoten_anzahl() + 1)};
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementproperty_lesen(e) != property) continue;
    const int* knoten = elementknoten_lesen(e);
    const double volumen = volumen_bestimmen(e);
    g.energie += arbeit[e];
    // An element of 4 nodes with volume 8 and work 4 gives each node 2 and 1. A neighbour that
    // adds volume 1 and no work lowers the density there from 1/2 to 1/3.
    for (int k : zaehlinhalt(knoten)) {
      g.volumen[k] += volumen / knoten[0];
      g.energiedichte[k] += arbeit[e] / knoten[0];
    }
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (g.volumen[k] > 0) g.energiedichte[k] /= g.volumen[k];
  return g;
}

// Elements that must stay bear as much as the whole region.
void feste_elemente_belasten(int elementset, Gebiet& g) {
  const int* elemente = elementset ? elementsetelement_lesen(elementset) : nullptr;
  double volumen = 0;
  for (int i = 1; elemente && i <= elemente[0]; ++i) volumen += volumen_bestimmen(elemente[i]);
  if (!(volumen > 0)) return;
  // The value is written over what was gathered, also at nodes shared with other elements. With
  // energy 6 in the region and a volume of 2 in the set, each node of the set gets 3.
  for (int i = 1; i <= elemente[0]; ++i)
    for (int k : zaehlinhalt(elementknoten_lesen(elemente[i]))) g.energiedichte[k] = g.energie / volumen;
}

// Density 0.5 at four times the factor wants 1 and gets 0.7; at a quarter of it, it wants 0.25 and
// gets 0.3. A larger factor never raises the result. A node that has reached 0 stays there, as the
// rule multiplies.
double neue_dichte(double dichte, double energiedichte, double faktor) {
  constexpr double leer = 1e-6, groesste_aenderung = 0.2;
  if (dichte <= leer) return 0;
  const double neu = dichte * std::sqrt(energiedichte / faktor);
  return std::clamp(std::clamp(neu, dichte - groesste_aenderung, dichte + groesste_aenderung), 0., 1.);
}

void dichten_verteilen(const Gebiet& g, double fuellgrad, const std::vector<float>& vorher) {
  const auto volumen = [&](double faktor) {
    double summe = 0;
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (g.volumen[k] > 0) summe += g.volumen[k] * neue_dichte(vorher[k], g.energiedichte[k], faktor);
    return summe;
  };
  const double soll = fuellgrad * std::accumulate(g.volumen.begin(), g.volumen.end(), 0.);
  const double faktor = lagrangefaktor_bestimmen(soll, volumen);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (g.volumen[k] > 0) *knotenoptimierung(k) = static_cast<float>(neue_dichte(vorher[k], g.energiedichte[k], faktor));
}

}  // namespace

void topologie_optimierung_anpassen() {
  if (!topologie_optimierung() || fehler_anzahl()) return;
  debug("  Anfang Topologieoptimierung Massenverteilung");
  // The regions start from this copy. A node on the border of two regions would otherwise be moved
  // twice, and by more than the allowed change.
  const std::vector<float> vorher(knotenoptimierung(0), knotenoptimierung(knoten_anzahl()) + 1);
  std::vector<char> im_gebiet(knoten_anzahl() + 1);
  double energie = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_TOPOLOGIEOPTIMIERUNG) continue;
    Gebiet g = gebiet_bestimmen(b[4]);
    // Marked before the energy is tested: an unloaded region keeps its densities instead of being
    // filled with 1 below.
    for (int k = 1; k <= knoten_anzahl(); ++k) im_gebiet[k] |= g.volumen[k] > 0;
    if (!(g.energie > 0)) continue;  // without a load there is nothing to learn
    energie += g.energie;
    const Vektor richtung = {i2f(b + 5), i2f(b + 6), i2f(b + 7)};
    if (laenge(richtung) > 0) {
      feste_elemente_belasten(b[8], g);
      auszugsrichtung_beruecksichtigen(richtung, g.volumen, g.energiedichte);
    }
    dichten_verteilen(g, integer2float(b[3]), vorher);
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (!im_gebiet[k]) *knotenoptimierung(k) = 1;
  // The energy comes from the solution before this first shift, so it belongs to the starting
  // densities.
  if (zeitschritt_lesen() == 1 && iteration_lesen() == 1) laufzustand.gleichmaessige_energie = energie;
  debug("  Ende Topologieoptimierung Massenverteilung");
}

void weichere_topologie_melden() {
  constexpr double merklich = 0.01;
  const double gleichmaessig = laufzustand.gleichmaessige_energie;
  if (!topologie_optimierung() || !(gleichmaessig > 0)) return;
  double energie = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] == R_TOPOLOGIEOPTIMIERUNG) energie += gebiet_bestimmen(b[4]).energie;
    // Only forces that stay as they are do more work on a softer part.
    const bool kraft = b[RW_TYP] == R_PUNKTLAST || b[RW_TYP] == R_FLAECHENLAST;
    const bool andere = b[RW_TYP] == R_VERSCHIEBUNG || b[RW_TYP] == R_SCHWERKRAFT || b[RW_TYP] == R_TEMPERATUR;
    // With an amplitude or another non-zero cause the two energies do not compare, so it ends
    // without a message. Supports at 0 pass.
    if ((kraft && b[RW_AMPLITUDE]) ||
        (andere && std::any_of(b + RW_WERT, b + b[0] + 1, [](int wort) { return integer2float(wort) != 0; })))
      return;
  }
  // Energy 5 against 4 at the start gives mehr = 0.25, and the text says 25 %.
  if (const double mehr = energie / gleichmaessig - 1; mehr > merklich)
    berechnung_fehler(WARNUNG, std::string(topologie_weicher) + formatiert("\n es gibt unter seinen Kraeften um %i %% mehr nach",
                                                                           static_cast<int>(std::lround(100 * mehr))));
}

}  // namespace korvex
