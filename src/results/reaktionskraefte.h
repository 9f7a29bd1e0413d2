// Reactions at the supports.
//
// One rule for every static and transient step: R = K du - b at the prescribed degrees of freedom, with the right-hand
// side b as it stood before the solve and its solution du. The analysis hands both over in each iteration:
//
//   reaktion_rechte_seite_merken(bvek_lesen());       // before the solve, which clears it at the supports
//   lineares_gleichungssystem_loesen();
//   ...                                               // whatever corrects the solution
//   reaktion_loesung_merken(bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1);
//
// Both arrays count from 1 and are copied. Analyses of kind 200 and above hand over no solution: there R = K u - b. To these come
// the supports that are equations (results/gleichungslager.h).
#pragma once

namespace korvex {

void reaktion_rechte_seite_merken(const double* rechte_seite);
void reaktion_loesung_merken(const double* loesung);

void reaktionskraefte_berechnen();         // from the matrix as it stands in `Amat`
double reaktionskraft(int freiheitsgrad);  // as computed last; 0 where nothing is prescribed

// A random response has amplitudes. Before they are added up they are taken by field, with their signs (results/antwortfelder.h).
double reaktionskraft(int freiheitsgrad, int feld);

}  // namespace korvex
