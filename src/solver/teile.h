// The order of the nodes for the iterative solver: part by part, each a small lump of the body whose nodes hang together.
//
//   nodes  │ part 1 │ part 2 │ part 3 │ ...
//          └───── area 1 ─────┘└── area 2 ...     eight areas, always
//
// Sums are kept per part and added up area by area, so that they do not depend on who computes what.
#pragma once

#include <vector>

#include "model/vektor.h"
#include "solver/dissektion.h"
#include "solver/eliminationsbaum.h"

namespace korvex {

constexpr int gebiete = 8;

struct Teile {
  std::vector<int> anfang;  // first node of each part, and of one more that only ends the list
  std::vector<int> gebiet;  // first part of each area, counted from 0, and the number of parts

  int anzahl() const { return static_cast<int>(anfang.size()) - 1; }
};

struct Teilefolge {
  std::vector<int> folge;  // the node of the graph that becomes number i + 1
  Teile teile;
};

// Halves the nodes across the longest side of their box until at most `hoechstens` are left, then walks through each part
// breadth first. `ort`: by node, from entry 1.
Teilefolge in_teile_ordnen(const Knotengraf& graf, const std::vector<Vektor>& ort, int hoechstens);

// The graph of the parts: which ones the matrix couples, and by how many entries.
Nachbarn teile_verbinden(const Knotengraf& graf, const Teilefolge& f);

// The parts of the run, or those of a graph whose nodes came in any other order: runs of equal length.
Teile teile_des_laufs(int knoten);

}  // namespace korvex
