// The incomplete factor: L D L' without any block that the matrix does not have, in the layout of the matrix.
#pragma once

namespace korvex {

void unvollstaendige_ldlt_zerlegung(double* matrix);  // into Cmat; the matrix is as before when it is done
void ilu_gleichungsloeser(double* v);                 // v := inv(L D L') v with the factor computed last

}  // namespace korvex
