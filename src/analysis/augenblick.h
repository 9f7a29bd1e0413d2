// Motion that changes at once, before anything has gone anywhere:
//
//   f ┌──────   a load that is there from the first moment:   a = M⁻¹ (f - K u - C v)
//   ──┘
//   ▓▓▓→ ▓▓▓    bodies that meet in the next step: their surfaces get there, and go on at one speed
//
// Without the first a transient run would be wrong by half a step; without the second the surfaces would bounce at every step.
//
// A force counts half at the beginning and half at the end of a step. Between bodies that part it would push for half a step
// too long, and they would fly off with energy that nobody gave them. So contact forces F count at the end alone, c = M⁻¹ F:
//
//   u(new) = u + dt v + dt²/4 (a + a(new)) + dt²/2 c       v(new) = v + dt/2 (a + a(new)) + dt c
//
// which never adds energy. The solver, who knows nothing of it, finds F / (2 beta) in place of F.
#pragma once

#include <optional>

namespace korvex {

// The time after which accelerations begin, of a step. Swings that the steps can follow have hardly set off. Faster ones have
// given way to the load and rest: they would go to and fro with the steps for ever.
constexpr double anlauf = 0.03;

void augenblick_rechnen(int schritt);  // before each time step, the first is 1
void beruehrung_abrechnen();           // behind it: forces, reactions and accelerations become the true ones
void pendeln_melden();                 // and behind that: once, a warning of a part that goes to and fro with the steps
void aufschaukeln_melden();            // the same of one whose fastest swings grow, since it turns far and nothing damps them
void kurze_stoesse_melden();           // at the end: a hit that steps are too long for

// A support goes where it has to. Its acceleration is constant during the step, and the one that leads it on to its next place.
// Found by the method of Newmark, each jump of its velocity would swing on, and stronger in every step.
struct Lagerziel {
  double nach;                   // at the end of the step
  std::optional<double> danach;  // and of the next one, if that is as long; none: it goes on with the acceleration that it had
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
