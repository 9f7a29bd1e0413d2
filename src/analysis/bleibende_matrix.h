// A linear structure that swings meets the same K and M in every time step, and so does heat that spreads through materials that
// stay as they are. They are then added up from the elements once in the run, and each step takes from them what it needs:
//
//   K' = (1 + d) K + m M            anew only where the step has another length: else matrix and factor stay
//   f  = K (w_K - u) + M w_M        inner forces, damping and inertia; w, d and m: analysis/newmark.h
//
//   K' = L + C / dt                 heat: K is the conductivity L, M the capacity C
//   f  = C T' / dt                  dt and T': elements/waerme.h
//
// All of it before couplings take out what depends on others.
#pragma once

namespace korvex {

// Nothing that K and M depend on changes in this run. Who isn't known to leave them alone counts as one that changes them.
bool matrix_bleibt();

double schrittweite_der_matrix();                                                // K' is the same as long as this is
void schrittmatrix_bilden(const double* K, const double* M, double* matrix);     // K'
void schrittkraefte_einbauen(const double* K, const double* M, double* vektor);  // += f

}  // namespace korvex
