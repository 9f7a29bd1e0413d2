// Who but its shells has a say in the rotations of a node. Nothing resists the spin of a node about the normal of its shells, so
// it is left alone, tied to the surface or held: elements/schale_spin.h.
//
//   schalennormalen_bestimmen();   // elements/schale_normalen.h; the couplings exist
//   schalendrehungen_bestimmen();
//   if (schalenspin_ist_gehalten(knoten)) ...
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

using Halteachsen = std::vector<Vektor>;                          // at right angles to one another
void achse_hinzufuegen(Halteachsen& achsen, const Vektor& neue);  // what of it the others don't have yet

// By node: the axes about which supports hold it. These are conditions, and equations of its rotations alone.
std::vector<Halteachsen> gehaltene_achsen();

void schalendrehungen_bestimmen();
bool schalenspin_ist_frei(int knoten);      // the node may turn about the one normal of its shells, and nothing else holds it
bool schalenspin_ist_gebunden(int knoten);  // a beam, a coupling or a moment turns it
bool schalenspin_ist_gehalten(int knoten);  // its supports lean against the normal

}  // namespace korvex
