/*
 * Gathers a front's block columns from the children's remainders and the matrix entries, then
 * factors them tile by tile with BLAS. A block column must be filled before its tiles are worked
 * on. Products with finished columns to the left are then subtracted, and tiles of the factor are
 * finished with the triangle of their own column. The diagonal tile comes first there, because it
 * writes the pivots whose signs the tiles below it and later products read. The working space
 * carries a row table and a buffer from call to call, so threads must not share one.
 */
#include "solver/fronten.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>

namespace korvex {

namespace {

// One or more tiles of a block column where they stand: column-major.
struct Kachel {
  double* werte;
  // schritt leads from one column to the next. It spans the block column from its diagonal down,
  // so tiles below each other share it.
  int zeilen, spalten, schritt;
};

// First row of tile i in the front; one past the last row for the tile after the last.
int zeilenanfang(const Frontmatrix& f, int i) {
  return i < f.eigene.anzahl ? f.eigene.anfang(i) : f.eigene.laenge + f.untere.anfang(i - f.eigene.anzahl);
}

// Storage of a block column begins at its diagonal row. In a front of height 20, one that begins
// at row 8 has schritt 12, and its tile from row 14 starts 6 values after the diagonal tile.
Kachel kachel(const Frontmatrix& f, int i, int bis, int j) {
  const int spalte = zeilenanfang(f, j), zeile = zeilenanfang(f, i), schritt = f.hoehe - spalte;
  double* anfang = j < f.eigene.anzahl ? f.faktor + spaltenanfang(f.eigene, f.hoehe, j)
                                       : f.rest + spaltenanfang(f.untere, f.untere.laenge, j - f.eigene.anzahl);
  return {anfang + (zeile - spalte), zeilenanfang(f, bis) - zeile, zeilenanfang(f, j + 1) - spalte, schritt};
}
Kachel kachel(const Frontmatrix& f, int i, int j) { return kachel(f, i, i + 1, j); }

// --- Filling ---

void zeilen_zuordnen(const Eliminationsbaum& baum, int front, Arbeitsplatz& platz) {
  // One table serves all block columns of a front. Other places may still hold rows of earlier
  // fronts, so only nodes of this front may be looked up.
  if (platz.front == front) return;
  platz.front = front;
  platz.zeile.resize(baum.folge.size());
  int zeile = 0;
  const auto zuordnen = [&](int p) {
    platz.zeile[p] = zeile;
    zeile += baum.breite(p);
  };
  for (int p = baum.fronten[front].anfang; p < baum.fronten[front].ende; ++p) zuordnen(p);
  for (const int p : baum.reihen_von(front)) zuordnen(p);
}

// Value (r, s) of the block between the nodes `unten` and `spalte` for entry e in the row of `spalte`.
double blockwert(const Blockmatrix& m, int unten, int spalte, int e, int r, int s) {
  const double* block = m.werte + std::abs(m.adresse[e]);
  if (m.diagonal && m.diagonal[unten] && m.diagonal[spalte]) return r == s ? block[r] : 0.;
  // The packed triangle holds only r >= s: value (2, 1) is number 3 + 1 = 4.
  if (unten == spalte) return block[r * (r + 1) / 2 + s];
  // A positive start means rows of `spalte`, a mirror block has rows of `unten`. With 3 values at
  // `unten` and 6 at `spalte`, (2, 1) is number 1 * 3 + 2 = 5 or 2 * 6 + 1 = 13.
  return m.adresse[e] > 0 ? block[s * m.graf.breite(unten) + r] : block[r * m.graf.breite(spalte) + s];
}

void eintraege_einbauen(const Eliminationsbaum& baum, const Blockmatrix& m, const Front& f, const Kachel& ziel, int spalte,
                        const Arbeitsplatz& platz) {
  const Knotengraf& g = m.graf;
  const int anfang = baum.stelle[f.anfang] + spalte;
  // The last node that starts at or before the first column; it may have begun in the previous
  // block column.
  const auto erster = std::upper_bound(baum.stelle.begin() + f.anfang, baum.stelle.begin() + f.ende, anfang) - 1;
  for (int p = static_cast<int>(erster - baum.stelle.begin()); p < f.ende && baum.stelle[p] < anfang + ziel.spalten; ++p) {
    const int k = baum.folge[p], d = g.breite(k), c0 = baum.stelle[p] - anfang;
    // A node that began two columns earlier has c0 = -2, so von = 2 skips what is already placed;
    // bis leaves the rest to the next block column.
    const int von = std::max(0, -c0), bis = std::min(d, ziel.spalten - c0);
    for (int e = g.zeiger[k]; e < g.zeiger[k + 1]; ++e) {
      const int u = g.feld[e], q = baum.platz[u];
      // An earlier neighbour lies above the diagonal; the pair is entered in that neighbour's
      // column.
      if (q < p) continue;
      const int zeilen = g.breite(u);
      for (int s = von; s < bis; ++s) {
        double* w = ziel.werte + static_cast<long long>(c0 + s) * ziel.schritt + (platz.zeile[q] - spalte);
        // For a node cut by the left edge the row offset is negative, but r starts at s and so
        // never lands above the diagonal.
        for (int r = u == k ? s : 0; r < zeilen; ++r) {
          const bool fest = m.fest && (m.fest[g.freiheitsgrad[u] + r] || m.fest[g.freiheitsgrad[k] + s]);
          w[r] += !fest ? blockwert(m, u, k, e, r, s) : u == k && r == s ? 1. : 0.;
        }
      }
    }
  }
}

// The columns of a child's remainder that fall into the block column. The first child is copied, with zeros around it; the
// others are added.
void rest_einbauen(const Eliminationsbaum& baum, int kind, const double* rest, const Kachel& ziel, int spalte, bool erster) {
  const std::span<const Lauf> laeufe = baum.laeufe_von(kind);
  const auto ende = laeufe.end();
  // Runs must ascend in both numberings: the search relies on it, and the lower half of the
  // remainder stays a lower half.
  auto lauf = std::partition_point(laeufe.begin(), ende, [&](const Lauf& l) { return l.nach + l.laenge <= spalte; });
  const Kacheln kacheln(baum.fronten[kind].rest());
  for (int t = 0; t < ziel.spalten; ++t) {
    double* w = ziel.werte + static_cast<long long>(t) * ziel.schritt;
    while (lauf != ende && lauf->nach + lauf->laenge <= spalte + t) ++lauf;
    if (lauf == ende || lauf->nach > spalte + t) {
      if (erster) std::fill_n(w, ziel.schritt, 0.);
      continue;
    }
    const int c = lauf->von + spalte + t - lauf->nach, j = c / kacheln.breite, oben = kacheln.anfang(j);
    const double* quelle = rest + spaltenanfang(kacheln, kacheln.laenge, j) +
                           static_cast<long long>(c - oben) * (kacheln.laenge - oben) - oben;  // + row of the remainder
    int zeile = 0;
    for (auto l = lauf; l != ende; ++l) {
      // The first run starts on the diagonal. With von 4, nach 10, laenge 6, spalte 12 and t = 1,
      // c is 7 and davor 3: three values go to row 1, which is t.
      const int davor = l == lauf ? c - l->von : 0, nach = l->nach + davor - spalte, laenge = l->laenge - davor;
      const double* aus = quelle + l->von + davor;
      if (erster) {
        std::fill(w + zeile, w + nach, 0.);
        std::copy_n(aus, laenge, w + nach);
        zeile = nach + laenge;
      } else {
        for (int r = 0; r < laenge; ++r) w[nach + r] += aus[r];
      }
    }
    if (erster) std::fill(w + zeile, w + ziel.schritt, 0.);
  }
}

// --- Eliminating ---

bool alle_positiv(const double* pivots, int n) {
  return std::all_of(pivots, pivots + n, [](double d) { return d > 0; });
}

// Columns with a negative pivot change sign.
void vorzeichen_anwenden(int zeilen, int spalten, double* werte, int schritt, const double* pivots) {
  for (int s = 0; s < spalten; ++s)
    if (pivots[s] < 0)
      for (int r = 0; r < zeilen; ++r) werte[static_cast<long long>(s) * schritt + r] *= -1;
}

// C -= A S B' for the columns of one block; on the diagonal B is A and only the lower half counts.
void produkt_abziehen(const Kachel& c, const double* a, const double* b, int spalten, int schritt, const double* pivots,
                      std::vector<double>& puffer) {
  if (alle_positiv(pivots, spalten)) {
    if (a == b)
      cblas_dsyrk(CblasColMajor, CblasLower, CblasNoTrans, c.zeilen, spalten, -1, a, schritt, 1, c.werte, c.schritt);
    else
      cblas_dgemm(CblasColMajor, CblasNoTrans, CblasTrans, c.zeilen, c.spalten, spalten, -1, a, schritt, b, schritt, 1, c.werte,
                  c.schritt);
    return;
  }
  // The signs go into a packed copy, because the finished tile b is still read by other products.
  puffer.resize(static_cast<std::size_t>(c.spalten) * spalten);
  for (int s = 0; s < spalten; ++s)
    std::copy_n(b + static_cast<long long>(s) * schritt, c.spalten, puffer.data() + static_cast<long long>(s) * c.spalten);
  vorzeichen_anwenden(c.spalten, spalten, puffer.data(), c.spalten, pivots);
  // On the diagonal this also writes the upper half, which nothing reads.
  cblas_dgemm(CblasColMajor, CblasNoTrans, CblasTrans, c.zeilen, c.spalten, spalten, -1, a, schritt, puffer.data(), c.spalten, 1,
              c.werte, c.schritt);
}

// Rows below a finished triangle: A := A inv(L') S.
void spalten_teilen(int zeilen, int spalten, double* a, const double* dreieck, int schritt, const double* pivots) {
  cblas_dtrsm(CblasColMajor, CblasRight, CblasLower, CblasTrans, CblasNonUnit, zeilen, spalten, 1, dreieck, schritt, a, schritt);
  vorzeichen_anwenden(zeilen, spalten, a, schritt, pivots);
}

void kleines_dreieck_zerlegen(int n, double* a, int schritt, double* pivots) {
  for (int j = 0; j < n; ++j) {
    double* spalte = a + static_cast<long long>(j) * schritt;
    double d = spalte[j];
    // A tiny negative value becomes positive here too, so the division below is never by zero.
    if (std::abs(d) < kleinster_pivot) d = kleinster_pivot;
    pivots[j] = d;
    spalte[j] = std::sqrt(std::abs(d));
    // With d = -4 and 6 below it, l is 2 and the entry becomes -3. The update then subtracts -3 *
    // 3, which adds 9, just as 6 * 6 / 4 would.
    const double teiler = std::copysign(1 / spalte[j], d);
    for (int r = j + 1; r < n; ++r) spalte[r] *= teiler;
    for (int s = j + 1; s < n; ++s) {
      const double faktor = std::copysign(1., d) * spalte[s];
      double* ziel = a + static_cast<long long>(s) * schritt;
      for (int r = s; r < n; ++r) ziel[r] -= spalte[r] * faktor;
    }
  }
}

// Halving leaves most of the work to the BLAS products. The first part is a multiple of 8 and
// smaller than n: 50 splits into 32 and 18.
void dreieck_zerlegen(int n, double* a, int schritt, double* pivots, std::vector<double>& puffer) {
  constexpr int klein = 32;
  if (n <= klein) return kleines_dreieck_zerlegen(n, a, schritt, pivots);
  const int halb = (n / 2 + 7) / 8 * 8, rest = n - halb;
  double *unten = a + halb, *rechts = unten + static_cast<long long>(halb) * schritt;
  dreieck_zerlegen(halb, a, schritt, pivots, puffer);
  spalten_teilen(rest, halb, unten, a, schritt, pivots);
  // Must stand between the two halves: it needs the divided rows, and the second triangle needs
  // its result.
  produkt_abziehen({rechts, rest, rest, schritt}, unten, unten, halb, schritt, pivots, puffer);
  dreieck_zerlegen(rest, rechts, schritt, pivots + halb, puffer);
}

}  // namespace

void blockspalte_fuellen(const Eliminationsbaum& baum, const Blockmatrix& matrix, const Frontmatrix& f, int j,
                         double* const* reste, Arbeitsplatz& platz) {
  const Kachel spalte = kachel(f, j, j);
  const std::span<const int> kinder = baum.kinder_von(f.nummer);
  const int anfang = zeilenanfang(f, j);
  if (kinder.empty()) std::fill_n(spalte.werte, static_cast<long long>(spalte.schritt) * spalte.spalten, 0.);
  // The first child overwrites whatever the memory held, so it has to come before the others and
  // before the matrix entries. The fixed order also keeps the rounding the same.
  for (const int kind : kinder) rest_einbauen(baum, kind, reste[kind], spalte, anfang, kind == kinder.front());
  if (j < f.eigene.anzahl) {
    zeilen_zuordnen(baum, f.nummer, platz);
    eintraege_einbauen(baum, matrix, baum.fronten[f.nummer], spalte, anfang, platz);
  }
}

// Equal pointers a and b mark the diagonal tile, so a range must not mix it with tiles below.
void kacheln_abziehen(const Frontmatrix& f, int i, int bis, int j, int k, const double* pivots, Arbeitsplatz& platz) {
  const Kachel a = kachel(f, i, k), b = kachel(f, j, k);
  produkt_abziehen(kachel(f, i, bis, j), a.werte, b.werte, a.spalten, a.schritt, pivots + f.eigene.anfang(k), platz.puffer);
}

// All products from the left must be subtracted by now. For i == j the pivots are written,
// otherwise they are read.
void kacheln_abschliessen(const Frontmatrix& f, int i, int bis, int j, double* pivots, Arbeitsplatz& platz) {
  const Kachel k = kachel(f, i, bis, j);
  pivots += f.eigene.anfang(j);
  if (i == j)
    dreieck_zerlegen(k.spalten, k.werte, k.schritt, pivots, platz.puffer);
  else
    spalten_teilen(k.zeilen, k.spalten, k.werte, kachel(f, j, j).werte, k.schritt, pivots);
}

}  // namespace korvex
