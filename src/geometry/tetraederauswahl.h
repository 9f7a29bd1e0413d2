// Fills a closed surface of shells with tetrahedra, or with hexahedra where they fit.
//
//   const Volumenfuellung f = tetraeder_erzeugen(schalen);
//   if (!f.hindernis) zuwachs_anfuegen({&f.neu, 1});
#pragma once

#include <span>
#include <vector>

#include "editing/zuwachs.h"

namespace korvex {

enum Fuellgrund { HUELLE_OFFEN = 1, HUELLE_GEFALTET = 2, WINKEL_ZU_GROSS = 4, NICHTS_GEWAEHLT = 8, NICHT_FUELLBAR = 16 };

struct Volumenfuellung {
  int hindernis = 0;  // Fuellgrund; 0 = filled
  Zuwachs neu = {};   // without a property
  std::vector<int>
      stellen;  // {1, node, node} open edge · {2, element, element} folded onto each other · {4, element} bent corner
};

// Tetrahedra have mid-side nodes, and share those that the elements around have: with four nodes they would bend far too little.
Volumenfuellung tetraeder_erzeugen(std::span<const int> schalen, bool hexaeder = false);

}  // namespace korvex
