// Keeps the hexahedron with one integration point (E_HEXAEDER8_REDUZIERT) from the twelve motions that this point cannot see.
//
// The hourglass field xi eta, xi zeta, eta zeta, xi eta zeta of each direction gets the stiffness of a full element, softened
// by twelve enhanced strain modes that are condensed out on the element. A displacement that is linear in space has no part
// in it, so neither rigid motions nor constant strains feel it.
//
//   Solidsanduhr s;
//   reese_wriggers_solidstabilisierung(e.x, dn, D, &s);
//   sanduhrsteifigkeit_eintragen(s, K);                                   // small strains
//   sanduhr_mit_kraft_eintragen(s, {dn, F, e.u, endlich}, feld, K, f);    // small or finite ones, and the force
#pragma once

#include "elements/plastizitaet.h"

namespace korvex {

struct Solidsanduhr {
  double gamma[4][8];          // share of each node in the four fields, cleared of everything that is linear in space
  double steifigkeit[12][12];  // three directions of the first field, then of the others
};

// knoten: coordinates of the eight nodes; ableitungen: the gradients of their functions that the one point uses;
// materialmatrix: 6 x 6.
void reese_wriggers_solidstabilisierung(const double (*knoten)[3], const double (*ableitungen)[3], const double* materialmatrix,
                                        Solidsanduhr* sanduhr);

void sanduhrsteifigkeit_eintragen(const Solidsanduhr& sanduhr, double* matrix);

struct Solidbewegung {
  const double (*ableitungen)[3];
  const double* F;  // deformation gradient; the unit matrix for small strains
  const double (*u)[3];
  bool endlich;
};
void sanduhr_mit_kraft_eintragen(const Solidsanduhr& sanduhr, const Solidbewegung& b, const Plastizitaetsfeld& feld,
                                 double* matrix, double* vektor);

}  // namespace korvex
