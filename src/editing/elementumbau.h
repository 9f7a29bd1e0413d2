// Rebuilds elements: with or without mid-side nodes, two triangles as one quadrilateral, and what is left of an element
// whose nodes have fallen together.
#pragma once

#include <span>

#include "editing/elementzerlegung.h"

namespace korvex {

// Converts the elements that the journal entries of this key list. They keep their index, and with it their sets and loads;
// they share their mid-side nodes with each other and with neighbours that have some already.
enum Typumwandlung { ZU_QUADRATISCH = 32210, ZU_LINEAR = 32215 };
void element_typ_modifizieren_speichern(int key);

// Before elements are replaced by linear ones. Their mid-side nodes leave their sets and couplings; when the change is finished
// they hang on these elements where a neighbour keeps them (mesh/netzrand.h), or go when nothing else needs them.
void kantenmitten_aufgeben(Zerlegung& zerlegung, std::span<const int> elemente);

// Whether a point load stands at a mid-side node of these elements: without it the load would be lost.
bool kantenmitten_belastet(std::span<const int> elemente);

// Whether a pressure acts on an edge of these sheets. With a node in its middle an edge bears none.
bool kanten_unter_druck(std::span<const int> elemente);

// Whether a mid-side node of these elements stands beside the line between its corners. Without it a rounding gets corners, and
// the more one refines these, the higher is their stress.
bool kantenmitten_gebogen(std::span<const int> elemente);

// Two triangles with a common edge, in words 1 and 2 of the record:
//
//   a3---a2     mode 1   returns 1 when they are such, else 0
//   |  /  |     mode 2   writes the quadrilateral with number and property of the first and marks both with GEWAEHLT
//   a1---b      mode 3   puts its nodes a1, b, a2, a3 into words 4 to 7
int benachbarte_dreiecke(int modus, int* satz);

// Pairs the marked triangles that together come closest to a rectangle, and lists the pairs in one journal entry with this
// key. What has a partner loses its mark.
int ausgewaehle_dreiecke_zu_vierecken_vereinen(int key);

// An element, or minus a constraint, that names a node twice.
int element_ist_degeneriert(int element);

// A constraint names each node once, with the sum of its weights. A quadrilateral with a collapsed edge becomes a triangle, a
// hexahedron with a collapsed side a wedge. The old element, and whatever cannot be mended, is marked with GEWAEHLT for deletion.
// Returns whether anything is left of it.
bool degenerierte_elmente_bearbeiten(int element);

}  // namespace korvex
