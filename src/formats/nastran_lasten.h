// Rigid elements, equations, supports and loads of a bulk-data deck.
#pragma once

#include "formats/nastran_knoten.h"

namespace korvex {

void nastranrbe_einlesen(const Knotensysteme& systeme);  // RBE2, RBE3, RBAR and MPC
void nastranrandbedingungen_einlesen(const Knotensysteme& systeme);

// The face of a pressure and the two nodes by which PLOAD4 names it, in the record {n, 61, element, face, amplitude,
// pressure, G1, G3 or G4}. Mode 1 finds the face of the nodes, 0 = none; mode 0 the nodes of the face. They are external
// numbers, 0 = left out.
//
//       8------7      G1 and G3 are opposite corners of a quadrilateral: 1 and 6 give face 3.
//      /|     /|      A wedge names a triangle by one corner alone, a tetrahedron by a corner G1 and the node G4 that
//     5------6 |      lies opposite the face.
//     | 4----|-3      A side of a pyramid is named by both ends of its lower edge, the base by one corner.
//     1------2        Shells have face 1.
void pload4_seite_zuweisen(int modus, int* last);

// A pressure of PLOAD4 pushes a shell along its normal, one of the store against it. Into solids both push alike.
float pload4_vorzeichen(int element);

}  // namespace korvex
