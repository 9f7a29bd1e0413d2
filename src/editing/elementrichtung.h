// The node order of elements, and with it the way they face: shells are turned over, solids laid onto another of their sides.
//
//       8------7           3------4      places in the node list, before and after: the upper face
//      /|     /|          /|     /|      has become the bottom one
//     5------6 |   ==>   2------1 |
//     | 4----|-3         | 7----|-8
//     |/     |/          |/     |/
//     1------2           6------5
//
// A load or a wall on a side stays where it is: its side number follows. A pressure on a shell acts along the shell's normal
// and turns with it.
#pragma once

#include <span>
#include <vector>

namespace korvex {

void schalen_umdrehen(std::span<const int> schalen);

// What lays three nodes of a solid onto its bottom face, and its neighbours of the same property likewise, layer by layer:
// pairs of an element and its number of steps. Empty when no hexahedron or wedge has all three in one face.
std::vector<int> ausrichtung_bestimmen(std::span<const int, 3> knoten);
void elemente_ausrichten(std::span<const int> paare);

// One of these steps, on a node list {n, nodes}. After the steps 0, 1, ... up to 5 each face of a hexahedron has been at the
// bottom once; a wedge has two states.
void ausrichtungselement_drehen(int schritt, int typ, int* knoten);

}  // namespace korvex
