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

// A support goes where it has to. Its acceleration is constant during the step, and the one that leads it on to its next place.
// Found by the method above, each jump of its velocity would swing on, and stronger in every step.
struct Lagerbewegung {
  double v, a;  // at the end of the step
};
inline Lagerbewegung lager_bewegen(double dt, double von, double nach, double danach) {
  const double im_mittel = (nach - von) / dt, a = ((danach - nach) / dt - im_mittel) / dt;
  return {im_mittel + dt / 2 * a, a};
}

// Behind the end of the run it goes on with the acceleration that it had.
template <class Weg>  // its place at a time
Lagerbewegung lager_bewegen(double dt, double von, double a, const Weg& weg) {
  const double zeit = static_cast<double>(zeit_lesen()), nach = weg(zeit);
  const bool letzter_schritt = zeit + dt / 10 > static_cast<double>(berechnungsdauer());
  return lager_bewegen(dt, von, nach, letzter_schritt ? 2 * nach - von + dt * dt * a : weg(zeit + dt));
}

}  // namespace korvex
