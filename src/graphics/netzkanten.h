// Which edges of the faces are drawn, each once, the most spacious first.
//
//   const Netzkanten netz = netzkanten_bestimmen();
//   netz.kanten[i];     // two nodes, and the one between them or 0
//   netz.klassen[0];    // borders and creases: their distance is infinite, they always show
//   netz.klassen[1];    // then the edges of the mesh, by their distance from the next parallel one
//
// Drawn in full, the edges of a fine mesh would cover it: with a million faces no point of the screen would show a colour.
#pragma once

#include <array>
#include <vector>

namespace korvex {

struct Kantenklasse {
  int anfang, anzahl;
  float abstand;  // in the undeformed model
};
struct Netzkanten {
  std::vector<std::array<int, 3>> kanten;
  std::vector<Kantenklasse> klassen;
};
Netzkanten netzkanten_bestimmen();

}  // namespace korvex
