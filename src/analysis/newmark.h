// The Newmark method for structural dynamics; gamma from 0.5 (no damping) to 1.
//
//   a(new) = (u(new) - u - dt v) / (beta dt^2) - (0.5 / beta - 1) a
//   v(new) = v + dt ((1 - gamma) a + gamma a(new))
#pragma once

#include "elements/aufbauart.h"
#include "model/einstellungen.h"

namespace korvex {

struct Newmark {
  double dt, gamma, beta;
};

inline Newmark newmark_lesen() {
  const double gamma = static_cast<double>(newmark_geschwindigkeitsrelaxation());
  return {static_cast<double>(aufbau_schrittweite()), gamma, (gamma + 0.5) * (gamma + 0.5) / 4};
}

// a(new) after the way u(new) - u.
inline double newmark_beschleunigung(const Newmark& nm, double weg, double v, double a) {
  return (weg - nm.dt * v) / (nm.beta * nm.dt * nm.dt) - a * (0.5 / nm.beta - 1);
}

// What inertia adds to K x = f by the mass matrix, and damping by the stiffness matrix. With A for either:
//   matrix A   to the matrix
//   A w        to the right-hand side,   w = matrix (u_n - u) + v v_n + a a_n,   _n at the end of the last step
struct Newmarkanteil {
  double matrix, v, a;
};

inline Newmarkanteil traegheitsanteil(const Newmark& nm) {
  const auto [dt, gamma, beta] = nm;
  const double alpha = static_cast<double>(rayleigh_daempfung_lesen(1));
  return {1 / (beta * dt * dt) + alpha * gamma / (beta * dt), 1 / (beta * dt) - (1 - gamma / beta) * alpha,
          (0.5 - beta) / beta - (1 - gamma / (2 * beta)) * alpha * dt};
}

inline Newmarkanteil daempfungsanteil(const Newmark& nm) {
  const double faktor = static_cast<double>(rayleigh_daempfung_lesen(2));
  return {faktor * nm.gamma / (nm.beta * nm.dt), faktor * (nm.gamma / nm.beta - 1),
          faktor * nm.dt * (nm.gamma / (2 * nm.beta) - 1)};
}

// w of one degree of freedom: u is its value in a node with so many of them.
inline double newmark_verlauf(const Newmarkanteil& n, const float* u, int freiheitsgrade) {
  const auto wert = [=](int satz) { return static_cast<double>(u[satz * freiheitsgrade]); };
  return n.matrix * (wert(1) - wert(0)) + n.v * wert(2) + n.a * wert(3);
}

}  // namespace korvex
