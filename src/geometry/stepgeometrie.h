// Faces and curves of the open STEP file.
//
//   einheiten_bestimmen(stepkontexte_lesen(), 1);
//   einheiten_waehlen(47);
//   Stepflaeche f;
//   if (stepflaeche_lesen(47, &f)) ...                 // false: a kind of surface, curve or loop that isn't known
//
// Lengths are those of the model: mm, times what the user wants them multiplied by.
#pragma once

#include <string>
#include <unordered_map>

#include "geometry/grundflaeche.h"

namespace korvex {

struct Stepflaeche {
  Grundflaeche flaeche;
  std::vector<Grundlinie> linien;  // loop after loop; the face lies on their left, seen from outside
  int sinn = 1;                    // -1: outside is where the surface has its inside
};

// First of all: in what does this file count lengths and angles? Each context (`stepkontexte_lesen`) has units of its own. What
// one doesn't tell, the main one does, or another one. Returns the names of the length units, when there is another one than mm.
std::string einheiten_bestimmen(const std::unordered_map<int, int>& kontexte, double faktor);
void einheiten_waehlen(int nummer);  // those of this face, curve or representation, for all that is read from now on

Achsen achsen_lesen(int nummer);  // of a placement

bool stepflaeche_lesen(int nummer, Stepflaeche* flaeche);
bool steplinie_lesen(int nummer, Grundlinie* linie);  // a trimmed curve, or the whole of another one

}  // namespace korvex
