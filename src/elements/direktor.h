// Directors that turn with their nodes: normals of shells, axes of beams, arms of rigid couplings.
//
//   double ableitung[3][3];                                  // ableitung[c][k] = d d_c / d t_k
//   Vektor weg = direktorweg(n, t, true, ableitung);         // n turned about the axis t by its length, less n
//
// Rotation vectors of a node add up over the iterations, so what counts is always the whole vector from rest. Small
// rotations (endlich = false) give t x n.
#pragma once

#include "model/vektor.h"

namespace korvex {

Vektor direktorweg(const Vektor& n, const Vektor& t, bool endlich, double (*ableitung)[3]);

// The change of the rotation vector that only spins the turned director d about itself; 0 after a full turn.
Vektor spinrichtung(const Vektor& d, const double (*ableitung)[3]);

// Second derivatives of the product of `kraft` with the turned director.
void direktorkruemmung(const Vektor& n, const Vektor& t, const Vektor& kraft, double (*ableitung)[3]);

// A moment about an axis in space, as the components of the rotation vector of its node feel it, and back.
Vektor moment_am_drehvektor(const Vektor& moment, const Vektor& t);
Vektor moment_im_raum(const Vektor& am_drehvektor, const Vektor& t);

// How a node with the rotation vector t turns in space where that changes a little, and back.
Vektor drehung_im_raum(const Vektor& zuwachs, const Vektor& t);
Vektor drehvektorzuwachs(const Vektor& drehung, const Vektor& t);

// Whether loads and reactions of this run have to tell the two apart. Vibrations are small.
bool momente_an_gedrehten();

}  // namespace korvex
