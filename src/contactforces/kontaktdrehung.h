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

// A round hollow pushes whoever slides in it back to its bottom, the more so the more it carries:
//
//     \    o →  /       In a linear run a roller that turns in its saddle moves straight on at its lowest point, as if it grew.
//      `-.___.-'        Without this, next to no force turns it farther than anything else moves.
//
// The stiffness comes from the forces of the last iteration, and holds back the way of the next one alone: at rest it carries
// nothing. So the result stays the same, but for what the rounding of the places moves in each iteration.
void mulden_versteifen(double* matrix);

}  // namespace korvex
