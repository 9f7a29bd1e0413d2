// Rotations that nothing holds.
//
// A node of a flat shell may spin about the normal without any force. Where the normal is no global axis, the node's three
// rotations all have stiffness, and elimination would leave one pivot that is nothing but rounding. So while the matrix is
// factorised, one rotation of such a node is held. A direction without stiffness is linked to nothing, and the solution
// stays the same: the rotation held is 0 in it. Who solves step by step holds it until the last one, or rounding would let it
// grow.
//
//   const std::vector<Haltewert> halt = freie_drehungen_halten(K);   // changes its diagonal
//   ...                                                             // factorise K
//   halt_loesen(halt);                                              // K is what it was
#pragma once

#include <vector>

namespace korvex {

struct Haltewert {
  double *eintrag, wert;  // place in the matrix and the value that belongs there
  int knoten, drehung;    // rotation 0, 1 or 2 of this node
};

std::vector<Haltewert> freie_drehungen_halten(double* matrix);
void halt_loesen(const std::vector<Haltewert>& halt);

// A node that can move without any other: one that is coupled to a line of others turns about it. Only a factor tells it and its
// direction, as who iterates meets neither unless a load moves it.
bool ein_knoten_beweglich(const double* matrix);

}  // namespace korvex
