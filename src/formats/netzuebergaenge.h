// Quadratic elements beside linear ones, as other programs write them: where a mesh gets coarser, or where nodes in the middle of
// edges are left out.
//
//   o-------o---o      Only the quadratic element on the right has the node x. It would come loose from the left one, so it
//   |       |   |      becomes a hanging node (mesh/netzrand.h), as when the window makes one of two neighbours quadratic.
//   |       x   x
//   |       |   |      A skin of shells on solids stays as it is: it has no say in how these bend.
//   o-------o-x-o
//
// So does the middle of a tetrahedron's edge that runs across a side with four corners, linear or quadratic.
#pragma once

namespace korvex {

void netzuebergaenge_binden();  // ends the reading of a model; what hangs already stays so

}  // namespace korvex
