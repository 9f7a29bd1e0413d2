// Refines single elements: halves all of their edges, or cuts them into layers. Neighbours share the new nodes.
//
//   Zerlegung z = zerlegung_beginnen();
//   for (int e : gewaehlte) element_zerlegen(z, e, 2, 1.f, ALLE_KANTEN);
//   rand_anpassen(z, alte_elementanzahl);      // editing/randanpassung.h
//   zerlegung_abschliessen(z);                 // the divided elements are gone
//
// No node is left loose: all new ones are held as those around them, and at neighbours that were not divided they are tied
// (mesh/netzrand.h). A change that makes elements give up nodes ends there as well.
#pragma once

#include <vector>

namespace korvex {

struct Zerlegung {
  int knotennummer, elementnummer;  // the last ones in use
  std::vector<int> zwischen;        // new nodes, and given up ones, with those between which they lie (editing/lagerung.h)
  std::vector<int> aufgegebene;     // the latter alone: they go unless something needs them
};
Zerlegung zerlegung_beginnen();
void zerlegung_abschliessen(const Zerlegung& zerlegung);

// Divides the element and marks it with GEWAEHLT; its parts take the next numbers. It stays as it is, unmarked, when its
// type has no division (quadratic types, pyramids and masses; for layers all but quadrilaterals, wedges and hexahedra), when
// it is to be halved and names a node twice, or when there would be fewer than two layers.
//
//   kante 1 cuts the edges along 1-2, 2 those along 2-3, 3 those along 1-5; a wedge is always cut along 1-4. The last layer
//   is `verzerrung` times as thick as the first.
//   ALLE_KANTEN halves; a division of 0 then leaves the height of wedges and hexahedra undivided.
constexpr int ALLE_KANTEN = 0;
void element_zerlegen(Zerlegung& zerlegung, int element, int teilung, float verzerrung, int kante);

// Nodes between two others, the newest first; 0 = none. An edge has its smaller node first, the middle of a face stands
// under its smallest corner and the one across.
int zwischenknoten_bestimmen(int knoten1, int knoten2);
void zwischenknoten_speichern(int knoten1, int knoten2, int zwischen);
int kantenknoten_bestimmen(int ecke1, int ecke2);  // in any order

// The node in the middle of an edge (2 corners), a face (4, in their order) or a solid (8). That of a solid is always new.
int mittelknoten_bestimmen(Zerlegung& zerlegung, int anzahl, const int* ecken);

}  // namespace korvex
