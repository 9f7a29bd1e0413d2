#include "couplings/ersetzung.h"

#include <algorithm>
#include <compare>

#include "couplings/hebelarme.h"
#include "model/einstellungen.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"

namespace korvex {

namespace {

constexpr std::size_t kurz = 24;  // terms: a node on a face that hangs on faces itself

struct Term {
  int knotenkomponente;
  double faktor;
};

// The dependent value of each coupling, in values that are there in its step. The higher steps come first.
struct Ausdruecke {
  std::vector<Term> terme;
  std::vector<std::size_t> anfang, ende;
  std::vector<int> schritt;

  explicit Ausdruecke(int anzahl) : anfang(anzahl + 1), ende(anzahl + 1), schritt(anzahl + 1) {}
  std::size_t laenge(int i) const { return ende[i] - anfang[i]; }
};

void term_einsetzen(Ausdruecke& a, int i, const Term& t, int kopplung, bool alle) {
  const bool einsetzen = kopplung && a.laenge(kopplung) <= kurz;
  if (einsetzen)
    for (std::size_t j = a.anfang[kopplung]; j < a.ende[kopplung]; ++j) {
      const Term s = a.terme[j];
      a.terme.push_back({s.knotenkomponente, t.faktor * s.faktor});
    }
  if (!einsetzen || alle) a.terme.push_back(t);
  if (kopplung) a.schritt[i] = std::max(a.schritt[i], a.schritt[kopplung] + !einsetzen);
}

// The couplings that others use stand behind them.
Ausdruecke ausdruecke_bestimmen(const std::vector<int>& kopplungen, bool alle) {
  Ausdruecke a(kopplungs_anzahl());
  std::vector<int> kopplung(ersterknotenfreiheitsgrad(knoten_anzahl() + 1));  // by degree of freedom
  a.terme.reserve(kopplungsfeld[0] / 2);
  for (auto i = kopplungen.rbegin(); i != kopplungen.rend(); ++i) {
    const int* k = kopplungen_lesen(*i);
    a.anfang[*i] = a.terme.size();
    for (const Kopplungsterm& t : kopplungsterme(k))
      term_einsetzen(a, *i, {t.stelle, static_cast<float>(t.anteil())}, kopplung[t.freiheitsgrad()], alle);
    a.ende[*i] = a.terme.size();
    kopplung[termfreiheitsgrad(k[2])] = *i;
  }
  return a;
}

struct Platz {
  int schritt, knoten, kopplung;  // the step negative, as the higher ones come first
  auto operator<=>(const Platz&) const = default;
};

// The block between the last node and its partner, made when it is asked for the first time.
struct Blockliste {
  Ersetzung& e;
  std::vector<std::size_t> platz;  // by node: its place among the partners + 1

  double* wert(int zeile, int partner, int spalte) {
    const int breite = knotenfreiheitsgradanzahl(partner);
    if (platz[partner] <= e.anfang.back()) {
      e.partner.push_back(partner);
      e.block.push_back(e.werte.size());
      e.werte.resize(e.werte.size() + static_cast<std::size_t>(knotenfreiheitsgradanzahl(e.knoten.back()) * breite));
      platz[partner] = e.partner.size();
    }
    return &e.werte[e.block[platz[partner] - 1] + static_cast<std::size_t>(zeile * breite + spalte)];
  }
};

// `alle`: what is replaced keeps its place beside what takes it.
Ersetzung ersetzung_bestimmen(bool alle) {
  std::vector<int> kopplungen;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) kopplungen.push_back(i);
  const Ausdruecke a = ausdruecke_bestimmen(kopplungen, alle);
  std::vector<Platz> folge;
  for (const int i : kopplungen) folge.push_back({-a.schritt[i], kopplungen_lesen(i)[2] / 10, i});
  std::sort(folge.begin(), folge.end());

  Ersetzung e;
  Blockliste bloecke{e, std::vector<std::size_t>(knoten_anzahl() + 1)};
  std::vector<int> ersetzt(knoten_anzahl() + 1);  // components that are gone, as bits
  for (std::size_t n = 0; n < folge.size();) {
    const auto [schritt, k, erste] = folge[n];
    if (n == 0 || schritt != folge[n - 1].schritt) e.schritt.push_back(e.knoten.size());
    e.knoten.push_back(k);
    e.anfang.push_back(e.partner.size());
    for (; n < folge.size() && folge[n].schritt == schritt && folge[n].knoten == k; ++n) {
      const int i = folge[n].kopplung, zeile = kopplungen_lesen(i)[2] % 10 - 1;
      for (std::size_t j = a.anfang[i]; j < a.ende[i]; ++j)
        *bloecke.wert(zeile, a.terme[j].knotenkomponente / 10, a.terme[j].knotenkomponente % 10 - 1) += a.terme[j].faktor;
      ersetzt[k] |= 1 << zeile;
    }
    for (int d = 0; d < knotenfreiheitsgradanzahl(k); ++d)
      if (alle || !(ersetzt[k] >> d & 1)) *bloecke.wert(d, k, d) = 1;
  }
  e.schritt.push_back(e.knoten.size());
  e.anfang.push_back(e.partner.size());
  return e;
}

const Ersetzung& ersetzung_merken(bool alle) {
  laufzustand.ersetzung = std::make_shared<Ersetzung>(ersetzung_bestimmen(alle));
  return *laufzustand.ersetzung;
}

}  // namespace

const Ersetzung& ersetzung_des_grafen() { return ersetzung_merken(druckrbe3_lesen() != 0); }
const Ersetzung& ersetzung_der_matrix() {
  return druckrbe3_lesen() || hebelarme_drehen_sich() ? ersetzung_merken(false) : *laufzustand.ersetzung;
}

}  // namespace korvex
