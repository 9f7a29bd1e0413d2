// Fills closed surfaces with tetrahedra. The program TetGen does it, as a process of its own.
//
//   Tetraederhuelle huelle = {punkte, dreiecke, loecher};
//   Tetraedernetz netz;
//   if (tetgen_ausfuehren(huelle, {.kantenlaenge = 2.5}, &netz)) ...   // else nothing has changed
//
// Several may run at once.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "model/vektor.h"

namespace korvex {

struct Tetraederhuelle {
  std::vector<Vektor> punkte;
  std::vector<std::array<int, 3>> dreiecke;  // points from 1
  std::vector<Vektor> loecher;               // a point in each cavity
  std::vector<Vektor> innere;                // wanted in the mesh; where TetGen breaks off at them it goes without
};
struct Tetraedernetz {
  std::vector<Vektor> neue_punkte;            // they follow those of the surface
  std::vector<std::array<int, 4>> tetraeder;  // points from 1
};

int tetgen_existiert();

struct Tetgenschalter {
  double kantenlaenge;              // of regular tetrahedra that are as large as the largest ones may be
  bool oberflaeche_teilen = false;  // for well-shaped tetrahedra; else the surface stays as it is
};

// False also when it takes far longer than such a body can need: some damaged surfaces keep it busy for ever. When its files have
// no room, `voller_ordner` has the name of the folder.
bool tetgen_ausfuehren(const Tetraederhuelle& huelle, const Tetgenschalter& schalter, Tetraedernetz* netz,
                       std::string* voller_ordner = nullptr);

}  // namespace korvex
