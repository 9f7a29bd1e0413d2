// Refines single elements: halves all of their edges, or cuts them into layers. Neighbours share the new nodes.
//
//   schurzeiger_erzeugen(knoten_anzahl());                   // the nodes between, see model/nummerierung.h
//   schurfeld_erzeugen(0);
//   int k = maximale_knotennummer_bestimmen(), e = maximale_elementnummer_bestimmen();
//   for (int i : gewaehlte) element_zerlegen(i, 2, 1.f, 0, &k, &e);
//   rand_anpassen(alte_elementanzahl, &k, &e);               // model/randanpassung.h
//   schurfeld_loeschen(), schurzeiger_loeschen();
//   markierte_elemente_und_mpc_loeschen();                   // the divided ones
//
// Halving is meant while the dialog HALBIEREN is open, layers otherwise.
#pragma once

namespace korvex {

constexpr int HALBIEREN = 32130;  // dialog key

// Divides the element and marks it with GEWAEHLT; its parts take the next numbers. It stays as it is, unmarked, when its
// type has no division (quadratic types, pyramids and masses; for layers all but quadrilaterals, wedges and hexahedra), when
// it is to be halved and names a node twice, or when there would be fewer than two layers.
//
//   kante 1 cuts the edges along 1-2, 2 those along 2-3, 3 those along 1-5; a wedge is always cut along 1-4. The last layer
//   is `verzerrung` times as thick as the first.
void element_zerlegen(int element, int teilung, float verzerrung, int kante, int* knotennummer, int* elementnummer);

// Its two steps: the new nodes {n, nodes}, 0 where there is none, then the parts. For layers the list holds the first new
// node of each edge. Halving with a division of 0 leaves the height of wedges and hexahedra undivided.
constexpr int punktlistenwoerter = 20;
void zwischenknoten_ermitteln(int element, int* punkte, int teilung, float verzerrung, int kante, int* knotennummer);
void zerlegungselemente_ermitteln(int element, const int* punkte, int teilung, int* elementnummer);

// Nodes between two others, the newest first; 0 = none. An edge has its smaller node first, the middle of a face stands
// under its smallest corner and the one across.
int zwischenknoten_bestimmen(int knoten1, int knoten2);
void zwischenknoten_speichern(int knoten1, int knoten2, int zwischen);
int kantenknoten_bestimmen(int ecke1, int ecke2);  // in any order

// The node in the middle of an edge (2 corners), a face (4, in their order) or a solid (8). That of a solid is always new.
int mittelknoten_bestimmen(int anzahl, const int* ecken, int* knotennummer);

}  // namespace korvex
