// What stands at a place of its own follows the nodes when these get other places.
//
//   const std::vector<Vektor> vorher = knotenorte();
//   ...                                                  // nodes move
//   if (!achsen_mitnehmen(vorher)) ...
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

std::vector<Vektor> knotenorte();  // by node

// The axis of a cylindrical support goes along when all of its nodes have moved alike across it. False when one had to stay.
bool achsen_mitnehmen(const std::vector<Vektor>& vorher);

}  // namespace korvex
