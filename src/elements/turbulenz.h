// Turbulence by the SST model: its energy k and its frequency omega are carried along by the flow, and make it tougher.
//
//   dk/dt     + a grad k     - div (nu_k grad k)         + 0.09 omega k   = nu_t S^2
//   domega/dt + a grad omega - div (nu_omega grad omega) + beta omega^2   = alpha W^2 + 1.712 (1 - F1) / omega grad k grad omega
//
// S and W are the lengths of the strain rate and of the vorticity. F1 is 1 in the layer at a wall and 0 far from it.
#pragma once

#include "model/vektor.h"

namespace korvex {

// Of one place: gradients of u, v, w, and both quantities.
struct Wirbelfeld {
  Vektor geschwindigkeit[3];
  double k, omega;
  Vektor k_gradient, omega_gradient;
};

// What an element has all over: the share of the wall's layer, and the viscosity that turbulence adds.
struct Turbulenz {
  double wandanteil = 0, viskositaet = 0;
};
Turbulenz turbulenz_bestimmen(const Wirbelfeld& f, double viskositaet, double wandabstand);

// The coefficients of the two equations at a point: how it spreads, decays (times the quantity) and arises.
struct Turbulenzgleichung {
  double ausbreitung, zerfall, entstehung;
};
Turbulenzgleichung energiegleichung(const Wirbelfeld& f, const Turbulenz& t, double viskositaet);
Turbulenzgleichung frequenzgleichung(const Wirbelfeld& f, const Turbulenz& t, double viskositaet);

// Offered, and not called yet.
double produktion_bestimmen(double faktor, const Wirbelfeld& f);  // |faktor| S W, as other forms of the model have it

}  // namespace korvex
