#include "elements/schale_spin.h"

#include "elements/direktor.h"
#include "elements/schale_normalen.h"
#include "elements/schale_schnitt.h"
#include "elements/schale_system.h"
#include "model/arbeitsfelder.h"

namespace korvex {

namespace {

void ablegen(const Vektor& v, double* ziel) { ziel[0] = v.x, ziel[1] = v.y, ziel[2] = v.z; }
Vektor spalte(const double (&m)[3][3], int i) { return {m[0][i], m[1][i], m[2][i]}; }

// How far a node has turned beyond its surface, s = (t1 x,2 - t2 x,1) / 2: x,1 and x,2 are the tangents of now at the node,
// t1 and t2 those at rest, turned with it. For small displacements that is its rotation about the normal less
// (v,x - u,y) / 2. A stretch or a shear of the surface leaves it at 0.
template <int N>
struct Spin {
  double s = 0, ableitung[6 * N] = {};

  Spin(const Schalenelement& e, const Schalenpunkt& p, int k) {
    const Vektor t = vektor(knotenberechnungsgroessen(e.knoten[k + 1]) + 3), ruhe[] = {p.e1, p.e2};
    Vektor gedreht[] = {p.e1, p.e2}, tangente[] = {p.e1, p.e2}, dreht[2], weg[2] = {};
    double drehung[2][3][3];
    for (int a = 0; a < 2; ++a) {
      dreht[a] = direktorweg(ruhe[a], t, e.endlich, drehung[a]);
      for (int j = 0; j < N; ++j) weg[a] = weg[a] + p.dn[j][a] * Vektor{e.weg[0][j], e.weg[1][j], e.weg[2][j]};
      if (e.endlich) gedreht[a] = gedreht[a] + dreht[a], tangente[a] = tangente[a] + weg[a];
    }
    // At rest the products cancel out; with them rounding would bury small turns.
    s = (punktprodukt(dreht[0], ruhe[1]) + punktprodukt(gedreht[0], weg[1]) - punktprodukt(dreht[1], ruhe[0]) -
         punktprodukt(gedreht[1], weg[0])) /
        2;
    for (int j = 0; j < N; ++j) ablegen(0.5 * (p.dn[j][1] * gedreht[0] - p.dn[j][0] * gedreht[1]), ableitung + 6 * j);
    for (int i = 0; i < 3; ++i)
      ableitung[6 * k + 3 + i] =
          (punktprodukt(spalte(drehung[0], i), tangente[1]) - punktprodukt(spalte(drehung[1], i), tangente[0])) / 2;
  }
};

// Its second derivatives are left out of the matrix. What the spin is short of is next to nothing in balance; far from it, where
// an iteration has only begun to turn a frame, they would lead astray.
template <int N>
void knoten_binden(const Schalenelement& e, int k, double steifigkeit, double* K, double* f) {
  constexpr int n = 6 * N;
  Schalenpunkt p;
  if (!schalenpunkt_bestimmen<N>(e, schalenansatz(N, an_den_knoten), k, &p)) return;
  const Spin<N> spin(e, p, k);
  for (int i = 0; i < n; ++i) {
    f[i] -= steifigkeit * spin.s * spin.ableitung[i];
    for (int j = 0; j < n; ++j) K[n * i + j] += steifigkeit * spin.ableitung[i] * spin.ableitung[j];
  }
}

}  // namespace

void schalenspin_binden(const Schalenelement& e, double* K, double* f) {
  double steifigkeit = 0;  // of a node's share of the element, the same for all
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    for (int k = 0; k < N; ++k) {
      if (!schalenspin_ist_gebunden(e.knoten[k + 1])) continue;
      if (steifigkeit == 0) {
        Schalenpunkt mitte;
        Schalenschnitt schnitt;
        const Schalenansatz& ansatz = schalenansatz(N, 1);
        if (!schalenpunkt_bestimmen<N>(e, ansatz, 0, &mitte) || !schnitt_bestimmen(schnittort_bestimmen(e, mitte), &schnitt))
          return;
        steifigkeit = schnitt.steifigkeit[2][2] * steifigkeitsanteil(e, ansatz.punkte->xi[0]) * mitte.flaeche / N;
      }
      knoten_binden<N>(e, k, steifigkeit, K, f);
    }
  });
}

}  // namespace korvex
