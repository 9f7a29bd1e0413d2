/*
 * Splits long inner edges of a plane mesh, measuring them on the surface but halving them in the
 * plane. Each round first collects all the cuts and only then divides the elements, so that both
 * neighbours of an edge find the same new node under the same key. An element is turned until its
 * cuts match a row of the pattern table. Rounds repeat because the parts can still have edges that
 * are too long.
 */
#include "geometry/elementteilung.h"

#include <algorithm>
#include <map>
#include <utility>

namespace korvex {

namespace {

// The parts of an element by its cut edges, the first of which is bit 1. Its places:
//
//      3---6---2          2
//      |       |         / \ .
//      7   8   5        6   5
//      |       |       /     \ .
//      0---4---1      0---4---1
constexpr int keine = -1, mitte = 8;
// The bits of schnitte stand for the edges that start at places 0, 1, 2 and 3. Only one position
// of each pattern is listed, since turning the element yields the others.
struct Muster {
  int ecken, schnitte, anzahl;
  Ecken teile[4];
};
constexpr Muster muster[] = {
    {3, 0b001, 2, {{0, 4, 2, keine}, {4, 1, 2, keine}}},
    {3, 0b011, 2, {{4, 1, 5, keine}, {0, 4, 5, 2}}},
    {3, 0b111, 4, {{0, 4, 6, keine}, {4, 1, 5, keine}, {6, 5, 2, keine}, {4, 5, 6, keine}}},
    {4, 0b0001, 2, {{4, 1, 2, keine}, {0, 4, 2, 3}}},
    {4, 0b0011, 4, {{4, 1, 5, keine}, {0, 4, 3, keine}, {4, 5, 3, keine}, {5, 2, 3, keine}}},
    {4, 0b0101, 2, {{0, 4, 6, 3}, {4, 1, 2, 6}}},
    {4, 0b0111, 4, {{0, 4, 6, 3}, {4, 1, 5, keine}, {4, 5, 6, keine}, {5, 2, 6, keine}}},
    {4, 0b1111, 4, {{0, 4, mitte, 7}, {4, 1, 5, mitte}, {mitte, 5, 2, 6}, {7, mitte, 6, 3}}},
};

using Kantenmitten = std::map<std::pair<int, int>, int>;

int knoten_anfuegen(Plannetz& netz, const Planpunkt& p) {
  netz.knoten.push_back(p);
  return static_cast<int>(netz.knoten.size()) - 1;
}

Kantenmitten lange_kanten_teilen(Plannetz& netz, double zu_lang, const std::function<Vektor(const Planpunkt&)>& ort) {
  Kantenmitten mitten;
  for (const Ecken& e : netz.elemente)
    for (int i = 0, n = eckenzahl(e); i < n && e[0]; ++i) {
      const int a = e[i], b = e[(i + 1) % n];
      // The key holds the smaller node first. Without an element on the other side the edge
      // belongs to the boundary and stays whole.
      if (a > b || !element_links(netz, b, a)) continue;  // its neighbour sees it the other way round
      const Planpunkt p = netz.knoten[a], q = netz.knoten[b];
      if (laenge(ort(p) - ort(q)) > zu_lang) mitten[{a, b}] = knoten_anfuegen(netz, 0.5 * (p + q));
    }
  return mitten;
}

void geoelement_teilen(Plannetz& netz, int element, const Kantenmitten& mitten) {
  // A copy, because the first part overwrites this element while the others are added.
  const Ecken e = netz.elemente[element];
  const int n = eckenzahl(e);
  for (int drehung = 0; drehung < n; ++drehung) {
    int knoten[9] = {}, schnitte = 0;
    for (int i = 0; i < n; ++i) {
      knoten[i] = e[(i + drehung) % n];
      // If only the edge from corner 2 to corner 0 of a triangle is cut, turning by 2 makes it the
      // first edge, and the row 0b001 fits.
      const auto kante = mitten.find(std::minmax({knoten[i], e[(i + drehung + 1) % n]}));
      if (kante != mitten.end()) knoten[4 + i] = kante->second, schnitte |= 1 << i;
    }
    const auto* m = std::ranges::find_if(muster, [=](const Muster& x) { return x.ecken == n && x.schnitte == schnitte; });
    // An element without cuts matches no row in any position and stays as it is.
    if (m == std::end(muster)) continue;
    // The middle node is made only for this pattern, the one that uses it.
    if (schnitte == 0b1111) {
      const auto& p = netz.knoten;
      knoten[mitte] = knoten_anfuegen(netz, 0.25 * (p[e[0]] + p[e[1]] + p[e[2]] + p[e[3]]));
    }
    for (int t = 0; t < m->anzahl; ++t) {
      Ecken teil;
      std::ranges::transform(m->teile[t], teil.begin(), [&](int stelle) { return stelle == keine ? 0 : knoten[stelle]; });
      if (t == 0)
        netzelement_setzen(netz, element, teil);
      else
        netzelement_anfuegen(netz, teil);
    }
    return;
  }
}

}  // namespace

void viewer_zu_grosse_elemente_teilen(Plannetz& netz, double groesse, const std::function<Vektor(const Planpunkt&)>& ort) {
  constexpr int runden = 10;
  constexpr double zu_lang = 3;
  for (int runde = 0; runde < runden; ++runde) {
    const Kantenmitten mitten = lange_kanten_teilen(netz, zu_lang * groesse, ort);
    if (mitten.empty()) return;
    // The count is taken before the loop, so added parts wait for the next round, when their edges
    // are measured anew.
    for (int i = 1, n = static_cast<int>(netz.elemente.size()); i < n; ++i)
      if (netz.elemente[i][0]) geoelement_teilen(netz, i, mitten);
  }
}

}  // namespace korvex
