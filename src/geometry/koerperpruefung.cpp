/*
 * Finds the components whose mesh can't be computed, and keeps the worst defect of each. Surface
 * elements tell which component a group belongs to; through that table distorted elements,
 * unfilled groups and summed tetrahedron volumes become findings by component. Separately,
 * counting the faces at each edge tells whether a set of faces is closed.
 */
#include "geometry/koerperpruefung.h"

#include <algorithm>
#include <cmath>

#include "geometry/kantenteilung.h"
#include "geometry/stlnetz.h"
#include "mesh/elementmass.h"
#include "model/topologie.h"

namespace korvex {

namespace {

bool ist_verzerrt(const Stlelement& e) {
  Vektor ecken[4];
  const int n = eckenzahl(e.ecken);
  for (int i = 0; i < n; ++i) ecken[i] = stlknoten(e.ecken[i]);
  float wert[4];
  return gestaltfehler(e.volumen ? E_TETRAEDER4 : n == 4 ? E_VIERECK4 : E_DREIECK3, {ecken, ecken + n}, wert) != 0;
}

// An entry that exists is replaced only by a worse kind, so of two equal kinds the first one noted
// stays.
void vermerken(std::map<int, Mangel>& maengel, int bauteil, const Mangel& neuer) {
  Mangel& m = maengel.try_emplace(bauteil, neuer).first->second;
  if (m.art < neuer.art) m = neuer;
}

}  // namespace

std::vector<int> bauteile_der_gruppen() {
  // Indexed by group number, hence one more than the largest; a group without surface elements
  // keeps component 0.
  std::vector<int> bauteile(groesste_stlgruppe() + 1);
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (const Stlelement& e = stlelement(i); !e.volumen) bauteile[e.gruppe] = e.bauteil;
  return bauteile;
}

std::set<int> verzerrte_gruppen(bool mit_flaechen) {
  std::set<int> gruppen;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (const Stlelement& e = stlelement(i); (e.volumen || mit_flaechen) && ist_verzerrt(e)) gruppen.insert(e.gruppe);
  return gruppen;
}

std::map<int, Mangel> maengel_bestimmen(const std::vector<int>& leere, const std::map<int, double>& richtige_volumen,
                                        const Tetraederkanten& kanten, bool mit_flaechen) {
  constexpr double erlaubt = 0.01;
  const std::vector<int> bauteile = bauteile_der_gruppen();
  std::map<int, Mangel> maengel;
  struct Gefuelltes {
    int gruppe;
    double volumen;
  };
  // The group of a component's first tetrahedron stands for it in the finding, while the volume
  // sums over all its groups.
  std::map<int, Gefuelltes> gefuellte;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Stlelement& e = stlelement(i);
    if (e.volumen)
      gefuellte.try_emplace(bauteile[e.gruppe], e.gruppe, 0).first->second.volumen += tetraedervolumen(kanten, e.ecken);
  }
  for (const int gruppe : verzerrte_gruppen(mit_flaechen)) vermerken(maengel, bauteile[gruppe], {ELEMENTE_VERZERRT, gruppe});
  for (const int gruppe : leere) vermerken(maengel, bauteile[gruppe], {NICHT_GEFUELLT, gruppe});
  for (const auto& [bauteil, gefuelltes] : gefuellte) {
    const auto richtig = richtige_volumen.find(bauteil);
    if (richtig == richtige_volumen.end()) continue;
    // Signed share: 103 filled where 100 is right gives 0.03 and is noted, 99.5 gives -0.005 and
    // passes.
    const double abweichung = gefuelltes.volumen / richtig->second - 1;
    if (std::abs(abweichung) > erlaubt) vermerken(maengel, bauteil, {VOLUMEN_WEICHT_AB, gefuelltes.gruppe, abweichung});
  }
  return maengel;
}

bool ist_geschlossen(const std::vector<Freiformflaeche>& flaechen) {
  std::map<Kantenteilung::Kante, int> seiten;
  for (const Freiformflaeche& f : flaechen)
    for (const Grundlinie& l : f.linien) ++seiten[kantenschluessel(l)];
  // An edge used once, as around a hole, makes its count odd. Four faces at one edge pass, and so
  // does an empty list.
  return std::ranges::all_of(seiten, [](const auto& s) { return s.second % 2 == 0; });
}

}  // namespace korvex
