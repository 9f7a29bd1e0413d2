// The global system of one iteration, added up from the elements of every physics (analysis/physik.h):
//
//   system_aufbauen();                     // K in Amat, external minus internal forces in bvek
//   system_aufbauen({.kalt = true});       // the same state without its temperatures
//
// Step by step:
//
//   1. loads and fixed degrees of freedom            analysis/lasten.h
//   2. the element systems                           M in Mmat where the run needs it by itself
//   3. the dependent degrees of freedom are gone     couplings/schurkomplement.h; free bodies are balanced
//   4. contact forces, and what is prescribed        go to the right-hand side
//
// A linear run over time adds up its elements once, and then takes matrix and vector from analysis/bleibende_matrix.h.
#pragma once

#include "model/laufzustand.h"

namespace korvex {

void system_aufbauen(Aufbauart art = {});
bool ohne_abhaengige_aufbauen(Aufbauart art = {});  // the same up to the third step; false after an error
void modalsystem_aufbauen();                        // K in Amat and M in Mmat, both without the dependent degrees of freedom

bool massenmatrix_noetig();  // the run keeps M by itself in Mmat

}  // namespace korvex
