// What stands on a part touches it by its whole section, not by the one node of its foot:
//
//       |#|         Places across the section, led along the axis to the surface. By these a tie hands on what the node bears.
//   --o-+o+-o--     Where the part's elements are small, one of them alone would give way under it.
//
//   for (const Vektor& ort : aufstandsorte_bestimmen(knoten, flaeche, auf_blech, netz)) ...
#pragma once

#include <vector>

#include "mesh/mpcgewichte.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

// In the plane of the face below the node, all of the same weight: 16 of each beam, lines of 4 across each sheet. None where the
// face is as wide as the section: then it is clamped there as well as such a mesh can show. On a sheet (`auf_blech`) beams always
// have them, around their rim, and edges of sheets never: a line bends a sheet by as much as it should.
std::vector<Vektor> aufstandsorte_bestimmen(int knoten, const Formpunkte& flaeche, bool auf_blech, const Knotenelemente& netz);

}  // namespace korvex
