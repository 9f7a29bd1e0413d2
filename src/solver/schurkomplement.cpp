#include "solver/schurkomplement.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/mpc.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "solver/ersetzung.h"

namespace korvex {

namespace {

constexpr int breite_maximal = 10;  // degrees of freedom of a node
constexpr std::size_t portion = 1024;  // dependent nodes whose blocks are out of the matrix at the same time

// Rows of one node, columns of another, without gaps.
struct Block {
  int zeilen, spalten;
  std::array<double, breite_maximal * breite_maximal> w;

  Block(int zeilen, int spalten) : zeilen(zeilen), spalten(spalten) { std::fill_n(w.begin(), zeilen * spalten, 0.); }
  Block(int zeilen, int spalten, const double* werte) : zeilen(zeilen), spalten(spalten) { std::copy_n(werte, zeilen * spalten, w.begin()); }
  double& operator()(int i, int j) { return w[i * spalten + j]; }
  double operator()(int i, int j) const { return w[i * spalten + j]; }
  bool leer() const { return std::all_of(w.begin(), w.begin() + zeilen * spalten, [](double x) { return x == 0; }); }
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
void block_entnehmen(double* ort, int i, int k, double* w) {
  const int zeilen = knotenfreiheitsgradanzahl(i), spalten = knotenfreiheitsgradanzahl(k);
  const auto wert = [&] { return std::exchange(*ort++, 0.); };
  if (i == k) {
    for (int r = 0; r < zeilen; ++r)
      for (int c = 0; c <= r; ++c) w[r * spalten + c] = w[c * spalten + r] = wert();
  } else if (i > k) {
    for (int r = 0; r < zeilen * spalten; ++r) w[r] = wert();
  } else {
    for (int c = 0; c < spalten; ++c)
      for (int r = 0; r < zeilen; ++r) w[r * spalten + c] = wert();
  }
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

// A block of the matrix in the row of a node that is replaced; `werte` is the place of its copy.
struct Herausgenommen {
  std::size_t ersetzter;
  int nachbar, eintrag;
  std::size_t werte;
};

struct Schritt {
  const Ersetzung& e;
  std::vector<std::size_t> stelle;  // by node: its place in the list of replacements + 1, 0 = it stays
  std::vector<Herausgenommen> bloecke;
  std::vector<double> werte;

  int breite(std::size_t p) const { return knotenfreiheitsgradanzahl(e.partner[p]); }
  const double* T(std::size_t p) const { return &e.werte[e.block[p]]; }
};

void bloecke_herausnehmen(Schritt& s, double* matrix, std::size_t von, std::size_t bis) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  std::size_t anzahl = 0;
  s.bloecke.clear();
  for (std::size_t i = von; i < bis; ++i) {
    const int knoten = s.e.knoten[i];
    for (int e = zeiger[knoten]; e < zeiger[knoten + 1]; ++e) {
      if (s.stelle[feld[e]] && feld[e] < knoten) continue;  // stands in the other one's row
      s.bloecke.push_back({i, feld[e], e, anzahl});
      anzahl += static_cast<std::size_t>(knotenfreiheitsgradanzahl(knoten) * knotenfreiheitsgradanzahl(feld[e]));
    }
  }
  if (s.werte.size() < anzahl) s.werte.resize(anzahl);
  parallel_schleife(0, static_cast<long long>(s.bloecke.size()) - 1, 512, [&](long long a, long long b) {
    for (; a <= b; ++a) {
      const Herausgenommen& h = s.bloecke[a];
      block_entnehmen(matrix + std::abs(grafadresse_lesen()[h.eintrag]), s.e.knoten[h.ersetzter], h.nachbar, &s.werte[h.werte]);
    }
  });
}

// Each thread adds to the rows of its own nodes, 64 neighbours at a time, so that the order of a sum does not depend on them.
struct Anteil {
  int teil, teile;
  bool gehoert(int i, int k) const { return (std::max(i, k) >> 6) % teile == teil; }
};

// Gives a block to whoever takes the place of its two nodes. False when the graph lacks a link.
bool block_verteilen(const Schritt& s, double* matrix, const Herausgenommen& h, const Anteil& anteil) {
  const int knoten = s.e.knoten[h.ersetzter];
  const Block A(knotenfreiheitsgradanzahl(knoten), knotenfreiheitsgradanzahl(h.nachbar), &s.werte[h.werte]);
  if (A.leer()) return true;
  bool vorhanden = true;
  for (std::size_t p = s.e.anfang[h.ersetzter]; p < s.e.anfang[h.ersetzter + 1]; ++p) {
    const int i = s.e.partner[p];
    const Block links = links_ersetzen(s.T(p), s.breite(p), A);
    const std::size_t nachbar = s.stelle[h.nachbar];
    if (!nachbar && anteil.gehoert(i, h.nachbar)) vorhanden &= block_addieren(matrix, i, h.nachbar, links, true);
    for (std::size_t q = nachbar ? s.e.anfang[nachbar - 1] : 0, ende = nachbar ? s.e.anfang[nachbar] : 0; q < ende; ++q) {
      const int k = s.e.partner[q];
      const bool eigener = knoten == h.nachbar;
      if (anteil.gehoert(i, k) && (!eigener || k <= i))
        vorhanden &= block_addieren(matrix, i, k, rechts_ersetzen(links, s.T(q), s.breite(q)), !eigener);
    }
  }
  return vorhanden;
}

void bloecke_verteilen(const Schritt& s, double* matrix) {
  const int teile = faeden_anzahl();
  std::vector<int> ohne_platz(teile);
  parallel_aufgaben(teile, [&](int teil, int) {
    for (const Herausgenommen& h : s.bloecke)
      if (!block_verteilen(s, matrix, h, {teil, teile})) ohne_platz[teil] = s.e.knoten[h.ersetzter];
  });
  for (const int knoten : ohne_platz)
    if (knoten) berechnung_fehler(FEHLER, formatiert("Fehler bei der Schurzerlegung am Knoten %i", knotennummer_lesen(knoten)));
}

void last_weitergeben(const Schritt& s, double* b, std::size_t i) {
  std::array<double, breite_maximal> last;
  const int breite = knotenfreiheitsgradanzahl(s.e.knoten[i]);
  double* eigene = b + ersterknotenfreiheitsgrad(s.e.knoten[i]);
  for (int r = 0; r < breite; ++r) last[r] = std::exchange(eigene[r], 0.);
  for (std::size_t p = s.e.anfang[i]; p < s.e.anfang[i + 1]; ++p) {
    const double* T = s.T(p);
    double* ziel = b + ersterknotenfreiheitsgrad(s.e.partner[p]);
    for (int r = 0; r < breite; ++r)
      for (int c = 0; c < s.breite(p); ++c) ziel[c] += *T++ * last[r];
  }
}

void abhaengige_fixieren() {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (k[1] > 0) *knotenfixierung(k[2] / 10) |= 1 << (k[2] % 10 - 1);
  }
}

}  // namespace

void schurkomplement() {
  if (kopplungs_anzahl() == 0) return;
  const Zeitmessung zeit(ZEIT_SCHUR);
  debug("  Beginn Schurkomplement");
  const Ersetzung& e = ersetzung_der_matrix();
  Schritt s{e, std::vector<std::size_t>(knoten_anzahl() + 1), {}, {}};
  for (std::size_t n = 0; n + 1 < e.schritt.size(); ++n) {
    const std::size_t von = e.schritt[n], bis = e.schritt[n + 1];
    for (std::size_t i = von; i < bis; ++i) s.stelle[e.knoten[i]] = i + 1;
    for (std::size_t i = von; i < bis; i += portion) {
      bloecke_herausnehmen(s, Amat_lesen(), i, std::min(i + portion, bis));
      bloecke_verteilen(s, Amat_lesen());
    }
    for (std::size_t i = von; i < bis; ++i) last_weitergeben(s, bvek_lesen(), i);
    for (std::size_t i = von; i < bis; ++i) s.stelle[e.knoten[i]] = 0;
  }
  abhaengige_fixieren();
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
  debug("  Ende Schurkomplement");
}

}  // namespace korvex
