/*
 * Keeps the faces of the front, links them across their edges and finds those near a place. A face
 * is entered under its number, at its nodes and in a grid of cubes. Deleting marks it and takes it
 * from its nodes; flaechen_nahe clears it from the lists it passes. Nodes must be there before a
 * face is written, and both faces before they are linked.
 */
#include "geometry/hexfront.h"

#include <algorithm>
#include <cmath>

#include "geometry/stlnetz.h"

namespace korvex {

namespace {

struct Wuerfelbereich {
  std::array<long, 3> von, bis;
  long anzahl() const { return (bis[0] - von[0] + 1) * (bis[1] - von[1] + 1) * (bis[2] - von[2] + 1); }
};

Wuerfelbereich wuerfelbereich(const Hexfront& front, const Vektor& unten, const Vektor& oben) {
  // Rounding down keeps cubes equally large on both sides of 0: with groesse 1, -0.5 lies in cube
  // -1 and 0.5 in cube 0.
  const auto platz = [&](double x) { return static_cast<long>(std::floor(x / (2 * front.groesse))); };
  return {{platz(unten.x), platz(unten.y), platz(unten.z)}, {platz(oben.x), platz(oben.y), platz(oben.z)}};
}

template <class Funktion>
void wuerfel_besuchen(const Wuerfelbereich& b, Funktion f) {
  constexpr long stellen = 1 << 21;  // cubes along an axis; farther ones share their lists, which does no harm
  for (long x = b.von[0]; x <= b.bis[0]; ++x)
    for (long y = b.von[1]; y <= b.bis[1]; ++y)
      for (long z = b.von[2]; z <= b.bis[2]; ++z)
        f((x & (stellen - 1)) * stellen * stellen + (y & (stellen - 1)) * stellen + (z & (stellen - 1)));
}

void ins_raster(Hexfront& front, int flaeche) {
  constexpr long hoechstens = 200;
  Kasten kasten;
  for (const int k : front.flaechen[flaeche].ecken)
    if (k) kasten.aufnehmen(front.netz.knoten[k]);
  const Wuerfelbereich bereich = wuerfelbereich(front, kasten.unten, kasten.oben);
  // A face 15 by 15 cubes wide would fill 225 lists. In grosse it stands once, and flaechen_nahe
  // returns it for every place.
  if (bereich.anzahl() > hoechstens) return front.grosse.push_back(flaeche);
  wuerfel_besuchen(bereich, [&](long w) { front.raster[w].push_back(flaeche); });
}

}  // namespace

Vektor frontnormale(const Hexfront& front, const Ecken& e) { return flaechennormale(front.netz.knoten, e); }

Vektor frontmitte(const Hexfront& front, const Ecken& e) {
  Vektor summe{};
  for (int i = 0; i < eckenzahl(e); ++i) summe = summe + front.netz.knoten[e[i]];
  return 1. / eckenzahl(e) * summe;
}

// Neighbours run along their common edge in opposite directions, so the order counts: in 5 6 7 0,
// 7 to 5 is edge 2, but 5 to 7 gives -1.
int frontkante(const Ecken& ecken, int von, int nach) {
  for (int i = 0, n = eckenzahl(ecken); i < n; ++i)
    if (ecken[i] == von && ecken[(i + 1) % n] == nach) return i;
  return -1;
}

std::vector<int> flaechen_nahe(Hexfront& front, const Vektor& unten, const Vektor& oben) {
  const auto ist_weg = [&](int f) { return front.flaechen[f].weg; };
  std::erase_if(front.grosse, ist_weg);
  std::vector<int> nahe = front.grosse;
  wuerfel_besuchen(wuerfelbereich(front, unten, oben), [&](long w) {
    const auto ort = front.raster.find(w);
    if (ort == front.raster.end()) return;
    std::erase_if(ort->second, ist_weg);
    nahe.insert(nahe.end(), ort->second.begin(), ort->second.end());
  });
  // A face that fills several cubes was collected as often.
  std::ranges::sort(nahe);
  nahe.erase(std::ranges::unique(nahe).begin(), nahe.end());
  return nahe;
}

int frontflaeche_schreiben(Hexfront& front, const Ecken& ecken) {
  const int neue = static_cast<int>(front.flaechen.size());
  // This may move all faces in memory, so a reference to one doesn't outlast the call.
  front.flaechen.push_back({.ecken = ecken});
  front.an_knoten.resize(front.netz.knoten.size());
  for (const int k : ecken)
    if (k) front.an_knoten[k].push_back(neue);
  ins_raster(front, neue);
  return neue;
}

void frontflaeche_loeschen(Hexfront& front, int flaeche) {
  front.flaechen[flaeche].weg = true;
  for (const int k : front.flaechen[flaeche].ecken)
    if (k) std::erase(front.an_knoten[k], flaeche);
}

void viewer_hexaeder_flaechenwinkel(Hexfront& front, int a, int kante_a, int b, int kante_b) {
  Frontflaeche &fa = front.flaechen[a], &fb = front.flaechen[b];
  const Vektor na = frontnormale(front, fa.ecken);
  // The normals differ as much at an outer edge, but there the neighbour falls away behind the
  // face. A wall rising from a floor has the product 0, below 0.5, and makes a kink.
  const bool steigt = punktprodukt(frontmitte(front, fb.ecken) - frontmitte(front, fa.ecken), na) > 0;
  const bool knick = steigt && punktprodukt(na, frontnormale(front, fb.ecken)) < 0.5;
  fa.nachbarn[kante_a] = b, fa.knicke[kante_a] = knick;
  fb.nachbarn[kante_b] = a, fb.knicke[kante_b] = knick;
}

void viewer_tetraeder_in_hexaeder_startflaechen(Hexfront& front) {
  for (int k = 1; k <= stlknoten_anzahl(); ++k) front.netz.knoten.push_back(stlknoten(k));
  // hexelemente_optimieren moves only nodes after this one, so the surface keeps its shape.
  front.netz.feste = stlknoten_anzahl();
  for (int i = 1; i <= stlelement_anzahl(); ++i) {  // seen from inside
    const Ecken& e = stlelement(i).ecken;
    frontflaeche_schreiben(front, e[3] ? Ecken{e[0], e[3], e[2], e[1]} : Ecken{e[0], e[2], e[1], 0});
  }
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken &ecken = stlelement(i).ecken, &nachbarn = stlelement(i).nachbarn;
    for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
      const int a = ecken[k], b = ecken[(k + 1) % n], j = nachbarn[k];
      // Takes each pair once and passes over a neighbour of 0. The faces were turned round when
      // written, so an edge from a to b in the store runs from b to a here.
      if (j > i)
        viewer_hexaeder_flaechenwinkel(front, i, frontkante(front.flaechen[i].ecken, b, a), j,
                                       frontkante(front.flaechen[j].ecken, a, b));
    }
  }
}

}  // namespace korvex
