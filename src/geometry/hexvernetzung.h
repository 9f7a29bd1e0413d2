// Fills a closed surface with hexahedra where they fit, and with wedges, pyramids and tetrahedra elsewhere.
//
//   Hexnetz netz;                                         // the surface stands in the work store of the imports,
//   if (viewer_hexaeder_erzeugen(kantenlaenge, netz)) ... // with neighbours; the store is empty afterwards
//
// Layers of hexahedra grow from the surface inwards. Quadrilaterals that stay open carry flat pyramids, and what these
// enclose is filled by TetGen.
#pragma once

#include "geometry/hexnetz.h"

namespace korvex {

// False when the rest can't be filled. The nodes of the surface come first, in their order.
bool viewer_hexaeder_erzeugen(double kantenlaenge, Hexnetz& netz);

}  // namespace korvex
