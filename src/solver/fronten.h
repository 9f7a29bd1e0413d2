// Dense work on one front: gather it, eliminate its columns, leave the remainder for the parent.
//
//            own columns   remainder            K = L S L' with S = +1 or -1 on its diagonal, so that a positive matrix
//   tile 0   A                                  needs no scaling between the products. The pivots are S l l.
//   tile 1   A A
//   tile 2   A A           R                    Own columns belong to the factor, the remainder to its own memory.
//   tile 3   A A           R R                  Both are stored in block columns (solver/kacheln.h).
//
// A tile needs the finished tiles to its left, and those of the row of its diagonal tile.
#pragma once

#include <vector>

#include "solver/eliminationsbaum.h"
#include "solver/kacheln.h"

namespace korvex {

constexpr double kleinster_pivot = 1e-12;  // a smaller one becomes this, and its unknown stays undivided

// The matrix: for each entry of the graph the start of its block in `werte`, minus that of the mirror block for a higher
// neighbour. The block of a node is a packed lower triangle, the others are row-major; between two diagonal nodes a block
// holds its diagonal alone.
struct Blockmatrix {
  Knotengraf graf;
  const long long* adresse = nullptr;
  const double* werte = nullptr;
  const char* fest = nullptr;      // by degree of freedom, from 1: its row and column are those of the unit matrix
  const char* diagonal = nullptr;  // by node, from 1
};

// What a thread needs besides the front.
struct Arbeitsplatz {
  std::vector<int> zeile;  // place of a node -> its first row in the front at hand
  int front = -1;
  std::vector<double> puffer;
};

// A front where it is being worked on.
struct Frontmatrix {
  int nummer, hoehe;
  Kacheln eigene, untere;
  double *faktor, *rest;

  Frontmatrix(const Eliminationsbaum& baum, int nummer, double* faktor, double* rest)
      : nummer(nummer),
        hoehe(baum.fronten[nummer].hoehe),
        eigene(baum.fronten[nummer].spalten),
        untere(baum.fronten[nummer].rest()),
        faktor(faktor),
        rest(rest) {}
  int kacheln() const { return eigene.anzahl + untere.anzahl; }
};

// Block column j: the remainders of the children in their order, then the entries of the matrix.
void blockspalte_fuellen(const Eliminationsbaum& baum, const Blockmatrix& matrix, const Frontmatrix& f, int j,
                         double* const* reste, Arbeitsplatz& platz);

// Tiles i to bis - 1 of block column j, all on or all below the diagonal; `pivots` begins with the front's own. The first
// subtracts the product with the tiles in column k, the second finishes tiles of the factor.
void kacheln_abziehen(const Frontmatrix& f, int i, int bis, int j, int k, const double* pivots, Arbeitsplatz& platz);
void kacheln_abschliessen(const Frontmatrix& f, int i, int bis, int j, double* pivots, Arbeitsplatz& platz);

}  // namespace korvex
