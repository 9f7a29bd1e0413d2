// Nodes on a side of an element that doesn't know them: its neighbour was refined, it was not.
//
//   o-------o---o      x has no part in the left element and would come loose there. It is tied to the corners
//   |       |   |      of that side, with the weights of its place.
//   |       x---o
//   |       |   |      All lists are {node, n, the nodes between which it lies}, as zwischenknoten_lagern has them.
//   o-------o---o
//
//   element_markieren(17, GEWAEHLT);
//   const std::vector<int> zwischen = raender_loesen();                 // element 17 is gone
//   zwischenknoten_lagern(raender_binden(zwischen, zwischen.size()));   // tied, or held as the nodes around it: never both
//
// Only what came up between the nodes of a side can hang on it: parts that touch, and the faces of a crack, stay apart. Where
// two layers meet three, the nodes of the finer side follow.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "model/topologie.h"

namespace korvex {

// Deletes the marked elements and constraints, and all of these ties with them. Tells what they held.
std::vector<int> raender_loesen();

// Ties what hangs and returns the rest, as far as elements use it. What was loosened comes first in the list; from `neue_ab` on
// follow the nodes that new elements have brought, or old ones given up.
std::vector<int> raender_binden(std::span<const int> zwischen, std::size_t neue_ab);

// Between zerlegung_beginnen and the first division: neighbours take the nodes in the middle of their edges and faces.
void haengende_knoten_eintragen();

std::vector<bool> haengende_knoten();  // by node

// The elements at each node, and those on whose side it hangs.
Knotenelemente knotenelemente_mit_raendern();
bool ist_netzrand(int mpc);

}  // namespace korvex
