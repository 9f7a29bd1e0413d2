// Fits the neighbours of halved elements to the new nodes on their edges (model/elementzerlegung.h).
//
//   1---K---2     K is new: the square becomes a triangle and a quadrilateral.
//   |  /    |
//   | /     |     Two tetrahedra at a common face cut it alike, since the node with the lower index decides.
//   4-------3
#pragma once

#include "model/elementzerlegung.h"

namespace korvex {

// Looks at the elements 1 to `elemente`, 0 = none: shown linear triangles, quadrilaterals and tetrahedra. Those that are
// replaced get the mark GEWAEHLT. A tetrahedron with more than three divided edges is halved itself, and then perhaps its
// neighbours. Returns how many elements stay beside new nodes, so that the mesh does not fit together there: members of
// sets, bearers of loads, and all other types.
int rand_anpassen(Zerlegung& zerlegung, int elemente);

}  // namespace korvex
