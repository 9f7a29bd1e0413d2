// The rows of the global matrix that a helper works on, on their way through a pipe: as they stand in memory, and for a higher
// neighbour that isn't its own with the mirror block. Both ends walk over the graph in the same way, so no address has to travel.
//
//   process 1    zeilen_senden(2, K, eigen);
//   process 2    n = zeilen_adressieren(K, eigen, adresse);   // once for a graph
//                parallel_empfangen(1, werte + 1, 8 * n);     // each time
//
// What results is an ordinary Blockmatrix in which the rows of all other nodes are missing.
#pragma once

#include <vector>

#include "solver/fronten.h"

namespace korvex {

// `eigen`: by node, from 1. Returns the number of values.
long long zeilen_adressieren(const Blockmatrix& matrix, const std::vector<char>& eigen, long long* adresse);
void zeilen_senden(int an, const Blockmatrix& matrix, const std::vector<char>& eigen);

}  // namespace korvex
