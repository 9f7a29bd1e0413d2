// Puts a star in the place of a tetrahedron that no bent surface can bear, and of some neighbours.
//
//    seen from outside         cut across a-b          with its star
//
//          __c__                   _ab_                    _ab_
//        /   |   \               /______\                /  |   \        The sides a-b-c and a-b-d lie on one round surface:
//      a ----|---- b            c        d              c---n----d       along a-b both are the same plane, and nothing is left
//        \ __|__ /               \      /                \  |   /        of a-b-c-d there. In the star each side of the hole has
//            d                      e                       e            a tetrahedron of its own, to the new node n.
//
//   while (sterne_setzen(kanten, gefaltete)) ...   // `kanten` doesn't know the edges of the new ones yet
#pragma once

#include <vector>

#include "geometry/tetraederkanten.h"

namespace korvex {

// For these elements of the work store, and for those that are flat with straight edges, too. Returns how many stars there are.
int sterne_setzen(const Tetraederkanten& kanten, const std::vector<int>& gefaltete);

}  // namespace korvex
