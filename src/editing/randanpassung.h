// Fits the neighbours of halved elements to the new nodes on their edges (editing/elementzerlegung.h).
//
//   1---K---2     K is new: the square becomes a triangle and a quadrilateral.
//   |  /    |
//   | /     |     Two tetrahedra at a common face cut it alike, since the node with the lower index decides.
//   4-------3
#pragma once

#include "editing/elementzerlegung.h"

namespace korvex {

// Looks at the elements 1 to `elemente`, 0 = none: shown linear triangles, quadrilaterals and tetrahedra. Those that are
// replaced get the mark GEWAEHLT. A tetrahedron with more than three divided edges is halved itself, and then perhaps its
// neighbours. Members of sets, bearers of loads and all other types stay as they are: there the new nodes are tied
// (mesh/netzrand.h).
void rand_anpassen(Zerlegung& zerlegung, int elemente);

}  // namespace korvex
