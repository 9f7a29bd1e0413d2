#include "elements/schale_spin.h"

#include <algorithm>
#include <span>

#include "elements/aufbauart.h"
#include "elements/direktor.h"
#include "elements/schale_drehung.h"
#include "elements/schale_schnitt.h"
#include "elements/schale_system.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/speicher.h"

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
    const Vektor t = aufbau_drehung(e.knoten[k + 1]), ruhe[] = {p.e1, p.e2};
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

// Of a node's share of the element, the same for all; 0 where it is degenerate.
template <int N>
double spinsteifigkeit(const Schalenelement& e) {
  Schalenpunkt mitte;
  Schalenschnitt schnitt;
  const Schalenansatz& ansatz = schalenansatz(N, 1);
  if (!schalenpunkt_bestimmen<N>(e, ansatz, 0, &mitte) || !schnitt_bestimmen(schnittort_bestimmen(e, mitte), &schnitt)) return 0;
  return schnitt.steifigkeit[2][2] * steifigkeitsanteil(e, ansatz.punkte->xi[0]) * mitte.flaeche / N;
}

// A support that leans against the normal holds the whole rotation: that about the normal by a spring. Nothing else resists it.
constexpr double halt = 100;  // times as stiff as what ties a spin

Vektor haltemoment(const Schalenelement& e, int k, double steifigkeit) {
  const Vektor n = schalendirektor(e, k);
  return halt * steifigkeit * punktprodukt(n, aufbau_drehung(e.knoten[k + 1])) * n;
}

void spin_halten(const Schalenelement& e, int k, double steifigkeit, double* K, double* f) {
  double n[3], moment[3];
  ablegen(schalendirektor(e, k), n);
  ablegen(haltemoment(e, k, steifigkeit), moment);
  for (int i = 0, zeile = 6 * k + 3; i < 3; ++i, ++zeile) {
    f[zeile] -= moment[i];
    for (int j = 0; j < 3; ++j) K[6 * e.anzahl * zeile + 6 * k + 3 + j] += halt * steifigkeit * n[i] * n[j];
  }
}

}  // namespace

void schalenspin_binden(const Schalenelement& e, double* K, double* f) {
  const std::span<const int> knoten = zaehlinhalt(e.knoten);
  if (std::ranges::none_of(knoten, [](int k) { return spinbindung(k) > 0 || schalenspin_ist_gehalten(k); })) return;
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    const double steifigkeit = spinsteifigkeit<N>(e);
    for (int k = 0; k < N && steifigkeit > 0; ++k) {
      if (const double bindung = spinbindung(e.knoten[k + 1]); bindung > 0) knoten_binden<N>(e, k, bindung * steifigkeit, K, f);
      if (schalenspin_ist_gehalten(e.knoten[k + 1])) spin_halten(e, k, steifigkeit, K, f);
    }
  });
}

std::map<int, Vektor> schalenhaltemomente() {
  std::map<int, Vektor> momente;
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element)) ||
        std::ranges::none_of(zaehlinhalt(elementknoten_lesen(element)), schalenspin_ist_gehalten))
      continue;
    Schalenelement e;
    schalenelement_lesen(element, false, &e);
    mit_schalenknoten(e.anzahl, [&]<int N>() {
      const double steifigkeit = spinsteifigkeit<N>(e);
      for (int k = 0; k < N; ++k)
        if (const int knoten = e.knoten[k + 1]; schalenspin_ist_gehalten(knoten))
          momente[knoten] = momente[knoten] + haltemoment(e, k, steifigkeit);
    });
  }
  return momente;
}

}  // namespace korvex
