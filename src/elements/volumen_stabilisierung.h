// Keeps the hexahedron with one integration point (E_HEXAEDER8_REDUZIERT) from the twelve motions that this point cannot see,
// and lets it bend like a beam.
//
//    ____________      corners can only make a trapezoid       .--------.      what really happens: the faces bow,
//   |            |      __________                            /          \     and nothing shears or is pressed
//   |____________|     /__________\  sheared, far too stiff   \__.----.__/     from the side
//
// The hourglass fields xi eta, xi zeta, eta zeta, xi eta zeta in each direction get the stiffness of a full element. Twelve
// modes inside the element soften it: a bow along each natural coordinate in each direction, and a swelling with each product
// of two coordinates. They come out where the energy is least. A displacement that is linear in space has no part in all this,
// so neither rigid motions nor constant strains feel it.
//
//   Solidsanduhr s;
//   reese_wriggers_solidstabilisierung(e.x, D, nullptr, &s);
//   sanduhrsteifigkeit_eintragen(s, K);                     // small strains
//   sanduhr_mit_kraft_eintragen(s, {}, b, feld, K, f);      // small or finite ones, and the force
#pragma once

#include "elements/plastizitaet.h"

namespace korvex {

constexpr int sanduhrbewegungen = 12;

struct Solidsanduhr {
  double gamma[4][8];  // share of each node in the four fields, cleared of everything that is linear in space
  double steifigkeit[sanduhrbewegungen][sanduhrbewegungen];  // three directions of the first field, then of the others
  double waermekraft[sanduhrbewegungen];
};

// knoten: coordinates of the eight nodes; materialmatrix: 6 x 6; waermedehnung: at the eight points, or null where it is the
// same at all of them.
void reese_wriggers_solidstabilisierung(const double (*knoten)[3], const double* materialmatrix, const double (*waermedehnung)[6],
                                        Solidsanduhr* sanduhr);

void sanduhrsteifigkeit_eintragen(const Solidsanduhr& sanduhr, double* matrix);
void sanduhrwaerme_eintragen(const Solidsanduhr& sanduhr, double* vektor);

struct Solidbewegung {
  const double (*ableitungen)[3];
  const double* F;  // deformation gradient; the unit matrix for small strains
  const double (*u)[3];
  bool endlich;
};

// The stabilisation that the tangent of the one point gives, null while it is elastic, and the energy of the stress that would
// be beyond the yield stress if it were.
//
// While it is elastic the element yields in a bend that the point doesn't see: `grenze` is the energy of a bend under which its
// edge begins to, 0 where nothing yields, and `verfestigung` the slope of the yield curve by the modulus.
struct Sanduhrfliessen {
  const Solidsanduhr* tangente;
  double energie, grenze, verfestigung;
};
void sanduhr_mit_kraft_eintragen(const Solidsanduhr& elastisch, const Sanduhrfliessen& fliessen, const Solidbewegung& b,
                                 const Plastizitaetsfeld& feld, double* matrix, double* vektor);
bool sanduhr_geflossen(const float* stand);  // a fibre has yielded, which the one point may not see

// For the results: by what the gradients of the displacement at the eight points differ from those at the one point, in axes
// that turn with the element, and the strains that the stresses follow, without what has yielded.
struct Sanduhrdehnung {
  double gradient[9], elastisch[6];
};
void sanduhrdehnungen_bestimmen(const double (*knoten)[3], const double* materialmatrix, const double (*waermedehnung)[6],
                                const Solidbewegung& b, const Plastizitaetsfeld& feld, Sanduhrdehnung* punkte);

}  // namespace korvex
