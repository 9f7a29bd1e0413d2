// Makes round beams thick where they bear much and thin elsewhere; the volume of all together stays.
//
//   ▌================  F          ▌███▇▇▇▆▆▆▅▅▄▄▃▂  F        bent by a moment M: r ~ M^(1/3)
//
//   radius_optimierung_anpassen();   // after the displacements of an iteration; does nothing where none is asked for
#pragma once

namespace korvex {

void radius_optimierung_anpassen();

}  // namespace korvex
