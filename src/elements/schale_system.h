// Stiffness and force of a shell in the coordinates of its nodes and directors. Shells go on from there to rotations,
// solids computed as shells to pairs of nodes.
//
//   Schalensystem<4> s;
//   if (!schalensystem_bestimmen(e, 4, feld, &s)) return;   // the element has reported its error
//   s.K[s.ort(c, k)][s.direktor(c, k)], s.f[...]            // symmetric, negative internal force
#pragma once

#include "elements/schale_punkt.h"
#include "elements/schale_schnitt.h"

namespace korvex {

constexpr int schalenmoden = 5;  // enhanced membrane strains of a four-node element

template <int N>
struct Schalensystem {
  static constexpr int moden = N == 4 ? schalenmoden : 0, alle = moden + 6 * N;  // the enhanced modes come first, and go first
  static constexpr int ort(int c, int k) { return moden + N * c + k; }           // coordinate c of node k
  static constexpr int direktor(int c, int k) { return ort(3 + c, k); }
  double K[alle][alle] = {}, f[alle] = {};
};

// punkte: of the rule in the surface. With one point the element is stabilised. feld: its plastic states, if any.
template <int N>
bool schalensystem_bestimmen(const Schalenelement& e, int punkte, const Plastizitaetsfeld& feld, Schalensystem<N>* system);

// Strains of the mid-surface at a point of one of the element's tables. With four nodes they contain the enhanced modes: a
// strip bends in its plane without the false stresses of a bilinear displacement.
void schalendehnung_bestimmen(const Schalenelement& e, const Plastizitaetsfeld& feld, int regel, int punkt, Schalenpunkt* p,
                              double* dehnung);

Schnittort schnittort_bestimmen(const Schalenelement& e, const Schalenpunkt& p);

// Topology optimisation: share of its stiffness that the material keeps at a point; otherwise 1.
double steifigkeitsanteil(const Schalenelement& e, const double* xi);

}  // namespace korvex
