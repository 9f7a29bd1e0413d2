// Points for the mesher of volumes to begin with, below the round places of a surface.
//
//   a-----b-----c-----d-----e     Without them a tetrahedron may have two sides on the surface, as over a-c-e: they are one plane
//     \  / \   / \   / \  /       where the surface is round, and nothing lies between.
//      x     x     x     x
#pragma once

#include <vector>

#include "geometry/tetgen.h"

namespace korvex {

// `runde`: the points of the surface that lie on a bent edge, from 1. Thin walls get none.
std::vector<Vektor> innenschicht(const Tetraederhuelle& huelle, const std::vector<int>& runde);

}  // namespace korvex
