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

}  // namespace korvex
