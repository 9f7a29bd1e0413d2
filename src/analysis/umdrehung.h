// Rotation vectors that have gone more than half way round, under NONLINEAR STRAIN.
//
//   the node has turned by    0        pi       2 pi      3 pi
//   length of its vector      0 ----> pi|-pi ----> 0 ----> pi|-pi
//
// The same turn has a vector that leads there the other way round. Without it the vector would only grow longer, and at 2 pi no
// change of it turns the node about an axis across it: the part would seem rigid there.
#pragma once

namespace korvex {

// After each iteration of a static run: it may throw the nodes of a slender beam round by several turns, and the next one finds
// them in balance there.
void ueberdrehungen_abziehen();

// When a step has ended. Velocities and accelerations of the vector go with it. Nodes whose rotations are prescribed or coupled
// keep theirs, since others count with them.
void umdrehungen_abziehen();

}  // namespace korvex
