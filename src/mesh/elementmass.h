// Size and shape of single elements, from their type and counted node list {n, n nodes}.
//
//   elementvolumen_bestimmen(E_HEXAEDER8, elementknoten_lesen(e));   // unit cube: 1; inside out: -1
//
// For a face's node list take type E_DREIECK3 (three corners) or E_VIERECK4 (four).
#pragma once

#include <span>

#include "model/vektor.h"

namespace korvex {

// Length of lines, area of surfaces, signed volume of solids, 1 for a point mass.
float elementvolumen_bestimmen(int typ, const int* knotenliste);

// The signed volume of a solid whose corners are here.
double solidvolumen(int typ, std::span<const Vektor> ecken);

// Smallest and largest corner angle in degrees, longest over shortest edge, warp in degrees; {360, 0, 0, 0} for lines.
void extreme_elementwinkel_bestimmen(int typ, const int* knotenliste, float* ergebnis);

// Top and bottom of a wedge or a hexahedron are the same corners: a surface of an axisymmetric model.
bool solid_ist_flach(int typ, const int* knotenliste);

// Why a run refuses an element: angles that are too small or too large, edges that differ too much, a face that is folded. One
// bit for each limit that is passed, 0 = fit. The corners are those of the type, `wert` takes the four measures.
//
//   float wert[4];
//   if (gestaltfehler(E_TETRAEDER10, ecken, wert) & ZU_UNGLEICHE_KANTEN) ...      // wert[2] times as long
enum Gestaltfehler { ZU_KLEINER_WINKEL = 1, ZU_GROSSER_WINKEL = 2, ZU_UNGLEICHE_KANTEN = 4, ZU_VERWUNDEN = 8 };
int gestaltfehler(int typ, std::span<const Vektor> ecken, float* wert);

// Whether a beam lies along this vector, which then can't tell how its cross-section is turned.
bool balken_zeigt_in_richtung(const int* knotenliste, const Vektor& richtung);

// 1 when a beam lies along the orientation vector of its property, else 0.
void balken_orientierung_ueberprufen(int typ, int property, const int* knotenliste, float* ergebnis);

// liste: the corners {n, nodes} of a side. The middles of its edges are written behind them, the one between the first two
// corners first; returns how many there are.
int seitenmitten_anfuegen(int element, int* liste);

double bauteilgroesse();  // of the model in a run: the longest side of its box

// Offered, and not called yet.

// Moves every mid-side node of the model into the middle of its edge; returns the element count.
int kruemmung_der_zwischenknoten_entfernen();

}  // namespace korvex
