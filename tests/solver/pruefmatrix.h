// Matrices of node blocks without a model: a graph, the place of every block, and values that can be set one by one.
//
//   Pruefmatrix m = pruefmatrix_anlegen(3, {{1, 2}, {2, 3}}, {1, 3, 6});   // three nodes in a chain, 1, 3 and 6 wide
//   *wert_lesen(m, 2, 0, 1, 0) = -1;                                             // row 0 of node 2, column 0 of node 1
//   zerlegen(z, m.sicht(), false);
#pragma once

#include <metis.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>
#include <vector>

#include "solver/fronten.h"

namespace korvex {

// Nodes, degrees of freedom and values count from 1; entry 0 of each array is a filler. The
// neighbours of node i, itself included, stand in ascending order in feld from zeiger[i] up to
// zeiger[i + 1]. graf() and sicht() only lend pointers into these vectors, so the matrix must
// outlive them and keep its sizes.
struct Pruefmatrix {
  std::vector<int> zeiger, feld, freiheitsgrad;
  std::vector<long long> adresse;
  std::vector<double> werte;
  std::vector<char> fest, diagonal;

  // zeiger has the filler in front and one closing entry behind the last node, hence the 2.
  int knoten() const { return static_cast<int>(zeiger.size()) - 2; }
  int freiheitsgrade() const { return freiheitsgrad.back() - 1; }
  Knotengraf graf() const { return {knoten(), zeiger.data(), feld.data(), freiheitsgrad.data()}; }
  Blockmatrix sicht() const { return {graf(), adresse.data(), werte.data(), fest.data(), diagonal.data()}; }
};

// Bisection, so the neighbours must be sorted. The two nodes must be linked: for a missing
// neighbour the result is the place of some other entry.
inline int eintrag(const Pruefmatrix& m, int i, int k) {
  const auto von = m.feld.begin() + m.zeiger[i], bis = m.feld.begin() + m.zeiger[i + 1];
  return static_cast<int>(std::lower_bound(von, bis, k) - m.feld.begin());
}

// Value in row r of node i and column s of node k, for the lower half of the matrix.
inline long long stelle(const Pruefmatrix& m, int i, int r, int k, int s) {
  // Needs k <= i, because above the diagonal the address is negative, and s <= r within a node's
  // own block.
  const long long block = m.adresse[eintrag(m, i, k)];
  if (m.diagonal[i] && m.diagonal[k]) return block + r;
  // Own blocks are packed triangles, with row 2 starting at offset 3. Other blocks are full and
  // stored by rows: row 2, column 1 beside a node of width 3 is offset 7.
  return block + (i == k ? r * (r + 1) / 2 + s : r * m.graf().breite(k) + s);
}
inline double* wert_lesen(Pruefmatrix& m, int i, int r, int k, int s) { return &m.werte[stelle(m, i, r, k, s)]; }

// Widths repeat when there are fewer than nodes, and edges may come in either direction and more
// than once. All values start at zero and no degree of freedom is held.
inline Pruefmatrix pruefmatrix_anlegen(int knoten, const std::vector<std::pair<int, int>>& kanten,
                                       const std::vector<int>& breiten, const std::vector<char>& diagonal = {}) {
  std::vector<std::vector<int>> nachbarn(knoten + 1);
  for (int i = 1; i <= knoten; ++i) nachbarn[i] = {i};
  for (const auto& [a, b] : kanten) nachbarn[a].push_back(b), nachbarn[b].push_back(a);
  Pruefmatrix m;
  m.zeiger = {0, 1}, m.feld = {0}, m.freiheitsgrad = {0, 1}, m.diagonal = diagonal;
  m.diagonal.resize(knoten + 1);
  for (int i = 1; i <= knoten; ++i) {
    std::sort(nachbarn[i].begin(), nachbarn[i].end());
    m.feld.insert(m.feld.end(), nachbarn[i].begin(), std::unique(nachbarn[i].begin(), nachbarn[i].end()));
    m.zeiger.push_back(static_cast<int>(m.feld.size()));
    m.freiheitsgrad.push_back(m.freiheitsgrad.back() + breiten[(i - 1) % breiten.size()]);
  }
  m.fest.resize(m.freiheitsgrad.back());
  m.adresse.resize(m.feld.size());
  // Starting at 1 leaves every address with a sign, which marks the mirrored entries. Widths 1, 3,
  // 6 in a chain: node 1 at 1, block (2, 1) at 2, node 2 at 5, block (3, 2) at 11, node 3 at 29,
  // and 50 values with the filler.
  long long ort = 1;
  // Each node is its own neighbour, so the inner loop stops at that entry and never reads behind
  // the end of feld.
  for (int i = 1; i <= knoten; ++i)
    for (int e = m.zeiger[i]; m.feld[e] <= i; ++e) {
      const int k = m.feld[e], d = m.graf().breite(i);
      m.adresse[e] = ort;
      ort += m.diagonal[i] && m.diagonal[k] ? d : i == k ? d * (d + 1) / 2 : d * m.graf().breite(k);
      m.adresse[eintrag(m, k, i)] = i == k ? m.adresse[e] : -m.adresse[e];
      if (k == i) break;
    }
  m.werte.resize(ort);
  return m;
}

// Stiffness of a block of nx x ny x nz unit hexahedra (E = 1000, nu = 0.3), clamped at x = 0, nodes in METIS order.
inline Pruefmatrix hexaederblock(int nx, int ny, int nz) {
  // Lamé constants from E and nu, and the lower coordinate of the two-point Gauss rule on the unit
  // interval, (1 - 1 / sqrt(3)) / 2.
  constexpr double G = 1000 / 2.6, lambda = 2 * G * 0.3 / 0.4, gauss = 0.21132486540518712;
  std::array<double, 576> K{};
  for (int p = 0; p < 8; ++p) {
    const double x[] = {p & 1 ? 1 - gauss : gauss, p & 2 ? 1 - gauss : gauss, p & 4 ? 1 - gauss : gauss};
    double ableitung[8][3];
    for (int a = 0; a < 8; ++a)
      for (int d = 0; d < 3; ++d) {
        // Bit d of the corner number is its coordinate in direction d. The derivative of the
        // trilinear shape function is +1 or -1 in its own direction, times the linear factors of
        // the other two.
        ableitung[a][d] = a >> d & 1 ? 1 : -1;
        for (int e = 0; e < 3; ++e)
          if (e != d) ableitung[a][d] *= a >> e & 1 ? x[e] : 1 - x[e];
      }
    for (int a = 0; a < 8; ++a)
      for (int b = 0; b < 8; ++b) {
        const double* A = ableitung[a];
        const double* B = ableitung[b];
        // Sum for the shear part on the diagonal i == j. Each of the eight Gauss points has the
        // weight 1/8 of the unit volume.
        const double spur = A[0] * B[0] + A[1] * B[1] + A[2] * B[2];
        for (int i = 0; i < 3; ++i)
          for (int j = 0; j < 3; ++j)
            K[24 * (3 * a + i) + 3 * b + j] += (lambda * A[i] * B[j] + G * A[j] * B[i] + (i == j ? G * spur : 0)) / 8;
      }
  }
  const int mx = nx + 1, my = ny + 1, knoten = mx * my * (nz + 1);
  const auto nummer = [&](int element, int ecke) {
    // Corners are numbered by bits as in the shape functions: 1 steps in x, 2 in y, 4 in z.
    const int i = element % nx + (ecke & 1), j = element / nx % ny + (ecke >> 1 & 1), k = element / nx / ny + (ecke >> 2);
    return 1 + i + mx * (j + my * k);
  };
  std::vector<std::pair<int, int>> kanten;
  for (int e = 0; e < nx * ny * nz; ++e)
    for (int a = 0; a < 8; ++a)
      for (int b = 0; b < a; ++b) kanten.emplace_back(nummer(e, a), nummer(e, b));
  // Only the graph of this first matrix is used, for the ordering. Edges shared by several
  // elements have been reduced to one by then.
  const Pruefmatrix roh = pruefmatrix_anlegen(knoten, kanten, {3});

  // METIS counts from 0 and wants the neighbours without the node itself.
  std::vector<idx_t> start = {0}, nachbarn, folge(knoten), platz(knoten);
  for (int i = 1; i <= knoten; ++i) {
    for (int e = roh.zeiger[i]; e < roh.zeiger[i + 1]; ++e)
      if (roh.feld[e] != i) nachbarn.push_back(roh.feld[e] - 1);
    start.push_back(static_cast<idx_t>(nachbarn.size()));
  }
  idx_t n = knoten;
  METIS_NodeND(&n, start.data(), nachbarn.data(), nullptr, nullptr, folge.data(), platz.data());
  // platz leads from the old number to the new one, folge the other way round. The matrix is built
  // again with the new numbers.
  for (auto& [a, b] : kanten) a = platz[a - 1] + 1, b = platz[b - 1] + 1;
  Pruefmatrix m = pruefmatrix_anlegen(knoten, kanten, {3});
  for (int e = 0; e < nx * ny * nz; ++e)
    for (int a = 0; a < 8; ++a)
      for (int b = 0; b < 8; ++b) {
        // Both (a, b) and (b, a) come by, so leaving out the upper half loses nothing.
        const int i = platz[nummer(e, a) - 1] + 1, k = platz[nummer(e, b) - 1] + 1;
        for (int r = 0; r < 3 && k <= i; ++r)
          for (int s = 0; s < (i == k ? r + 1 : 3); ++s) *wert_lesen(m, i, r, k, s) += K[24 * (3 * a + r) + 3 * b + s];
      }
  // i is the old number from 0; multiples of mx lie at x = 0. All three directions are held there,
  // at the node's new place.
  for (int i = 0; i < knoten; ++i)
    if (i % mx == 0)
      for (int d = 0; d < 3; ++d) m.fest[m.freiheitsgrad[platz[i] + 1] + d] = 1;
  return m;
}

// y = K x with K as the solver sees it, entries from 1 on.
inline std::vector<double> mal_vektor(const Pruefmatrix& m, const std::vector<double>& x) {
  std::vector<double> y(x.size());
  for (int i = 1; i <= m.knoten(); ++i)
    for (int e = m.zeiger[i]; e < m.zeiger[i + 1] && m.feld[e] <= i; ++e) {
      const int k = m.feld[e];
      for (int r = 0; r < m.graf().breite(i); ++r)
        for (int s = 0; s < (i == k ? r + 1 : m.graf().breite(k)); ++s) {
          const int z = m.freiheitsgrad[i] + r, c = m.freiheitsgrad[k] + s;
          const bool null = m.diagonal[i] && m.diagonal[k] && r != s;
          // A held degree of freedom counts as a row and column of the unit matrix, whatever is
          // stored. Between two diagonal nodes, values with r != s have no place of their own and
          // are zero.
          const double w = m.fest[z] || m.fest[c] ? z == c : null ? 0 : m.werte[stelle(m, i, r, k, s)];
          y[z] += w * x[c];
          // Only the lower half is walked, so each value off the diagonal also acts as its mirror
          // image.
          if (z != c) y[c] += w * x[z];
        }
    }
  return y;
}

}  // namespace korvex
