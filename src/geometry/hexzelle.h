// Sets one cell on the front.
//
//         |  wall  |             The faces that meet the base at a kink are sides of the new cell, and so are those that
//         |        |             meet a side at a kink: they name its corners. What they leave open is put one size above
//     t1  +--------+  t2         the base, or onto a node that is near enough.
//         |        |
//     ----+--------+----
//         c1 base c2
#pragma once

#include "geometry/hexfront.h"

namespace korvex {

// The faces that the cell adds to the front are appended to it and rest. False when no good cell fits: nothing has changed.
bool viewer_hexaeder_neuer_hexaeder(Hexfront& front, int flaeche);  // on a quadrilateral; a wedge where its walls lean together
bool viewer_hexaeder_neues_prisma(Hexfront& front, int flaeche);    // a wedge on a triangle

// Joins two quadrilaterals that face each other across a narrow gap.
bool viewer_hexaeder_luecke_schliessen(Hexfront& front, int flaeche, int gegenueber);

}  // namespace korvex
