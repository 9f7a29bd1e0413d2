#include "solver/gesamtmatrix.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "model/arbeitsfelder.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

constexpr int knoten_je_stueck = 512;
constexpr int breite_maximal = 16;
constexpr int vorgriff = 12;  // entries of the graph between the request for a block and its use

// Sizes known beforehand give straight code for the nodes of solids and shells. The sums are local: the compiler cannot know
// that y and the matrix lie apart.
template <int breite>
void voller_block_mal(bool gespiegelt, int zeilen, int spalten, const double* b, const double* x, double* y) {
  const int m = breite ? breite : zeilen, n = breite ? breite : spalten;
  double summe[breite ? breite : breite_maximal] = {};
  if (gespiegelt) {
    for (int s = 0; s < n; ++s)
      for (int r = 0; r < m; ++r) summe[r] += b[s * m + r] * x[s];
  } else {
    for (int r = 0; r < m; ++r)
      for (int s = 0; s < n; ++s) summe[r] += b[r * n + s] * x[s];
  }
  for (int r = 0; r < m; ++r) y[r] += summe[r];
}

void dreieck_mal(int n, const double* b, const double* x, double* y) {
  for (int r = 0; r < n; b += ++r) {
    for (int s = 0; s < r; ++s) {
      y[r] += b[s] * x[s];
      y[s] += b[s] * x[r];
    }
    y[r] += b[r] * x[r];
  }
}

// Through the whole row of the graph: what lies above the diagonal is read from the mirror blocks.
template <bool schief>
void zeile_mal_vektor(const Blockmatrix& m, int i, double s, const double* x, double* y) {
  const Knotengraf& g = m.graf;
  const int d = g.breite(i), ende = g.zeiger[g.knoten + 1] - 1;
  double summe[breite_maximal] = {};
  for (int e = g.zeiger[i]; e < g.zeiger[i + 1] && g.feld[e] <= g.knoten; ++e) {
    const int k = g.feld[e];
    if (schief && k == i)  // what lies to the left is whole, the rest counts the other way
      for (int r = 0; r < d; ++r) summe[r] = -summe[r];
    if (schief && k == i) continue;
    const double *block = m.werte + std::abs(m.adresse[e]), *xk = x + g.freiheitsgrad[k];
    const double* spaeterer = m.werte + std::abs(m.adresse[std::min(e + vorgriff, ende)]);
    __builtin_prefetch(spaeterer);  // mirror blocks lie anywhere
    __builtin_prefetch(spaeterer + 8);
    if (k == i && !m.diagonal[i])
      dreieck_mal(d, block, xk, summe);
    else
      block_mal_vektor(m, k > i, i, k, block, xk, summe);
  }
  for (int r = 0; r < d; ++r) y[g.freiheitsgrad[i] + r] += (schief ? -s : s) * summe[r];
}

// The same where every node has one value.
double zeile_mal_vektor(const Blockmatrix& m, int i, const double* x) {
  const Knotengraf& g = m.graf;
  double summe = 0;
  for (int e = g.zeiger[i]; e < g.zeiger[i + 1] && g.feld[e] <= g.knoten; ++e)
    summe += m.werte[std::abs(m.adresse[e])] * x[g.feld[e]];
  return summe;
}

}  // namespace

Gesamtmatrix gesamtmatrix_beschreiben(const double* werte) {
  const int knoten = grafzeiger_lesen()[0];
  Gesamtmatrix m;
  m.freiheitsgrad.resize(knoten + 2);
  m.physik.resize(knoten + 1);
  for (int k = 1; k <= knoten + 1; ++k) m.freiheitsgrad[k] = ersterknotenfreiheitsgrad(k);
  for (int k = 1; k <= knoten; ++k) m.physik[k] = knotenphysik_lesen(k);
  auf_felder_zeigen(m, knoten, werte);
  fixierungen_uebernehmen(m);
  return m;
}

void auf_felder_zeigen(Gesamtmatrix& m, int knoten, const double* werte) {
  m.diagonal.resize(knoten + 1);
  for (int k = 1; k <= knoten; ++k) m.diagonal[k] = (m.physik[k] & DIAGONALKNOTEN) != 0;
  m.fest.resize(m.freiheitsgrad.back());
  m.matrix = {{knoten, grafzeiger_lesen(), graffeld_lesen(), m.freiheitsgrad.data()},
              grafadresse_lesen(),
              werte,
              m.fest.data(),
              m.diagonal.data()};
}

void fixierungen_uebernehmen(Gesamtmatrix& m) {
  for (int k = 1; k < static_cast<int>(m.freiheitsgrad.size()) - 1; ++k)
    for (int d = m.freiheitsgrad[k], bit = 0; d < m.freiheitsgrad[k + 1]; ++d, ++bit) m.fest[d] = *knotenfixierung(k) >> bit & 1;
}

int blockwerte(const Blockmatrix& m, int i, int k) {
  const int d = m.graf.breite(i);
  return m.diagonal[i] && m.diagonal[k] ? d : i == k ? d * (d + 1) / 2 : d * m.graf.breite(k);
}

void block_mal_vektor(const Blockmatrix& m, bool gespiegelt, int i, int k, const double* block, const double* x, double* y) {
  const int di = m.graf.breite(i), dk = m.graf.breite(k);
  if (m.diagonal[i] && m.diagonal[k])
    for (int r = 0; r < di; ++r) y[r] += block[r] * x[r];
  else if (di == 3 && dk == 3)
    voller_block_mal<3>(gespiegelt, 3, 3, block, x, y);
  else if (di == 6 && dk == 6)
    voller_block_mal<6>(gespiegelt, 6, 6, block, x, y);
  else
    voller_block_mal<0>(gespiegelt, di, dk, block, x, y);
}

void matrix_mal_vektor(const Blockmatrix& m, int von, int bis, double s, const double* x, double* y) {
  const bool einzeln = m.graf.freiheitsgrad[m.graf.knoten + 1] == m.graf.knoten + 1;  // the value of node k is number k
  parallel_schleife(von, bis, knoten_je_stueck, [&](long long a, long long b) {
    for (int i = static_cast<int>(a); i <= b && einzeln; ++i) y[i] += s * zeile_mal_vektor(m, i, x);
    for (int i = static_cast<int>(a); i <= b && !einzeln; ++i) zeile_mal_vektor<false>(m, i, s, x, y);
  });
}

void matrix_mal_vektoren(const Blockmatrix& m, int spalten, const double* x, double* y) {
  const long long n = m.graf.freiheitsgrad[m.graf.knoten + 1] - 1;
  parallel_schleife(1, m.graf.knoten, knoten_je_stueck, [&](long long a, long long b) {
    for (long long i = a; i <= b; ++i)
      for (int c = 0; c < spalten; ++c) zeile_mal_vektor<false>(m, static_cast<int>(i), 1, x + n * c, y + n * c);
  });
}

void schiefmatrix_mal_vektor(const Blockmatrix& m, int von, int bis, double s, const double* x, double* y) {
  parallel_schleife(von, bis, knoten_je_stueck, [&](long long a, long long b) {
    for (long long i = a; i <= b; ++i) zeile_mal_vektor<true>(m, static_cast<int>(i), s, x, y);
  });
}

std::vector<double> matrix_skalieren(const Blockmatrix& m, double* werte, double* b) {
  const Knotengraf& g = m.graf;
  std::vector<double> s(g.freiheitsgrad[g.knoten + 1], 1.);
  const auto diagonal = [&](int i, int k) { return m.diagonal[i] && m.diagonal[k]; };
  const auto untere_bloecke = [&](auto&& f) {
    for (int i = 1; i <= g.knoten; ++i)
      for (int e = g.zeiger[i]; e < g.zeiger[i + 1] && g.feld[e] <= i; ++e) f(i, g.feld[e], werte + m.adresse[e]);
  };
  untere_bloecke([&](int i, int k, const double* wert) {
    for (int r = 0, d = g.freiheitsgrad[i]; i == k && r < g.breite(i); ++r, ++d) {
      if (!m.fest[d] && *wert > 0) s[d] = 1 / std::sqrt(*wert);
      wert += diagonal(i, i) ? 1 : r + 2;
    }
  });
  untere_bloecke([&](int i, int k, double* wert) {
    const double *zeile = &s[g.freiheitsgrad[i]], *spalte = &s[g.freiheitsgrad[k]];
    for (int r = 0; r < g.breite(i); ++r) {
      const int von = diagonal(i, k) ? r : 0, bis = diagonal(i, k) || i == k ? r + 1 : g.breite(k);
      for (int c = von; c < bis; ++c) *wert++ *= zeile[r] * spalte[c];
    }
  });
  for (std::size_t d = 1; d < s.size(); ++d) b[d] *= s[d];
  return s;
}

}  // namespace korvex
