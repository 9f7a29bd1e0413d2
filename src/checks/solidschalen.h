// Hexahedra that are computed as shells though they may stand across the sheet.
//
//       7────────8         The nodes 1 to 4 and 5 to 8 are its two faces. Who draws the section of a strip and extrudes it along
//      ╱│       ╱│         its length has them at both ends of each element: such a strip hardly bends.
//     5────────6 │
//     │ 3──────│─4         They give it away: they go on there, and end across their shortest side.
//     1────────2
#pragma once

namespace korvex {

void querliegende_solidschalen_melden();

}  // namespace korvex
