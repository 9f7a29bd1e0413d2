// The global matrix and vector of one iteration, added up from the elements.
//
//   matrix_und_vektor_auf_null_setzen();
//   randbedingungen_einbauen();            // loads and fixed degrees of freedom, see analysis/lasten.h
//   matrix_und_vektor_erzeugen();          // Amat = K, bvek = external minus internal forces
//   residuum_berechnen();                  // prescribed displacements go to the right-hand side
//
// In a transient analysis Amat also holds the mass and damping terms of the Newmark method:
//   K' = (1 + d) K + m M,   d = stiffness damping,   m = 1 / (beta dt^2) + mass damping
#pragma once

namespace korvex {

void matrix_und_vektor_auf_null_setzen();
void matrix_und_vektor_erzeugen();
void residuum_berechnen();

bool massenmatrix_noetig();  // the run keeps M by itself in Mmat

// Newmark factors for structural dynamics; gamma from 0.5 (no damping) to 1.
struct Newmark {
  double dt, gamma, beta;
};
Newmark newmark_lesen();

}  // namespace korvex
