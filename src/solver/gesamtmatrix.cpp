#include "solver/gesamtmatrix.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "model/arbeitsfelder.h"
#include "platform/faeden.h"
#include "solver/vierer.h"

namespace korvex {

namespace {

constexpr int knoten_je_stueck = 512;
constexpr int werte_je_stueck = 4096;
constexpr int breite_maximal = 16;
// Entries of the graph between the request for a block and its use. The cache holds more of the small blocks of solids.
constexpr int vorgriff(int breite) { return breite > 3 ? 12 : 40; }

// Sizes known beforehand give straight code for the nodes of solids, warm solids and shells. The sums are local: the compiler
// cannot know that y and the matrix lie apart.
template <int breite, class Wert>
IN_DER_SCHLEIFE void voller_block_mal(bool gespiegelt, int zeilen, int spalten, const double* b, const Wert* x, Wert* y) {
  const int m = breite ? breite : zeilen, n = breite ? breite : spalten;
  Wert summe[breite ? breite : breite_maximal] = {};
  if (gespiegelt) {
    for (int s = 0; s < n; ++s)
      for (int r = 0; r < m; ++r) summe[r] += b[s * m + r] * x[s];
  } else {
    for (int r = 0; r < m; ++r)
      for (int s = 0; s < n; ++s) summe[r] += b[r * n + s] * x[s];
  }
  for (int r = 0; r < m; ++r) y[r] += summe[r];
}

template <class Wert>
IN_DER_SCHLEIFE void dreieck_mal(int n, const double* b, const Wert* x, Wert* y) {
  for (int r = 0; r < n; b += ++r) {
    for (int s = 0; s < r; ++s) {
      y[r] += b[s] * x[s];
      y[s] += b[s] * x[r];
    }
    y[r] += b[r] * x[r];
  }
}

// y += B x with B the block between nodes i and k, or y += B' x with that between k and i.
template <class Wert>
IN_DER_SCHLEIFE void block_mal(const Blockmatrix& m, bool gespiegelt, int i, int k, const double* block, const Wert* x, Wert* y) {
  const int di = m.graf.breite(i), dk = m.graf.breite(k);
  if (m.diagonal[i] && m.diagonal[k])
    for (int r = 0; r < di; ++r) y[r] += block[r] * x[r];
  else if (di == 3 && dk == 3)
    voller_block_mal<3>(gespiegelt, 3, 3, block, x, y);
  else if (di == 4 && dk == 4)
    voller_block_mal<4>(gespiegelt, 4, 4, block, x, y);
  else if (di == 6 && dk == 6)
    voller_block_mal<6>(gespiegelt, 6, 6, block, x, y);
  else
    voller_block_mal<0>(gespiegelt, di, dk, block, x, y);
}

// Through the whole row of the graph: what lies above the diagonal is read from the mirror blocks.
template <bool schief, class Wert>
IN_DER_SCHLEIFE void zeile_summieren(const Blockmatrix& m, int i, const Wert* x, Wert* summe) {
  const Knotengraf& g = m.graf;
  const int d = g.breite(i), voraus = vorgriff(d), ende = g.zeiger[g.knoten + 1] - 1;
  for (int e = g.zeiger[i]; e < g.zeiger[i + 1] && g.feld[e] <= g.knoten; ++e) {
    const int k = g.feld[e];
    if (schief && k == i)  // what lies to the left is whole, the rest counts the other way
      for (int r = 0; r < d; ++r) summe[r] = -summe[r];
    if (schief && k == i) continue;
    const double* block = m.werte + std::abs(m.adresse[e]);
    const Wert* xk = x + g.freiheitsgrad[k];
    const double* spaeterer = m.werte + std::abs(m.adresse[std::min(e + voraus, ende)]);
    __builtin_prefetch(spaeterer);  // mirror blocks lie anywhere
    __builtin_prefetch(spaeterer + 8);
    if (k == i && !m.diagonal[i])
      dreieck_mal(d, block, xk, summe);
    else
      block_mal(m, k > i, i, k, block, xk, summe);
  }
}

// Four columns of x and y, side by side in x
AUCH_MIT_AVX2
void zeile_mal_vier(const Blockmatrix& m, int i, const Vier* x, int spalten, long long abstand, double* y) {
  Vier summe[breite_maximal] = {};
  zeile_summieren<false>(m, i, x, summe);
  for (int r = 0; r < m.graf.breite(i); ++r)
    for (int c = 0; c < spalten; ++c) y[abstand * c + m.graf.freiheitsgrad[i] + r] += summe[r][c];
}

template <bool schief>
void zeile_mal_vektor(const Blockmatrix& m, int i, double s, const double* x, double* y) {
  double summe[breite_maximal] = {};
  zeile_summieren<schief>(m, i, x, summe);
  for (int r = 0; r < m.graf.breite(i); ++r) y[m.graf.freiheitsgrad[i] + r] += (schief ? -s : s) * summe[r];
}

// The same where every node has one value.
double zeile_mal_vektor(const Blockmatrix& m, int i, const double* x) {
  const Knotengraf& g = m.graf;
  const int ende = g.zeiger[g.knoten + 1] - 1;
  double summe = 0;
  for (int e = g.zeiger[i]; e < g.zeiger[i + 1] && g.feld[e] <= g.knoten; ++e) {
    __builtin_prefetch(m.werte + std::abs(m.adresse[std::min(e + vorgriff(1), ende)]));
    summe += m.werte[std::abs(m.adresse[e])] * x[g.feld[e]];
  }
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

void matrix_mal_vektor(const Blockmatrix& m, int von, int bis, double s, const double* x, double* y) {
  const bool einzeln = m.graf.freiheitsgrad[m.graf.knoten + 1] == m.graf.knoten + 1;  // the value of node k is number k
  parallel_schleife(von, bis, knoten_je_stueck, [&](long long a, long long b) {
    for (int i = static_cast<int>(a); i <= b && einzeln; ++i) y[i] += s * zeile_mal_vektor(m, i, x);
    for (int i = static_cast<int>(a); i <= b && !einzeln; ++i) zeile_mal_vektor<false>(m, i, s, x, y);
  });
}

// Four columns at a time, side by side.
void matrix_mal_vektoren(const Blockmatrix& m, int spalten, const double* x, double* y) {
  const Knotengraf& g = m.graf;
  const long long n = g.freiheitsgrad[g.knoten + 1] - 1;
  if (spalten == 1) return matrix_mal_vektor(m, 1, g.knoten, 1, x, y);
  struct alignas(sizeof(Vier)) Zeile {  // without AVX a vector would let its values begin anywhere
    double werte[4] = {};
  };
  std::vector<Zeile> zeilen(static_cast<std::size_t>(n) + 1);
  for (int erste = 0; erste < spalten; erste += 4) {
    const int anzahl = std::min(4, spalten - erste);
    const long long versatz = n * erste;
    parallel_schleife(1, n, werte_je_stueck, [&](long long a, long long b) {
      for (long long i = a; i <= b; ++i)
        for (int c = 0; c < anzahl; ++c) zeilen[i].werte[c] = x[versatz + n * c + i];
    });
    parallel_schleife(1, g.knoten, knoten_je_stueck, [&](long long a, long long b) {
      for (int i = static_cast<int>(a); i <= b; ++i)
        zeile_mal_vier(m, i, reinterpret_cast<const Vier*>(zeilen.data()), anzahl, n, y + versatz);
    });
  }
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
