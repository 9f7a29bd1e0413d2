#include "elements/volumen_stabilisierung.h"

#include <algorithm>
#include <cmath>

#include "elements/formfunktionen.h"
#include "elements/volumen_material.h"

namespace korvex {

namespace {

// Unknowns of the element: first the hourglass motions, four fields in three directions, then as many enhanced modes.
constexpr int bewegungen = 12, alle = 24;

// The four hourglass fields and their derivatives by s = 2 xi - 1, which runs from -1 to 1.
void sanduhrfelder(const double* s, double (&h)[4], double (&dh)[4][3]) {
  const double werte[4] = {s[0] * s[1], s[0] * s[2], s[1] * s[2], s[0] * s[1] * s[2]};
  const double ableitungen[4][3] = {{s[1], s[0], 0}, {s[2], 0, s[0]}, {0, s[2], s[1]}, {s[1] * s[2], s[0] * s[2], s[0] * s[1]}};
  std::copy_n(werte, 4, h);
  std::copy_n(&ableitungen[0][0], 12, &dh[0][0]);
}

void jacobi_am_punkt(const Punkttabelle& t, int punkt, const double (*x)[3], double (&j)[3][3], double* jacobi) {
  std::fill_n(&j[0][0], 9, 0.);
  for (int k = 0; k < 8; ++k)
    for (int a = 0; a < 3; ++a)
      for (int b = 0; b < 3; ++b) j[a][b] += t.dn[punkt][k][a] * x[k][b];
  jacobi_umkehren(j, jacobi);
}

// Share of each node in the hourglass fields, cleared of everything that is linear in space.
void sanduhrvektoren(const double (*x)[3], const double (*ableitungen)[3], double (&gamma)[4][8]) {
  const Punkttabelle& ecken = solid_punkttabelle(8, an_den_knoten);
  double h[8][4], dh[4][3];
  for (int k = 0; k < 8; ++k) {
    const double s[] = {2 * ecken.xi[k][0] - 1, 2 * ecken.xi[k][1] - 1, 2 * ecken.xi[k][2] - 1};
    sanduhrfelder(s, h[k], dh);
  }
  for (int f = 0; f < 4; ++f) {
    double anteil[3] = {};  // of the coordinates in this field
    for (int k = 0; k < 8; ++k)
      for (int b = 0; b < 3; ++b) anteil[b] += h[k][f] * x[k][b];
    for (int k = 0; k < 8; ++k) gamma[f][k] = (h[k][f] - punktprodukt(vektor(anteil), vektor(ableitungen[k]))) / 8;
  }
}

// Strains of all unknowns at a point.
void dehnungsmatrix(const double* s, const double (&j)[3][3], const double* jacobi, double (&M)[6][alle]) {
  double h[4], dh[4][3], g[4][3];
  sanduhrfelder(s, h, dh);
  for (int f = 0; f < 4; ++f)
    for (int b = 0; b < 3; ++b) g[f][b] = 2 * (dh[f][0] * jacobi[1 + b] + dh[f][1] * jacobi[4 + b] + dh[f][2] * jacobi[7 + b]);

  for (int r = 0; r < 6; ++r) {
    const auto [i, k] = voigt[r];
    const bool normal = i == k;
    for (int a = 0; a < 3; ++a)
      for (int m = 0; m < 3; ++m) {
        const double *nach_x = &jacobi[1 + 3 * m], eins = j[a][i] * nach_x[k], zwei = j[a][k] * nach_x[i];
        M[r][bewegungen + 3 * a + m] = s[a] * (normal ? eins : eins + zwei);
      }
    for (int f = 0; f < 3; ++f) M[r][bewegungen + 9 + f] = normal ? h[2 - f] : 0;
    for (int f = 0; f < 4; ++f)
      for (int d = 0; d < 3; ++d) M[r][3 * f + d] = normal ? (d == i) * g[f][i] : (d == i) * g[f][k] + (d == k) * g[f][i];
  }
}

// A += v M' D M, upper triangle
void arbeit_summieren(double v, const double* D, const double (&M)[6][alle], double (&A)[alle][alle]) {
  double DM[6][alle] = {};
  for (int r = 0; r < 6; ++r)
    for (int q = 0; q < 6; ++q)
      if (const double d = v * D[6 * r + q]; d != 0)
        for (int c = 0; c < alle; ++c) DM[r][c] += d * M[q][c];
  for (int i = 0; i < alle; ++i)
    for (int r = 0; r < 6; ++r)
      if (const double m = M[r][i]; m != 0)  // half of the strains of an hourglass motion are zero
        for (int c = i; c < alle; ++c) A[i][c] += m * DM[r][c];
}

// Gauss elimination of the enhanced modes from the last one up; the stiffness of the hourglass motions is left over.
void moden_kondensieren(double (&A)[alle][alle]) {
  double groesste = 0;
  for (int k = bewegungen; k < alle; ++k) groesste = std::max(groesste, std::abs(A[k][k]));
  for (int k = alle - 1; k >= bewegungen; --k) {
    if (std::abs(A[k][k]) <= 1e-12 * groesste) continue;
    double spalte[alle];
    for (int c = 0; c < k; ++c) spalte[c] = A[c][k];
    for (int i = 0; i < k; ++i) {
      const double faktor = spalte[i] / A[k][k];
      for (int c = i; c < k; ++c) A[i][c] -= faktor * spalte[c];
    }
  }
}

}  // namespace

void reese_wriggers_solidstabilisierung(const double (*knoten)[3], const double (*ableitungen)[3], const double* materialmatrix,
                                        Solidsanduhr* sanduhr) {
  const Punkttabelle& t = solid_punkttabelle(8, 8);
  double A[alle][alle] = {};
  for (int p = 0; p < 8; ++p) {
    const double s[] = {2 * t.xi[p][0] - 1, 2 * t.xi[p][1] - 1, 2 * t.xi[p][2] - 1};
    double j[3][3], jacobi[10], M[6][alle];
    jacobi_am_punkt(t, p, knoten, j, jacobi);
    dehnungsmatrix(s, j, jacobi, M);
    arbeit_summieren(t.gewicht[p] * jacobi[0], materialmatrix, M, A);
  }
  moden_kondensieren(A);
  for (int i = 0; i < bewegungen; ++i)
    for (int k = 0; k < bewegungen; ++k) sanduhr->steifigkeit[i][k] = i <= k ? A[i][k] : A[k][i];
  sanduhrvektoren(knoten, ableitungen, sanduhr->gamma);
}

void sanduhrsteifigkeit_eintragen(const Solidsanduhr& s, double* matrix) {
  double S[bewegungen][24] = {};  // force of the hourglass motions from the node displacements
  for (int i = 0; i < bewegungen; ++i)
    for (int f = 0; f < 4; ++f)
      for (int k = 0; k < 8; ++k)
        for (int d = 0; d < 3; ++d) S[i][3 * k + d] += s.steifigkeit[i][3 * f + d] * s.gamma[f][k];
  for (int r = 0; r < 24; ++r)
    for (int f = 0; f < 4; ++f) {
      const double anteil = s.gamma[f][r / 3], *zeile = S[3 * f + r % 3];
      for (int c = 0; c < 24; ++c) matrix[24 * r + c] += anteil * zeile[c];
    }
}

// An amplitude a of a field counts as F'a. That is its part in the Green-Lagrange strain, so it turns with the element.
void sanduhr_mit_kraft_eintragen(const Solidsanduhr& s, const Solidbewegung& b, const Plastizitaetsfeld& feld, double* matrix,
                                 double* vektor) {
  double amplitude[4][3] = {}, q[bewegungen] = {}, B[bewegungen][24], SB[bewegungen][24] = {}, gegenkraft[bewegungen] = {};
  for (int f = 0; f < 4; ++f)
    for (int k = 0; k < 8; ++k)
      for (int d = 0; d < 3; ++d) amplitude[f][d] += s.gamma[f][k] * b.u[k][d];
  for (int r = 0; r < bewegungen; ++r)
    for (int d = 0; d < 3; ++d) {
      const int f = r / 3, i = r % 3;
      q[r] += b.F[3 * d + i] * amplitude[f][d];
      for (int k = 0; k < 8; ++k)
        B[r][3 * k + d] = b.F[3 * d + i] * s.gamma[f][k] + (b.endlich ? amplitude[f][d] * b.ableitungen[k][i] : 0);
    }
  stabilisierungskraft_eintragen(feld, bewegungen, s.steifigkeit[0], q, gegenkraft);

  for (int r = 0; r < bewegungen; ++r)
    for (int p = 0; p < bewegungen; ++p)
      for (int c = 0; c < 24; ++c) SB[r][c] += s.steifigkeit[r][p] * B[p][c];
  for (int r = 0; r < bewegungen; ++r)
    for (int i = 0; i < 24; ++i) {
      vektor[i] += B[r][i] * gegenkraft[r];
      for (int c = 0; c < 24; ++c) matrix[24 * i + c] += B[r][i] * SB[r][c];
    }
  for (int k = 0; k < 8 && b.endlich; ++k)
    for (int l = 0; l < 8; ++l) {
      double wert = 0;  // the force turns with the element
      for (int r = 0; r < bewegungen; ++r)
        wert -= gegenkraft[r] * (b.ableitungen[k][r % 3] * s.gamma[r / 3][l] + s.gamma[r / 3][k] * b.ableitungen[l][r % 3]);
      for (int d = 0; d < 3; ++d) matrix[24 * (3 * k + d) + 3 * l + d] += wert;
    }
}

}  // namespace korvex
