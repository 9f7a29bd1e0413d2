// Faces and curves of the open STEP file.
//
//   Stepflaeche f;
//   if (stepflaeche_lesen(47, &f)) ...                 // false: a kind of surface, curve or loop that isn't known
//
// Lengths are those of the model: mm, times what the user wants them multiplied by.
#pragma once

#include "geometry/grundflaeche.h"

namespace korvex {

struct Stepflaeche {
  Grundflaeche flaeche;
  std::vector<Grundlinie> linien;  // loop after loop; the face lies on their left, seen from outside
  int sinn = 1;                    // -1: outside is where the surface has its inside
};

Achsen achsen_lesen(int nummer);  // of a placement

// First of all: in what does this file count angles, and lengths? The length unit is that of this context (0 = the first one).
// Returns the names of the units, when there is another one than mm.
void winkelmass_bestimmen();
std::string laengenmass_bestimmen(int kontext, double faktor);

bool stepflaeche_lesen(int nummer, Stepflaeche* flaeche);
bool steplinie_lesen(int nummer, Grundlinie* linie);  // a trimmed curve, or the whole of another one

}  // namespace korvex
