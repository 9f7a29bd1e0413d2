#include "elements/schale_stabilisierung.h"

#include <algorithm>

namespace korvex {

namespace {

constexpr double schubanteil = 0.05;  // enough to hold the shape of a plate on its corners, too little to stiffen a thin one

// The pattern along e1 and e2: of the nodes, then of their directors. Last come four enhanced strains, which soften the first
// two.
constexpr int richtungen = 2, muster = 2 * richtungen, alle = muster + 4;

// A += v M' D M; D is a block of the section's matrix.
template <int n, int m>
void arbeit_summieren(double v, const double (&section)[8][8], int anfang, const double (&M)[n][m], double (*A)[m]) {
  double DM[n][m] = {};
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < n; ++k)
      for (int c = 0; c < m; ++c) DM[i][c] += v * section[anfang + i][anfang + k] * M[k][c];
  for (int k = 0; k < n; ++k)
    for (int i = 0; i < m; ++i)
      for (int c = 0; c < m; ++c) A[i][c] += M[k][i] * DM[k][c];
}

void moden_eliminieren(double (&A)[alle][alle]) {
  for (int k = alle - 1; k >= muster; --k)
    for (int i = 0; i < k && A[k][k] > 0; ++i) {
      const double faktor = A[i][k] / A[k][k];
      for (int c = 0; c < k; ++c) A[i][c] -= faktor * A[k][c];
    }
}

// x: the nodes in the plane of the element's centre.
void muster_integrieren(const double (&x)[4][2], const Schalenschnitt& schnitt, double (&K)[6][6]) {
  constexpr double punkt = 0.5773502691896258;
  double flaeche[alle][alle] = {}, schub[richtungen][richtungen] = {};
  for (const double r : {-punkt, punkt})
    for (const double s : {-punkt, punkt}) {
      const auto nach_r = [&](int b) { return ((x[1][b] - x[0][b]) * (1 - s) + (x[2][b] - x[3][b]) * (1 + s)) / 4; };
      const auto nach_s = [&](int b) { return ((x[3][b] - x[0][b]) * (1 - r) + (x[2][b] - x[1][b]) * (1 + r)) / 4; };
      const double xr = nach_r(0), yr = nach_r(1), xs = nach_s(0), ys = nach_s(1), det = xr * ys - xs * yr;
      const double hx = (ys * s - yr * r) / det, hy = (xr * r - xs * s) / det;  // gradient of the pattern r s
      // Membrane strains and curvatures: a section that isn't the same on both sides ties them together.
      const double dehnung[6][alle] = {
          {hx, 0, 0, 0, xr * ys * r / det, -xs * yr * s / det, -xr * yr * r / det, xs * ys * s / det},
          {0, hy, 0, 0, -xs * yr * r / det, xr * ys * s / det, xr * yr * r / det, -xs * ys * s / det},
          {hy, hx, 0, 0, (yr * ys - xr * xs) * r / det, (xr * xs - yr * ys) * s / det, (xr * xr - yr * yr) * r / det,
           (ys * ys - xs * xs) * s / det},
          {0, 0, hx, 0},
          {0, 0, 0, hy},
          {0, 0, hy, hx}};
      // Edge strains that differ from one side to the other grow linearly between them.
      const double quer[2][richtungen] = {{ys * s / det / 4, -yr * r / det / 4}, {-xs * s / det / 4, xr * r / det / 4}};
      arbeit_summieren(det, schnitt.steifigkeit, 0, dehnung, flaeche);
      arbeit_summieren(schubanteil * det, schnitt.steifigkeit, 6, quer, schub);
    }
  moden_eliminieren(flaeche);
  for (int i = 0; i < muster; ++i) std::copy_n(flaeche[i], muster, K[i]);
  for (int i = 0; i < richtungen; ++i) std::copy_n(schub[i], richtungen, K[muster + i] + muster);
}

void viereck_stabilisieren(const Schalenelement& e, const Schalenpunkt& mitte, const Schalenschnitt& schnitt, Sanduhr* s) {
  constexpr double vorzeichen[] = {1, -1, 1, -1};
  double x[4][2], verzug[2] = {};  // the pattern's share in the node positions: 0 for a parallelogram
  for (int k = 0; k < 4; ++k) {
    const Vektor ort = {e.ruhe[0][k], e.ruhe[1][k], e.ruhe[2][k]};
    x[k][0] = punktprodukt(ort, mitte.e1);
    x[k][1] = punktprodukt(ort, mitte.e2);
    for (int b = 0; b < 2; ++b) verzug[b] += vorzeichen[k] * x[k][b];
  }
  for (int k = 0; k < 4; ++k) s->gamma[k] = (vorzeichen[k] - verzug[0] * mitte.dn[k][0] - verzug[1] * mitte.dn[k][1]) / 4;
  // Opposite edges compared, less what a constant shear strain makes of their different lengths.
  constexpr double gegenueber[4][2] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
  for (int i = 0; i < 4; ++i)
    for (int b = 0; b < 2; ++b) s->schub[i][b] = gegenueber[i][b] - mitte.schub[i][0] * verzug[0] - mitte.schub[i][1] * verzug[1];
  muster_integrieren(x, schnitt, s->steifigkeit);
}

// The shear strains along the three edges of a triangle don't sum to 0 when its directors swirl. This is the part that a
// triangle with three points has beside the shear at its centre.
void dreieck_stabilisieren(const Schalenelement& e, const Schalenpunkt& mitte, const Schalenschnitt& schnitt, Sanduhr* s) {
  for (int i = 0; i < 3; ++i) s->schub[i][0] = i < 2 ? e.schubminderung : -e.schubminderung;
  const double(&j)[2][2] = mitte.jacobi;
  for (int a = 0; a < 2; ++a)
    for (int b = 0; b < 2; ++b)
      s->steifigkeit[4][4] += mitte.determinante * schnitt.steifigkeit[6 + a][6 + b] *
                              (2 * j[0][a] * j[0][b] + 2 * j[1][a] * j[1][b] + j[0][a] * j[1][b] + j[1][a] * j[0][b]) / 72;
}

}  // namespace

void reese_wriggers_schalenstabilisierung(const Schalenelement& e, const Schalenpunkt& mitte, const Schalenschnitt& schnitt,
                                          Sanduhr* sanduhr) {
  *sanduhr = {};
  if (e.anzahl == 4)
    viereck_stabilisieren(e, mitte, schnitt, sanduhr);
  else
    dreieck_stabilisieren(e, mitte, schnitt, sanduhr);
}

}  // namespace korvex
