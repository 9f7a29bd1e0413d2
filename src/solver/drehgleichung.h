// Joints that turn far where the tied node can't follow its face: it is held or led, or the face hangs on it as well.
//
//      s          Another node f follows, by what small ways say:   u(f) = sum A(j) u(j)
//      |          That is true for a part which has turned, too, as seen by somebody who turns with it. So the mean motion of
//   j--f--j       all j is taken out of their ways, and R A R' leads what is left.
//
// The three records of f name all ways of each j, and its rotations where they have a say.
#pragma once

#include <vector>

#include "solver/knotenstand.h"

namespace korvex {

struct Naehte;  // solver/naehte.h

// `saetze` are those of a tie by small ways. False where no node can follow in all three directions: then these have to do.
bool drehgleichung_einbauen(Naehte& naehte, const std::vector<std::vector<int>>& saetze);

double drehgleichung_bestimmen(const int* kopplung, Knotenstand stand);
void drehgleichung_anpassen(int* kopplung);

}  // namespace korvex
