// Which bodies go on together from iteration to iteration, since they press each other.
//
//     ▼ ▼ ▼         ┌─────┐
//    ┌─────┐     ───┴─────┴───     Here are two groups. The ground below both hardly moves, and is in none: what one of them does
//    └░░░░░┘      ▲         ▲      must not depend on the other.
//   ═════════════════════════════
#pragma once

#include <vector>

#include "model/laufzustand.h"

namespace korvex {

// After the first solve of a step: `weg` is what it adds.
std::vector<Iterationsgruppe> iterationsgruppen_bilden(const double* weg);

}  // namespace korvex
