// Relative stress gradients at the surface: by which share the stress falls per unit of length on the way into the part.
//
//   sigma 100 ┌───────┐           chi = (1 - 50 / 100) / 2.5 = 0.2
//          50 │...2.5 │
//           0 │ - - - │  middle of a beam of height 10
//
//   const Knotengradienten g = lstdatei_knoten_spannungsgradient_bestimmen(normalen, spannungen);
//   g[4711][GR_MISES]
#pragma once

#include <array>
#include <vector>

#include "model/topologie.h"
#include "results/oberflaechennormalen.h"

namespace korvex {

enum Gradient {
  GR_GESAMT = 0,  // of the von Mises stress: through the part where there is a point behind the node, else by its derivative
  GR_11,          // in the frame of the surface
  GR_22,
  GR_12,
  GR_HAUPT1,  // of the two principal stresses in the surface
  GR_HAUPT2,
  GR_MISES,
  GR_QUERRICHTUNG  // which principal stress of a solid (1 to 3) stands on the surface
};
using Knotengradienten = std::vector<std::array<float, 8>>;  // by node, from 1

// Stresses of the nodes, from 1: a solid's tensor, or the plane states of a shell's two faces. A node of both is solid.
using Knotenspannungen = std::vector<std::array<float, 6>>;

// With slot 942 the free edges of shells get the steepest gradient in their plane.
Knotengradienten lstdatei_knoten_spannungsgradient_bestimmen(const Normalenfeld& normalen, const Knotenspannungen& spannungen);

// Shows the gradient that slot 631 asks for: 10, or 18 to 23 for the second to the seventh.
constexpr bool ist_gradient(int komponente) { return komponente == 10 || (komponente >= 18 && komponente <= 23); }
void standard_und_fkm_spannungsgradient_bestimmen(const Knotenspannungen& spannungen);

// In the plane of shells, from each node of a free edge inwards (GR_MISES).
void kantengradient_freier_rand(const Knotenelemente& elemente, const Knotenspannungen& spannungen, Knotengradienten& gradienten);
float ebene_vergleichsspannung(const float* s);  // of {x, y, xy}

// Offered, and not called yet.

// Marks for the partner's display of shells (slot 805): nodes get the class of their elements, solids before shells; 0 clears.
constexpr int MARKE_SOLID = 4, MARKE_SCHALE = 7;
int schreiben_bestimmen(int element);
void schalenknoten_fuer_gradient_markieren(int flag);

}  // namespace korvex
