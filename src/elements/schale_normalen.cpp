#include "elements/schale_normalen.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "elements/schale_drehung.h"
#include "elements/schale_punkt.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/laufzustand.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// 0 where no shell is.
int erste_gruppe_lesen(int knoten) {
  const std::vector<int>& erste = laufzustand.schalennormalen.erste_gruppe;
  return knoten < static_cast<int>(erste.size()) ? erste[knoten] : 0;
}

// The group of the node that fits a unit normal, whichever way either of them points.
int gruppe_suchen(int knoten, const Vektor& n) {
  const std::vector<Normalengruppe>& gruppen = laufzustand.schalennormalen.gruppen;
  int g = erste_gruppe_lesen(knoten);
  while (g && std::abs(punktprodukt(gruppen[g].summe, n)) < glatte_kante * laenge(gruppen[g].summe)) g = gruppen[g].naechste;
  return g;
}

void normale_hinzufuegen(int knoten, const Vektor& n) {
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  int g = gruppe_suchen(knoten, n);
  if (!g) {
    g = static_cast<int>(gruppen.size());
    gruppen.push_back({{}, erste_gruppe[knoten]});
    erste_gruppe[knoten] = g;
  }
  Vektor& summe = gruppen[g].summe;
  summe = summe + (punktprodukt(summe, n) < 0 ? -1 : 1) * n;
}

// Half of a sheet, cut in a plane of symmetry, stands for the whole one:
//
//     a │          Supports hold all but the turn about the axis a, at nodes that lie side by side across it. What is cut there
//    ___│          goes on behind the plane, and the nodes have the normals of the whole sheet. Where that has a ridge, they
//       │''--.     have two.
//
// A clamped edge that leans may have the same normals and the same supports, but doesn't lie across a. Where two planes meet, or
// one ends at a clamped edge, a node is held about all axes.
std::vector<Halteachsen> schnittebenen_suchen() {  // by node: the axes across its planes of symmetry
  constexpr double schraeg = 1e-3;
  const std::vector<Halteachsen> gehalten = gehaltene_achsen();
  std::vector<Halteachsen> schnitte(gehalten.size());
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element))) continue;
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
    for (const int k : knoten) {
      if (gehalten[k].size() != 2) continue;
      const Vektor a = kreuzprodukt(gehalten[k][0], gehalten[k][1]);
      const auto ebenso_gehalten = [&](int j) {
        return gehalten[j].size() == 2 &&
               std::ranges::none_of(gehalten[j], [&](const Vektor& b) { return std::abs(punktprodukt(a, b)) > schraeg; });
      };
      const auto liegt_quer = [&](int j) {
        const Vektor weg = knotenort(j) - knotenort(k);
        return std::abs(punktprodukt(weg, a)) <= schraeg * laenge(weg);
      };
      if (std::ranges::any_of(knoten, [&](int j) { return ebenso_gehalten(j) && !liegt_quer(j); })) continue;
      for (const int j : knoten)
        if (j != k && (ebenso_gehalten(j) || gehalten[j].size() == 3) && liegt_quer(j))
          achse_hinzufuegen(schnitte[j], a), achse_hinzufuegen(schnitte[k], a);
    }
  }
  return schnitte;
}

void schnitte_spiegeln() {
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  const std::vector<Halteachsen> schnitte = schnittebenen_suchen();
  for (std::size_t k = 1; k < schnitte.size(); ++k)
    for (const Vektor& a : schnitte[k])
      for (int g = erste_gruppe[k]; g; g = gruppen[g].naechste) {
        const Vektor n = gruppen[g].summe, hinten = n - 2 * punktprodukt(n, a) * a;
        if (punktprodukt(n, hinten) > glatte_kante * punktprodukt(n, n)) {
          gruppen[g].summe = n + hinten;
          continue;
        }
        gruppen.push_back({hinten, gruppen[g].naechste});
        g = gruppen[g].naechste = static_cast<int>(gruppen.size()) - 1;
      }
}

}  // namespace

Vektor gewoelbte_normale(int element, int stelle) {
  Schalenelement e;
  schalenknoten_lesen(element, &e);
  const Vektor n = flaechennormale(e, schalen_punkttabelle(e.anzahl, stelle ? an_den_knoten : 1), std::max(stelle - 1, 0));
  return normiert(n);
}

void schalennormalen_bestimmen() {
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  erste_gruppe.clear();
  gruppen.assign(1, {});
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element))) continue;
    if (erste_gruppe.empty()) erste_gruppe.resize(knoten_anzahl() + 1);
    Schalenelement e;
    Vektor normalen[8];
    schalenknoten_lesen(element, &e);
    eigene_normalen_bestimmen(e, normalen);
    for (int k = 0; k < e.anzahl; ++k) normale_hinzufuegen(e.knoten[k + 1], normalen[k]);
  }
  if (!erste_gruppe.empty()) schnitte_spiegeln();
}

Vektor schalennormale(int knoten, const Vektor& eigene) {
  const int g = gruppe_suchen(knoten, eigene);
  if (!g) return eigene;
  const Vektor& summe = laufzustand.schalennormalen.gruppen[g].summe;
  return (punktprodukt(summe, eigene) < 0 ? -1 : 1) / laenge(summe) * summe;
}

}  // namespace korvex
