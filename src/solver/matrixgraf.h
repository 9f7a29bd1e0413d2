// The graph of the global matrix: element graph, links made by couplings, and the place of every block of values.
//
//   matrixgraf_erzeugen();    // after the nodes have their final order; then grafadresse_lesen()[0] values make a matrix
#pragma once

namespace korvex {

void matrixgraf_erzeugen();

// Nodes of flow or heat alone, outside all couplings: between two of them a block holds only its diagonal.
void diagonalknoten_kennzeichnen();

void grafadressen_bestimmen();

}  // namespace korvex
