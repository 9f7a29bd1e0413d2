// Thin wedges and hexahedra with corner nodes only that are computed as shells: *SOLID SECTION, INTERNAL SHELL.
//
//      4 ---- 5        Each node of the top face belongs to the node below it. The middles of the pairs are the nodes of
//     /|     /|        a shell, their directions its thickness; stiffness and force return to the six translations of
//    0 ---- 1          each pair. Nothing resists a change of thickness: couplings keep it (couplings/kopplungen.h).
//
// Where supports hold most of it at both nodes, a coupling would clamp a sheet that leans a little from them: such a pair gives
// way like the material.
//
//   if (ist_solid_als_schale(element)) solid_als_schale_steifigkeit(element, K, f);   // 3 degrees of freedom per node
#pragma once

#include <vector>

#include "elements/schale_drehung.h"

namespace korvex {

bool dicke_ist_gelagert(const std::vector<Halteachsen>& gelagert, int unten, int oben);  // who holds the ways of each node
void gelagerte_dicken_bestimmen();                                                       // runs alone, before an assembly
void solid_als_schale_steifigkeit(int element, double* matrix, double* vektor);

// As solid_elementergebnisse, in global axes; the stress across the thickness is 0.
void solid_als_schale_elementergebnisse(int art, int nummer, int element, float* werte, int anzahl = 1);

}  // namespace korvex
