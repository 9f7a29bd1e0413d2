// What can be seen of the model: the display faces (model/geometrie.h), and which of their edges are drawn.
//
//   elementshow_setzen(17, -1);
//   oberflaechen_bestimmen();   // after every change of elements, their show words or colours
//
//   4---4---3   A record reads {element, colour + 100 x edge bits, nodes 1 to 4}; edge 3-1 of a triangle has bit 4.
//   8       2   An edge is not drawn where exactly one other face of the same kind goes on across it and bends by less
//   1---1---2   than the face angle. Lines and points have no edge bits.
#pragma once

#include <vector>

#include "model/geometrie.h"
#include "model/topologie.h"

namespace korvex {

void oberflaechen_bestimmen();
void oberflaechen_ermitteln();      // the list alone, without edge bits
void darstellung_flaechenkanten();  // the edge bits alone, after a change of the face angle

// 3 or 4; 0 for lines and points, which no search over faces looks at.
inline int oberflaechenecken(const int* flaeche) { return flaeche[5] ? 4 : flaeche[4] ? 3 : 0; }
void oberflaechennormale(const int* flaeche, float* normale);  // unit length

// Display faces at each node, in two passes as elementanzahl_pro_knoten, or in one call.
int oberflaechenanzahl_pro_knoten(int durchgang, int* start, int* liste);
using Knotenflaechen = Knotenelemente;
Knotenflaechen knotenflaechen_bestimmen();

// Calls f(face) for every display face that holds both nodes, in ascending order.
template <class Funktion>
void kantenflaechen_besuchen(const Knotenflaechen& tabelle, int knoten1, int knoten2, Funktion f) {
  const int *a = tabelle.am_knoten(knoten1), *b = tabelle.am_knoten(knoten2);
  const int *ende_a = a + *a + 1, *ende_b = b + *b + 1;
  for (++a, ++b; a != ende_a && b != ende_b;) {
    if (*a == *b) f(*a);
    const int kleinere = *a < *b ? *a : *b;
    while (a != ende_a && *a == kleinere) ++a;
    while (b != ende_b && *b == kleinere) ++b;
  }
}

// The display faces that hang together with this one across edges that are not drawn: itself, then outwards.
std::vector<int> flaechen_ueber_flaechenwinkel(int flaeche);

}  // namespace korvex
