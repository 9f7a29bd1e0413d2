// Conjugate gradients on the global system, and the products with the global matrix.
//
//   unvollstaendige_ldlt_zerlegung();     // slot 91 = 1; with slot 91 = 2 ldlt_zerlegung()
//   konjugiertes_gradientenverfahren();   // right-hand side: first vector of bvek; solution: second
//
// With the direct factor one step is the solution, and no more is taken. With the incomplete factor slots 307 to 309 bound
// the iterations. Flow velocities, pressure, turbulence, temperature and structure have step lengths of their own.
#pragma once

namespace korvex {

void unvollstaendige_ldlt_zerlegung();
void konjugiertes_gradientenverfahren();

// b -= K x (art 1) or M x (art 2), for the rows of this process. Returns the solver of the run.
int bvek_minus_Amat_mal_xvek(int art, double* b, const double* x);

long long grafdiagonaladresse(int knoten);  // start of the node's own block in the matrix

}  // namespace korvex
