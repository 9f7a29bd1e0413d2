// The incomplete factor: L D L' of each part of the nodes by itself (solver/teile.h), without any block that the matrix does not
// have. Couplings to other parts are dropped; what they carry is left to the rigid motions (solver/grobraum.h).
//
//   unvollstaendige_ldlt_zerlegung(K);      // both, for the run; K is as before when it is done
//   ilu_gleichungsloeser(faktor, t, r, z);  // z := inv(L D L') r for the nodes of part t
//
// On several processes each has the factors of its own parts.
#pragma once

#include <vector>

#include "solver/drehhalt.h"

namespace korvex {

struct Ilufaktor;

void unvollstaendige_ldlt_zerlegung(double* matrix);
void ilu_gleichungsloeser(const Ilufaktor& faktor, int teil, const double* r, double* z);

// What every process does of the first, when laufzustand.revier stands.
struct Ilugewichte {
  double mittlere, kleinste;
};
Ilugewichte vorkonditionierung_berechnen(const std::vector<Haltewert>& halt);

}  // namespace korvex
