// How well the corners of single triangles and quadrilaterals are shaped, wherever they lie in space.
//
//   maximaler_elementwinkel(std::array{a, b, c, d}) < -0.9      // a corner is almost flat, or the element is warped
#pragma once

#include <span>

#include "model/vektor.h"

namespace korvex {

// Offered, and not called yet.
double viewer_stlelement_kleinste_kantenlaenge(const Vektor& a, const Vektor& b, const Vektor& c);

// The cosine of the largest angle at a corner. A quadrilateral whose angles don't add up to a full turn is warped or has a
// corner that points inwards: -2.
constexpr double verwunden = -2;
double maximaler_elementwinkel(std::span<const Vektor> ecken);

// Which diagonal leaves the better triangles: 1 is a-d, 2 is b-c.
//
//      c ----- d
//      |       |
//      a ----- b
int winkel_ueberpruefen(const Vektor& a, const Vektor& b, const Vektor& c, const Vektor& d);

}  // namespace korvex
