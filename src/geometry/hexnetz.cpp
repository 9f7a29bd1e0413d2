/*
 * Rates cells by their corners and smooths the mesh by drawing its free nodes towards the mean of
 * their neighbours. Both read the corner tables, chosen by how many places of a cell aren't 0.
 * viewer_hexelemente_volumen_optimieren first turns cells that are inside out and then smooths,
 * since smoothing moves nodes but leaves the order of corners alone.
 */
#include "geometry/hexnetz.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

namespace korvex {

namespace {

// A corner and its neighbours, which turn to the right when they are seen from it.
struct Zellecke {
  int ecke, a, b, c;
};
constexpr Zellecke tetraederecken[] = {{0, 1, 2, 3}, {1, 2, 0, 3}, {2, 0, 1, 3}, {3, 0, 2, 1}};
// The tip has four edges and so no entry; nachbarmittel treats it apart.
constexpr Zellecke pyramidenecken[] = {{0, 1, 3, 4}, {1, 2, 0, 4}, {2, 3, 1, 4}, {3, 0, 2, 4}};
constexpr Zellecke keilecken[] = {{0, 1, 2, 3}, {1, 2, 0, 4}, {2, 0, 1, 5}, {3, 5, 4, 0}, {4, 3, 5, 1}, {5, 4, 3, 2}};
constexpr Zellecke hexaederecken[] = {{0, 1, 3, 4}, {1, 2, 0, 5}, {2, 3, 1, 6}, {3, 0, 2, 7},
                                      {4, 7, 5, 0}, {5, 4, 6, 1}, {6, 5, 7, 2}, {7, 6, 4, 3}};

std::span<const Zellecke> zellecken(const Zelle& z) {
  // The largest comes first, since a hexahedron has a fifth and a sixth corner as well.
  if (z[6]) return hexaederecken;
  if (z[5]) return keilecken;
  if (z[4]) return pyramidenecken;
  return tetraederecken;
}

struct Nachbarmittel {
  Vektor summe{};
  double gewicht = 0;
};

std::vector<Nachbarmittel> nachbarmittel(const Hexnetz& netz) {
  constexpr double tetraedergewicht = 0.1;  // the regular cells decide
  std::vector<Nachbarmittel> mittel(netz.knoten.size());
  for (const Zelle& z : netz.zellen) {
    // A neighbour A through a hexahedron and B through a tetrahedron give the mean (A + 0.1 B) /
    // 1.1.
    const double w = z[4] ? 1 : tetraedergewicht;
    const auto ziehen = [&](int k, int nachbar) {
      mittel[k].summe = mittel[k].summe + w * netz.knoten[nachbar];
      mittel[k].gewicht += w;
    };
    for (const auto& [ecke, a, b, c] : zellecken(z)) {
      for (const int nachbar : {a, b, c}) ziehen(z[ecke], z[nachbar]);
      if (z[4] && !z[5]) ziehen(z[4], z[ecke]);
    }
  }
  return mittel;
}

double schlechteste(const Hexnetz& netz, const std::vector<int>& zellen) {
  double guete = 1;
  for (const int z : zellen) guete = std::min(guete, zellguete(netz, netz.zellen[z]));
  return guete;
}

}  // namespace

int eckenzahl(const Zelle& zelle) { return static_cast<int>(std::ranges::find(zelle, 0) - zelle.begin()); }

double zellguete(const Hexnetz& netz, const Zelle& zelle) {
  double guete = 1;
  for (const auto& [ecke, a, b, c] : zellecken(zelle)) {
    const Vektor &p = netz.knoten[zelle[ecke]], u = netz.knoten[zelle[a]] - p, v = netz.knoten[zelle[b]] - p,
                 w = netz.knoten[zelle[c]] - p;
    const double kanten = laenge(u) * laenge(v) * laenge(w);
    // 1 where the edges stand at right angles, 0 where they lie in a plane, negative where the
    // corner is inside out. An edge without length counts as 0.
    guete = std::min(guete, kanten > 0 ? spatprodukt(u, v, w) / kanten : 0);
  }
  return guete;
}

void hexelemente_optimieren(Hexnetz& netz) {
  constexpr int durchgaenge = 100;
  constexpr double genug = 1e-5, noch_gut = 0.02;
  std::vector<std::vector<int>> zellen(netz.knoten.size());
  for (int z = 0; z < static_cast<int>(netz.zellen.size()); ++z)
    for (const int k : netz.zellen[z])
      if (k > netz.feste) zellen[k].push_back(z);
  for (int i = 0; i < durchgaenge; ++i) {
    // Taken once for each pass, so the targets don't depend on the order of the nodes, while cells
    // are rated with the nodes already moved.
    const std::vector<Nachbarmittel> mittel = nachbarmittel(netz);
    double bewegt = 0;
    for (std::size_t k = netz.feste + 1; k < netz.knoten.size(); ++k) {
      if (mittel[k].gewicht == 0) continue;
      const Vektor alt = netz.knoten[k], weg = 1 / mittel[k].gewicht * mittel[k].summe - alt;
      const double vorher = schlechteste(netz, zellen[k]);
      // Flat cells may only become better, so that none is pressed through its own base.
      for (double schritt = 0.5; schritt > 0.1; schritt /= 2) {
        netz.knoten[k] = alt + schritt * weg;
        const double nachher = schlechteste(netz, zellen[k]);
        // The worst cell may fall from 0.5 to 0.1, but from 0.01 it may only rise. When steps of
        // 0.5, 0.25 and 0.125 all fail, the node stays.
        if (nachher > noch_gut || nachher > vorher) {
          bewegt += schritt * schritt * punktprodukt(weg, weg);
          break;
        }
        netz.knoten[k] = alt;
      }
    }
    if (std::sqrt(bewegt) <= genug * static_cast<double>(netz.knoten.size())) return;
  }
}

void viewer_hexelemente_volumen_optimieren(Hexnetz& netz) {
  for (Zelle& z : netz.zellen) {
    if (z[5] || zellguete(netz, z) >= 0) continue;
    const Zelle alt = z;
    // Turns the base round, which changes the sign at each corner. A pyramid with a bent base can
    // have both signs: -0.5 and 0.1 become 0.5 and -0.1, and it is put back as it was.
    std::swap(z[1], z[z[4] ? 3 : 2]);
    if (zellguete(netz, z) < 0) z = alt;
  }
  hexelemente_optimieren(netz);
}

}  // namespace korvex
