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

// Cosine between two normals, whichever way either of them points.
double gleichheit(const Vektor& a, const Vektor& b) { return std::abs(punktprodukt(a, b)) / (laenge(a) * laenge(b)); }

// The group of the node that is nearest to a normal.
int gruppe_suchen(int knoten, const Vektor& n) {
  const std::vector<Normalengruppe>& gruppen = laufzustand.schalennormalen.gruppen;
  int naechste = erste_gruppe_lesen(knoten);
  for (int g = naechste; g; g = gruppen[g].naechste)
    if (gleichheit(gruppen[g].summe, n) > gleichheit(gruppen[naechste].summe, n)) naechste = g;
  return naechste;
}

template <class F>
void normalen_besuchen(F f) {  // f(node, normal that one of its elements has there)
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element))) continue;
    Schalenelement e;
    Vektor normalen[8];
    schalenknoten_lesen(element, &e);
    eigene_normalen_bestimmen(e, normalen);
    for (int k = 0; k < e.anzahl; ++k) f(e.knoten[k + 1], normalen[k]);
  }
}

void normale_hinzufuegen(const Vektor& n, Vektor& summe) { summe = summe + (punktprodukt(summe, n) < 0 ? -1 : 1) * n; }

// A group of a node while they are joined, the newest one first.
struct Anwaerter {
  int gruppe;
  Vektor summe;
  double laenge;
  double hoechstens;  // so near may the ones behind it be
};

double gleichheit(const Anwaerter& a, const Anwaerter& b) {
  return std::abs(punktprodukt(a.summe, b.summe)) / (a.laenge * b.laenge);
}

// The two groups of a node that are nearest to each other become one, until a fold lies between any two: so it doesn't matter in
// which order the elements come. At the tip of a cone many are equally near: there rounding must not choose. Thousands may meet
// there: who can't be nearer than the nearest so far isn't compared again.
void gruppen_vereinen(int& erste, std::vector<Anwaerter>& anwaerter) {
  constexpr double ebenso_nah = 1e-4, unbekannt = 2;
  std::vector<Normalengruppe>& gruppen = laufzustand.schalennormalen.gruppen;
  anwaerter.clear();
  for (int g = erste; g; g = gruppen[g].naechste) anwaerter.push_back({g, gruppen[g].summe, laenge(gruppen[g].summe), unbekannt});
  for (;;) {
    double grenze = glatte_kante;
    auto neuere = anwaerter.end(), aeltere = neuere;
    for (auto a = anwaerter.begin(); a != anwaerter.end() && grenze < 1; ++a) {
      if (a->hoechstens <= grenze) continue;
      a->hoechstens = 0;
      for (auto b = a + 1; b != anwaerter.end(); ++b) {
        const double x = gleichheit(*a, *b);
        a->hoechstens = std::max(a->hoechstens, x);
        if (x > grenze) grenze = x + ebenso_nah, neuere = a, aeltere = b;
      }
    }
    if (neuere == anwaerter.end()) break;
    normale_hinzufuegen(neuere->summe, aeltere->summe);
    aeltere->laenge = laenge(aeltere->summe);
    aeltere->hoechstens = unbekannt;
    for (auto a = anwaerter.begin(); a != aeltere; ++a) a->hoechstens = std::max(a->hoechstens, gleichheit(*a, *aeltere));
    anwaerter.erase(neuere);
  }
  int* ende = &erste;
  for (const Anwaerter& a : anwaerter) {
    *ende = a.gruppe;
    gruppen[a.gruppe].summe = a.summe;
    ende = &gruppen[a.gruppe].naechste;
  }
  *ende = 0;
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
  normalen_besuchen([&](int knoten, const Vektor& n) {
    if (erste_gruppe.empty()) erste_gruppe.resize(knoten_anzahl() + 1);
    gruppen.push_back({n, erste_gruppe[knoten]});
    erste_gruppe[knoten] = static_cast<int>(gruppen.size()) - 1;
  });
  if (erste_gruppe.empty()) return;
  std::vector<Anwaerter> anwaerter;
  for (int& erste : erste_gruppe) gruppen_vereinen(erste, anwaerter);
  // As the groups grew, an element may have come nearer to another one.
  std::vector<Vektor> summen(gruppen.size());
  normalen_besuchen([&](int knoten, const Vektor& n) { normale_hinzufuegen(n, summen[gruppe_suchen(knoten, n)]); });
  for (std::size_t g = 1; g < gruppen.size(); ++g) gruppen[g].summe = summen[g];
  schnitte_spiegeln();
}

Vektor schalennormale(int knoten, const Vektor& eigene) {
  const int g = gruppe_suchen(knoten, eigene);
  if (!g) return eigene;
  const Vektor& summe = laufzustand.schalennormalen.gruppen[g].summe;
  return (punktprodukt(summe, eigene) < 0 ? -1 : 1) / laenge(summe) * summe;
}

}  // namespace korvex
