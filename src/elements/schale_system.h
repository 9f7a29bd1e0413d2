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

// From the coordinates to six degrees of freedom per node: its displacement, and what turns its director. The latter is a
// rotation, or in a solid the way between the two nodes of a pair.
template <int N>
void auf_freiheitsgrade_umrechnen(const Schalenelement& e, const Schalensystem<N>& s, double* K) {
  constexpr int n = 6 * N;
  double KT[s.alle][n];
  for (int i = s.moden; i < s.alle; ++i)
    for (int k = 0; k < N; ++k)
      for (int c = 0; c < 3; ++c) {
        KT[i][6 * k + c] = s.K[i][s.ort(c, k)];
        KT[i][6 * k + 3 + c] = 0;
        for (int a = 0; a < 3; ++a) KT[i][6 * k + 3 + c] += s.K[i][s.direktor(a, k)] * e.drehung[k][a][c];
      }
  for (int k = 0; k < N; ++k)
    for (int c = 0; c < 3; ++c) {
      double *verschiebung = K + n * (6 * k + c), *drehung = verschiebung + 3 * n;
      std::copy_n(KT[s.ort(c, k)], n, verschiebung);
      std::fill_n(drehung, n, 0.);
      for (int a = 0; a < 3; ++a)
        for (int i = 0; i < n; ++i) drehung[i] += e.drehung[k][a][c] * KT[s.direktor(a, k)][i];
    }
}

template <int N>
void kraefte_umrechnen(const Schalenelement& e, const Schalensystem<N>& s, double* f) {
  for (int k = 0; k < N; ++k)
    for (int c = 0; c < 3; ++c) {
      f[6 * k + c] = s.f[s.ort(c, k)];
      for (int a = 0; a < 3; ++a) f[6 * k + 3 + c] += e.drehung[k][a][c] * s.f[s.direktor(a, k)];
    }
}

// Strains of the mid-surface at a point of one of the element's tables. With four nodes they contain the enhanced modes: a
// strip bends in its plane without the false stresses of a bilinear displacement. How far these go is found once for an element.
using Modenweg = std::array<double, schalenmoden>;
Modenweg modenweg_bestimmen(const Schalenelement& e, const Plastizitaetsfeld& feld);
void schalendehnung_bestimmen(const Schalenelement& e, const Modenweg& weg, int regel, int punkt, Schalenpunkt* p,
                              double* dehnung);

Schnittort schnittort_bestimmen(const Schalenelement& e, const Schalenpunkt& p);

// Topology optimisation: share of its stiffness that the material keeps at a point; otherwise 1.
double steifigkeitsanteil(const Schalenelement& e, const double* xi);

}  // namespace korvex
