// Hinges: a solid has no rotations that could hold others
//
//   ▓▓▓▓▓            ▓▓▓▓▓
//   ▓▓▓▓▓o─────      ▓▓o─o─────     with a row of its elements inside, the sheet can't turn
//   ▓▓▓▓▓            ▓▓▓▓▓
#pragma once

namespace korvex {

void scharniere_melden();  // the couplings exist by then

}  // namespace korvex
