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
//   schalenpunkt_bestimmen<4>(e, schalen_punkttabelle(4, 4), punkt, &p);
//   double dehnung[8];                                                     // ordered as in schale_schnitt.h
//   dehnung_bestimmen<4, 8>(e, dehnungszeilen_von<4>(p), dehnung);
#pragma once

#include <algorithm>
#include <cstdlib>

#include "elements/formfunktionen.h"
#include "model/vektor.h"

namespace korvex {

struct Schalenelement {
  int element, typ, anzahl, property;
  const int* knoten;  // counted list of the element
  bool endlich;       // finite displacements and rotations
  double ruhe[3][16], weg[3][16];
  double drehung[8][3][3];  // derivative of a director by the rotation of its node
  double hoehe[8];          // of a node above the mid-surface: where the element makes an edge straight
  double temperatur[2][8];  // at the bottom and at the top face, by node
  double dicke[8];          // of a solid computed as a shell, by node; 0 = the section says it
  Vektor achse;             // e1 of every point is this direction, laid into the surface
};

struct Schalenpunkt {
  Vektor e1, e2, normale;
  double jacobi[2][2];   // d xi_a / d x_b
  double determinante;   // surface per unit of natural coordinates
  double flaeche;        // surface that an integration point stands for
  double n[8], dn[8][2];  // shape functions, and their derivatives along e1 and e2
  double membran[9][3];  // N=6
  double schub[8][2];     // share of each Schubstelle in the shear strains xz and yz
};

// Node positions and displacements; rotations turn the directors, linearly or as finite rotations.
void schalenelement_lesen(int element, bool endlich, Schalenelement* e);

// Its first steps: nodes at rest, and the unit normals that the element has there by itself.
void schalenknoten_lesen(int element, Schalenelement* e);
void eigene_normalen_bestimmen(const Schalenelement& e, Vektor* normalen);

inline Vektor schalenort(const Schalenelement& e, int k) { return {e.ruhe[0][k], e.ruhe[1][k], e.ruhe[2][k]}; }
inline Vektor schalendirektor(const Schalenelement& e, int k) { return schalenort(e, e.anzahl + k); }

// Thin shells lock unless their transverse shear comes from the edges, where a bent plate has none: from the middle of a
// straight edge, or from two points of an edge with three nodes. Eight nodes do without.
struct Schubstelle {
  int knoten[3];
  double n[3], dn[3];  // functions of the edge and their derivatives from its first to its second node
};
constexpr double schubstelle_vorn = 0.21132486540518708, schubstelle_hinten = 0.7886751345948129;
constexpr Schubstelle kantenmitte(int a, int b) { return {{a, b, b}, {.5, .5, 0}, {-1, 1, 0}}; }
constexpr Schubstelle kantenstelle(int a, int b, int mitte, double x) {
  return {{a, b, mitte}, {(1 - x) * (1 - 2 * x), x * (2 * x - 1), 4 * x * (1 - x)}, {4 * x - 3, 4 * x - 1, 4 - 8 * x}};
}
constexpr Schubstelle schubstellen_dreieck[] = {kantenmitte(0, 1), kantenmitte(1, 2), kantenmitte(0, 2)};
constexpr Schubstelle schubstellen_viereck[] = {kantenmitte(0, 1), kantenmitte(3, 2), kantenmitte(0, 3), kantenmitte(1, 2)};
constexpr Schubstelle schubstellen_sechsknoten[] = {
    kantenstelle(0, 1, 3, schubstelle_vorn), kantenstelle(0, 1, 3, schubstelle_hinten),
    kantenstelle(1, 2, 4, schubstelle_vorn), kantenstelle(1, 2, 4, schubstelle_hinten),
    kantenstelle(0, 2, 5, schubstelle_vorn), kantenstelle(0, 2, 5, schubstelle_hinten)};

template <int N>
constexpr int schubstellen = N == 8 ? 0 : N;
template <int N>
constexpr const Schubstelle& schubstelle(int i) {
  return N == 3 ? schubstellen_dreieck[i] : N == 4 ? schubstellen_viereck[i] : schubstellen_sechsknoten[i];
}

// Share of each Schubstelle in the shear strains along xi and eta. On a triangle the two are linear and agree with all
// three edges.
template <int N>
void schub_verteilen(double xi, double eta, double (&anteil)[2][6]) {
  if constexpr (N == 4) {
    const double entlang_xi[] = {1 - eta, eta, 0, 0}, entlang_eta[] = {0, 0, 1 - xi, xi};
    std::copy_n(entlang_xi, 4, anteil[0]);
    std::copy_n(entlang_eta, 4, anteil[1]);
  } else {
    constexpr int je_kante = N / 3;
    constexpr double spanne = schubstelle_hinten - schubstelle_vorn;
    for (int i = 0; i < je_kante; ++i) {
      const auto w = [&](double x) { return je_kante == 1 ? 1 : (i ? x - schubstelle_vorn : schubstelle_hinten - x) / spanne; };
      double *a = anteil[0] + i, *b = anteil[1] + i;
      a[0] = w(xi) - eta * w(0), a[je_kante] = -eta * w(1), a[2 * je_kante] = eta * w(1);
      b[0] = xi * w(1), b[je_kante] = xi * w(0), b[2 * je_kante] = w(eta) - xi * w(0);
    }
  }
}

struct Mitc6 { double dn[9][6]; double zn[6], zr[6], zs[6]; double inv[64]; };
const Mitc6& mitc6();
// false: the surface is degenerate there.
template <int N>
bool schalenpunkt_bestimmen(const Schalenelement& e, const Punkttabelle& t, int punkt, Schalenpunkt* p) {
  double g[2][3] = {};  // tangents d x / d xi, d x / d eta
  for (int k = 0; k < N; ++k)
    for (int a = 0; a < 2; ++a)
      for (int c = 0; c < 3; ++c) g[a][c] += t.dn[punkt][k][a] * e.ruhe[c][k];
  const Vektor g1 = vektor(g[0]), g2 = vektor(g[1]), flaeche = kreuzprodukt(g1, g2);
  p->determinante = laenge(flaeche);
  if (!(p->determinante > 0)) return false;
  p->normale = 1 / p->determinante * flaeche;
  const Vektor in_der_flaeche = e.achse - punktprodukt(e.achse, p->normale) * p->normale;
  p->e1 = 1 / laenge(in_der_flaeche) * in_der_flaeche;
  p->e2 = kreuzprodukt(p->normale, p->e1);
  p->flaeche = t.gewicht[punkt] * p->determinante;

  const double x[] = {punktprodukt(g1, p->e1), punktprodukt(g2, p->e1)}, y[] = {punktprodukt(g1, p->e2), punktprodukt(g2, p->e2)};
  const double kehrwert[2][2] = {{y[1] / p->determinante, -x[1] / p->determinante}, {-y[0] / p->determinante, x[0] / p->determinante}};
  std::copy_n(kehrwert[0], 4, p->jacobi[0]);
  for (int k = 0; k < N; ++k) {
    p->n[k] = t.n[punkt][k];
    for (int b = 0; b < 2; ++b) p->dn[k][b] = t.dn[punkt][k][0] * kehrwert[0][b] + t.dn[punkt][k][1] * kehrwert[1][b];
  }
  if constexpr (schubstellen<N> > 0) {
    double anteil[2][6];
    schub_verteilen<N>(t.xi[punkt][0], t.xi[punkt][1], anteil);
    for (int i = 0; i < schubstellen<N>; ++i)
      for (int b = 0; b < 2; ++b) p->schub[i][b] = anteil[0][i] * kehrwert[0][b] + anteil[1][i] * kehrwert[1][b];
  }
  if constexpr (N == 6) {
    const double xi = t.xi[punkt][0], eta = t.xi[punkt][1], w3 = 1.7320508075688772, g1 = schubstelle_vorn, g2 = schubstelle_hinten;
    const double laengs[] = {xi, eta, eta}, quer[] = {eta, xi, 1 - xi - eta};
    const auto& j = p->jacobi;
    // eps = Err a + Ess b + 2Ers c, 2Ers = Err + Ess - Eqq
    const double A[3][3] = {{j[0][0]*j[0][0], j[1][0]*j[1][0], j[0][0]*j[1][0]}, {j[0][1]*j[0][1], j[1][1]*j[1][1], j[0][1]*j[1][1]}, {2*j[0][0]*j[0][1], 2*j[1][0]*j[1][1], j[0][0]*j[1][1]+j[0][1]*j[1][0]}};
    for (int f = 0; f < 3; ++f) {
      const double w[3] = {(g2 - laengs[f]) / (g2 - g1) - w3 * quer[f], (laengs[f] - g1) / (g2 - g1), w3 * quer[f]};
      for (int i = 0; i < 3; ++i) for (int r = 0; r < 3; ++r) p->membran[3 * f + i][r] = w[i] * (f == 2 ? -A[r][2] : A[r][f] + A[r][2]);
    }
    if (getenv("RT")) {
      const double* I = mitc6().inv; const double phi[2][8] = {{1,xi,eta,0,0,0,eta*xi,eta*eta},{0,0,0,1,xi,eta,-xi*xi,-xi*eta}};
      for (int i = 0; i < 8; ++i) for (int b = 0; b < 2; ++b) { p->schub[i][b] = 0; for (int q = 0; q < 8; ++q) p->schub[i][b] += (phi[0][q]*j[0][b]+phi[1][q]*j[1][b]) * I[8*q+i]; }
    }
  }
  return true;
}

// Adds the derivatives of the shear strain at a Schubstelle, times a factor.
template <int N>
void schubzeile(int stelle, double faktor, const double* lage, double* zeile) {
  constexpr int knoten = N == 6 ? 3 : 2;
  const Schubstelle& s = schubstelle<N>(stelle);
  double x = 0, d = 0;
  for (int i = 0; i < knoten; ++i) x += s.dn[i] * lage[s.knoten[i]], d += s.n[i] * lage[N + s.knoten[i]];
  for (int i = 0; i < knoten; ++i) {
    zeile[s.knoten[i]] += faktor * s.dn[i] * d;
    zeile[N + s.knoten[i]] += faktor * s.n[i] * x;
  }
}

// Derivatives of the eight strains by one coordinate of the nodes and directors; lage: the 2N values of that coordinate.
// Row r begins at zeilen + r * schritt.
template <int N>
void dehnungszeilen(const Schalenpunkt& p, const double* lage, double* zeilen, int schritt) {
  const double* direktor = lage + N;
  double x1 = 0, x2 = 0, d1 = 0, d2 = 0;
  for (int k = 0; k < N; ++k) {
    x1 += p.dn[k][0] * lage[k], x2 += p.dn[k][1] * lage[k];
    d1 += p.dn[k][0] * direktor[k], d2 += p.dn[k][1] * direktor[k];
  }
  double* z[8];
  for (int r = 0; r < 8; ++r) z[r] = zeilen + r * schritt;
  for (int k = 0; k < N; ++k) {
    const double a = p.dn[k][0], b = p.dn[k][1];
    z[0][k] = a * x1, z[1][k] = b * x2, z[2][k] = a * x2 + b * x1;
    z[0][N + k] = z[1][N + k] = z[2][N + k] = 0;
    z[3][k] = a * d1, z[4][k] = b * d2, z[5][k] = a * d2 + b * d1;
    z[3][N + k] = z[0][k], z[4][N + k] = z[1][k], z[5][N + k] = z[2][k];
  }
  if constexpr (N == 6) if (!getenv("OHNE")) {
    const Mitc6& m = mitc6();
    for (int r = 0; r < 3; ++r) std::fill_n(z[r], N, 0.);
    for (int i = 0; i < 9; ++i) { double x = 0; for (int k = 0; k < 6; ++k) x += m.dn[i][k] * lage[k]; for (int r = 0; r < 3; ++r) for (int k = 0; k < 6; ++k) z[r][k] += p.membran[i][r] * x * m.dn[i][k]; }
  }
  if constexpr (schubstellen<N> > 0) {
    for (int b = 0; b < 2; ++b) {
      std::fill_n(z[6 + b], 2 * N, 0.);
      for (int i = 0; i < schubstellen<N>; ++i) schubzeile<N>(i, p.schub[i][b], lage, z[6 + b]);
    }
    if constexpr (N == 6) if (getenv("RT")) { const Mitc6& m = mitc6(); double d = 0, g[2] = {}; for (int k = 0; k < 6; ++k) d += m.zn[k]*direktor[k], g[0] += m.zr[k]*lage[k], g[1] += m.zs[k]*lage[k];
      for (int b = 0; b < 2; ++b) for (int k = 0; k < 6; ++k) { z[6+b][k] += (p.schub[6][b]*m.zr[k] + p.schub[7][b]*m.zs[k])*d; z[6+b][6+k] += (p.schub[6][b]*g[0]+p.schub[7][b]*g[1])*m.zn[k]; } }
  } else {
    double d = 0;
    for (int k = 0; k < N; ++k) d += p.n[k] * direktor[k];
    for (int k = 0; k < N; ++k) {
      z[6][k] = p.dn[k][0] * d, z[7][k] = p.dn[k][1] * d;
      z[6][N + k] = p.n[k] * x1, z[7][N + k] = p.n[k] * x2;
    }
  }
}

template <int N>
auto dehnungszeilen_von(const Schalenpunkt& p) {
  return [&p](const double* lage, double* zeilen, int schritt) { dehnungszeilen<N>(p, lage, zeilen, schritt); };
}

// R strains whose derivatives `zeilen(lage, ziel, schritt)` writes.
template <int N, int R, class Zeilen>
void dehnung_bestimmen(const Schalenelement& e, Zeilen zeilen, double* dehnung) {
  std::fill_n(dehnung, R, 0.);
  for (int c = 0; c < 3; ++c) {
    double lage[2 * N], B[R][2 * N];
    for (int k = 0; k < 2 * N; ++k) lage[k] = e.ruhe[c][k] + (e.endlich ? e.weg[c][k] / 2 : 0);
    zeilen(lage, B[0], 2 * N);
    for (int r = 0; r < R; ++r)
      for (int k = 0; k < 2 * N; ++k) dehnung[r] += B[r][k] * e.weg[c][k];
  }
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
