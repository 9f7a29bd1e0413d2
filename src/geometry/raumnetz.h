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

inline Vektor normale(const Raumnetz& netz, const Ecken& e) { return flaechennormale(netz.knoten, e); }

}  // namespace korvex
