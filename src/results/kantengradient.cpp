// At a cut-out or the edge of a sheet the stress falls in the plane of the shell:
//
//      J ────x─── K      from the node against the outward normal of its edge, to the point x between J and K
//      │     ┆    │
//   ───┴─────n────┴──── free edge
#include <algorithm>
#include <array>
#include <cmath>

#include "elements/formfunktionen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/vektor.h"
#include "results/oberflaechennormalen.h"
#include "results/spannungsgradient.h"

namespace korvex {

namespace {

constexpr double kaum_eine = 0.025;  // what is left where edges cancel

Vektor schalennormale(const int* knoten, int ecken) {
  Vektor orte[4];
  std::transform(knoten + 1, knoten + 1 + ecken, orte, [](int k) { return knotenort(k); });
  return flaechennormale(std::span(orte, ecken));
}

// An edge that is held along its normal is a cut or a clamp: it counts only where a node has no other.
std::vector<Vektor> kantennormalen_bestimmen(const Knotenelemente& elemente) {
  const std::vector<Halt> halte = halte_bestimmen();
  std::vector<Vektor> summen(static_cast<std::size_t>(knoten_anzahl()) + 1), gehaltene = summen;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!ist_schale(elementtyp_lesen(e))) continue;
    const int* k = elementknoten_lesen(e);
    const int ecken = elementgestalt(elementtyp_lesen(e)).ecken;
    for (int j = 1; j <= ecken; ++j) {
      const int naechste = j % ecken + 1, kante[] = {k[j], k[naechste]};
      if (gemeinsame_verwender(elemente, kante).size() != 1) continue;
      const Vektor n = kreuzprodukt(knotenort(k[naechste]) - knotenort(k[j]), schalennormale(k, ecken));
      if (laenge(n) == 0) continue;
      const Vektor normale = normiert(n);
      const auto gehalten = [&](int knoten) { return ist_gehalten(halte[knoten], normale); };
      std::vector<Vektor>& ziel = gehalten(k[j]) && gehalten(k[naechste]) ? gehaltene : summen;
      for (const int knoten : {k[j], k[naechste]}) ziel[knoten] = ziel[knoten] + normale;
    }
  }
  for (std::size_t k = 0; k < summen.size(); ++k)
    if (laenge(summen[k]) < kaum_eine) summen[k] = summen[k] + gehaltene[k];
  return summen;
}

// The steepest fall from the node to the edges of the element that do not touch it.
void element_auswerten(int element, int knoten, const Vektor& nach_aussen, const Knotenspannungen& spannungen, float* gradient) {
  const int* k = elementknoten_lesen(element);
  const int ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  double x[8], y[8], z[8], x0, y0, z0, rahmen[9];
  for (int i = 0; i < std::min(k[0], 8); ++i) {
    const float* p = knotenkoordinaten(k[i + 1]);
    x[i] = p[0], y[i] = p[1], z[i] = p[2];
  }
  const double mitte = ecken == 3 ? 0.3333 : 0.5;
  schale_transformationsmatrix_bestimmen(k, mitte, mitte, x, y, z, &x0, &y0, &z0, rahmen);
  const auto in_der_ebene = [&](const Vektor& v) {
    return std::array{punktprodukt(vektor(rahmen), v), punktprodukt(vektor(rahmen + 3), v)};
  };
  const auto [a, b] = in_der_ebene(nach_aussen);
  const int stelle = static_cast<int>(std::find(k + 1, k + 1 + ecken, knoten) - k);
  if (stelle > ecken) return;  // a mid-side node
  const float* am_knoten = spannungen[knoten].data();
  for (int i = 0; i < ecken - 2; ++i) {
    const int j1 = k[(stelle + i) % ecken + 1], j2 = k[(stelle + i + 1) % ecken + 1];
    const auto [dx, dy] = in_der_ebene(knotenort(j2) - knotenort(j1));
    const auto [px, py] = in_der_ebene(knotenort(knoten) - knotenort(j1));
    const double det = a * dy - b * dx;
    if (det == 0) continue;
    const double t = (px * dy - py * dx) / det, s = (a * py - b * px) / det;
    if (t <= 0 || s <= -0.001 || s >= 1.001) continue;
    const double abstand = t * std::hypot(a, b) / 2;
    for (const std::size_t flaeche : {0u, 3u}) {
      float innen[3];  // half way: where one row bends, its far edge has the same stress again
      for (std::size_t c = 0; c < 3; ++c) {
        const double gegenueber =
            (1 - s) * static_cast<double>(spannungen[j1][flaeche + c]) + s * static_cast<double>(spannungen[j2][flaeche + c]);
        innen[c] = static_cast<float>((static_cast<double>(am_knoten[flaeche + c]) + gegenueber) / 2);
      }
      const double aussen = ebene_vergleichsspannung(am_knoten + flaeche);
      if (aussen <= 1e-9) continue;
      const float g = static_cast<float>((1 - static_cast<double>(ebene_vergleichsspannung(innen)) / aussen) / abstand);
      if (std::abs(g) > std::abs(*gradient)) *gradient = g;
    }
  }
}

}  // namespace

void kantengradient_freier_rand(const Knotenelemente& elemente, const Knotenspannungen& spannungen,
                                Knotengradienten& gradienten) {
  const std::vector<Vektor> normalen = kantennormalen_bestimmen(elemente);
  for (int knoten = 1; knoten <= knoten_anzahl(); ++knoten) {
    const Vektor& n = normalen[knoten];
    if (laenge(n) == 0) continue;
    float& gradient = gradienten[knoten][GR_MISES];
    gradient = 0;
    for (const int e : elemente.am_knoten(knoten))
      if (ist_schale(elementtyp_lesen(e))) element_auswerten(e, knoten, normiert(n), spannungen, &gradient);
  }
}

}  // namespace korvex
