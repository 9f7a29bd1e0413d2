// The analysis loop: time steps, and in each step iterations until nothing moves any more.
//
//   T = 1, dt = 0.3: steps at 0.3, 0.6, 0.9 and 1.0
//
//   iteration:  system_aufbauen ─► solve ─► node values ─► log ─► at rest?        analysis/aufbau, loesung, rechenprotokoll
//   step:       iterations ─► history ─► results
//
// What the degrees of freedom stand for is the business of analysis/physik.
#pragma once

#include "analysis/iteration.h"

namespace korvex {

int fluid_struktur();  // the error count

// 1 when no displacement grows by more than 1e-6, beyond 1 by a millionth of the largest, and never by more than 1e-5 of it; and
// no flow or temperature changes by more than a millionth of the largest.
int konvergenz_pruefen(const Iterationsbericht& bericht);

}  // namespace korvex
