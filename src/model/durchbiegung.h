// Whether a load bends a body as a whole, or only dents its surface:
//
//      ____                       |_____|                const double d = durchbiegung(face, netz);
//    .'____'.   1: the far side   \_____/     0: the far side stays flat
//   //      \\     bends, too     _______
//
#pragma once

#include "model/topologie.h"

namespace korvex {

// How much of what a face has bent since the model goes through its body. 1 also for a sheet, and where nothing tells.
double durchbiegung(int flaeche, const Knotenelemente& netz);

}  // namespace korvex
