// How large the elements of an imported part become, and how small they can be.
//
//   const Importergebnis groesse = groesse_festlegen(0, stlmass(), VOLUMEN);
//   if (groesse.meldung) return groesse;           // too fine: it would take all the memory
//   ... = groesse.groesse;
//
// A size of 0 is taken from the part: some thousand tetrahedra, that bend as they should in a run of a second or two.
#pragma once

#include <cmath>

#include "geometry/stlimport.h"

namespace korvex {

struct Bauteilmass {
  double flaeche = 0;
  double kanten = 0;  // however narrow a face is, its edges are divided into lengths of one element
  double volumen = 0;
};
// Few digits, so that the user reads the very size that was taken.
double gerundet(double groesse, int stellen, double (*runden)(double) = std::round);

Bauteilmass stlmass();  // of the work store, which must be aligned and grouped into parts

// So many tetrahedra fill a cube whose sides are as long as their edges.
enum Tetraederdichte { DICHTE_FREI = 3, DICHTE_AN_OBERFLAECHE = 10 };
Importergebnis groesse_festlegen(double gewuenscht, const Bauteilmass& mass, int arten,
                                 Tetraederdichte dichte = DICHTE_AN_OBERFLAECHE);

}  // namespace korvex
