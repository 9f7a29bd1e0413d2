// Stiffness, force and mass of one structural element, whatever its kind.
//
//   double K[elementmatrix_woerter], f[elementvektor_woerter];
//   strukturelemente_vorbereiten();                                     // once per assembly, before the threads
//   struktur_steifigkeitsmatrix_und_vektor_erzeugen(element, K, f);     // from any thread
//   if (elementfehler_melden()) return;                                 // once after the loop: the run must stop
//
// K is dense and row-major, n x n with n = nodes x strukturfreiheitsgrade(type), in global axes; row 3k + d (or 6k + d)
// belongs to direction d of the element's node k. f holds n values, the negative internal force: K du = f_ext + f.
// Both are written whole. Type codes without a row in the table (pyramids, 108, 111) have no degrees of freedom here
// and write nothing. A point mass has a zero stiffness.
//
// The calls read the model and the node values of the iteration and share nothing else; what an element remembers from one
// iteration to the next stands in its own record and its plastic states (elements/plastizitaet.h).
#pragma once

#include <string_view>

#include "model/topologie.h"

namespace korvex {

constexpr int elementmatrix_woerter = 3600;  // 20 nodes x 3 degrees of freedom, squared
constexpr int elementvektor_woerter = 128;

// Degrees of freedom per node that an element type has here: 3 (truss, solid, point mass), 6 (beam, shell) or 0.
constexpr int strukturfreiheitsgrade(int typ) { return elementgestalt(typ).freiheitsgrade; }

void strukturelemente_vorbereiten();  // what all elements look up: runs alone, so stores may grow here

void struktur_steifigkeitsmatrix_und_vektor_erzeugen(int element, double* matrix, double* vektor);
void struktur_massenmatrix_erzeugen(int element, double* matrix);

constexpr std::string_view rat_bei_rundungen = "\n Ein feineres Netz an der Rundung hilft, oder Elemente mit geraden Kanten";
int elementfehler_melden();  // 0 = none (elements/elementfehler.h); 1 = one ERROR with the element's number stands in the log

}  // namespace korvex
