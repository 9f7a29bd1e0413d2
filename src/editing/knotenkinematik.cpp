/*
 * Solves for the joints of a plane mechanism by damped Newton steps, and carries points along with
 * a lever. Each round estimates the slopes by shifting one unknown at a time, solves the linear
 * system for a whole step and takes a fifth of it. mitbewegen needs only the lever's two
 * positions.
 */
#include "editing/knotenkinematik.h"

#include <algorithm>
#include <cmath>

#include "model/matrizen.h"

namespace korvex {

namespace {

// The rows of the linear system: slopes against each unknown, and the value itself.
std::vector<double> system_aufstellen(std::vector<double> unbekannte, const Zwangsbedingungen& bedingungen) {
  constexpr double weite = 1e-4;
  const std::size_t n = unbekannte.size();
  // Row i has n + 1 entries, the value last. verschobene serves every column, so the constraints
  // must write all n values at each call.
  std::vector<double> matrix(n * (n + 1)), werte(n), verschobene(n);
  bedingungen(unbekannte, werte);
  for (std::size_t j = 0; j < n; ++j) {
    const double vorher = unbekannte[j];
    unbekannte[j] = vorher + weite;
    bedingungen(unbekannte, verschobene);
    unbekannte[j] = vorher;
    for (std::size_t i = 0; i < n; ++i) matrix[i * (n + 1) + j] = (verschobene[i] - werte[i]) / weite;
  }
  for (std::size_t i = 0; i < n; ++i) matrix[i * (n + 1) + n] = werte[i];
  return matrix;
}

}  // namespace

bool mechanismus_loesen(std::vector<double>& unbekannte, const Zwangsbedingungen& bedingungen) {
  // Short steps: a whole one often throws a lever over to its other position.
  constexpr double schrittanteil = 0.2, genau = 1e-4;
  constexpr int hoechstens = 100;
  std::vector<double> schritt(unbekannte.size());
  if (unbekannte.empty()) return true;
  for (int iteration = 0; iteration < hoechstens; ++iteration) {
    std::vector<double> matrix = system_aufstellen(unbekannte, bedingungen);
    double_gaussgleichungssystem_loesen(static_cast<int>(unbekannte.size()), matrix.data(), schritt.data());
    double summe = 0;
    for (std::size_t j = 0; j < unbekannte.size(); ++j) {
      unbekannte[j] -= schrittanteil * schritt[j];
      summe += schritt[j] * schritt[j] / std::max(std::abs(unbekannte[j]), 1.);
    }
    // The whole step counts, not the fifth that was taken: from 5 towards 2 it is 3, then 2.4 from
    // 4.4.
    if (std::sqrt(summe) <= genau) return true;
  }
  return false;
}

double punktabstand(const Ebenenpunkt& a, const Ebenenpunkt& b) { return std::hypot(b.x - a.x, b.y - a.y); }

Ebenenpunkt mitbewegen(const Hebel& h, const Ebenenpunkt& punkt) {
  const auto richtung = [](const Ebenenpunkt& a, const Ebenenpunkt& b) {
    const double l = punktabstand(a, b);
    return Ebenenpunkt{(b.x - a.x) / l, (b.y - a.y) / l};
  };
  const Ebenenpunkt e = richtung(h.vorher1, h.vorher2), f = richtung(h.nachher1, h.nachher2);
  const Ebenenpunkt d = {punkt.x - h.vorher1.x, punkt.y - h.vorher1.y};
  // Along the lever and across it, to the left positive. With the lever of the header, {2, 1} has
  // 2 and 1 and goes to {-1, 2}. Its two points must differ, before and after.
  const double laengs = e.x * d.x + e.y * d.y, quer = e.x * d.y - e.y * d.x;
  return {h.nachher1.x + laengs * f.x - quer * f.y, h.nachher1.y + laengs * f.y + quer * f.x};
}

}  // namespace korvex
