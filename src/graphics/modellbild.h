// The model in the picture: background, faces with their edges, beams, point masses, constraints and nodes.
//
//   zeichnenHintergrund(1);      // with the gradient
//   FEM_zeichnen();
//   Geometrie_zeichnen();        // the CAD geometry
#pragma once

namespace korvex {

void zeichnenHintergrund(int verlauf);
void FEM_zeichnen();
void Geometrie_zeichnen();

}  // namespace korvex
