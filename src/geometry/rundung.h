// How tightly a face bends inwards. There stress gathers: in fillets and around holes.
//
//      |                                 hollow: the fillet at a shoulder, the wall of a bore
//      |        ,-------
//       `-._____|      `.                not hollow: a rounded edge, the shaft itself
#pragma once

#include "geometry/grundflaeche.h"

namespace korvex {

// The smallest radius between two corners of its parameters; 0 = the face is hollow nowhere. `sinn`: 1 when the surface has its
// outside where the body has, -1 for the opposite, 0 when nobody knows: then whatever bends counts.
double hohlradius_bestimmen(const Grundflaeche& flaeche, int sinn, const Flaechenort& von, const Flaechenort& bis);

}  // namespace korvex
