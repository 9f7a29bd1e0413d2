#include "results/integrationspunkte.h"

#include <algorithm>
#include <array>
#include <map>
#include <span>
#include <utility>

#include "elements/formfunktionen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Natural coordinates as in elements/formfunktionen.
using Punkt = std::array<double, 3>;
constexpr double g1 = 0.2113248654, g2 = 0.7886751346, h1 = 0.1127016654, h2 = 0.8872983346;  // two and three in a row
constexpr double t1 = 0.1381966011, t2 = 0.5854101966, d1 = 1. / 6, d2 = 2. / 3;
constexpr Punkt dreiecksmitte[] = {{1. / 3, 1. / 3, 0}}, dreieck[] = {{d1, d1, 0}, {d2, d1, 0}, {d1, d2, 0}},
                tetraeder[] = {{t1, t1, t1}, {t2, t1, t1}, {t1, t2, t1}, {t1, t1, t2}},
                viereck4[] = {{g1, g1, 0}, {g2, g1, 0}, {g1, g2, 0}, {g2, g2, 0}},
                viereck9[] = {{h1, h1, 0}, {.5, h1, 0}, {h2, h1, 0}, {h1, .5, 0}, {.5, .5, 0},
                              {h2, .5, 0}, {h1, h2, 0}, {.5, h2, 0}, {h2, h2, 0}};
constexpr double keine[] = {0}, zwei[] = {g1, g2}, drei[] = {h1, .5, h2};

// The same points at each height, counted from below.
struct Punktlage {
  int dimension, ecken;
  std::span<const Punkt> grund;
  std::span<const double> hoehen;
  std::size_t anzahl() const { return grund.size() * hoehen.size(); }
};
constexpr Punktlage punktlagen[] = {
    {2, 3, dreieck, keine},      {2, 4, viereck4, keine}, {2, 4, viereck9, keine}, {3, 4, tetraeder, keine},
    {3, 6, dreiecksmitte, zwei}, {3, 6, dreieck, drei},   {3, 8, viereck4, zwei},  {3, 8, viereck9, drei},
};

// A coordinate at the points, and behind them at the nodes.
using Verlauf = std::vector<double>;
Verlauf koordinate(const Punktlage& lage, int knoten, std::size_t richtung) {
  const Punkttabelle& tabelle = (lage.dimension == 3 ? solid_punkttabelle : schalen_punkttabelle)(knoten, an_den_knoten);
  Verlauf v;
  for (const double hoehe : lage.hoehen)
    for (const Punkt& p : lage.grund) v.push_back(p[richtung] + (richtung == 2 ? hoehe : 0));
  for (int k = 0; k < knoten; ++k) v.push_back(tabelle.xi[k][richtung]);
  return v;
}

// The best linear function is a sum of parts that have nothing in common at the points: first the mean, then what each
// coordinate adds. Two points of a wedge differ in one coordinate only; the others add nothing.
std::vector<double> gewichte_berechnen(const Punktlage& lage, int knoten) {
  const std::size_t punkte = lage.anzahl(), n = static_cast<std::size_t>(knoten);
  std::vector<double> gewichte(punkte * n);
  std::vector<Verlauf> teile;
  const auto produkt = [punkte](const Verlauf& a, const Verlauf& b) {
    double summe = 0;
    for (std::size_t p = 0; p < punkte; ++p) summe += a[p] * b[p];
    return summe;
  };
  for (std::size_t i = 0; i < 4; ++i) {
    Verlauf neu = i == 0 ? Verlauf(punkte + n, 1.) : koordinate(lage, knoten, i - 1);
    for (const Verlauf& teil : teile) {
      const double anteil = produkt(neu, teil) / produkt(teil, teil);
      for (std::size_t k = 0; k < neu.size(); ++k) neu[k] -= anteil * teil[k];
    }
    const double quadrat = produkt(neu, neu);
    if (quadrat < 1e-6) continue;
    for (std::size_t k = 0; k < n; ++k)
      for (std::size_t p = 0; p < punkte; ++p) gewichte[punkte * k + p] += neu[punkte + k] * neu[p] / quadrat;
    teile.push_back(std::move(neu));
  }
  return gewichte;
}

}  // namespace

const std::vector<double>& punktgewichte(int elementtyp, int punkte) {
  static std::map<std::pair<int, int>, std::vector<double>> alle;
  std::vector<double>& gewichte = alle[{elementtyp, punkte}];
  if (!gewichte.empty()) return gewichte;
  const Elementgestalt& gestalt = elementgestalt(elementtyp);
  const std::size_t anzahl = static_cast<std::size_t>(punkte);
  const auto* lage = std::ranges::find_if(punktlagen, [&](const Punktlage& l) {
    return l.dimension == gestalt.dimension && l.ecken == gestalt.ecken && l.anzahl() == anzahl;
  });
  if (lage == std::end(punktlagen))
    gewichte.assign(anzahl * static_cast<std::size_t>(gestalt.knoten), 1. / punkte);
  else
    gewichte = gewichte_berechnen(*lage, gestalt.knoten);
  return gewichte;
}

}  // namespace korvex
