// How large the elements of an imported part become, and how small they can be.
//
//   const Importergebnis groesse = groesse_festlegen(0, stlmass(), VOLUMEN);
//   if (groesse.meldung) return groesse;           // too fine: it would take all the memory
//   ... = groesse.groesse;
//
// A size of 0 is taken from the part: some thousand tetrahedra, that bend as they should in a run of a second or two. Thin walls
// need more of them.
#pragma once

#include <cmath>

#include "geometry/stlimport.h"

namespace korvex {

struct Bauteilmass {
  double flaeche = 0;
  double kanten = 0;  // however narrow a face is, its edges are divided into lengths of one element
  double volumen = 0;
  bool ein_koerper = false;  // and closed: then its surface and its volume tell how thin its walls are
};

// How many times as many elements the thin walls of a body need as a massive one of the same surface; 1 = it has none.
double feinheit(const Bauteilmass& mass);

// Beside larger parts elements may be longer than in a part alone, by this factor: thin walls need their own.
double laenge_neben_anderen(double feinheit);
// Few digits, so that the user reads the very size that was taken.
double gerundet(double groesse, int stellen, double (*runden)(double) = std::round);

Bauteilmass stlmass();  // of the work store, which must be aligned and grouped into parts

// So many tetrahedra fill a cube whose sides are as long as their edges.
enum Tetraederdichte { DICHTE_FREI = 3, DICHTE_AN_OBERFLAECHE = 10 };
Importergebnis groesse_festlegen(double gewuenscht, const Bauteilmass& mass, int arten,
                                 Tetraederdichte dichte = DICHTE_AN_OBERFLAECHE);

// The size that helps where elements as long as these make thin walls of tetrahedra much too stiff. 0 = they don't, or the file
// couldn't have it.
double hilfreiche_groesse(double laenge, const Bauteilmass& koerper, const Bauteilmass& datei);
Importergebnis grobe_waende_melden(double hilfreiche);

}  // namespace korvex
