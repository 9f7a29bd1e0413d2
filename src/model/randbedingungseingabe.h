// New conditions in the place of old ones: at each node and degree of freedom, element and side the newest one holds.
//
//   const int neu[] = {5, R_VERSCHIEBUNG, 17, 7, 0, 0,      // counted arrays, the oldest first: x, y and z of node 17
//                      5, R_VERSCHIEBUNG, 17, 1, 0, wert};  // then x again
//   randbedingungen_anwenden(neu);                          // y and z held, x moved by `wert`
//
// A stored condition on a set gives way only at the members that are named here: the others keep it, each as its own record.
// A cylindrical support takes the place of every support of its node. It stays when only single degrees of freedom follow.
#pragma once

#include <span>

#include "model/randbedingung.h"

namespace korvex {

void randbedingungen_anwenden(std::span<const int> neu);     // all of one kind, and each for a single node or element
void randbedingungen_wegnehmen(std::span<const int> paare);  // {condition, node or element, ...}: there it no longer holds

}  // namespace korvex
