// Which components of the work store aren't fit to be computed, once their surfaces are meshed and filled.
//
//   const Tetraederkanten kanten = tetraederkanten_bestimmen();
//   for (const auto& [bauteil, mangel] : maengel_bestimmen(leere, richtige_volumen, kanten, true)) ...  // mesh them finer
#pragma once

#include <map>
#include <set>
#include <vector>

#include "geometry/freiformnetz.h"
#include "geometry/tetraederkanten.h"

namespace korvex {

enum Mangelart {  // the worse ones come last
  VOLUMEN_WEICHT_AB = 1,
  ELEMENTE_VERZERRT,  // a run would refuse them
  NICHT_GEFUELLT,
  FLAECHEN_FEHLEN
};
struct Mangel {
  Mangelart art;
  int gruppe = 0;      // one that has it
  double ausmass = 0;  // by what share the volume is too large; how many faces there are too few
};

// By component. `leere`: the groups that couldn't be filled. `richtige_volumen`: of each component, in the lengths of the work
// store, where it is known. `mit_flaechen`: the surface elements will be computed, too.
std::map<int, Mangel> maengel_bestimmen(const std::vector<int>& leere, const std::map<int, double>& richtige_volumen,
                                        const Tetraederkanten& kanten, bool mit_flaechen);

std::set<int> verzerrte_gruppen(bool mit_flaechen);  // with elements that a run would refuse

std::vector<int> bauteile_der_gruppen();  // of the work store, by group

// Whether each edge has a face on both sides. Else no mesh of these faces encloses anything.
bool ist_geschlossen(const std::vector<Freiformflaeche>& flaechen);

}  // namespace korvex
