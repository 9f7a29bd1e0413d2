// Outward normals at the surface of the model.
//
//   const Normalenfeld normalen = lstdatei_normale_bestimmen();
//   normalen[4711]                                        // {0, 0, 1}; inside the body {0, 0, 0}
#pragma once

#include <array>
#include <vector>

#include "model/vektor.h"

namespace korvex {

using Normalenfeld = std::vector<std::array<float, 3>>;  // by node, from 1

// What holds a node: supports, equations within it, rigid couplings, ties.
struct Halt {
  int achsen = 0;       // of the model, a bit each
  Vektor schraeg = {};  // one more direction, of length 1
};
std::vector<Halt> halte_bestimmen();                      // by node, from 1
bool ist_gehalten(const Halt& h, const Vektor& normale);  // of length 1

// Where all corners of a side are held along its normal the part goes on, or is clamped: that is no surface.
//
//   ▒┌────────   the normal at this edge is that of the free side above, and no longer tilted by 45 degrees
//   ▒│
//
// Slot 941 may name a node set: only faces with one of its nodes count then.
Normalenfeld lstdatei_normale_bestimmen();

}  // namespace korvex
