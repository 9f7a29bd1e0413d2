// The same faces with fewer triangles, for frames that are gone in a moment: while the view is turned or a result moves.
//
//   . . . . . .        o---o---o       of the corners in a cell one stands for all; triangles and edges
//   . . . . . .        |  /|  /|       that lie within a cell are gone, the others keep their colour
//   . . . . . .        o---o---o
//
//   grobhaut_bestimmen(zellenbreite / punkte_je_laenge());
//   knoten_vertreten(k);                // in such a frame: another node stands for this one, its marker can be left out
#pragma once

#include <vector>

#include "graphics/haut.h"

namespace korvex {

constexpr double zellenbreite = 5;  // points on the screen
inline bool grobes_bild = false;    // the frame that is being drawn is such a one

struct Grobhaut {
  std::vector<Ecke> ecken;  // those that stand for others
  std::vector<unsigned> dreiecke, linien;
  std::vector<Kantenklasse> klassen;
  int stand = 0;
};
const Grobhaut& grobhaut_bestimmen(double zelle);
const Grobhaut& grobhaut_lesen();  // as it was determined last
bool knoten_vertreten(int knoten);

}  // namespace korvex
