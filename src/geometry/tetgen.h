// Fills closed surfaces with tetrahedra. The program TetGen does it, as a process of its own.
//
//   Tetraederhuelle huelle = {punkte, dreiecke, loecher};
//   Tetraedernetz netz;
//   if (tetgen_ausfuehren(huelle, schalter_fuer_kantenlaenge(2.5), &netz)) ...   // else nothing has changed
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
};
struct Tetraedernetz {
  std::vector<Vektor> neue_punkte;            // they follow those of the surface
  std::vector<std::array<int, 4>> tetraeder;  // points from 1
};

int tetgen_existiert();

// The surface stays as it is, and no tetrahedron is larger than a regular one with edges of this length would need to be.
std::string schalter_fuer_kantenlaenge(double laenge);
// The surface may be divided further for the sake of well-shaped tetrahedra.
std::string schalter_fuer_freie_oberflaeche(double laenge);

bool tetgen_ausfuehren(const Tetraederhuelle& huelle, const std::string& schalter, Tetraedernetz* netz);

}  // namespace korvex
