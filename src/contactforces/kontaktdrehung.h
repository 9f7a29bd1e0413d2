// Contact forces turn with the face that they stand on, and move over it with their node. The matrix knows neither:
//
//        ↓ ↓ ↓                     ↙ ↙ ↙    the plate turns, and with it the forces on what lies below. Where that gives way
//     ━━━━━━━━━━━             ━━━━━━━━━━━   sideways, an iteration without this goes too far, each one further than the last
//      ▓▓▓▓▓▓▓▓▓                ▓▓▓▓▓▓▓▓▓
#pragma once

namespace korvex {

// What a way adds to the forces of all places, both by degree of freedom. Faces with nodes in the middles of their edges are left
// out: they take more iterations.
void kontaktdrehung_addieren(const double* weg, double* kraft);

}  // namespace korvex
