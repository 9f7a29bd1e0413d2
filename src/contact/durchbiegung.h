// Whether a load bends a body as a whole, or only dents its surface:
//
//      ____                         |____|
//    .'____'.   1: the far side   __\____/__   0: the far side
//   //      \\     bends, too     __________      stays flat
//
//   const double d = durchbiegung(flaeche, netz);   // element x 10 + side
#pragma once

#include "model/topologie.h"

namespace korvex {

// How much of what a face of a solid has bent since the model goes through its body. 1 also where nothing tells.
double durchbiegung(int flaeche, const Knotenelemente& netz);

}  // namespace korvex
