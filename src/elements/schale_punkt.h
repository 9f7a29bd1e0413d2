// Kinematics of a shell: where its mid-surface and its directors are, and what strains follow.
//
//        ^ director d           A point at height z lies at x + z d; both are interpolated from the nodes. Every strain of
//        |                      the mid-surface is a product of two such vectors, less its value at rest:
//   -----x-----> e1, e2
//                               membrane  x,1 x,1 / 2 ...    curvature  x,1 d,1 ...    transverse shear  x,1 d ...
//
// So a turn of the whole element strains nothing, however large. Coordinates stand one after the other: lage[c][k] is
// coordinate c of node k, lage[c][N + k] that of its director. The derivative of a strain by them is linear in them and the
// same for each c (dehnungszeilen). Taken half-way between rest and now, times the way, it gives the strain itself.
//
//   Schalenelement e;
//   schalenelement_lesen(element, false, &e);
//   Schalenpunkt p;
//   schalenpunkt_bestimmen<4>(e, schalenansatz(4, 4), punkt, &p);
//   double B[8][24], dehnung[8];                                           // ordered as in schale_schnitt.h
//   dehnung_bestimmen<4, 8>(e, dehnungszeilen_von<4>(p), B[0], 24, dehnung);
#pragma once

#include <algorithm>

#include "elements/schale_ansatz.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

struct Schalenelement {
  int element, typ, anzahl, property;
  const int* knoten;  // counted list of the element
  bool endlich;       // finite displacements and rotations
  bool in_ruhe;       // there are none yet
  bool solid;         // a thin solid whose pairs of nodes are the nodes and directors
  double ruhe[3][16], weg[3][16];
  double drehung[8][3][3];  // derivative of a director by the rotation of its node, in a solid by the way between its pair
  double temperatur[2][8];  // at the bottom and at the top face, by node
  double dicke[8];          // by node
  double neigung;           // cosine between the pairs of a solid and its normal: the sheet is thinner than they are apart
  double schubminderung;    // share of their transverse shear strains that triangles feel
  Vektor achse;             // e1 of every point is this direction, laid into the surface
};

struct Schalenpunkt {
  Vektor e1, e2, normale;
  double jacobi[2][2];    // d xi_a / d x_b
  double determinante;    // surface per unit of natural coordinates
  double flaeche;         // surface that an integration point stands for
  double n[8], dn[8][2];  // shape functions, and their derivatives along e1 and e2
  const Schalenansatz* ansatz;
  double schub[12][2], membran[12][3];  // share of each Dehnungsstelle in the strains along e1 and e2
};

// Integration points in the surface.
constexpr int schalenpunkte(int typ, int knoten) { return ist_reduziert(typ) ? 1 : knoten % 3 == 0 ? 3 : 4; }

// Node positions and displacements; rotations turn the directors, linearly or as finite rotations.
void schalenelement_lesen(int element, bool endlich, Schalenelement* e);

// Its first steps: nodes at rest, and the unit normals that the element has there by itself: with straight edges one for all.
void schalenknoten_lesen(int element, Schalenelement* e);
void eigene_normalen_bestimmen(const Schalenelement& e, Vektor* normalen);
Vektor flaechennormale(const Schalenelement& e, const Punkttabelle& t, int punkt);  // as long as the determinant
void schalenachse_bestimmen(Schalenelement* e);
void schubminderung_bestimmen(Schalenelement* e);

inline void lage_schreiben(const Vektor& v, int stelle, double (&lage)[3][16]) {
  lage[0][stelle] = v.x;
  lage[1][stelle] = v.y;
  lage[2][stelle] = v.z;
}
inline Vektor schalenort(const Schalenelement& e, int k) { return {e.ruhe[0][k], e.ruhe[1][k], e.ruhe[2][k]}; }
inline Vektor schalendirektor(const Schalenelement& e, int k) { return schalenort(e, e.anzahl + k); }

// The strain along an edge at a place where it is assumed, when the element grows by 1: the square of its tangent. Where edges
// are bent, it isn't the same everywhere, but heat makes everything grow alike. So strains go from place to place as parts of it.
template <int N>
double wachstumsdehnung(const Schalenelement& e, const Dehnungsstelle& s) {
  Vektor tangente{};
  for (int k = 0; k < N; ++k) tangente = tangente + s.dn[k] * schalenort(e, k);
  return punktprodukt(tangente, tangente);
}

// false: the surface is degenerate there.
template <int N>
bool schalenpunkt_bestimmen(const Schalenelement& e, const Schalenansatz& ansatz, int punkt, Schalenpunkt* p) {
  const Punkttabelle& t = *ansatz.punkte;
  double g[2][3] = {};  // tangents d x / d xi, d x / d eta
  for (int k = 0; k < N; ++k)
    for (int a = 0; a < 2; ++a)
      for (int c = 0; c < 3; ++c) g[a][c] += t.dn[punkt][k][a] * e.ruhe[c][k];
  const Vektor g1 = vektor(g[0]), g2 = vektor(g[1]), flaeche = kreuzprodukt(g1, g2);
  p->determinante = laenge(flaeche);
  if (!(p->determinante > 0)) return false;
  p->normale = 1 / p->determinante * flaeche;
  const Vektor in_der_flaeche = e.achse - punktprodukt(e.achse, p->normale) * p->normale;
  p->e1 = normiert(in_der_flaeche);
  p->e2 = kreuzprodukt(p->normale, p->e1);
  p->flaeche = t.gewicht[punkt] * p->determinante;

  auto& j = p->jacobi;
  j[0][0] = punktprodukt(g2, p->e2) / p->determinante;
  j[0][1] = -punktprodukt(g2, p->e1) / p->determinante;
  j[1][0] = -punktprodukt(g1, p->e2) / p->determinante;
  j[1][1] = punktprodukt(g1, p->e1) / p->determinante;
  for (int k = 0; k < N; ++k) {
    p->n[k] = t.n[punkt][k];
    for (int b = 0; b < 2; ++b) p->dn[k][b] = t.dn[punkt][k][0] * j[0][b] + t.dn[punkt][k][1] * j[1][b];
  }
  p->ansatz = &ansatz;
  const Ansatzanteile& anteile = ansatz.anteile[punkt];
  for (int i = 0; i < schubstellen(N); ++i)
    for (int b = 0; b < 2; ++b)
      p->schub[i][b] = e.schubminderung * (anteile.schub[i][0] * j[0][b] + anteile.schub[i][1] * j[1][b]);
  const Vektor kanten[] = {g1, g2, g2 - g1};
  for (int i = 0; i < membranstellen(N); ++i) {
    const double massstab = punktprodukt(kanten[i / 4], kanten[i / 4]) / wachstumsdehnung<N>(e, ansatz.membran[i]);
    double m[3];
    for (int b = 0; b < 3; ++b) m[b] = massstab * anteile.membran[i][b];
    for (int b = 0; b < 2; ++b) p->membran[i][b] = m[0] * j[0][b] * j[0][b] + m[1] * j[1][b] * j[1][b] + m[2] * j[0][b] * j[1][b];
    p->membran[i][2] = 2 * (m[0] * j[0][0] * j[0][1] + m[1] * j[1][0] * j[1][1]) + m[2] * (j[0][0] * j[1][1] + j[0][1] * j[1][0]);
  }
  return true;
}

// Adds the derivatives of the shear strain at a place, x d, to two rows.
template <int N>
void schubzeilen(const Dehnungsstelle& s, const double (&faktoren)[2], const double* lage, double* const* zeilen, int direktor) {
  double x = 0, d = 0;
  for (int k = 0; k < N; ++k) x += s.dn[k] * lage[k], d += s.n[k] * lage[N + k];
  for (int r = 0; r < 2; ++r)
    for (int k = 0; k < N; ++k) {
      zeilen[r][k] += faktoren[r] * d * s.dn[k];
      zeilen[r][direktor + k] += faktoren[r] * x * s.n[k];
    }
}

// Adds those of the membrane strain at a place, x x / 2, to the three membrane rows.
template <int N>
void membranzeilen(const Dehnungsstelle& s, const double (&faktoren)[3], const double* lage, double* const* zeilen) {
  double x = 0;
  for (int k = 0; k < N; ++k) x += s.dn[k] * lage[k];
  for (int r = 0; r < 3; ++r)
    for (int k = 0; k < N; ++k) zeilen[r][k] += faktoren[r] * x * s.dn[k];
}

// Derivatives of the eight strains by one coordinate of the nodes and directors; lage: the 2N values of that coordinate.
// Row r begins at zeilen + r * schritt, its directors `direktor` behind its nodes.
template <int N>
void dehnungszeilen(const Schalenpunkt& p, const double* lage, double* zeilen, int schritt, int direktor) {
  double x1 = 0, x2 = 0, d1 = 0, d2 = 0;
  for (int k = 0; k < N; ++k) {
    x1 += p.dn[k][0] * lage[k], x2 += p.dn[k][1] * lage[k];
    d1 += p.dn[k][0] * lage[N + k], d2 += p.dn[k][1] * lage[N + k];
  }
  double* z[8];
  for (int r = 0; r < 8; ++r) z[r] = zeilen + r * schritt;
  for (int k = 0; k < N; ++k) {
    const double a = p.dn[k][0], b = p.dn[k][1];
    z[0][k] = a * x1, z[1][k] = b * x2, z[2][k] = a * x2 + b * x1;
    z[0][direktor + k] = z[1][direktor + k] = z[2][direktor + k] = 0;
    z[3][k] = a * d1, z[4][k] = b * d2, z[5][k] = a * d2 + b * d1;
    z[3][direktor + k] = z[0][k], z[4][direktor + k] = z[1][k], z[5][direktor + k] = z[2][k];
  }
  if constexpr (membranstellen(N) > 0) {
    for (int r = 0; r < 3; ++r) std::fill_n(z[r], N, 0.);
    for (int i = 0; i < membranstellen(N); ++i) membranzeilen<N>(p.ansatz->membran[i], p.membran[i], lage, z);
  }
  for (int r = 6; r < 8; ++r)
    for (int k = 0; k < N; ++k) z[r][k] = z[r][direktor + k] = 0;
  for (int i = 0; i < schubstellen(N); ++i) schubzeilen<N>(p.ansatz->schub[i], p.schub[i], lage, z + 6, direktor);
}

// The same for all coordinates, with the nodes and directors the given part of their way from rest. B has 6N columns: first
// those of the nodes, N c + k for coordinate c, then those of the directors. A row may be longer.
template <int N, int R, class Zeilen>
void dehnungsmatrix_bestimmen(const Schalenelement& e, double teil, Zeilen zeilen, double* B, int schritt) {
  for (int c = 0; c < 3; ++c) {
    double lage[2 * N];
    for (int k = 0; k < 2 * N; ++k) lage[k] = e.ruhe[c][k] + teil * e.weg[c][k];
    zeilen(lage, B + N * c, schritt, 3 * N);
  }
}

// R strains, and B as it is now, if anyone wants it. zeilen(lage, ziel, schritt, direktor) writes the rows of one coordinate.
template <int N, int R, class Zeilen>
void dehnung_bestimmen(const Schalenelement& e, Zeilen zeilen, double* B, int schritt, double* dehnung, bool mit_B = true) {
  dehnungsmatrix_bestimmen<N, R>(e, e.endlich ? 0.5 : 0, zeilen, B, schritt);
  std::fill_n(dehnung, R, 0.);
  if (e.in_ruhe) return;
  for (int r = 0; r < R; ++r)
    for (int c = 0; c < 3; ++c)
      for (int k = 0; k < N; ++k) {
        const double* zeile = B + r * schritt + N * c + k;
        dehnung[r] += zeile[0] * e.weg[c][k] + zeile[3 * N] * e.weg[c][N + k];
      }
  if (e.endlich && mit_B) dehnungsmatrix_bestimmen<N, R>(e, 1, zeilen, B, schritt);
}

template <int N>
auto dehnungszeilen_von(const Schalenpunkt& p) {
  return [&p](const double* lage, double* zeilen, int schritt, int direktor) {
    dehnungszeilen<N>(p, lage, zeilen, schritt, direktor);
  };
}

// Calls f with the node count as a constant: mit_schalenknoten(e.anzahl, [&]<int N>() { ... });
template <class F>
void mit_schalenknoten(int anzahl, F&& f) {
  switch (anzahl) {
    case 3: return f.template operator()<3>();
    case 4: return f.template operator()<4>();
    case 6: return f.template operator()<6>();
    case 8: return f.template operator()<8>();
  }
}

}  // namespace korvex
