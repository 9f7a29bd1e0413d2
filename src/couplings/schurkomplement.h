// Takes the dependent degrees of freedom out of the global system: K u = b becomes T'K T v = T'b with u = T v.
//
//   (5 -2; -2 3) u = (1; 4) and u2 = 2 u1:   T = (1; 2),  9 u1 = 9,  u = (1; 2)
//
//   schurgraf_durch_kopplungen_ergaenzen();        // couplings/schurgraf.h, once: links where T'K T has values and K has none
//   ...                                            // assembly
//   schurkomplement(Amat_lesen(), bvek_lesen());   // the dependent ones become fixed, row and column are 0
//   ...                                            // solve
//   abhaengige_freiheitsgrade_bestimmen(true);     // couplings/abhaengige.h
//
// For the remaining degrees of freedom Amat and bvek are then those of the tied structure, so K du - b is still the
// reaction at a support, with all that reaches it through couplings.
//
// A node without stiffness, such as the reference of a distributing coupling, hands on its load and links nothing.
#pragma once

namespace korvex {

// No vector (null) for a mass matrix; no matrix where it is done already, and only a new load follows.
void schurkomplement(double* matrix, double* vektor);
void abhaengige_einsetzen(double* matrix, double* vektor);  // the same, and the dependent ones stay free

}  // namespace korvex
