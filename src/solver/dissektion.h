// Nested dissection: a separator cuts the graph in two, its nodes come last, and both halves are ordered the same way.
//
//   o--x--o--x--o      Quadratic elements have seven nodes in the middles of edges (x) for each one at a corner. Cuts are
//   |  |  |  |  |      found among the corners, where they come out smoother, and the middles follow: that saves 10 to 20
//   o--x--o--x--o      percent of the work of a factorisation.
#pragma once

#include <vector>

namespace korvex {

// Neighbours of each node, counted from 0 and without the node itself: feld[zeiger[i]] to feld[zeiger[i + 1] - 1].
struct Nachbarn {
  std::vector<int> zeiger = {0}, feld;
  std::vector<int> gewicht = {};  // of each link, for whom they are not all the same
  int knoten() const { return static_cast<int>(zeiger.size()) - 1; }
};

// folge[i]: the node that becomes number i. The same on any number of cores. kantenmitten: by node; empty when there are none.
std::vector<int> dissektionsfolge(Nachbarn graf, std::vector<char> kantenmitten = {});

// Halves the graph so many times, where few links are cut. By node its piece: the first bits tell in which half it lies.
std::vector<int> mehrfach_halbieren(Nachbarn graf, int male);

}  // namespace korvex
