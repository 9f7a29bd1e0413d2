/*
 * Repairs the surface in the work store by way of a second mesh, in which touching sheets have
 * separate nodes, and writes the result back under the old node numbers. The sheets are found by
 * walking across neighbours, so these must be determined before any repair. One way back discards
 * groups and bent edges, the other carries them over to the new elements.
 */
#include "geometry/stlpflege.h"

#include <algorithm>
#include <vector>

#include "geometry/netzpflege.h"
#include "geometry/stlflaechen.h"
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
    // A corner that has its number already was visited, which ends the walk around a closed fan.
    if (i == n || ecken[e][i]) continue;
    ecken[e][i] = nummer;
    // Edge i runs from corner i to the next, so the two edges at corner 0 of a triangle are 0 and
    // 2.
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
      // A second sheet at a node fixes itself and the one before it, a third one likewise, so all
      // of them end up fixed. For the first sheet this writes to entry 0, which stands for no
      // node.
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
  // Sheets that share a node write to the same place; they agree because such nodes are fixed.
  for (std::size_t k = 1; k < netz.knoten.size(); ++k) stlknoten_anpassen(netz.stlknoten[k], netz.knoten[k]);
  const std::vector<int>& k = netz.stlknoten;
  // A first corner of 0 marks an element that was removed. Entry 0 of the table is 0, so triangles
  // keep their empty fourth corner.
  for (const auto& [a, b, c, d] : netz.elemente)
    if (a) stlelement_schreiben({k[a], k[b], k[c], k[d]}, 0);
  stlknoten_aufraeumen();
}

// An edge keeps its bend when one of its ends moves a little.
void kantenmitten_mitnehmen(const std::vector<Ecken>& alte, const std::vector<int>& ziele) {
  // Follows merged nodes to the last one: with 5 drawn to 3 and 3 to 2, the target of 5 is 2. An
  // entry of 0 means that the node stays.
  const auto ziel = [&](int k) {
    while (ziele[k]) k = ziele[k];
    return k;
  };
  const auto mitnehmen = [&](int a, int b) {
    const int c = ziel(a), d = ziel(b);
    const Vektor* mitte = stlkantenmitte(a, b);
    // Nothing to do for an edge that is straight, unmoved or shrunk to a point; a bend that the
    // target edge has already is not overwritten.
    if (!mitte || (a == c && b == d) || c == d || stlkantenmitte(c, d)) return;
    // The middle moves by half the shift of both ends together: if one end goes from 2 to 2.4, a
    // middle at 1 goes to 1.2 and keeps its height.
    const Vektor neue = *mitte + 0.5 * (stlknoten(c) + stlknoten(d) - stlknoten(a) - stlknoten(b));
    stlkantenmitte_schreiben(c, d, neue);
  };
  for (const Ecken& e : alte) {
    for (int i = 0, n = eckenzahl(e); i < n; ++i) mitnehmen(e[i], e[(i + 1) % n]);
    // The diagonal along which dreiecke_besuchen divides a quadrilateral can be bent too.
    if (e[3]) mitnehmen(e[0], e[2]);
  }
}

}  // namespace

void stloberflaeche_putzen() {
  Blaetternetz netz = blaetter_trennen();
  std::vector<Stlelement> herkunft(netz.knoten.size());  // all elements at a node belong to one part
  std::vector<Ecken> alte;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    alte.push_back(stlelement(i).ecken);
    // Noted by node, before the repair changes the elements: a new element has no single
    // predecessor, but its first corner tells which part it belongs to.
    for (const int k : netz.elemente[i]) herkunft[k] = stlelement(i);
  }
  std::vector<int> ziele(stlknoten_anzahl() + 1);
  const std::vector<int> blattziele = entartete_flaechenelemente_beseitigen(netz);
  for (std::size_t k = 1; k < blattziele.size(); ++k)
    if (blattziele[k]) ziele[netz.stlknoten[k]] = netz.stlknoten[blattziele[k]];
  kantenmitten_mitnehmen(alte, ziele);
  // Unused nodes are left in the store here, because stlknoten_aufraeumen would drop the bent
  // edges.
  stlelement_anzahl_anpassen(0);
  for (const Ecken& e : netz.elemente) {
    if (!e[0]) continue;
    const auto& [a, b, c, d] = e;
    const std::vector<int>& k = netz.stlknoten;
    const int neues = stlelement_schreiben({k[a], k[b], k[c], k[d]}, herkunft[a].gruppe);
    stlelement(neues).bauteil = herkunft[a].bauteil;
  }
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlblaetter_loeschen();
}

void viewer_stldatei_vorab_kleine_elementekanten_loeschen() {
  constexpr double winzig = 0.1;
  ausbessern([](Raumnetz& netz) { kurze_kanten_eliminieren(netz, winzig); });
}

void viewer_stldatei_nach_kleine_elementekanten_loeschen() {
  ausbessern([](Raumnetz& netz) { schlechte_flaechenelemente_eliminieren(netz); });
}

}  // namespace korvex
