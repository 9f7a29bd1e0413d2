// Fits the neighbours of halved elements to the new nodes on their edges (model/elementzerlegung.h).
//
//   1---K---2     K is new: the square becomes a triangle and a quadrilateral.
//   |  /    |
//   | /     |     Two tetrahedra at a common face cut it alike, since the node with the lower index decides.
//   4-------3
#pragma once

namespace korvex {

// Looks at the elements 1 to `elemente`, 0 = none: shown linear triangles, quadrilaterals and tetrahedra. Those that are
// replaced get the mark GEWAEHLT; members of sets and bearers of loads stay. Returns the number of tetrahedra with more than
// three divided edges: they stay too, and the mesh does not fit together there.
int rand_anpassen(int elemente, int* knotennummer, int* elementnummer);

}  // namespace korvex
