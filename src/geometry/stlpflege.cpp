#include "geometry/stlpflege.h"

#include <algorithm>
#include <vector>

#include "geometry/netzpflege.h"
#include "geometry/stlnetz.h"

namespace korvex {

namespace {

// The mesh with a node for each sheet: where bodies or parts of one touch, every one gets its own, which has to stay in its
// place.
struct Blaetternetz : Raumnetz {
  std::vector<int> stlknoten{0};  // by node
};

// Gives a new number to a node in all elements around it that are reached without crossing it.
void blatt_nummerieren(int element, int knoten, int nummer, std::vector<Ecken>& ecken) {
  for (std::vector<int> offen = {element}; !offen.empty();) {
    const int e = offen.back();
    offen.pop_back();
    const Ecken& k = stlelement(e).ecken;
    const int n = eckenzahl(k), i = static_cast<int>(std::find(k.begin(), k.begin() + n, knoten) - k.begin());
    if (i == n || ecken[e][i]) continue;
    ecken[e][i] = nummer;
    for (const int kante : {i, (i + n - 1) % n})
      if (const int nachbar = stlelement(e).nachbarn[kante]) offen.push_back(nachbar);
  }
}

Blaetternetz blaetter_trennen() {
  Blaetternetz netz;
  std::vector<int> zuletzt(stlknoten_anzahl() + 1);
  std::vector<Ecken> ecken(stlelement_anzahl() + 1);
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    for (int k = 0; k < eckenzahl(stlelement(i).ecken); ++k) {
      if (ecken[i][k]) continue;
      const int knoten = stlelement(i).ecken[k], nummer = static_cast<int>(netz.knoten.size());
      netz.knoten.push_back(stlknoten(knoten));
      netz.stlknoten.push_back(knoten);
      netz.fest.push_back(zuletzt[knoten] != 0);
      netz.fest[zuletzt[knoten]] = 1;
      zuletzt[knoten] = nummer;
      blatt_nummerieren(i, knoten, nummer, ecken);
    }
  for (int i = 1; i <= stlelement_anzahl(); ++i) netzelement_anfuegen(netz, ecken[i]);
  return netz;
}

template <class Schritt>
void ausbessern(Schritt schritt) {
  Blaetternetz netz = blaetter_trennen();
  schritt(netz);
  stlelement_anzahl_anpassen(0);
  for (std::size_t k = 1; k < netz.knoten.size(); ++k) stlknoten_anpassen(netz.stlknoten[k], netz.knoten[k]);
  const std::vector<int>& k = netz.stlknoten;
  for (const auto& [a, b, c, d] : netz.elemente)
    if (a) stlelement_schreiben({k[a], k[b], k[c], k[d]}, 0);
  stlknoten_aufraeumen();
}

}  // namespace

void viewer_stldatei_vorab_kleine_elementekanten_loeschen() {
  constexpr double winzig = 0.1;
  ausbessern([](Raumnetz& netz) { kurze_kanten_eliminieren(netz, winzig); });
}

void viewer_stldatei_nach_kleine_elementekanten_loeschen() {
  ausbessern([](Raumnetz& netz) { schlechte_flaechenelemente_eliminieren(netz); });
}

}  // namespace korvex
