// Nodes that stand for themselves: no element holds them, constraints and equations hand on their motion and their loads.
//
//        F|                   std::vector<char> gehalten(knoten_anzahl() + 1);      // by elements
//         r                   fuehrungsknoten_bestimmen(gehalten)[r];               // 6: it moves and turns
//        . .
//       1---2                 A node at the end of a rigid arm that nothing but the arm holds is such a one as well.
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

// By node: what its elements give it, 3 or 6; 0 = there is none.
std::vector<int> elementfreiheitsgrade_bestimmen();

// By node: the degrees of freedom that it needs, 3 or 6; 0 for all others.
std::vector<int> fuehrungsknoten_bestimmen(const std::vector<char>& gehalten);

// What acts at a node: the sum of each curve, since one may act without the other.
struct Knotenlast {
  Vektor kraft, moment;
};
std::vector<Knotenlast> knotenlasten_bestimmen(int knoten);

}  // namespace korvex
