// A body that nothing holds, under loads that are not in balance. It accelerates as a whole, and its inertia balances them:
//
//   load ──►█████████████     a
//           ◄ ◄ ◄ ◄ ◄ ◄ ◄    ──►
//
//   inertia_relief_ausgleichen();                // assembled: bvek is balanced, and supports that carry nothing hold the body
//   ...                                          // solve for x
//   inertia_relief_starrbewegung_abziehen(x);    // what is left is deformation alone
//
// Over time the masses hold the body themselves: balanced loads deform it, and its centre of gravity rests.
//
// Where supports hold some of its motions all the same, as at a plane of symmetry, they bear the load. The rest is balanced.
#pragma once

namespace korvex {

bool inertia_relief_verlangt();  // by the deck, and the run balances forces: one with modes has none

void inertia_relief_ausgleichen();
void inertia_relief_starrbewegung_abziehen(double* x);

}  // namespace korvex
