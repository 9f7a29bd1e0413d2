/*
 * Gives each surface node of the solids a unit normal pointing outwards. Every side of every
 * three-dimensional element adds a share of its normal to its corners; sums that stay short count
 * as interior and become zero, the others are normalised.
 */
#include "mesh/aussennormalen.h"

#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// ecken: {n, nodes}. Sides of solids look inwards.
Vektor nach_aussen(const int* ecken) {
  float x[4], y[4], z[4], normale[3];
  for (int i = 0; i < ecken[0]; ++i) {
    const float* ort = knotenkoordinaten(ecken[i + 1]);
    x[i] = ort[0], y[i] = ort[1], z[i] = ort[2];
  }
  flaechennormale_bestimmen(1, ecken[0], x, y, z, normale);
  return -1. * vektor(normale);
}

Vektor ohne_kruemel(const Vektor& n) {
  // Clears rounding noise after normalising: {0.0004, 0, 1} becomes {0, 0, 1}.
  const auto wert = [](double x) { return std::abs(x) < 0.001 ? 0 : x; };
  return {wert(n.x), wert(n.y), wert(n.z)};
}

}  // namespace

// Faces that two solids share cancel, so that only the nodes of the surface keep something.
std::vector<Vektor> viewer_oberflaechennormalen_bestimmen() {
  constexpr double rest_im_innern = 0.25;
  // Nodes count from 1, so entry 0 stays unused.
  std::vector<Vektor> normalen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension != 3) continue;
    for (int seite = 1; seite <= gestalt.seiten; ++seite) {
      int ecken[5] = {};
      seitenknoten_ohne_physik_bestimmen(1, e, seite, ecken);
      // Dividing by the corner count spreads one normal over the side, a quarter to each corner of
      // a quadrilateral.
      const Vektor anteil = 1. / ecken[0] * nach_aussen(ecken);
      for (int i = 1; i <= ecken[0]; ++i) {
        Vektor& summe = normalen[ecken[i]];
        summe = summe + anteil;
      }
    }
  }
  // With side normals of length 1, the corner of a single cube sums to length 0.433 and passes.
  for (Vektor& n : normalen) n = laenge(n) > rest_im_innern ? ohne_kruemel(normiert(n)) : Vektor{};
  return normalen;
}

}  // namespace korvex
