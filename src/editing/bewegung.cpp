/*
 * Computes the image of one point; a shift returns at once, while turning and mirroring share a
 * normalized direction, and turning follows Rodrigues' formula.
 */
#include "editing/bewegung.h"

#include <numbers>

namespace korvex {

Vektor knoten_verschieben_drehen_spiegeln(Bewegungsart art, const float* werte, const Vektor& p, double vielfaches) {
  if (art == VERSCHIEBEN) return p + vielfaches * vektor(werte);
  const Vektor richtung = vektor(art == DREHEN ? werte + 4 : werte);
  const double l = laenge(richtung);
  // Written so that a length of NaN also ends here, before the division.
  if (!(l > 0)) return p;
  const Vektor n = 1 / l * richtung;
  if (art == SPIEGELN) return p - 2 * (punktprodukt(n, p) - werte[3]) * n;
  const double winkel = vielfaches * werte[0] * std::numbers::pi / 180;
  const Vektor achsenpunkt = vektor(werte + 1), d = p - achsenpunkt, laengs = punktprodukt(n, d) * n;
  return achsenpunkt + laengs + std::cos(winkel) * (d - laengs) + std::sin(winkel) * kreuzprodukt(n, d);
}

}  // namespace korvex
