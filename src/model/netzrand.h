// Nodes on a side of an element that doesn't know them: its neighbour was refined, it was not.
//
//   o-------o---o      x has no part in the left element and would come loose there. It is tied to the corners
//   |       |   |      of that side, with the weights of its place.
//   |       x---o
//   |       |   |      All lists are {node, n, the nodes between which it lies}, as zwischenknoten_lagern has them.
//   o-------o---o
//
//   element_markieren(17, GEWAEHLT);
//   raender_erneuern();                        // element 17 is gone, and who hung there is free
//
//   for (const auto& [mpc, freiheitsgrade] : wirksame_raender())
//     rbe3_zu_kopplungen_umwandeln(0, mpc, freiheitsgrade);
//
// Only what came up between the nodes of a side can hang on it: parts that touch, and the faces of a crack, stay apart. Where
// two layers meet three, the nodes of the finer side follow. A hanging node is held like any other: its tie gives way.
#pragma once

#include <span>
#include <vector>

#include "model/topologie.h"

namespace korvex {

// Deletes the marked elements and constraints, and makes all ties anew. `neue`: further nodes that may hang, which elements have
// brought or given up. They are held as those around them, and so is who hangs no longer. `vorhandene`: likewise, but they were
// there before and keep what holds them. Returns all that were in question.
std::vector<int> raender_erneuern(std::span<const int> neue = {}, std::span<const int> vorhandene = {});

// What each tie hands on, as bits of the degrees of freedom. One that a support, a given value or another coupling has is none
// of them. Where only beams use the node it is nothing: a beam bends between its ends. In a flow the pressure stays free.
//   `vergeben`   by node, what other couplings lead; empty = what those of the model name
constexpr int RANDTEMPERATUR = 1 << 9;  // behind all others, wherever a node has it
struct Randbindung {
  int mpc, freiheitsgrade;
};
std::vector<Randbindung> wirksame_raender(std::vector<int> vergeben = {});

// Between zerlegung_beginnen and the first division: neighbours take the nodes in the middle of their edges and faces.
void haengende_knoten_eintragen();

std::vector<bool> haengende_knoten();  // by node

// The elements at each node, and those on whose side it hangs.
Knotenelemente knotenelemente_mit_raendern();
bool ist_netzrand(int mpc);

}  // namespace korvex
