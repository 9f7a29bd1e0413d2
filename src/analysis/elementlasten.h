// Loads on an element, handed to its nodes by their shape functions: so the nodes do the same work as the load.
//
//     0 ---1/3--- 0       A pressure on the face of a ten-node tetrahedron rests on the middles of its edges. Equal shares
//      \         /        for the corners would add up to the same force, but the stresses beneath would be wrong by
//      1/3     1/3        several times the pressure.
//        \     /
//           0
//
//   for (const auto& [knoten, kraft] : flaechenlast_auf_knoten_projizieren(element, 2, druck)) ...
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

struct Knotenkraft {
  int knoten;
  Vektor kraft, moment{};
};

// A pressure pushes into a solid and against the normal of a shell; on the edge of a shell, towards its inside. Sides count
// as in seitenknoten_bestimmen (model/topologie.h). With large displacements it follows the surface.
std::vector<Knotenkraft> flaechenlast_auf_knoten_projizieren(int element, int seite, double druck);

// Mass times acceleration. A beam hangs between its ends, and pulls at them with moments too.
std::vector<Knotenkraft> schwerkraft_auf_knoten_projizieren(int element, const Vektor& beschleunigung);

// Length, area or volume and where its middle is, with the edges as bent as a run takes them.
struct Elementausdehnung {
  double groesse;
  Vektor mitte;
};
Elementausdehnung elementausdehnung_bestimmen(int typ, const int* knoten);

// What an element is made of: its volume, and the mass of that. A point mass has no volume.
void elementvolumen_und_elementmasse(int element, const int* knoten, float* volumen, float* masse);

}  // namespace korvex
