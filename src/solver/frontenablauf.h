// Works off all fronts of a factorisation: the small subtrees one by one, the fronts above them tile by tile.
//
// Who does what and when is left to the threads. What is computed is not: every tile has its operations and their order.
#pragma once

#include "solver/zerlegung.h"

namespace korvex {

bool fronten_abarbeiten(Matrixzerlegung& z, const Blockmatrix& matrix, int faeden);  // false: the factor cannot be written

}  // namespace korvex
