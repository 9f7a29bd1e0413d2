// The incomplete factor: L D L' without any block that the matrix does not have, in the layout of the matrix.
#pragma once

#include "solver/fronten.h"

namespace korvex {

void unvollstaendige_ldlt_zerlegung();  // from Amat into Cmat
void ilu_gleichungsloeser(const Blockmatrix& matrix, const double* faktor, double* v);  // v := inv(L D L') v

}  // namespace korvex
