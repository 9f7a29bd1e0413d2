// What can be seen of the model: the display faces (model/geometrie.h), and which of their edges are drawn.
//
//   elementshow_setzen(17, -1);
//   oberflaechen_bestimmen();   // after every change of elements, their show words or colours
//
//   4---4---3   A record reads {element, colour + 100 x edge bits, nodes 1 to 4}; edge 3-1 of a triangle has bit 4.
//   8       2   An edge is not drawn where exactly one other face of the same kind goes on across it and bends by less
//   1---1---2   than the face angle: flat faces as a whole, quadratic ones at the middle of the edge, so that a hole is one
//               face however few elements stand round it. Lines and points have no edge bits.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "model/geometrie.h"
#include "model/topologie.h"

namespace korvex {

void oberflaechen_bestimmen();
void oberflaechen_ermitteln();      // the list alone, without edge bits
void darstellung_flaechenkanten();  // the edge bits alone, after a change of the face angle

// Three or four nodes; none for lines and points, which no search over faces looks at.
inline std::span<const int> oberflaechenecken(const int* flaeche) {
  return {flaeche + 2, flaeche[5] ? 4u : flaeche[4] ? 3u : 0u};
}
void oberflaechennormale(const int* flaeche, float* normale);  // unit length
void elementnormale(int element, float* normale);              // of a shell, likewise

// A quadratic face in pieces over its mid-side nodes, which are records like the face. Any other one is its own only piece, and
// so are all of them where nobody wants the middles.
//
//        3          4---7---3
//       / \         | /   \ |
//      6---5        8       6
//     / \ / \       | \   / |
//    1---4---2      1---5---2
struct Flaechenstuecke {
  std::size_t anzahl;
  std::array<std::array<int, 6>, 5> stuecke;
  std::array<int, 4> mitten;  // behind each corner of the face; zeros where it has none
  auto alle() const { return std::span(stuecke).first(anzahl); }
};
Flaechenstuecke oberflaechenstuecke(const int* flaeche, bool ueber_mitten);

// Display faces at each node, in two passes as elementanzahl_pro_knoten, or in one call.
int oberflaechenanzahl_pro_knoten(int durchgang, int* start, int* liste);
using Knotenflaechen = Knotenelemente;
Knotenflaechen knotenflaechen_bestimmen();

// The first display face or element at both nodes that fits, in ascending order; 0 = none.
template <class Bedingung>
int gemeinsames_suchen(const Knotenelemente& tabelle, int knoten1, int knoten2, Bedingung passt) {
  const std::span<const int> alle_a = tabelle.am_knoten(knoten1), alle_b = tabelle.am_knoten(knoten2);
  for (auto a = alle_a.begin(), b = alle_b.begin(); a != alle_a.end() && b != alle_b.end();) {
    const int links = *a, rechts = *b;
    if (links == rechts && passt(links)) return links;
    a += links <= rechts;
    b += rechts <= links;
  }
  return 0;
}
template <class Funktion>
void gemeinsame_besuchen(const Knotenelemente& tabelle, int knoten1, int knoten2, Funktion f) {
  gemeinsames_suchen(tabelle, knoten1, knoten2, [&f](int i) { return f(i), false; });
}

// Sides that only one of these elements (ascending) has: four corners of each free face of a solid, the last one 0 in a
// triangle; two nodes of each free edge of a shell.
std::vector<int> freie_seiten_der_auswahl(std::span<const int> elemente);
std::vector<int> aeussere_der_auswahl(std::span<const int> elemente);  // those with such a side, lines and points too

// The display faces that hang together with this one across edges where they bend by less than the face angle, whether such
// edges are drawn or not: itself, then outwards.
std::vector<int> flaechen_ueber_flaechenwinkel(int flaeche);

std::vector<int> bauteilflaechen_bestimmen();  // by display face the number of the group to which it belongs like this, from 1

}  // namespace korvex
