// The surface beside picked shells: how far each of their nodes goes for every unit of its distance.
//
//     ________d       At a bend the node goes farther than the sheets do, or the layer would be thinner there: each of them
//     ______ ╱        is to move by 1 along its own normal.
//           │
#pragma once

#include <span>
#include <vector>

#include "model/vektor.h"

namespace korvex {

// By node. Empty where neighbours face opposite ways: there is no common side then.
std::vector<Vektor> parallelversatz(std::span<const int> schalen);

}  // namespace korvex
