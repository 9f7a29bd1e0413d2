// Meshes of shells for the tests.
//
//   const Schalennetz netz(104, 4, 2, section, [](double x, double y) { return Ort{10 * x, 5 * y, 0}; });
//   netz.knoten(4, 2)      // the corner (1, 1); nodes in the middle of edges have half numbers
#pragma once

#include <functional>

#include "elements/materialwerte.h"
#include "model/vektor.h"
#include "rechnung.h"

namespace korvex {

using Ort = std::array<double, 3>;

// gitter maps a place on a grid of half steps to its node number: corners have even coordinates,
// middles of edges odd ones. Elements that meet at a place share its node, and a place that no
// element uses has none.
struct Schalennetz {
  std::map<std::pair<int, int>, int> gitter;

  Schalennetz(int typ, int nx, int ny, int property, const std::function<Ort(double, double)>& ort) {
    const auto liste = [&](int i, int j, std::initializer_list<std::pair<int, int>> stellen) {
      std::vector<int> knotenliste;
      for (const auto& [a, b] : stellen) {
        const std::pair<int, int> stelle = {2 * i + a, 2 * j + b};
        if (!gitter.contains(stelle)) {
          // ort gets coordinates from 0 to 1: with nx = 4, place 3 is at x = 3 / 2 / 4 = 0.375.
          const Ort p = ort(stelle.first / 2. / nx, stelle.second / 2. / ny);
          gitter[stelle] = korvex::knoten(p[0], p[1], p[2]);
        }
        knotenliste.push_back(gitter[stelle]);
      }
      element(typ, property, knotenliste);
    };
    for (int j = 0; j < ny; ++j)
      for (int i = 0; i < nx; ++i) {
        if (typ == 104 || typ == 204) liste(i, j, {{0, 0}, {2, 0}, {2, 2}, {0, 2}});
        if (typ == 105) liste(i, j, {{0, 0}, {2, 0}, {2, 2}, {0, 2}, {1, 0}, {2, 1}, {1, 2}, {0, 1}});
        if (typ == 103 || typ == 203) liste(i, j, {{0, 0}, {2, 0}, {2, 2}}), liste(i, j, {{0, 0}, {2, 2}, {0, 2}});
        if (typ == 191) {
          // Corners come first, then the middles of the edges in the same turn. Both triangles use
          // (1, 1), the middle of their common diagonal.
          liste(i, j, {{0, 0}, {2, 0}, {2, 2}, {1, 0}, {2, 1}, {1, 1}});
          liste(i, j, {{0, 0}, {2, 2}, {0, 2}, {1, 1}, {1, 2}, {0, 1}});
        }
      }
    knotenwerte_anlegen(6);
    strukturelemente_vorbereiten();
  }

  // Throws where no element put a node, as in the middle of a 105.
  int knoten(double i, double j) const { return gitter.at({static_cast<int>(2 * i), static_cast<int>(2 * j)}); }
};

// The first word counts those that follow. propertywerte_schreiben is given no section number, so
// keep it right after property_schreiben.
inline int schalensection(int typ, int material, float dicke) {
  const int woerter[] = {typ == PROPERTY_SCHALE ? 2 : 1, float2integer(dicke), 5};
  const int p = property_schreiben("SCHALE", typ, material);
  propertywerte_schreiben(woerter);
  propertyphysik_schreiben(p, PHYSIK_STRUKTUR);
  return p;
}

struct Lage {
  float dicke;
  int material;
  float winkel;
};
// Four words for each layer, so two layers give a count of 8. Each layer brings its own material,
// hence the -1.
inline int schichtsection(int typ, const std::vector<Lage>& lagen) {
  std::vector<int> woerter = {static_cast<int>(4 * lagen.size())};
  for (const Lage& l : lagen) woerter.insert(woerter.end(), {float2integer(l.dicke), 3, l.material, float2integer(l.winkel)});
  const int p = property_schreiben("SCHICHTEN", typ, -1);
  propertywerte_schreiben(woerter.data());
  propertyphysik_schreiben(p, PHYSIK_STRUKTUR);
  return p;
}

}  // namespace korvex
