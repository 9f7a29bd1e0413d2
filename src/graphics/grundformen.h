// What every layer of the 3D view draws with: places of nodes, colours, arrows, frames of elements, lines of couplings.
//
//   info_farbe(INFO_NEU);                   // blue: what the dialog is about to create
//   viewer_info_element(17, 1);             // the element's edges, and its number in the middle
//   info_farbe(INFO_GEWAEHLT);
//   info_knoten(4711);
//   pfeil_zeichnen(ort(4711), ort(4711) + symbolgroesse() * richtung, 3);    // with a blue head
//
// All of them draw with the current pen and leave it as it was, unless they are there to set its colour.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "graphics/zeichenliste.h"

namespace korvex {

// Where a node is drawn: displaced while a result of a deformed shape is shown, otherwise its place in the model.
const float* zeichnen_knotenkoordinaten(int knoten);
bool verformt_gezeichnet();
Vektor ort(int knoten);  // the same; `nirgends` for a node that does not exist
Vektor mittelpunkt(std::span<const Vektor> orte);

// Colours. An index that is none leaves the pen as it is.
Farbe hintergrundfarbe();
Farbe femfarbe(int farbe);  // 1 to 15
Farbe elementfarbe(int farbe, Farbe sonst = {});
void elementfarbe_setzen(int farbe);  // colour index of a property, with the alpha that transparent faces have
enum Infofarbe { INFO_ZUG, INFO_GEWAEHLT, INFO_NEU, INFO_WEG, INFO_NEBENBEI };  // dark red, red, blue, teal, magenta
void info_farbe(int code);

// A shaft and a cone; the circular arrow runs half way around its axis, whose length is its radius. The colour code is that
// of the head: 0 the pen's, 1 green, 2 red, 3 blue, 4 cyan.
//
//      ----------------|>          ,--.
//   tail       0.8 length  tip    <    '  seen from the axis' tip
//                                  '  |
struct Pfeilrahmen {
  Vektor d, u, w;  // along the arrow, and two across it: a turn from u to w is positive about d
  double laenge;
};
Pfeilrahmen pfeil_matrix(const Vektor& fuss, const Vektor& spitze);
void pfeil_zeichnen(const Vektor& fuss, const Vektor& spitze, int farbcode = 0);
void kreispfeil_zeichnen(const Vektor& fuss, const Vektor& spitze, int farbcode = 0);
double symbolgroesse();  // a length in the model that stays the same on the screen: 0.25 of it is an overlay's arrow

// The edges between the corners of an element type, switched off or not, or the point of a point mass.
void elementrahmen(int typ, std::span<const Vektor> ecken);
void info_element(int typ, const int* knoten);  // {n, nodes}

// With labels: a node's number; of an element 1 its number, 2 those of its nodes and a dot on the first, 3 both.
// Nodes, elements and constraints that do not exist are left out.
void info_knoten(int knoten);  // pulled towards the eye by the info shift
void info_knoten(int knoten, float vorgezogen);
void viewer_info_knoten(int knoten, int beschriftung);
void viewer_info_element(int element, int beschriftung);
void viewer_info_elementseite(int element, int seite, int beschriftung);
void info_mpc(int mpc);

// A side as numbered by seitenknoten_ohne_physik_bestimmen (model/topologie.h), or the edge of a shell as a pressure names it, 11
// to 14: {n, corners}; and its frame.
std::array<int, 5> seitenecken(int modus, int element, int seite);
std::vector<Vektor> info_elementseite(int modus, int element, int seite);

// CAD geometry: a curve, or the border of a face. The edges are pairs of points.
std::vector<Vektor> geometriekanten(int geometrie);
void info_geometrie(int geometrie);

// An element, or the constraint of the negated number: the mean of its nodes, or its reference node.
Vektor info_elementmittelpunkt(int teil);

// Couplings join their reference node to the centre of the others: by a line, or, when they couple rotations, by an arc about
// a coordinate axis. `paare` is {2 n, node, weight, node, weight, ...}, the reference node first.
Vektor kopplungsmitte(const int* paare);
std::vector<Vektor> kopplungslinie(int typ, int achse, const int* paare);  // its corners, from the reference node
void kopplung_zeichnen(int typ, int achse, const int* paare);

// Offered, and not called yet.
void info_erster_knoten_markieren(int teil);

}  // namespace korvex
