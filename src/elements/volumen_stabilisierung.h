// Keeps the hexahedron with one integration point (type 212) from the twelve motions that this point cannot see.
//
// The hourglass field xi eta, xi zeta, eta zeta, xi eta zeta of each direction gets the stiffness of a full element, softened
// by twelve enhanced strain modes that are condensed out on the element. A displacement that is linear in space has no part
// in it, so neither rigid motions nor constant strains feel it.
#pragma once

namespace korvex {

// Adds to the 24 x 24 matrix. knoten: coordinates of the eight nodes; ableitungen: the gradients of their functions that the
// one point uses; materialmatrix: 6 x 6.
void reese_wriggers_solidstabilisierung(const double (*knoten)[3], const double (*ableitungen)[3], const double* materialmatrix,
                                        double* matrix);

}  // namespace korvex
