// What an advancing front leaves behind: short edges, narrow triangles, nodes between three elements.
//
//      +-------+          +-------+
//      | \   / |          |       |      Quadrilaterals with bad corners are cut, short edges drawn together, nodes with
//      |   o   |    ->    |       |      too few elements taken out, triangles joined in pairs, and the rest evened out.
//      | /   \ |          |       |
//      +-------+          +-------+
#pragma once

#include "geometry/plannetz.h"
#include "geometry/raumnetz.h"

namespace korvex {

// Boundary nodes stay as they are; no step turns an element over.
void schlechte_flaechenelemente_eliminieren(Plannetz& netz);

// A surface keeps its shape: nodes wander only along creases, and elements are rearranged only where they lie in one plane.
void schlechte_flaechenelemente_eliminieren(Raumnetz& netz);
void kurze_kanten_eliminieren(Raumnetz& netz, double zu_kurz);  // the first step of it

// Only what leaves no room for a tetrahedron: nodes that all but coincide become one, and a triangle whose corners lie on one
// line hands its longest side over to the next one. Returns where nodes have gone, 0 for those that stay.
std::vector<int> entartete_flaechenelemente_beseitigen(Raumnetz& netz);

}  // namespace korvex
