// Faces and curves of the open STEP file.
//
//   Stepflaeche f;
//   if (stepflaeche_lesen(47, &f)) ...                 // false: a kind of surface, curve or loop that isn't known
//
// Lengths stay as they are in the file.
#pragma once

#include "geometry/grundflaeche.h"

namespace korvex {

struct Stepflaeche {
  Grundflaeche flaeche;
  std::vector<Grundlinie> linien;  // loop after loop; the face lies on their left, seen from outside
  int sinn = 1;                    // -1: outside is where the surface has its inside
};

Achsen achsen_lesen(int nummer);  // of a placement
void winkelmass_bestimmen();      // first of all: does this file count angles in degrees?
bool stepflaeche_lesen(int nummer, Stepflaeche* flaeche);
bool steplinie_lesen(int nummer, Grundlinie* linie);  // a trimmed curve, or the whole of another one

}  // namespace korvex
