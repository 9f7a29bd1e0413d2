// The neighbours of a node: all others that are nearer than a distance that was fixed beforehand.
//
//   const Punktgitter gitter = punktgitter_anlegen(knoten, 0.01f);
//   nahe_knoten_besuchen(gitter, a, [](int b) { ... });
//
// The nodes stand in cells as wide as the distance, so that a visit looks at 3 x 3 x 3 of them:
//
//   +---+---+---+
//   | . |  .|   |
//   +---+---+---+   along z the cells of a row follow each other in `plaetze`
//   |.  | a | . |
//   +---+---+---+
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

#include "model/knoten.h"

namespace korvex {

struct Punktgitter {
  struct Platz {
    std::int64_t zelle;
    int knoten;
    float ort[3];
  };
  std::vector<Platz> plaetze;  // by cell, then by node
  float abstand;
  double kante, anfang[3];  // of a cell, of the first one
};
Punktgitter punktgitter_anlegen(std::span<const int> knoten, float abstand);

// The cell at whole-numbered places; each of them fits into 21 bits.
constexpr std::int64_t gitterzelle(std::int64_t x, std::int64_t y, std::int64_t z) { return (x << 42) + (y << 21) + z; }
inline std::int64_t gitterort(const Punktgitter& g, int knoten, int richtung) {
  return static_cast<std::int64_t>((static_cast<double>(knotenkoordinaten(knoten)[richtung]) - g.anfang[richtung]) / g.kante) + 1;
}

inline bool ist_naeher(const float* p, const float* q, float abstand) {
  const float x = p[0] - q[0], y = p[1] - q[1], z = p[2] - q[2];
  return std::sqrt(static_cast<double>(x * x + y * y + z * z)) < static_cast<double>(abstand);
}

template <class Funktion>
void nahe_knoten_besuchen(const Punktgitter& g, int knoten, Funktion f) {
  const float* ort = knotenkoordinaten(knoten);
  const std::int64_t x = gitterort(g, knoten, 0), y = gitterort(g, knoten, 1), z = gitterort(g, knoten, 2);
  for (std::int64_t i = x - 1; i <= x + 1; ++i)
    for (std::int64_t j = y - 1; j <= y + 1; ++j) {
      const std::int64_t letzte = gitterzelle(i, j, z + 1);
      auto p = std::ranges::lower_bound(g.plaetze, gitterzelle(i, j, z - 1), {}, &Punktgitter::Platz::zelle);
      for (; p != g.plaetze.end() && p->zelle <= letzte; ++p)
        if (p->knoten != knoten && ist_naeher(ort, p->ort, g.abstand)) f(p->knoten);
    }
}

}  // namespace korvex
