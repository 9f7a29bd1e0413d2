// Where the middles of the tetrahedra's edges lie: on the surface, so that a round part stays round, and inside where no
// element is folded.
//
//        ___m___           m   stlkantenmitte(a, b)
//     a /       \ b
//       \       /          Under a strongly bent surface the edges inside bend with it. What is folded all the same gives way to
//        \     /           a star (geometry/tetraederstern.h). Only where there is no room for one the sides get flatter.
//          \ /
//
//   const Tetraederkanten kanten = tetraederkanten_bestimmen();    // of the work store, which may get other tetrahedra
//   kantenmitte(kanten, kante_suchen(kanten, a, b));
#pragma once

#include <cstdint>
#include <vector>

#include "geometry/kantennetz.h"
#include "model/vektor.h"

namespace korvex {

struct Tetraederkanten {
  std::vector<std::uint64_t> enden;  // both nodes in one word; each edge once, ascending
  std::vector<Vektor> biegung;       // from the middle between its ends to that of the edge
};
Tetraederkanten tetraederkanten_bestimmen();

// A tetrahedron is folded when less than this is left of its straight volume around a corner or the middle of an edge.
constexpr double kleinster_rest = 0.1;

int kante_suchen(const Tetraederkanten& kanten, int a, int b);  // -1 = there is none
Vektor kantenbiegung(const Tetraederkanten& kanten, int a, int b);
Vektor kantenmitte(const Tetraederkanten& kanten, int kante);
double tetraedervolumen(const Tetraederkanten& kanten, const Ecken& tetraeder);  // with its bent sides

}  // namespace korvex
