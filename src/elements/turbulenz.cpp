/*
 * Evaluates the turbulence model at one place without storing anything. turbulenz_bestimmen has to
 * run first: its wall share then mixes the coefficients of both equations, and its viscosity
 * enters their spreading and the source of k. Omega and the wall distance must be above zero, as
 * both are divided by.
 */
#include "elements/turbulenz.h"

#include <algorithm>
#include <cmath>

namespace korvex {

namespace {

constexpr double zerfall_k = 0.09, querdiffusion = 1.712;

// The coefficients at the wall and far from it.
double gemischt(const Turbulenz& t, double wand, double frei) { return wand * t.wandanteil + frei * (1 - t.wandanteil); }

double wirbelstaerke2(const Wirbelfeld& f) {
  const Vektor *g = f.geschwindigkeit, w = {g[2].y - g[1].z, g[0].z - g[2].x, g[1].x - g[0].y};
  return punktprodukt(w, w);
}

// Pure shear with du/dy = 3 gives 9 here and in wirbelstaerke2; a pure rotation gives 0 here
// alone.
double verzerrung2(const Wirbelfeld& f) {
  const Vektor* g = f.geschwindigkeit;
  const double xy = g[0].y + g[1].x, yz = g[1].z + g[2].y, xz = g[2].x + g[0].z;
  return 2 * (g[0].x * g[0].x + g[1].y * g[1].y + g[2].z * g[2].z) + xy * xy + yz * yz + xz * xz;
}

}  // namespace

Turbulenz turbulenz_bestimmen(const Wirbelfeld& f, double viskositaet, double wandabstand) {
  constexpr double kleinste_querdiffusion = 1e-10;
  const double k = std::max(f.k, 0.), omega = f.omega, y = wandabstand;
  // The floor keeps the divisor in s1 above zero where the gradients oppose each other.
  const double quer = std::max(querdiffusion / omega * punktprodukt(f.k_gradient, f.omega_gradient), kleinste_querdiffusion);
  const double weg = std::sqrt(k) / (zerfall_k * omega * y), zaeh = 500 * viskositaet / (y * y * omega);
  const double s1 = std::min(std::max(weg, zaeh), 2 * querdiffusion * k / (quer * y * y)), s2 = std::max(2 * weg, zaeh);
  const double T2 = std::sqrt(wirbelstaerke2(f)) * std::tanh(s2 * s2);
  // The viscosity is k / omega until T2 exceeds 0.31 omega; from there on it is 0.31 k / T2, which
  // limits the shear stress.
  return {std::clamp(std::tanh(s1 * s1 * s1 * s1), 0., 1.), 0.31 * k / std::max(T2, 0.31 * omega)};
}

Turbulenzgleichung energiegleichung(const Wirbelfeld& f, const Turbulenz& t, double viskositaet) {
  return {gemischt(t, 0.85, 1) * t.viskositaet + viskositaet, zerfall_k * f.omega, t.viskositaet * verzerrung2(f)};
}

Turbulenzgleichung frequenzgleichung(const Wirbelfeld& f, const Turbulenz& t, double viskositaet) {
  // Can be negative, and vanishes where the wall share is 1.
  const double quer = (1 - t.wandanteil) * querdiffusion / f.omega * punktprodukt(f.k_gradient, f.omega_gradient);
  return {gemischt(t, 0.5, 0.856) * t.viskositaet + viskositaet, gemischt(t, 0.075, 0.0828) * f.omega,
          gemischt(t, 5. / 9, 0.44) * wirbelstaerke2(f) + quer};
}

double produktion_bestimmen(double faktor, const Wirbelfeld& f) {
  return std::abs(faktor) * std::sqrt(verzerrung2(f) * wirbelstaerke2(f));
}

}  // namespace korvex
