// Stresses at the nodes: each section (results/abschnitte.h) has the mean of what its elements say there, and the one with the
// largest von Mises stress is shown. Of a laminate it is the layer with the largest.
//
//   const int flaechen = knotenspannungen_bestimmen();      // 2 when the model has shells, else 1
//   float s[6];
//   knotenspannungen_zuweisen(knoten, 1, s);                // xx, yy, zz, xy, xz, yz
//   knotenspannungen_freigeben();
#pragma once

#include <span>

namespace korvex {

int knotenspannungen_bestimmen();
void knotenspannungen_bestimmen(std::span<const int> knoten);  // of these nodes alone
int knotenspannungen_flaechen();                               // what the last call returned, 1 before any
void knotenspannungen_freigeben();

// As it was found: six components, or for a node of shells alone the plane states (x, y, xy) of surface 1 and 2.
const float* knotenspannungen_lesen(int knoten, int feld = 0);  // 1: the second field of a random response

// As a tensor: a shell node shows the plane state of the given surface (1 or 2), every other node the same for both.
// Squared in a random response.
void knotenspannungen_zuweisen(int knoten, int flaeche, float* werte);

}  // namespace korvex
