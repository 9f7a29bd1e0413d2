// The ties of nodes that a neighbour doesn't know (mesh/netzrand.h), made anew after every change of the mesh.
//
//   element_markieren(17, GEWAEHLT);
//   raender_erneuern();                        // element 17 is gone, and who hung there is free
//
// Only what came up between the nodes of a side can hang on it: parts that touch, and the faces of a crack, stay apart. Where
// two layers meet three, the nodes of the finer side follow. A hanging node is held like any other: its tie gives way.
#pragma once

#include <span>
#include <vector>

namespace korvex {

// Deletes the marked elements and constraints, and makes all ties anew. `neue`: further nodes that may hang, which elements have
// brought or given up. They are held as those around them, and so is who hangs no longer. `vorhandene`: likewise, but they were
// there before and keep what holds them. Returns all that were in question.
std::vector<int> raender_erneuern(std::span<const int> neue = {}, std::span<const int> vorhandene = {});

// Between zerlegung_beginnen and the first division: neighbours take the nodes in the middle of their edges and faces.
void haengende_knoten_eintragen();

}  // namespace korvex
