#include "solver/ilu.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/fronten.h"

namespace korvex {

namespace {

constexpr int breite_maximal = 10;  // degrees of freedom of a node
constexpr double anfangsgewicht = 0.9, gewichtsschritt = 0.05;
using Gewichte = std::array<double, breite_maximal>;

// A block of the factor, written out: rows of the node, columns of its neighbour.
struct Block {
  int zeilen, spalten;
  double w[breite_maximal][breite_maximal];
};

// How a block is stored: its diagonal alone, a packed lower triangle, or row by row. f(value, row, column)
template <class Zahl, class F>
void fuer_blockwerte(const Blockmatrix& m, Zahl* werte, int e, int i, int k, F f) {
  const int zeilen = m.graf.breite(i), spalten = m.graf.breite(k);
  const bool diagonal = m.diagonal[i] && m.diagonal[k];
  Zahl* ort = werte + m.adresse[e];
  for (int r = 0; r < zeilen; ++r)
    for (int c = diagonal ? r : 0; c < (diagonal || i == k ? r + 1 : spalten); ++c) f(*ort++, r, c);
}

Block block_lesen(const Blockmatrix& m, const double* werte, int e, int i, int k) {
  Block b{m.graf.breite(i), m.graf.breite(k), {}};
  fuer_blockwerte(m, werte, e, i, k, [&](double wert, int r, int c) { b.w[r][c] = wert; });
  return b;
}
void block_schreiben(const Blockmatrix& m, double* werte, int e, int i, int k, const Block& b) {
  fuer_blockwerte(m, werte, e, i, k, [&](double& wert, int r, int c) { wert = b.w[r][c]; });
}

// The matrix block with its couplings weakened; fixed degrees of freedom and received nodes are cut off.
Block block_gewichten(const Blockmatrix& m, int e, int i, int k, const Gewichte& gewichte) {
  Block b = block_lesen(m, m.werte, e, i, k);
  const char *fest_i = m.fest + m.graf.freiheitsgrad[i], *fest_k = m.fest + m.graf.freiheitsgrad[k];
  for (int r = 0; r < b.zeilen; ++r)
    for (int c = 0; c < b.spalten; ++c) {
      const bool fest = fest_i[r] || fest_k[c];
      if (i == k && r == c)
        b.w[r][c] = fest ? 1 : b.w[r][c];
      else
        b.w[r][c] *= fest ? 0 : gewichte[strukturknoten(i) ? 0 : r];
    }
  return b;
}

// C(i, j) -= C(i, k) D(k) C(j, k)' for every earlier neighbour k that both rows have
void vorgaenger_abziehen(const Blockmatrix& m, const std::vector<int>& eigene, const double* faktor, int i, int j, Block& b) {
  const Knotengraf& g = m.graf;
  for (int e = g.zeiger[i], f = g.zeiger[j]; g.feld[e] < j && g.feld[f] < j;) {
    if (g.feld[e] != g.feld[f]) {
      ++(g.feld[e] < g.feld[f] ? e : f);
      continue;
    }
    const int k = g.feld[e];
    const Block links = block_lesen(m, faktor, e, i, k), oben = block_lesen(m, faktor, f, j, k);
    const double* eigener = faktor + m.adresse[eigene[k]];
    for (int l = 0; l < links.spalten; ++l) {
      const double pivot = eigener[m.diagonal[k] ? l : l * (l + 3) / 2];
      for (int r = 0; r < b.zeilen; ++r)
        for (int c = 0; c < b.spalten; ++c) b.w[r][c] -= links.w[r][l] * pivot * oben.w[c][l];
    }
    ++e, ++f;
  }
}

// X L' = C D^-1 with the neighbour's unit triangle L and pivots D
void durch_nachbarn_teilen(const Block& nachbar, Block& b) {
  for (int r = 0; r < b.zeilen; ++r)
    for (int c = 0; c < b.spalten; ++c) {
      for (int m = 0; m < c; ++m) b.w[r][c] -= b.w[r][m] * nachbar.w[m][m] * nachbar.w[c][m];
      b.w[r][c] /= nachbar.w[c][c];
    }
}

// The node's own block becomes its unit triangle, with the pivots on the diagonal.
void eigenen_block_zerlegen(Block& b) {
  for (int r = 0; r < b.zeilen; ++r) {
    for (int c = 0; c < r; ++c) {
      for (int m = 0; m < c; ++m) b.w[r][c] -= b.w[r][m] * b.w[m][m] * b.w[c][m];
      b.w[r][c] /= b.w[c][c];
    }
    for (int m = 0; m < r; ++m) b.w[r][r] -= b.w[r][m] * b.w[r][m] * b.w[m][m];
    if (std::abs(b.w[r][r]) < kleinster_pivot) b.w[r][r] = kleinster_pivot;
  }
}

// Negative pivots ask for weaker couplings. true: the row must be done again.
bool gewichte_senken(int i, const Block& eigener, Gewichte& gewichte) {
  bool nochmals = false;
  for (int d = 0; d < eigener.zeilen; ++d) {
    double& gewicht = gewichte[strukturknoten(i) ? 0 : d];
    if (eigener.w[d][d] >= 0 || gewicht <= 0) continue;
    gewicht -= gewichtsschritt;
    nochmals = true;
  }
  if (nochmals && strukturknoten(i)) std::fill(gewichte.begin() + 1, gewichte.begin() + 6, gewichte[0]);
  if (nochmals && !strukturknoten(i)) std::fill_n(gewichte.begin(), 3, *std::min_element(gewichte.begin(), gewichte.begin() + 3));
  return nochmals;
}

Gewichte zeile_zerlegen(const Blockmatrix& m, const std::vector<int>& eigene, double* faktor, int i) {
  Gewichte gewichte{};
  if (!empfangenknoten(i)) gewichte.fill(anfangsgewicht);
  for (Block b;;) {
    for (int e = m.graf.zeiger[i]; e <= eigene[i]; ++e) {
      const int k = m.graf.feld[e];
      b = block_gewichten(m, e, i, k, gewichte);
      vorgaenger_abziehen(m, eigene, faktor, i, k, b);
      if (k < i) durch_nachbarn_teilen(block_lesen(m, faktor, eigene[k], k, k), b);
      if (k == i && !m.diagonal[i]) eigenen_block_zerlegen(b);
      block_schreiben(m, faktor, e, i, k, b);
    }
    if (!gewichte_senken(i, b, gewichte)) return gewichte;
  }
}

// Position of each node's entry with itself, which ends its lower half.
std::vector<int> eigene_eintraege(const Knotengraf& g) {
  std::vector<int> eigene(g.knoten + 1);
  for (int i = 1; i <= g.knoten; ++i)
    eigene[i] = static_cast<int>(std::lower_bound(g.feld + g.zeiger[i], g.feld + g.zeiger[i + 1], i) - g.feld);
  return eigene;
}

}  // namespace

void unvollstaendige_ldlt_zerlegung() {
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  const double start = uhr_sekunden();
  debug("  Beginn unvollstaendige LDLt-Zerlegung");
  const Gesamtmatrix gesamt = gesamtmatrix_beschreiben(Amat_lesen());
  const Knotengraf& graf = gesamt.matrix.graf;
  const std::vector<int> eigene = eigene_eintraege(graf);
  double kleinstes = 1, summe = 0;
  for (int i = 1; i <= graf.knoten; ++i) {
    const int breite = graf.breite(i);
    if (breite == 0) continue;
    const Gewichte gewichte = zeile_zerlegen(gesamt.matrix, eigene, Cmat_lesen(), i);
    kleinstes = std::min(kleinstes, *std::min_element(gewichte.begin(), gewichte.begin() + breite));
    summe += std::accumulate(gewichte.begin(), gewichte.begin() + breite, 0.) / breite;
  }
  char text[120];
  std::snprintf(text, sizeof text, "    - Berechnungsdauer: %.2f sec, mittl. Gewichtung: %.1f, min. Gewichtung: %.1f -",
                uhr_sekunden() - start, graf.knoten ? summe / graf.knoten : 0, kleinstes);
  debug(text);
  debug("  Ende unvollstaendige LDLt-Zerlegung");
}

void ilu_gleichungsloeser(const Blockmatrix& m, const double* faktor, double* v) {
  const Knotengraf& g = m.graf;
  for (int i = 1; i <= g.knoten; ++i) {
    double *vi = v + g.freiheitsgrad[i], summe[breite_maximal] = {};
    int e = g.zeiger[i];
    for (; g.feld[e] < i; ++e) block_mal_vektor(m, false, i, g.feld[e], faktor + m.adresse[e], v + g.freiheitsgrad[g.feld[e]], summe);
    const double* eigener = faktor + m.adresse[e];
    for (int r = 0; r < g.breite(i); ++r) {
      vi[r] -= summe[r];
      for (int c = 0; c < r && !m.diagonal[i]; ++c) vi[r] -= eigener[r * (r + 1) / 2 + c] * vi[c];
    }
  }
  const std::vector<int> eigene = eigene_eintraege(g);
  for (int i = g.knoten; i > 0; --i) {
    double *vi = v + g.freiheitsgrad[i], minus[breite_maximal];
    const double* eigener = faktor + m.adresse[eigene[i]];
    for (int r = g.breite(i) - 1; r >= 0; --r) {
      vi[r] /= eigener[m.diagonal[i] ? r : r * (r + 3) / 2];
    }
    for (int r = g.breite(i) - 1; r >= 0; --r) {
      for (int c = 0; c < r && !m.diagonal[i]; ++c) vi[c] -= eigener[r * (r + 1) / 2 + c] * vi[r];
      minus[r] = -vi[r];
    }
    for (int e = g.zeiger[i]; e < eigene[i]; ++e)
      block_mal_vektor(m, true, g.feld[e], i, faktor + m.adresse[e], minus, v + g.freiheitsgrad[g.feld[e]]);
  }
}

}  // namespace korvex
