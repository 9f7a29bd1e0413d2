#include "contact/durchbiegung.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "mesh/seiten.h"
#include "model/element.h"
#include "model/speicher.h"

namespace korvex {

namespace {

// The corners of a solid. Sheets and beams have no far side, and none here.
std::span<const int> koerperecken(int element) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  return zaehlinhalt(elementknoten_lesen(element)).first(gestalt.dimension == 3 ? gestalt.ecken : 0);
}

// Where the skin looks at a node, by those of its faces that look along `blick`: 0 where there are none.
struct Haut {
  Vektor anfangs{0, 0, 0}, jetzt{0, 0, 0};
};

Haut haut_bestimmen(int knoten, const Vektor& blick, const Knotenelemente& netz) {
  constexpr double schraeg = 0.5;
  std::vector<int> seiten;
  for (const int e : netz.am_knoten(knoten)) {
    const std::span<const int> ecken = koerperecken(e);
    if (ecken.empty()) continue;
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    for (int s = 1; s <= gestalt.seiten; ++s) {
      const Elementseite& seite = gestalt.seite[s - 1];
      if (std::any_of(seite.ecken, seite.ecken + seite.anzahl, [&](int i) { return ecken[i - 1] == knoten; }))
        seiten.push_back(10 * e + s);
    }
  }
  Haut haut;
  for (const int s : aussenseiten(std::move(seiten))) {
    const Vektor anfangs = -1 * seitennormale(seite_lesen(s), false);
    if (punktprodukt(anfangs, blick) < schraeg) continue;
    haut.anfangs = haut.anfangs + anfangs, haut.jetzt = haut.jetzt - seitennormale(seite_lesen(s, true), true);
  }
  return {normiert(haut.anfangs), normiert(haut.jetzt)};
}

// The next corner on the straight way from the first one through the body, 0 = none. Each lies deeper than the last, so the way
// ends.
int naechster_eckknoten(int knoten, int erste, const Vektor& hinein, const Knotenelemente& netz) {
  const auto weg = [](int von, int nach) { return normiert(knotenort(nach, false) - knotenort(von, false)); };
  std::pair<double, int> beste = {0, 0};
  for (const int e : netz.am_knoten(knoten))
    for (const int k : koerperecken(e))
      if (punktprodukt(weg(knoten, k), hinein) > 0) beste = std::max(beste, {punktprodukt(weg(erste, k), hinein), k});
  return beste.second;
}

Haut rueckseite_bestimmen(int ecke, const Vektor& hinein, const Knotenelemente& netz) {
  for (int k = ecke; (k = naechster_eckknoten(k, ecke, hinein, netz));)
    if (const Haut haut = haut_bestimmen(k, hinein, netz); laenge(haut.anfangs) > 0) return haut;
  return {};
}

}  // namespace

double durchbiegung(int flaeche, const Knotenelemente& netz) {
  constexpr double genug = 0.5;  // the far side of a strip on its drum bends a little less, or more
  const Formpunkte seite = seite_lesen(flaeche);
  const Vektor hinein = seitennormale(seite, false);
  std::vector<Haut> vorn, hinten;
  for (const int k : std::span(seite.knoten + 1, seite.ecken)) {
    vorn.push_back(haut_bestimmen(k, -1 * hinein, netz));
    hinten.push_back(rueckseite_bestimmen(k, hinein, netz));
    if (laenge(hinten.back().anfangs) == 0) return 1;
  }

  // By edge: how much more the normals at its ends turn away from each other than in the model.
  double gemeinsam = 0, ganz = 0;
  for (int i = 0; i < seite.ecken; ++i) {
    const int j = (i + 1) % seite.ecken;
    const auto bogen = [&](const std::vector<Haut>& haut) {
      const auto kante = [&](bool jetzt) {
        return normiert(knotenort(seite.knoten[j + 1], jetzt) - knotenort(seite.knoten[i + 1], jetzt));
      };
      return punktprodukt(haut[j].jetzt - haut[i].jetzt, kante(true)) -
             punktprodukt(haut[j].anfangs - haut[i].anfangs, kante(false));
    };
    const double v = bogen(vorn);
    gemeinsam -= v * bogen(hinten), ganz += v * v;
  }
  return ganz > 0 ? std::clamp(gemeinsam / (genug * ganz), 0., 1.) : 1;
}

}  // namespace korvex
