// A region with four corners and as many edges on opposite sides becomes a grid:
//
//      *--+--+--+--*         *--+--+--+--*
//      |           |         |  |  |  |  |
//      +           +   ->    +--+--+--+--+
//      |           |         |  |  |  |  |
//      *--+--+--+--*         *--+--+--+--*
#pragma once

#include "geometry/plannetz.h"

namespace korvex {

// False, and nothing done, when the region isn't of this kind or a bent side would fold the grid.
bool regelmaessiges_viereck_vernetzen(Plannetz& netz, const std::vector<Schleife>& schleifen);

}  // namespace korvex
