// Elements with rotations that touch solids, which have none: whether they lie in one, or only end there.
//
//      |               liegt_im_volumen(2, knotenelemente_bestimmen());   // false: it leaves the solid
//      |2
//   ▓▓▓o▓▓▓
//   ▓▓▓|1▓▓            element 1 does: its nodes, and so all its edges, are those of one
//   ▓▓▓o▓▓▓
#pragma once

namespace korvex {

struct Knotenelemente;  // model/topologie.h

enum Drehbarkeit { UNBETEILIGT = 0, NICHT_DREHBAR = 1, DREHBAR = 2 };  // as bits of what meets at a node

// Solids have nodes without rotations, beams and shells those with them. Trusses, masses and whatever isn't a structure don't
// count.
Drehbarkeit drehbarkeit_bestimmen(int element);

// Every edge of the element lies in a solid: so do the faces of a skin, also on the two halves of a pyramid.
bool liegt_im_volumen(int element, const Knotenelemente& elemente);

}  // namespace korvex
