// What the factor of a matrix would cost, without the order of the nodes that it needs: to search that takes a quarter of a run
// that then iterates.
//
//          1           Small lumps of nodes are halved again and again, where few links are cut. The nodes along
//       2     3        a cut are one front of the factor, together with those of earlier cuts that its halves touch. Pieces
//      4 5   6 7       p and p ^ 1 are the halves of p / 2.
#pragma once

#include "solver/teile.h"

namespace korvex {

// Multiplications; 0: too few nodes to tell.
double faktoraufwand_schaetzen(const Knotengraf& graf);

}  // namespace korvex
