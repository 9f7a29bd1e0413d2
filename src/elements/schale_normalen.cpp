#include "elements/schale_normalen.h"

#include <algorithm>
#include <cmath>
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

// What is cut in a plane of symmetry goes on behind it: the nodes there have the normals of the whole sheet. Where that has a
// ridge, they have two.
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

Vektor gewoelbte_normale(int element, int stelle, std::span<const Vektor> wege) {
  Schalenelement e;
  schalenknoten_lesen(element, &e);
  for (int k = 0; k < std::ssize(wege); ++k) lage_schreiben(schalenort(e, k) + wege[k], k, e.ruhe);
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
