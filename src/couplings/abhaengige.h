// What finished couplings do to a vector: dependent degrees of freedom follow the others, and hand on their forces to them.
//
//   u1 = u2 + 3 u6          abhaengige_werte_bestimmen(u)       writes u1
//                           abhaengige_entlasten(f)             f2 += f1, f6 += 3 f1, f1 = 0
#pragma once

#include <vector>

namespace korvex {

std::vector<int> abhaengige_freiheitsgrade();  // by node, as bits

// The dependent values from the others, the last coupling first. After a solve only those that were eliminated.
void abhaengige_freiheitsgrade_bestimmen(bool nur_fixierte);
void abhaengige_werte_bestimmen(double* x, bool nur_fixierte = false);  // in a vector by degree of freedom from 1
void abhaengige_schritte_bestimmen();                                   // of a transient run, see Bewegung

// In such a vector: what pushes dependent ones goes to those that lead them, and so does an amount that they hold, like a volume.
void abhaengige_entlasten(double* f);
void feste_entlasten(double* f);  // what pushes fixed ones goes
void abhaengige_verteilen(double* menge);

}  // namespace korvex
