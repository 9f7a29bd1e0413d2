// A surface mesh in space. Lengths are in units of the element size.
#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "geometry/kantennetz.h"
#include "model/vektor.h"

namespace korvex {

// Nodes count from 1.
struct Raumnetz : Kantennetz {
  std::vector<Vektor> knoten{1};
  std::vector<char> fest{0};  // nodes that have to stay where they are
};

inline Vektor normale(const Raumnetz& netz, const Ecken& e) {
  const std::vector<Vektor>& p = netz.knoten;
  const Vektor n = e[3] ? kreuzprodukt(p[e[2]] - p[e[0]], p[e[3]] - p[e[1]]) : kreuzprodukt(p[e[1]] - p[e[0]], p[e[2]] - p[e[0]]);
  const double l = laenge(n);
  return l > 0 ? 1 / l * n : n;
}

}  // namespace korvex
