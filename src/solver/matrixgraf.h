// The graph of the global matrix: element graph, links made by couplings, and the place of every block of values.
//
//   matrixgraf_erzeugen();    // after the nodes have their final order; then grafadresse_lesen()[0] values make a matrix
#pragma once

#include <functional>

namespace korvex {

void matrixgraf_erzeugen();

// Nodes of flow or heat alone, outside all couplings: between two of them a block holds only its diagonal.
void diagonalknoten_kennzeichnen();

void grafadressen_bestimmen();

// For any graph with this layout; `groesse(i, k)` values make the block of node i with its lower neighbour k or with itself.
// Returns the number of values.
long long blockadressen_vergeben(int knoten, const int* zeiger, const int* feld, long long* adresse,
                                 const std::function<long long(int, int)>& groesse);

}  // namespace korvex
