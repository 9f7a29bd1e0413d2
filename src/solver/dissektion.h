// Nested dissection: a separator cuts the graph in two, its nodes come last, and both halves are ordered the same way.
#pragma once

#include <vector>

namespace korvex {

// Neighbours of each node, counted from 0 and without the node itself: feld[zeiger[i]] to feld[zeiger[i + 1] - 1].
struct Nachbarn {
  std::vector<int> zeiger = {0}, feld;
  int knoten() const { return static_cast<int>(zeiger.size()) - 1; }
};

// folge[i]: the node that becomes number i. The same on any number of cores.
std::vector<int> dissektionsfolge(Nachbarn graf);

}  // namespace korvex
