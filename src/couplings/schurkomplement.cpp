#include "couplings/schurkomplement.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>
#include <vector>

#include "couplings/ersetzung.h"
#include "model/arbeitsfelder.h"
#include "model/mpc.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

constexpr int breite_maximal = 10;  // degrees of freedom of a node

// Rows of one node, columns of another, without gaps.
struct Block {
  int zeilen, spalten;
  std::array<double, breite_maximal * breite_maximal> w;

  Block(int zeilen, int spalten) : zeilen(zeilen), spalten(spalten) { std::fill_n(w.begin(), zeilen * spalten, 0.); }
  double& operator()(int i, int j) { return w[i * spalten + j]; }
  double operator()(int i, int j) const { return w[i * spalten + j]; }
  bool leer() const {
    return std::all_of(w.begin(), w.begin() + zeilen * spalten, [](double x) { return x == 0; });
  }
};

// T' A, and A T, with T as it stands in the list of replacements.
Block links_ersetzen(const double* T, int spalten, const Block& A) {
  Block b(spalten, A.spalten);
  for (int r = 0; r < A.zeilen; ++r, T += spalten)
    for (int i = 0; i < spalten; ++i)
      if (const double t = T[i]; t != 0)
        for (int j = 0; j < A.spalten; ++j) b(i, j) += t * A(r, j);
  return b;
}
Block rechts_ersetzen(const Block& A, const double* T, int spalten) {
  Block b(A.zeilen, spalten);
  for (int r = 0; r < A.spalten; ++r, T += spalten)
    for (int j = 0; j < spalten; ++j)
      if (const double t = T[j]; t != 0)
        for (int i = 0; i < A.zeilen; ++i) b(i, j) += A(i, r) * t;
  return b;
}

// ---- Blocks of the matrix. That of (i, k) is stored with the higher node's rows, a node's own as a packed triangle.

// Leaves zeros behind.
Block block_entnehmen(double* ort, int i, int k) {
  Block b(knotenfreiheitsgradanzahl(i), knotenfreiheitsgradanzahl(k));
  const auto wert = [&] { return std::exchange(*ort++, 0.); };
  if (i == k) {
    for (int r = 0; r < b.zeilen; ++r)
      for (int c = 0; c <= r; ++c) b(r, c) = b(c, r) = wert();
  } else if (i > k) {
    for (int r = 0; r < b.zeilen; ++r)
      for (int c = 0; c < b.spalten; ++c) b(r, c) = wert();
  } else {
    for (int c = 0; c < b.spalten; ++c)
      for (int r = 0; r < b.zeilen; ++r) b(r, c) = wert();
  }
  return b;
}

// The shorter row is searched: whoever carries a large rigid part has a long one.
double* block_suchen(double* matrix, int i, int k) {
  const int* zeiger = grafzeiger_lesen();
  const bool kuerzer = zeiger[i + 1] - zeiger[i] < zeiger[k + 1] - zeiger[k];
  const int eintrag = kuerzer ? grafeintrag_bestimmen(i, k) : grafeintrag_bestimmen(k, i);
  return eintrag ? matrix + std::abs(grafadresse_lesen()[eintrag]) : nullptr;
}

// False when the graph lacks the link.
bool block_addieren(double* matrix, int i, int k, const Block& b, bool gespiegelt) {
  if (b.leer()) return true;
  double* ort = block_suchen(matrix, i, k);
  if (!ort) return false;
  if (i == k) {  // the mirror block falls onto the same place
    for (int r = 0; r < b.zeilen; ++r)
      for (int c = 0; c <= r; ++c) *ort++ += gespiegelt ? b(r, c) + b(c, r) : b(r, c);
  } else if (i > k) {
    for (int r = 0; r < b.zeilen; ++r)
      for (int c = 0; c < b.spalten; ++c) *ort++ += b(r, c);
  } else {
    for (int c = 0; c < b.spalten; ++c)
      for (int r = 0; r < b.zeilen; ++r) *ort++ += b(r, c);
  }
  return true;
}

// ---- One step: nodes that are replaced at the same time

struct Schritt {
  const Ersetzung& e;
  std::vector<std::size_t> stelle;  // by node: its place in the list of replacements + 1, 0 = it stays

  int breite(std::size_t p) const { return knotenfreiheitsgradanzahl(e.partner[p]); }
  const double* T(std::size_t p) const { return &e.werte[e.block[p]]; }
};

// The block of node i of the list and its neighbour k goes to whoever takes their places. What lands on a node that is
// replaced in part stands at those of its components that stay, and is left alone when its own turn comes.
bool block_verteilen(const Schritt& s, double* matrix, std::size_t i, int k, const Block& A) {
  const std::size_t nachbar = s.stelle[k];
  const bool eigener = s.e.knoten[i] == k;
  bool vorhanden = true;
  for (std::size_t p = s.e.anfang[i]; p < s.e.anfang[i + 1]; ++p) {
    const Block links = links_ersetzen(s.T(p), s.breite(p), A);
    const int m = s.e.partner[p];
    if (!nachbar) vorhanden &= block_addieren(matrix, m, k, links, true);
    for (std::size_t q = nachbar ? s.e.anfang[nachbar - 1] : 0, ende = nachbar ? s.e.anfang[nachbar] : 0; q < ende; ++q)
      if (const int n = s.e.partner[q]; !eigener || n <= m)
        vorhanden &= block_addieren(matrix, m, n, rechts_ersetzen(links, s.T(q), s.breite(q)), !eigener);
  }
  return vorhanden;
}

void zeile_ersetzen(const Schritt& s, double* matrix, std::size_t i) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen(), knoten = s.e.knoten[i];
  bool vorhanden = true;
  for (int e = zeiger[knoten]; e < zeiger[knoten + 1]; ++e) {
    const int k = feld[e];
    if (s.stelle[k] && k < knoten) continue;  // done from there
    const Block A = block_entnehmen(matrix + std::abs(grafadresse_lesen()[e]), knoten, k);
    if (!A.leer()) vorhanden &= block_verteilen(s, matrix, i, k, A);
  }
  if (!vorhanden) berechnung_fehler(FEHLER, formatiert("Fehler bei der Schurzerlegung am Knoten %i", knotennummer_lesen(knoten)));
}

void last_weitergeben(const Schritt& s, double* b, std::size_t i) {
  std::array<double, breite_maximal> last;
  const int breite = knotenfreiheitsgradanzahl(s.e.knoten[i]);
  double* eigene = b + ersterknotenfreiheitsgrad(s.e.knoten[i]);
  for (int r = 0; r < breite; ++r) last[r] = std::exchange(eigene[r], 0.);
  for (std::size_t p = s.e.anfang[i]; p < s.e.anfang[i + 1]; ++p) {
    const int spalten = s.breite(p);
    const double* T = s.T(p);
    double* ziel = b + ersterknotenfreiheitsgrad(s.e.partner[p]);
    for (int r = 0; r < breite; ++r)
      for (int c = 0; c < spalten; ++c) ziel[c] += *T++ * last[r];
  }
}

void abhaengige_fixieren() {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    *knotenfixierung(k[2] / 10) |= 1 << (k[2] % 10 - 1);
  }
}

}  // namespace

void abhaengige_einsetzen(double* matrix, double* vektor) {
  const Ersetzung& e = ersetzung_der_matrix();
  Schritt s{e, std::vector<std::size_t>(knoten_anzahl() + 1)};
  for (std::size_t n = 0; n + 1 < e.schritt.size(); ++n) {
    const std::size_t von = e.schritt[n], bis = e.schritt[n + 1];
    for (std::size_t i = von; i < bis; ++i) s.stelle[e.knoten[i]] = i + 1;
    for (std::size_t i = von; i < bis; ++i) {
      if (matrix) zeile_ersetzen(s, matrix, i);
      if (vektor) last_weitergeben(s, vektor, i);
    }
    for (std::size_t i = von; i < bis; ++i) s.stelle[e.knoten[i]] = 0;
  }
}

void schurkomplement(double* matrix, double* vektor) {
  if (kopplungs_anzahl() == 0) return;
  const Zeitmessung zeit(ZEIT_SCHUR);
  debug("  Beginn Schurkomplement");
  abhaengige_einsetzen(matrix, vektor);
  abhaengige_fixieren();
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
  debug("  Ende Schurkomplement");
}

}  // namespace korvex
