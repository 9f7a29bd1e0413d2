// A flow follows the structure in it: a coarse mesh between the coupled nodes takes the others along.
//
//   +---------------------+     +: corners of a box around the flow, which stay
//   |\    ________       /|     o: coupled nodes, each at its place between nodes of the structure
//   |  o─'        `─o     |     every other node keeps its place in its triangle or tetrahedron of the coarse mesh
//   |/       . .       \  |
//   +---------------------+
//
//   fsi_hintergrundnetz_erzeugen();        // once, when the nodes have their order
//   fsi_hintergrundknoten_anpassen();      // after each iteration
//   laufzustand.stroemung.netzweg[k]       // where node k is now, from its place in the model
#pragma once

namespace korvex {

void fsi_hintergrundnetz_erzeugen();
void fsi_hintergrundknoten_anpassen();

}  // namespace korvex
