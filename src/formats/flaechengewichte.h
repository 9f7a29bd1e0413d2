// What each node bears of an even load on the face that lies between these nodes, or on the edge of a sheet: the weights of a
// distributing coupling to which nobody has given any. So its load doesn't gather where a mesh is fine.
//
//   o-----------o-----o-----o        1, 1 1/2, 1 and 1/2 of what a short element bears
//
//   for (const auto& [k, gewicht] : flaechengewichte_bestimmen(knoten, netz)) ...   // none: they are neither face nor edge
#pragma once

#include <map>
#include <span>

#include "model/topologie.h"

namespace korvex {

// By node. The middles of edges between these nodes belong to them, and corners of quadratic faces with four edges push back.
std::map<int, double> flaechengewichte_bestimmen(std::span<const int> knoten, const Knotenelemente& netz);

}  // namespace korvex
