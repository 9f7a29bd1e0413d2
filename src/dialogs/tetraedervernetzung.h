// The dialog that fills surfaces offers tetrahedra alone. With the switch set it also offers to fill with hexahedra first.
//
//   viewer_hexaeder_vernetzung(1);     // from the next opening on
//   viewer_hexaeder_vernetzung(-1);    // tells the switch
#pragma once

namespace korvex {

// Offered, and not called yet.
int viewer_hexaeder_vernetzung(int wert);

}  // namespace korvex
