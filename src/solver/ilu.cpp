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
void fuer_blockwerte(Zahl* ort, int i, int k, F f) {
  const int zeilen = knotenfreiheitsgradanzahl(i), spalten = knotenfreiheitsgradanzahl(k);
  const bool diagonal = diagonalknoten(i) && diagonalknoten(k);
  for (int r = 0; r < zeilen; ++r)
    for (int c = diagonal ? r : 0; c < (diagonal || i == k ? r + 1 : spalten); ++c) f(*ort++, r, c);
}

Block block_lesen(const double* faktor, int e, int i, int k) {
  Block b{knotenfreiheitsgradanzahl(i), knotenfreiheitsgradanzahl(k), {}};
  fuer_blockwerte(faktor + grafadresse_lesen()[e], i, k, [&](double wert, int r, int c) { b.w[r][c] = wert; });
  return b;
}
void block_schreiben(double* faktor, int e, int i, int k, const Block& b) {
  fuer_blockwerte(faktor + grafadresse_lesen()[e], i, k, [&](double& wert, int r, int c) { wert = b.w[r][c]; });
}

// The matrix block with its couplings weakened; fixed degrees of freedom and received nodes are cut off.
Block block_gewichten(const double* matrix, int e, int i, int k, const Gewichte& gewichte) {
  Block b = block_lesen(matrix, e, i, k);
  const int fest_i = *knotenfixierung(i), fest_k = *knotenfixierung(k);
  for (int r = 0; r < b.zeilen; ++r)
    for (int c = 0; c < b.spalten; ++c) {
      const bool fest = (fest_i >> r & 1) || (fest_k >> c & 1);
      if (i == k && r == c)
        b.w[r][c] = fest ? 1 : b.w[r][c];
      else
        b.w[r][c] *= fest || (i != k && empfangenknoten(k)) ? 0 : gewichte[strukturknoten(i) ? 0 : r];
    }
  return b;
}

// C(i, j) -= C(i, k) D(k) C(j, k)' for every earlier neighbour k that both rows have
void vorgaenger_abziehen(const double* faktor, int i, int j, Block& b) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  for (int e = zeiger[i], f = zeiger[j]; feld[e] < j && feld[f] < j;) {
    if (feld[e] != feld[f]) {
      ++(feld[e] < feld[f] ? e : f);
      continue;
    }
    const int k = feld[e];
    const Block links = block_lesen(faktor, e, i, k), oben = block_lesen(faktor, f, j, k);
    const Block eigener = block_lesen(faktor, grafeintrag_bestimmen(k, k), k, k);
    for (int r = 0; r < b.zeilen; ++r)
      for (int m = 0; m < links.spalten; ++m)
        for (int c = 0; c < b.spalten; ++c) b.w[r][c] -= links.w[r][m] * eigener.w[m][m] * oben.w[c][m];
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

Gewichte zeile_zerlegen(const double* matrix, double* faktor, int i) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  Gewichte gewichte{};
  if (!empfangenknoten(i)) gewichte.fill(anfangsgewicht);
  for (Block b;;) {
    for (int e = zeiger[i]; feld[e] <= i; ++e) {
      const int k = feld[e];
      b = block_gewichten(matrix, e, i, k, gewichte);
      vorgaenger_abziehen(faktor, i, k, b);
      if (k < i) durch_nachbarn_teilen(block_lesen(faktor, grafeintrag_bestimmen(k, k), k, k), b);
      if (k == i && !diagonalknoten(i)) eigenen_block_zerlegen(b);
      block_schreiben(faktor, e, i, k, b);
      if (k == i) break;
    }
    if (!gewichte_senken(i, b, gewichte)) return gewichte;
  }
}

}  // namespace

void unvollstaendige_ldlt_zerlegung() {
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  const double start = uhr_sekunden();
  debug("  Beginn unvollstaendige LDLt-Zerlegung");
  double *faktor = Cmat_lesen(), kleinstes = 1, summe = 0;
  std::fill_n(faktor + 1, grafadresse_lesen()[0], 0.);
  const std::vector<Haltewert> halt = freie_drehungen_halten();
  const int knoten = grafzeiger_lesen()[0];
  for (int i = 1; i <= knoten; ++i) {
    const int breite = knotenfreiheitsgradanzahl(i);
    if (breite == 0 || !(knotenphysik_lesen(i) & (STRUKTURKNOTEN | FLUIDKNOTEN | TEMPERATURKNOTEN))) continue;
    const Gewichte gewichte = zeile_zerlegen(Amat_lesen(), faktor, i);
    double mittel = 0;
    for (int d = 0; d < breite; ++d) {
      kleinstes = std::min(kleinstes, gewichte[d]);
      mittel += gewichte[d] / breite;
    }
    summe += mittel;
  }
  halt_loesen(halt);
  char text[120];
  std::snprintf(text, sizeof text, "    - Berechnungsdauer: %.2f sec, mittl. Gewichtung: %.1f, min. Gewichtung: %.1f -",
                uhr_sekunden() - start, knoten ? summe / knoten : 0, kleinstes);
  debug(text);
  debug("  Ende unvollstaendige LDLt-Zerlegung");
}

void ilu_gleichungsloeser(const double* faktor, double* v) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen(), knoten = grafzeiger_lesen()[0];
  const long long* adresse = grafadresse_lesen();
  for (int i = 1; i <= knoten; ++i) {
    double* vi = v + ersterknotenfreiheitsgrad(i);
    for (int e = zeiger[i]; feld[e] <= i; ++e) {
      const double* vk = v + ersterknotenfreiheitsgrad(feld[e]);  // its own lower triangle: rows above are finished
      fuer_blockwerte(faktor + adresse[e], i, feld[e], [&](double w, int r, int c) {
        if (feld[e] < i || c < r) vi[r] -= w * vk[c];
      });
      if (feld[e] == i) break;
    }
  }
  for (int i = 1; i <= knoten; ++i)
    if (knotenfreiheitsgradanzahl(i) > 0)
      fuer_blockwerte(faktor + adresse[grafeintrag_bestimmen(i, i)], i, i, [&](double w, int r, int c) {
        if (r == c) v[ersterknotenfreiheitsgrad(i) + r] /= w;
      });
  for (int i = knoten; i > 0; --i) {
    double* vi = v + ersterknotenfreiheitsgrad(i);
    const int breite = knotenfreiheitsgradanzahl(i), eigener = grafeintrag_bestimmen(i, i);
    if (!diagonalknoten(i))
      for (int r = breite - 1; r > 0; --r)
        for (int c = 0; c < r; ++c) vi[c] -= faktor[adresse[eigener] + r * (r + 1) / 2 + c] * vi[r];
    for (int e = zeiger[i]; e < eigener; ++e) {
      double* vk = v + ersterknotenfreiheitsgrad(feld[e]);
      fuer_blockwerte(faktor + adresse[e], i, feld[e], [&](double w, int r, int c) { vk[c] -= w * vi[r]; });
    }
  }
}

}  // namespace korvex
