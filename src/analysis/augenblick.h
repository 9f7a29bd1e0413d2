// Motion that changes at once, before anything has gone anywhere:
//
//   f ┌──────   a load that is there from the first moment:   a = M⁻¹ (f - K u - C v)
//   ──┘
//   ▓▓▓→ ▓▓▓    bodies that have met in the last step:   their surfaces go on at one speed, v and a are found anew
//
// Without the first a transient run would be wrong by half a step; without the second the surfaces would bounce at every step.
#pragma once

#include <optional>

namespace korvex {

void augenblick_rechnen(int schritt);  // before each time step, the first is 1

// A support goes where it has to. Its acceleration is constant during the step, and the one that leads it on to its next place.
// Found by the method of Newmark, each jump of its velocity would swing on, and stronger in every step.
struct Lagerziel {
  double nach;                   // at the end of the step
  std::optional<double> danach;  // and of the next one; none: it goes on with the acceleration that it had
};
Lagerziel lagerziel_bestimmen(double dt, int amplitude);  // factors of that amplitude
struct Lagerbewegung {
  double v, a;  // at the end of the step
};
Lagerbewegung lager_bewegen(double dt, double von, double a, const Lagerziel& ziel);

// In each step, before its first iteration: the velocities and accelerations with which moved supports, and what is rigidly tied
// to them, arrive at their new places.
void lager_fuehren();

}  // namespace korvex
