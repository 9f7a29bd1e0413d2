// Hexahedra, wedges, pyramids and tetrahedra inside a closed surface, and how well shaped they are.
//
//        8-----7          6            5          4
//       /|    /|         /|\          /|\        /|\         A cell lists the nodes of its base and those above them,
//      5-----6 |        4---5        / | \      / | \        unused words are 0.
//      | 4---|-3        | 3 |       4--|--3    1--|--3
//      |/    |/         |/ \|      /   | /      \ | /
//      1-----2          1---2     1-----2         2
#pragma once

#include <array>
#include <vector>

#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

using Zelle = std::array<int, 8>;

struct Hexnetz {
  std::vector<Vektor> knoten{1};  // from 1
  int feste = 0;                  // the first ones belong to the surface and never move
  std::vector<Zelle> zellen;
};

int eckenzahl(const Zelle& zelle);
inline constexpr int zellentypen[] = {0, 0, 0, 0, E_TETRAEDER4, E_PYRAMIDE5, E_KEIL6, 0, E_HEXAEDER8_REDUZIERT};  // by corners

// The smallest volume that the edges of a corner span, for edges of length 1: 1 in a cube, not above 0 in an inverted cell.
double zellguete(const Hexnetz& netz, const Zelle& zelle);

void viewer_hexelemente_volumen_optimieren(Hexnetz& netz);  // turns tetrahedra and pyramids the right way round, then smooths

// Moves the free nodes towards the mean of their neighbours, unless a cell would turn over.
void hexelemente_optimieren(Hexnetz& netz);

}  // namespace korvex
