// Logarithmic strain: the one that yield curves speak of. A bar drawn out to twice its length has ln 2.
//
//   Logdehnung l;
//   logdehnung_bestimmen(green_lagrange, &l);          // l.dehnung = ln U
//   ... a stress for l.dehnung, and its tangent D ...
//   auf_green_lagrange_umrechnen(l, spannung, D);      // the same for the Green-Lagrange strain, exactly
//
// The stress that does its work on ln U is J times the true stress in axes that turn with the material. Plastic flow keeps the
// volume, so J is what warmth alone has made of it: the stress that goes in is the true one. Voigt order and shear strains as in
// volumen_material.h.
#pragma once

namespace korvex {

struct Logdehnung {
  double dehnung[6];
  double achsen[3][3];       // principal axes, one a row
  double streckquadrat[3];   // of the stretches along them
  double waermedehnung = 0;  // the sum of all three: the volume that warmth has added, as a logarithm
};

void logdehnung_bestimmen(const double* green_lagrange, Logdehnung* l);

// In place. tangente: 6 x 6, or null.
void auf_green_lagrange_umrechnen(const Logdehnung& l, double* spannung, double* tangente);

// A stress that belongs to the Green-Lagrange strain becomes the true one, in axes that turn with the material.
void auf_gedrehte_achsen_umrechnen(const Logdehnung& l, double* spannung);

}  // namespace korvex
