// Faces that lean a little, in a linear run.
//
//       p  p  p  p  p
//    ┌─────────────────┐     A plate tilts by a hair, and its forces on the mat lean with it. They push the mat to the open side,
//    │  steel     _.-' │     the load presses beside its middle, and the plate tilts more: each iteration adds to it. But a
//    └───────.--''─────┘     linear run has no more than half of this effect, since its levers stay as they were drawn.
//     ░░░░░░░░ mat ░░░░  →
//
// Between stiff parts that ends by itself, and what leans pushes aside. Where it doesn't, laufzustand.kontakt.neigung_ruht: the
// faces of these bodies push as they were drawn, and what they lean counts only where it is much. So no more than a hundredth of
// a force is lost aside, which friction would hold as well.
#pragma once

#include "model/vektor.h"

namespace korvex {

// The normal that counts in place of `jetzt`, which the first of both faces has there. 0 = there is no other one.
Vektor ohne_neigung(const Vektor& jetzt, int flaeche, int andere);

}  // namespace korvex
