// Rubber in elements with one point. What stabilises them is as stiff as the rubber was when the time step began: did it follow
// every iteration, the tangent would not know of it, and the iterations would run away where the rubber is pressed hard.
//
//   gummi_vorbereiten();              // before every assembly, alone
//   gummimatrix_bestimmen(e, dn, D);  // from any thread
//   gummischritt_melden();            // after a run or a load case
#pragma once

#include "elements/volumen_punkt.h"

namespace korvex {

void gummi_vorbereiten();
void gummimatrix_bestimmen(const Volumenelement& e, const double (*dn)[3], double* materialmatrix);
void gummischritt_melden();  // a warning where the last time step was so long that the forces would be others

}  // namespace korvex
