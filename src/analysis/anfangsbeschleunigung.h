// What a load that is there from the first moment does to a part at rest: it moves at once, before it has gone anywhere.
//
//   load  ┌─────────      a(0) = M⁻¹ (f(0) - K u(0) - C v(0))
//   ──────┘               without it every later step would carry an error that only falls with the step, not with its square
//         0       t
#pragma once

namespace korvex {

// Before the first step of a transient run. One that goes on from another keeps the accelerations that it has read.
void anfangsbeschleunigung_bestimmen();

}  // namespace korvex
