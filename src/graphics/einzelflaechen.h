// Faces one by one, in every style that the settings know: for pictures that the arrays of graphics/haut cannot show, and for
// the sections of the cutting plane.
#pragma once

namespace korvex {

// Slot 613. Any other value: thick edges in the colours of the faces, nothing between them.
enum Flaechenart { SCHATTIERT = 1, WEISS = 2, DUENNE_KANTEN = 3 };

// Slot 543, how results of nodes are shown: colours that run from corner to corner, below -1 in that many cells along each
// edge, or grey faces. Any other value: flat bands.
enum Aufloesung { ECKFARBEN = -1, GRAU = 999 };

void einzelflaechen_zeichnen(bool fuellen, bool kanten);
void schnittflaechen_zeichnen();

}  // namespace korvex
