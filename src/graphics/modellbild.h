// The model in the picture: background, faces with their edges, beams, point masses, constraints and nodes.
//
//   zeichnenHintergrund(1);      // with the gradient
//   FEM_zeichnen();
//   Geometrie_zeichnen();        // the CAD geometry
#pragma once

#include "graphics/zeichenliste.h"

namespace korvex {

inline constexpr Farbe verlauf_unten = farbton(0.5f, 0.7f, 0.7f);  // of the gradient, whose upper edge is white

void zeichnenHintergrund(int verlauf);
void FEM_zeichnen();
void Geometrie_zeichnen();
bool flaechen_undurchsichtig();  // nothing can be seen through one
bool flaechen_verdecken();       // nothing can be seen of what lies inside

}  // namespace korvex
