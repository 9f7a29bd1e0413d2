/*
 * Computes an incomplete L D L' of the nodes part by part, on the pattern of the matrix, and
 * solves with it. unvollstaendige_ldlt_zerlegung sets up the state in laufzustand and calls the
 * helpers for large systems; each process then runs vorkonditionierung_berechnen for its own
 * parts. A Zeile works out a row in doubles, again with weaker couplings while a pivot is too
 * small, and packs it as floats into the Ilufaktor. Rows read finished rows of earlier nodes, so
 * the order inside a part is fixed, while parts run side by side. ilu_gleichungsloeser walks the
 * packed rows forwards and backwards.
 */
#include "solver/ilu.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <numeric>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/grobraum.h"
#include "solver/helfer.h"
#include "solver/prozesse.h"
#include "solver/revier.h"

namespace korvex {

// The row of a node: its blocks with earlier neighbours of the same part, row by row, then its unit triangle with the inverse
// pivots on the diagonal. Between two diagonal nodes a block is its diagonal alone. Floats are enough for a factor that is not
// exact anyway.
struct Ilufaktor {
  std::shared_ptr<const Revier> revier;
  std::vector<int> erste, eigene;  // by node: entries of the graph, from the first neighbour in the part to the node itself
  std::vector<long long> zeile;    // by node: its first value
  std::unique_ptr<float[]> werte;

  const Blockmatrix& matrix() const { return revier->gesamt.matrix; }
  const std::vector<int>& teilanfang() const { return revier->teile.anfang; }
  bool struktur(int i) const { return revier->gesamt.struktur(i); }
  bool diagonal(int i) const { return matrix().diagonal[i]; }
  bool nur_diagonale(int i, int k) const { return diagonal(i) && diagonal(k); }
  int blockwerte(int i, int k) const { return korvex::blockwerte(matrix(), i, k); }
  // The triangle is packed by rows, so row d starts at d (d + 1) / 2 and its diagonal lies d
  // further on. For d = 2 that is place 5, the last of six values.
  int pivotstelle(int i, int d) const { return diagonal(i) ? d : d * (d + 3) / 2; }
};

namespace {

constexpr int breite_maximal = 10;         // degrees of freedom of a node
constexpr int allein_schneller = 100'000;  // degrees of freedom
constexpr double anfangsgewicht = 0.9, gewichtsschritt = 0.05;
using Gewichte = std::array<double, breite_maximal>;

// G -= H C', with sizes known beforehand for the nodes of solids, warm solids and shells
template <int breite, class Zahl>
void produkt_abziehen(int zeilen, int spalten, int mitte, const double* h, const Zahl* c, double* g) {
  const int m = breite ? breite : zeilen, n = breite ? breite : spalten, l = breite ? breite : mitte;
  for (int r = 0; r < m; ++r)
    for (int s = 0; s < n; ++s) {
      double summe = 0;
      for (int j = 0; j < l; ++j) summe += h[r * l + j] * static_cast<double>(c[s * l + j]);
      g[r * n + s] -= summe;
    }
}
template <class Zahl>
void produkt_abziehen(int zeilen, int spalten, int mitte, const double* h, const Zahl* c, double* g) {
  if (zeilen == 3 && spalten == 3 && mitte == 3)
    produkt_abziehen<3>(3, 3, 3, h, c, g);
  else if (zeilen == 4 && spalten == 4 && mitte == 4)
    produkt_abziehen<4>(4, 4, 4, h, c, g);
  else if (zeilen == 6 && spalten == 6 && mitte == 6)
    produkt_abziehen<6>(6, 6, 6, h, c, g);
  else
    produkt_abziehen<0>(zeilen, spalten, mitte, h, c, g);
}

// The row at hand, all blocks written out: C, and C D, which the blocks to the right ask for.
struct Zeile {
  const Ilufaktor& f;
  int teilanfang;
  std::vector<int> platz;  // node of the part -> first value of its block, -1 where there is none
  std::vector<double> c, cd;

  Zeile(const Ilufaktor& f, int teil)
      : f(f), teilanfang(f.teilanfang()[teil]), platz(f.teilanfang()[teil + 1] - f.teilanfang()[teil], -1) {}

  int& platz_von(int k) { return platz[k - teilanfang]; }

  template <class F>
  void fuer_nachbarn(int i, F tun) const {
    for (int e = f.erste[i]; e < f.eigene[i]; ++e) tun(f.matrix().graf.feld[e], e);
  }

  // Gives the blocks of row i, its own one last, room for breite(i) times breite(k) values. Old
  // contents may remain after the resize; block_gewichten and durch_nachbarn_teilen overwrite them
  // before they are read.
  void beginnen(int i) {
    const Knotengraf& g = f.matrix().graf;
    int werte = 0;
    for (int e = f.erste[i]; e <= f.eigene[i]; ++e) {
      platz_von(g.feld[e]) = werte;
      werte += g.breite(i) * g.breite(g.feld[e]);
    }
    c.resize(werte);
    cd.resize(werte);
  }
  void beenden(int i) {
    // Takes back just the places that were given out, which costs the length of the row and not of
    // the part. A place left behind would look like a neighbour of the next row.
    platz_von(i) = -1;
    fuer_nachbarn(i, [&](int k, int) { platz_von(k) = -1; });
  }

  // The block of the matrix with its couplings weakened; fixed degrees of freedom are cut off.
  void block_gewichten(int i, int k, int e, const Gewichte& gewichte, double* g) const {
    const Blockmatrix& m = f.matrix();
    const int zeilen = m.graf.breite(i), spalten = m.graf.breite(k);
    const bool diagonal = f.nur_diagonale(i, k);
    const char *fest_i = m.fest + m.graf.freiheitsgrad[i], *fest_k = m.fest + m.graf.freiheitsgrad[k];
    const double* wert = m.werte + m.adresse[e];
    std::fill_n(g, zeilen * spalten, 0.);
    // wert has to keep pace with the stored values: the diagonal alone, the lower triangle of the
    // node's own block, or the full block by rows. Even a skipped column moves it on.
    for (int r = 0; r < zeilen; ++r)
      for (int s = diagonal ? r : 0; s < (diagonal || i == k ? r + 1 : spalten); ++s, ++wert) {
        if (s >= spalten) continue;  // a flow node beside one that only conducts heat
        const bool fest = fest_i[r] || fest_k[s];
        // A fixed degree of freedom gets 1 on the diagonal and keeps the zeros from fill_n
        // elsewhere, so it drops out of the other equations. Diagonal values are not weighted.
        if (i == k && r == s)
          g[r * spalten + s] = fest ? 1 : *wert;
        else if (!fest)
          g[r * spalten + s] = gewichte[f.struktur(i) ? 0 : r] * *wert;
      }
  }

  void vorgaenger_abziehen(int i, int k, double* g) {
    const Knotengraf& graf = f.matrix().graf;
    const float* wert = f.werte.get() + f.zeile[k];
    // G -= C D C' over the neighbours l that i and k share. The cd of l is ready, because l comes
    // before k in the sorted row.
    fuer_nachbarn(k, [&](int l, int) {
      const int di = graf.breite(i), dk = graf.breite(k), dl = graf.breite(l);
      if (const int p = platz_von(l); p >= 0 && f.nur_diagonale(k, l)) {
        for (int r = 0; r < di; ++r)
          for (int s = 0; s < std::min(dk, dl); ++s) g[r * dk + s] -= cd[p + r * dl + s] * static_cast<double>(wert[s]);
      } else if (p >= 0) {
        produkt_abziehen(di, dk, dl, &cd[p], wert, g);
      }
      // Also for an l that row i lacks, as the values of row k lie without gaps.
      wert += f.blockwerte(k, l);
    });
  }

  // C D L' = G with triangle and pivots of the neighbour
  void durch_nachbarn_teilen(int i, int k, double* g, double* ergebnis) const {
    const int zeilen = f.matrix().graf.breite(i), spalten = f.matrix().graf.breite(k);
    const float* dreieck = f.werte.get() + f.zeile[k + 1] - f.blockwerte(k, k);
    // Column by column, since each takes from the ones before it. With 0.5 in the triangle and
    // inverse pivots 0.25 and 0.5, the row (8, 6) becomes 8 and 6 - 8 * 0.5 = 2, which is C D, and
    // the result is (2, 1), which is C.
    for (int r = 0; r < zeilen; ++r)
      for (int s = 0; s < spalten; ++s) {
        double& wert = g[r * spalten + s];
        for (int j = 0; j < s && !f.diagonal(k); ++j)
          wert -= g[r * spalten + j] * static_cast<double>(dreieck[s * (s + 1) / 2 + j]);
        ergebnis[r * spalten + s] = wert * static_cast<double>(dreieck[f.pivotstelle(k, s)]);
      }
  }

  // Products with full neighbours fill the whole block, but between diagonal nodes just the
  // diagonal has room in the factor. Clearing the rest keeps later products equal to what is
  // stored.
  void nebendiagonale_streichen(int i, int k, double* g) const {
    const int breite = f.matrix().graf.breite(k);
    for (int r = 0; r < f.matrix().graf.breite(i); ++r)
      for (int s = 0; s < breite; ++s)
        if (r != s) g[r * breite + s] = 0;
  }

  // The node's own block becomes its unit triangle, with the pivots on the diagonal.
  static void eigenen_block_zerlegen(int n, double* b) {
    // Works in the lower half; the upper one holds leftovers of the products and is not read. From
    // 4, 2, 3 come 2 / 4 = 0.5 and the second pivot 3 - 0.5 * 4 * 0.5 = 2.
    for (int r = 0; r < n; ++r)
      for (int s = 0; s <= r; ++s) {
        for (int m = 0; m < s; ++m) b[r * n + s] -= b[r * n + m] * b[m * n + m] * b[s * n + m];
        if (s < r) b[r * n + s] /= b[s * n + s];
        if (s == r && std::abs(b[r * n + r]) < kleinster_pivot) b[r * n + r] = kleinster_pivot;
      }
  }

  // Returns the node's own block.
  const double* rechnen(int i, const Gewichte& gewichte) {
    // Starts again from the matrix, so a repetition with other weights needs no undoing.
    // Neighbours must come in ascending order, because a block uses the cd of those before it.
    const int d = f.matrix().graf.breite(i);
    double* eigener = &c[platz_von(i)];
    block_gewichten(i, i, f.eigene[i], gewichte, eigener);
    fuer_nachbarn(i, [&](int k, int e) {
      const int p = platz_von(k);
      block_gewichten(i, k, e, gewichte, &cd[p]);
      vorgaenger_abziehen(i, k, &cd[p]);
      if (f.nur_diagonale(i, k)) nebendiagonale_streichen(i, k, &cd[p]);
      durch_nachbarn_teilen(i, k, &cd[p], &c[p]);
      produkt_abziehen(d, d, f.matrix().graf.breite(k), &cd[p], &c[p], eigener);
    });
    if (f.diagonal(i)) nebendiagonale_streichen(i, i, eigener);
    eigenen_block_zerlegen(d, eigener);
    return eigener;
  }

  void ablegen(int i) {
    const Knotengraf& g = f.matrix().graf;
    float* ziel = f.werte.get() + f.zeile[i];
    // Has to write as many values, in the same order, as faktor_anlegen counted with blockwerte;
    // the solves walk over them with the same steps.
    for (int e = f.erste[i]; e <= f.eigene[i]; ++e) {
      const int k = g.feld[e], spalten = g.breite(k);
      const double* wert = &c[platz_von(k)];
      const bool diagonal = f.nur_diagonale(i, k);
      for (int r = 0; r < g.breite(i); ++r)
        for (int s = diagonal ? r : 0; s < (diagonal || i == k ? r + 1 : spalten); ++s) {
          const double w = s < spalten ? wert[r * spalten + s] : 0;
          *ziel++ = static_cast<float>(i == k && r == s ? pivot_umkehren(w) : w);
        }
    }
  }
  double diagonalwert(int i, int d) const {
    const Blockmatrix& m = f.matrix();
    return m.fest[m.graf.freiheitsgrad[i] + d] ? 1 : m.werte[m.adresse[f.eigene[i]] + f.pivotstelle(i, d)];
  }
  // A pivot that was set to kleinster_pivot does not exceed it, so its inverse is stored as 1.
  static double pivot_umkehren(double pivot) { return std::abs(pivot) > kleinster_pivot ? 1 / pivot : 1; }
};

// Of a positive matrix whose couplings count w, each pivot is at least 1 - w of its diagonal value. A smaller one comes from what
// the factor leaves out, or from where a flow comes in freely, and would blow up whatever is solved with it: it asks for weaker
// couplings. true: the row must be done again.
bool gewichte_senken(const Zeile& zeile, int i, const double* eigener, Gewichte& gewichte) {
  const int breite = zeile.f.matrix().graf.breite(i);
  const bool struktur = zeile.f.struktur(i);
  // The test needs the weights that the row was computed with, while the loop already lowers them.
  // With struktur the degrees of freedom share entry 0, so three small pivots take it from 0.9 to
  // 0.75 in one go.
  const Gewichte bisherige = gewichte;
  bool nochmals = false;
  for (int d = 0; d < breite; ++d) {
    double& gewicht = gewichte[struktur ? 0 : d];
    // At 0.9 a diagonal value of 200 asks for a pivot of at least 20, and 15 lowers the weight to
    // 0.85. A weight of 0 is accepted as it is, which ends the repetitions.
    if (gewicht <= 0 || eigener[d * breite + d] >= (1 - bisherige[struktur ? 0 : d]) * zeile.diagonalwert(i, d)) continue;
    gewicht = std::max(0., gewicht - gewichtsschritt);
    nochmals = true;
  }
  // block_gewichten reads just entry 0 here; the copies keep the mean and minimum over the node's
  // width right.
  if (nochmals && struktur) std::fill(gewichte.begin() + 1, gewichte.begin() + 6, gewichte[0]);
  if (nochmals && !struktur) std::fill_n(gewichte.begin(), 3, *std::min_element(gewichte.begin(), gewichte.begin() + 3));
  return nochmals;
}

Gewichte zeile_zerlegen(Zeile& zeile, int i) {
  Gewichte gewichte;
  gewichte.fill(anfangsgewicht);
  zeile.beginnen(i);
  while (gewichte_senken(zeile, i, zeile.rechnen(i, gewichte), gewichte)) {
  }
  zeile.ablegen(i);
  zeile.beenden(i);
  return gewichte;
}

std::shared_ptr<Ilufaktor> faktor_anlegen(std::shared_ptr<const Revier> revier) {
  auto f = std::make_shared<Ilufaktor>();
  f->revier = std::move(revier);
  const Revier& r = *f->revier;
  const Knotengraf& g = f->matrix().graf;
  f->erste.resize(g.knoten + 1);
  f->eigene.resize(g.knoten + 1);
  f->zeile.resize(g.knoten + 2);
  long long werte = 0;
  for (int t = r.von; t < r.bis; ++t)
    for (int i = r.teile.anfang[t]; i < r.teile.anfang[t + 1]; ++i) {
      const int* ende = g.feld + g.zeiger[i + 1];
      // The search needs neighbours in ascending order. In a part of nodes 50 to 80, node 53 with
      // neighbours 12, 50, 52, 53 and 60 keeps 50 to 53: 12 lies in another part, and 60 has the
      // coupling in its own row.
      const int* erster = std::lower_bound(g.feld + g.zeiger[i], ende, r.teile.anfang[t]);
      f->erste[i] = static_cast<int>(erster - g.feld);
      f->eigene[i] = static_cast<int>(std::lower_bound(erster, ende, i) - g.feld);
      f->zeile[i] = werte;
      for (int e = f->erste[i]; e <= f->eigene[i]; ++e) werte += f->blockwerte(i, g.feld[e]);
    }
  // The end of the last row: a node's triangle is found by counting back from the start of the
  // next row.
  f->zeile[r.teile.anfang[r.bis]] = werte;
  f->werte = std::make_unique_for_overwrite<float[]>(werte);
  return f;
}

// y -= C x
template <int breite>
void block_abziehen(int zeilen, int spalten, const float* c, const double* x, double* y) {
  const int m = breite ? breite : zeilen, n = breite ? breite : spalten;
  for (int r = 0; r < m; ++r) {
    double summe = 0;
    for (int s = 0; s < n; ++s) summe += static_cast<double>(c[r * n + s]) * x[s];
    y[r] -= summe;
  }
}
// y -= C' x
template <int breite>
void block_gespiegelt_abziehen(int zeilen, int spalten, const float* c, const double* x, double* y) {
  const int m = breite ? breite : zeilen, n = breite ? breite : spalten;
  for (int r = 0; r < m; ++r)
    for (int s = 0; s < n; ++s) y[s] -= static_cast<double>(c[r * n + s]) * x[r];
}

// Nodes of a part that all have `breite` degrees of freedom; 0: any.
template <int breite>
void teil_einsetzen(const Ilufaktor& f, int von, int bis, double* y, double* z) {
  const Knotengraf& g = f.matrix().graf;
  // y begins with the part, whereas z is indexed by the degrees of freedom of the whole model,
  // hence the two offsets.
  const int anfang = g.freiheitsgrad[von];
  for (int i = von; i < bis; ++i) {
    const int d = breite ? breite : g.breite(i);
    const float* c = f.werte.get() + f.zeile[i];
    double* yi = y + (g.freiheitsgrad[i] - anfang);
    for (int e = f.erste[i]; e < f.eigene[i]; ++e) {
      const int k = g.feld[e];
      const double* yk = y + (g.freiheitsgrad[k] - anfang);
      if (!breite && f.nur_diagonale(i, k))
        for (int r = 0; r < std::min(d, g.breite(k)); ++r) yi[r] -= static_cast<double>(c[r]) * yk[r];
      else
        block_abziehen<breite>(d, g.breite(k), c, yk, yi);
      c += breite ? breite * breite : f.blockwerte(i, k);
    }
    // y stays undivided for the rows that follow; the inverse pivots go into z alone.
    double* zi = z + g.freiheitsgrad[i];
    for (int r = 0; r < d; ++r) {
      for (int s = 0; s < r && !f.diagonal(i); ++s) yi[r] -= static_cast<double>(c[r * (r + 1) / 2 + s]) * yi[s];
      zi[r] = yi[r] * static_cast<double>(c[f.pivotstelle(i, r)]);
    }
  }
  // Backwards with the transpose, from the same rows: when i is reached, later nodes have already
  // taken their share from z, and i then takes its own from its earlier neighbours.
  for (int i = bis - 1; i >= von; --i) {
    const int d = breite ? breite : g.breite(i);
    const float *c = f.werte.get() + f.zeile[i], *dreieck = f.werte.get() + f.zeile[i + 1] - f.blockwerte(i, i);
    double* zi = z + g.freiheitsgrad[i];
    for (int r = d - 1; r >= 0 && !f.diagonal(i); --r)
      for (int s = 0; s < r; ++s) zi[s] -= static_cast<double>(dreieck[r * (r + 1) / 2 + s]) * zi[r];
    for (int e = f.erste[i]; e < f.eigene[i]; ++e) {
      const int k = g.feld[e];
      double* zk = z + g.freiheitsgrad[k];
      if (!breite && f.nur_diagonale(i, k))
        for (int r = 0; r < std::min(d, g.breite(k)); ++r) zk[r] -= static_cast<double>(c[r]) * zi[r];
      else
        block_gespiegelt_abziehen<breite>(d, g.breite(k), c, zi, zk);
      c += breite ? breite * breite : f.blockwerte(i, k);
    }
  }
}

}  // namespace

// Process 1 has the whole matrix and joins the parts, while the others may still be at their factors.
Ilugewichte vorkonditionierung_berechnen(const std::vector<Haltewert>& halt) {
  const std::shared_ptr<Revier>& revier = laufzustand.revier;
  laufzustand.ilufaktor.reset();  // its memory is needed again
  const auto faktor = laufzustand.ilufaktor = faktor_anlegen(revier);
  const Knotengraf& g = faktor->matrix().graf;
  std::vector<float> kleinstes(g.knoten + 1, 1.f), mittel(g.knoten + 1);
  parallel_aufgaben(revier->bis - revier->von, [&](int aufgabe, int) {
    const int t = revier->von + aufgabe;
    Zeile zeile(*faktor, t);
    for (int i = revier->teile.anfang[t]; i < revier->teile.anfang[t + 1]; ++i) {
      if (g.breite(i) == 0) continue;
      const Gewichte gewichte = zeile_zerlegen(zeile, i);
      const auto ende = gewichte.begin() + g.breite(i);
      kleinstes[i] = static_cast<float>(*std::min_element(gewichte.begin(), ende));
      mittel[i] = static_cast<float>(std::accumulate(gewichte.begin(), ende, 0.) / g.breite(i));
    }
  });
  if (parallel_nummer() == 1) grobraum_zerlegen(revier, halt);
  // Divided by the number of all nodes, not of the process's own, so that the sum over the
  // processes is the mean: two halves at 0.9 give 0.45 each.
  Ilugewichte w{std::accumulate(mittel.begin(), mittel.end(), 0.) / std::max(1, g.knoten),
                static_cast<double>(*std::min_element(kleinstes.begin(), kleinstes.end()))};
  if (revier->prozesse == 1) return w;
  grobraum_uebergeben(revier);
  parallel_double_reduzieren(SUMME, 1, &w.mittlere, &w.mittlere);
  parallel_double_reduzieren(MINIMUM, 1, &w.kleinste, &w.kleinste);
  return w;
}

void unvollstaendige_ldlt_zerlegung(double* matrix) {
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  const double start = uhr_sekunden();
  debug("  Beginn unvollstaendige LDLt-Zerlegung");
  const std::vector<Haltewert> halt = freie_drehungen_halten(matrix);
  // Has to be asked before revier is set below: the graph goes out once, the values at each call.
  const bool neuer_graf = !laufzustand.revier;
  Gesamtmatrix gesamt = gesamtmatrix_beschreiben(matrix);
  Teile teile = teile_des_laufs(gesamt.matrix.graf.knoten);
  const int prozesse = gesamt.freiheitsgrad.back() < allein_schneller ? 1 : parallel_prozesse();
  // Must come before the orders, because on process 1 their transfers read the matrix through
  // laufzustand.revier.
  laufzustand.revier = revier_abstecken(std::move(gesamt), std::move(teile), prozesse);
  if (prozesse > 1 && neuer_graf) helfer_beauftragen(GRAF);
  if (prozesse > 1) helfer_beauftragen(ZERLEGEN);
  const Ilugewichte w = vorkonditionierung_berechnen(halt);
  halt_loesen(halt);

  debug(formatiert("    - Berechnungsdauer: %.2f sec, mittl. Gewichtung: %.1f, min. Gewichtung: %.1f -", uhr_sekunden() - start,
                   w.mittlere, w.kleinste));
  debug(formatiert("    - Teile: %i -", laufzustand.revier->teile.anzahl()));
  debug("  Ende unvollstaendige LDLt-Zerlegung");
}

void ilu_gleichungsloeser(const Ilufaktor& f, int teil, const double* r, double* z) {
  const int von = f.teilanfang()[teil], bis = f.teilanfang()[teil + 1];
  if (von == bis) return;
  const int* freiheitsgrad = f.matrix().graf.freiheitsgrad;
  // The forward solve overwrites its right-hand side, so it gets a copy that belongs to this call.
  std::vector<double> y(r + freiheitsgrad[von], r + freiheitsgrad[bis]);
  bool gleich = true;
  const int breite = f.matrix().graf.breite(von);
  // The versions with a fixed width step breite * breite values per block. A diagonal node wider
  // than 1 stores fewer, so one of them sends the whole part to the general version.
  for (int i = von; i < bis && gleich; ++i) gleich = f.matrix().graf.breite(i) == breite && (breite == 1 || !f.diagonal(i));
  (gleich && breite == 1   ? teil_einsetzen<1>
   : gleich && breite == 3 ? teil_einsetzen<3>
   : gleich && breite == 4 ? teil_einsetzen<4>
   : gleich && breite == 6 ? teil_einsetzen<6>
                           : teil_einsetzen<0>)(f, von, bis, y.data(), z);
}

}  // namespace korvex
