// A face with four edges as a grid whose sides have their own numbers of parts and gradings.
//
//      3--+--+---2      geofelder_definieren(1);
//      |  |  |   |      grundflaeche_vernetzen(flaeche, {3, 2}, {2, 1, 2, 1});
//      +--+--+---+      geoknoten_lesen(1, ...);       // the corner where the first edge begins; nodes run along that edge,
//      |  |  |   |                                     // row by row; (r, s) is the place in the unit square
//      0--+--+---1      geofelder_definieren(0);
//
// Edges 0 and 2 have the first number of parts, 1 and 3 the second one. A grading g makes the last part of an edge g times as
// long as its first; those of edges 2 and 3 count against their direction, so that equal gradings fit together. With a
// negative one the middle is |g| times as long as both ends, with 0 all parts are equal.
#pragma once

#include <array>

#include "geometry/freiformnetz.h"

namespace korvex {

// Offered, and not called yet.
bool grundflaeche_vernetzen(const Freiformflaeche& flaeche, const std::array<int, 2>& teile,
                            const std::array<double, 4>& verzerrungen);  // false: not four edges in a closed loop

}  // namespace korvex
