#include "editing/parallelflaeche.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "editing/elementbau.h"
#include "mesh/elementgebiet.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/matrizen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

bool liegen_verkehrt(std::span<const int> schalen) {
  std::vector<bool> gewaehlt(static_cast<std::size_t>(element_anzahl()) + 1);
  for (const int e : schalen) gewaehlt[e] = true;
  return std::ranges::any_of(schalennachbarn_bestimmen(gewaehlt), [](const std::array<int, 4>& nachbarn) {
    return std::ranges::any_of(nachbarn, [](int e) { return e < 0; });
  });
}

// The angle of a shell at its n-th node: so much it counts there, however it is divided.
double winkel_am_knoten(int element, int n) {
  const int *knoten = elementknoten_lesen(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  if (n > ecken) return std::numbers::pi;
  const Vektor p = knotenort(knoten[n]), a = knotenort(knoten[n % ecken + 1]) - p,
               b = knotenort(knoten[(n + ecken - 2) % ecken + 1]) - p;
  return std::atan2(laenge(kreuzprodukt(a, b)), punktprodukt(a, b));
}

// The normals n of the shells at a node, each with its weight.
struct Normalensumme {
  double gewicht = 0, quadrate[9] = {};  // n x n
  Vektor summe{0, 0, 0};

  void aufnehmen(const Vektor& n, double w) {
    const double werte[] = {n.x, n.y, n.z};
    for (std::size_t i = 0; i < 9; ++i) quadrate[i] += w * werte[i / 3] * werte[i % 3];
    summe = summe + w * n;
    gewicht += w;
  }

  // What comes closest to n d = 1 for all of them. In a direction in which they hardly differ they say nothing.
  Vektor versatz() const {
    constexpr double gleich = 0.005;
    double matrix[9], achsen[9];
    std::ranges::transform(quadrate, matrix, [this](double q) { return q / gewicht; });
    jacobiverfahren(3, 0, matrix, achsen);
    Vektor d{0, 0, 0};
    for (std::size_t i = 0; i < 3; ++i) {
      const Vektor achse{achsen[i], achsen[3 + i], achsen[6 + i]};
      if (const double anteil = matrix[4 * i]; anteil > gleich)
        d = d + punktprodukt(achse, summe) / (gewicht * anteil * punktprodukt(achse, achse)) * achse;
    }
    return d;
  }
};

template <class Funktion>
void ecken_besuchen(std::span<const int> schalen, Funktion f) {  // f(node, normal, angle)
  for (const int e : schalen) {
    float normale[3];
    elementnormale(e, normale);
    const int* knoten = elementknoten_lesen(e);
    for (int n = 1; n <= knoten[0]; ++n) f(static_cast<std::size_t>(knoten[n]), vektor(normale), winkel_am_knoten(e, n));
  }
}

}  // namespace

std::vector<Vektor> parallelversatz(std::span<const int> schalen) {
  if (liegen_verkehrt(schalen)) return {};
  std::vector<Normalensumme> summen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  ecken_besuchen(schalen, [&](std::size_t k, const Vektor& n, double winkel) { summen[k].aufnehmen(n, winkel); });
  std::vector<Vektor> versatz(summen.size());
  std::ranges::transform(summen, versatz.begin(), [](const Normalensumme& s) {
    return s.gewicht > 0 ? s.versatz() : Vektor{0, 0, 0};
  });
  bool hebt_sich_auf = false;
  ecken_besuchen(schalen, [&](std::size_t k, const Vektor& n, double) { hebt_sich_auf |= punktprodukt(n, versatz[k]) < 0.1; });
  return hebt_sich_auf ? std::vector<Vektor>{} : versatz;
}

}  // namespace korvex
