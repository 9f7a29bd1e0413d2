#include "solver/ilu.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <memory>
#include <numeric>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/eliminationsbaum.h"
#include "solver/gesamtmatrix.h"

namespace korvex {

namespace {

constexpr int breite_maximal = 10;  // degrees of freedom of a node
constexpr double anfangsgewicht = 0.9, gewichtsschritt = 0.05;
constexpr int teile_mindestens = 16;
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

// Rows that threads can work on at the same time: all earlier neighbours of a node in a part belong to the same part. The
// remaining nodes come after the parts, one by one: the smaller the parts, the more of these there are. Neither depends on
// the number of threads.
struct Zeilenteile {
  std::vector<std::vector<int>> teile;
  std::vector<int> obere;
};

Zeilenteile zeilen_aufteilen(const Knotengraf& g) {
  const std::vector<int> elter = elternknoten_bestimmen(g);
  const int grenze = (g.zeiger[g.knoten + 1] - g.zeiger[1]) / teile_mindestens;
  std::vector<int> last(g.knoten + 1), teil(g.knoten + 1);
  for (int i = 1; i <= g.knoten; ++i) {
    last[i] += g.zeiger[i + 1] - g.zeiger[i];
    last[elter[i]] += last[i];
  }
  int anzahl = 0, gefuellt = grenze;
  for (int i = g.knoten; i > 0; --i) {
    if (last[i] > grenze) continue;
    if (elter[i] && teil[elter[i]]) {
      teil[i] = teil[elter[i]];
      continue;
    }
    if (gefuellt >= grenze) ++anzahl, gefuellt = 0;
    teil[i] = anzahl;
    gefuellt += last[i];
  }
  Zeilenteile z{std::vector<std::vector<int>>(anzahl), {}};
  for (int i = 1; i <= g.knoten; ++i)
    if (g.breite(i) > 0) (teil[i] ? z.teile[teil[i] - 1] : z.obere).push_back(i);
  return z;
}

}  // namespace

struct Ilufaktor {
  Gesamtmatrix gesamt;
  std::vector<int> eigene;  // position of each node's entry with itself, which ends its lower half
  Zeilenteile zeilen;
};

namespace {

std::shared_ptr<Ilufaktor> faktor_anlegen(const double* matrix) {
  auto f = std::make_shared<Ilufaktor>();
  f->gesamt = gesamtmatrix_beschreiben(matrix);
  const Knotengraf& g = f->gesamt.matrix.graf;
  f->eigene.resize(g.knoten + 1);
  for (int i = 1; i <= g.knoten; ++i)
    f->eigene[i] = static_cast<int>(std::lower_bound(g.feld + g.zeiger[i], g.feld + g.zeiger[i + 1], i) - g.feld);
  f->zeilen = zeilen_aufteilen(g);
  return f;
}

void zeile_vorwaerts(const Ilufaktor& f, int i, double* v) {
  const Blockmatrix& m = f.gesamt.matrix;
  double *vi = v + m.graf.freiheitsgrad[i], summe[breite_maximal] = {};
  for (int e = m.graf.zeiger[i]; e < f.eigene[i]; ++e) {
    const int k = m.graf.feld[e];
    block_mal_vektor(m, false, i, k, Cmat_lesen() + m.adresse[e], v + m.graf.freiheitsgrad[k], summe);
  }
  const double* dreieck = Cmat_lesen() + m.adresse[f.eigene[i]];
  for (int r = 0; r < m.graf.breite(i); ++r) {
    vi[r] -= summe[r];
    for (int c = 0; c < r && !m.diagonal[i]; ++c) vi[r] -= dreieck[r * (r + 1) / 2 + c] * vi[c];
  }
}

void zeile_rueckwaerts(const Ilufaktor& f, int i, double* v) {
  const Blockmatrix& m = f.gesamt.matrix;
  double *vi = v + m.graf.freiheitsgrad[i], minus[breite_maximal];
  const double* dreieck = Cmat_lesen() + m.adresse[f.eigene[i]];
  for (int r = m.graf.breite(i) - 1; r >= 0; --r) {
    for (int c = 0; c < r && !m.diagonal[i]; ++c) vi[c] -= dreieck[r * (r + 1) / 2 + c] * vi[r];
    minus[r] = -vi[r];
  }
  for (int e = m.graf.zeiger[i]; e < f.eigene[i]; ++e) {
    const int k = m.graf.feld[e];
    block_mal_vektor(m, true, k, i, Cmat_lesen() + m.adresse[e], minus, v + m.graf.freiheitsgrad[k]);
  }
}

void durch_pivots_teilen(const Ilufaktor& f, int i, double* v) {
  const Blockmatrix& m = f.gesamt.matrix;
  const double* dreieck = Cmat_lesen() + m.adresse[f.eigene[i]];
  for (int r = 0; r < m.graf.breite(i); ++r) v[m.graf.freiheitsgrad[i] + r] /= dreieck[m.diagonal[i] ? r : r * (r + 3) / 2];
}

}  // namespace

void unvollstaendige_ldlt_zerlegung(double* matrix) {
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  const double start = uhr_sekunden();
  debug("  Beginn unvollstaendige LDLt-Zerlegung");
  const std::vector<Haltewert> halt = freie_drehungen_halten(matrix);
  const auto faktor = laufzustand.ilufaktor = faktor_anlegen(matrix);
  const Blockmatrix& m = faktor->gesamt.matrix;
  std::vector<double> kleinstes(m.graf.knoten + 1, 1.), mittel(m.graf.knoten + 1);
  const auto zerlegen = [&](int i) {
    const Gewichte gewichte = zeile_zerlegen(m, faktor->eigene, Cmat_lesen(), i);
    const auto ende = gewichte.begin() + m.graf.breite(i);
    kleinstes[i] = *std::min_element(gewichte.begin(), ende);
    mittel[i] = std::accumulate(gewichte.begin(), ende, 0.) / m.graf.breite(i);
  };
  const Zeilenteile& z = faktor->zeilen;
  parallel_aufgaben(static_cast<int>(z.teile.size()),
                    [&](int t, int) { std::for_each(z.teile[t].begin(), z.teile[t].end(), zerlegen); });
  std::for_each(z.obere.begin(), z.obere.end(), zerlegen);
  halt_loesen(halt);

  char text[120];
  std::snprintf(text, sizeof text, "    - Berechnungsdauer: %.2f sec, mittl. Gewichtung: %.1f, min. Gewichtung: %.1f -",
                uhr_sekunden() - start, std::accumulate(mittel.begin(), mittel.end(), 0.) / std::max(1, m.graf.knoten),
                *std::min_element(kleinstes.begin(), kleinstes.end()));
  debug(text);
  debug("  Ende unvollstaendige LDLt-Zerlegung");
}

void ilu_gleichungsloeser(double* v) {
  const Ilufaktor& faktor = *laufzustand.ilufaktor;
  const Zeilenteile& z = faktor.zeilen;
  const int teile = static_cast<int>(z.teile.size());
  const auto vorwaerts = [&](int i) { zeile_vorwaerts(faktor, i, v); };
  const auto rueckwaerts = [&](int i) { zeile_rueckwaerts(faktor, i, v); };
  const auto teilen = [&](int i) { durch_pivots_teilen(faktor, i, v); };
  parallel_aufgaben(teile, [&](int t, int) { std::for_each(z.teile[t].begin(), z.teile[t].end(), vorwaerts); });
  std::for_each(z.obere.begin(), z.obere.end(), vorwaerts);
  for (const std::vector<int>& t : z.teile) std::for_each(t.begin(), t.end(), teilen);
  std::for_each(z.obere.begin(), z.obere.end(), teilen);
  std::for_each(z.obere.rbegin(), z.obere.rend(), rueckwaerts);
  parallel_aufgaben(teile, [&](int t, int) { std::for_each(z.teile[t].rbegin(), z.teile[t].rend(), rueckwaerts); });
}

}  // namespace korvex
