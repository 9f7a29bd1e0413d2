// Motion that changes at once, before anything has gone anywhere:
//
//   f ┌──────   a load that is there from the first moment:   a = M⁻¹ (f - K u - C v)
//   ──┘
//   ▓▓▓→ ▓▓▓    bodies that have met in the last step:   their surfaces go on at one speed, v and a are found anew
//
// Without the first a transient run would be wrong by half a step; without the second the surfaces would bounce at every step.
#pragma once

namespace korvex {

void augenblick_rechnen(int schritt);  // before each time step, the first is 1

// In each step, before its first iteration: the velocities and accelerations with which moved supports, and what is rigidly tied
// to them, arrive at their new places.
void lager_fuehren();

}  // namespace korvex
