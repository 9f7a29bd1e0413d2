// A linear structure that swings meets the same K and M in every time step. They are then added up from the elements once in the
// run, and each step takes from them what it needs:
//
//   K' = (1 + d) K + m M            anew only where the step has another length: else matrix and factor stay
//   f  = K (w_K - u) + M w_M        inner forces, damping and inertia; w, d and m: analysis/newmark.h
//
// All of it before couplings take out what depends on others.
#pragma once

namespace korvex {

// Nothing that K and M depend on changes in this run. Who isn't known to leave them alone counts as one that changes them.
bool matrix_bleibt();

void bewegungsmatrix_bilden(const double* K, const double* M, double* matrix);     // K'
void bewegungskraefte_einbauen(const double* K, const double* M, double* vektor);  // += f

}  // namespace korvex
