// Stresses at the nodes: the mean of what the elements around a node say there.
//
//   const int flaechen = knotenspannungen_bestimmen();      // 2 when the model has shells, else 1
//   float s[6];
//   knotenspannungen_zuweisen(knoten, 1, s);                // xx, yy, zz, xy, xz, yz
//   knotenspannungen_freigeben();
//
// Where kinds of elements meet, solids speak before shells, and shells before beams and trusses; a node of beams and
// trusses alone shows nothing. A truss node shows the largest stress of its trusses, not their mean.
#pragma once

#include <span>

namespace korvex {

int knotenspannungen_bestimmen();
void knotenspannungen_bestimmen(std::span<const int> knoten);  // of these nodes alone, not squared in a random response
int knotenspannungen_flaechen();                               // what the last call returned, 1 before any
void knotenspannungen_freigeben();

// The mean as it stands: six components, or for a shell node the plane states (x, y, xy) of surface 1 and surface 2.
const float* knotenspannungen_lesen(int knoten);

// As a tensor: a shell node shows the plane state of the given surface (1 or 2), every other node the same for both.
void knotenspannungen_zuweisen(int knoten, int flaeche, float* werte);

}  // namespace korvex
