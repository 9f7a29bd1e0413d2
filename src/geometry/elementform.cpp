/*
 * Rates corners by the cosine of their largest angle, so a higher value means a better shape. The
 * choice of a diagonal builds on this: each one counts as much as the worse of its two triangles,
 * and the first wins a tie, as in a square.
 */
#include "geometry/elementform.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "geometry/grundlinie.h"

namespace korvex {

double maximaler_elementwinkel(std::span<const Vektor> ecken) {
  constexpr double genau = 0.1;
  const std::size_t n = ecken.size();
  double kleinster = 1, summe = 0;
  for (std::size_t i = 0; i < n; ++i) {
    const Vektor vor = normiert(ecken[(i + 1) % n] - ecken[i]), zurueck = normiert(ecken[(i + n - 1) % n] - ecken[i]);
    // Rounding can push the product just past 1, where acos would give NaN.
    const double kosinus = std::clamp(punktprodukt(vor, zurueck), -1., 1.);
    kleinster = std::min(kleinster, kosinus);
    summe += std::acos(kosinus);
  }
  // The angles of a flat convex quadrilateral add up to 2 pi. The value for a larger deviation
  // lies below any cosine, so it loses every comparison.
  return n == 4 && std::abs(summe - 2 * std::numbers::pi) > genau ? verwunden : kleinster;
}

int winkel_ueberpruefen(const Vektor& a, const Vektor& b, const Vektor& c, const Vektor& d) {
  const auto schlechteres = [](const std::array<Vektor, 3>& eins, const std::array<Vektor, 3>& zwei) {
    return std::min(maximaler_elementwinkel(eins), maximaler_elementwinkel(zwei));
  };
  return schlechteres({b, d, c}, {a, b, c}) > schlechteres({a, b, d}, {a, d, c}) ? 2 : 1;
}

double viewer_stlelement_kleinste_kantenlaenge(const Vektor& a, const Vektor& b, const Vektor& c) {
  return std::min({laenge(b - a), laenge(c - b), laenge(a - c)});
}

}  // namespace korvex
