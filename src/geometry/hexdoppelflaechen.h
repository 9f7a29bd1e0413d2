// Takes faces of the front away that lie on one another, with nothing between them.
//
//     d----c----e        Two faces with the same corners go. Two quadrilaterals that share three of them, a b c d and b a c e,
//     |  / |  /          are cut along a-c and b-c, and so are the cells behind them: the triangle a b c goes, a c d and b e c
//     | /  | /           are left.
//     a----b
#pragma once

#include "geometry/hexfront.h"

namespace korvex {

// Offered, and not called yet.
int viewer_hexaeder_doppelflaechen(Hexfront& front);  // the number of pairs that are gone

}  // namespace korvex
