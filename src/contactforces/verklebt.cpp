#include "contactforces/verklebt.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <utility>

#include "contactforces/wertevektor.h"
#include "platform/arbeitsspeicher.h"
#include "platform/datei.h"
#include "solver/dissektion.h"
#include "solver/gesamtmatrix.h"
#include "solver/matrixgraf.h"

namespace korvex {

namespace {

double klebersteifigkeit(const Verklebt& v, std::size_t stelle) {
  constexpr double steifer = 1000;  // than the place itself
  return steifer / v.eigene[stelle];
}

// A place that hangs on the mean of a whole face would link each of its nodes with all others, thousands of times.
bool klebbar(const Verklebt& v, std::size_t stelle) {
  constexpr std::size_t viele = 100;
  return !v.starr[stelle] && v.kraefte[stelle].size() <= viele;
}

int knoten_von(const Knotengraf& graf, int freiheitsgrad) {
  const int *erster = graf.freiheitsgrad + 1, *ende = erster + graf.knoten + 1;
  return static_cast<int>(std::upper_bound(erster, ende, freiheitsgrad) - erster);
}

// The graph of K, with links between all nodes of a closed place.
struct Klebegraf {
  std::vector<int> zeiger = {0, 1}, feld = {0};
  std::vector<long long> adresse = {};
  long long werte = 0;

  int eintrag(int i, int k) const {
    return static_cast<int>(std::lower_bound(feld.begin() + zeiger[i], feld.begin() + zeiger[i + 1], k) - feld.begin());
  }
};

Klebegraf klebegraf_bestimmen(const Verklebt& v) {
  const Knotengraf& graf = v.matrix.graf;
  std::vector<std::vector<int>> geklebt(graf.knoten + 1);
  for (const std::size_t s : v.geklebte) {
    std::vector<int> knoten;
    for (const auto& [d, wert] : v.kraefte[s])
      if (const int k = knoten_von(graf, d); knoten.empty() || knoten.back() != k) knoten.push_back(k);
    for (const int k : knoten) geklebt[k].insert(geklebt[k].end(), knoten.begin(), knoten.end());
  }
  Klebegraf g;
  for (int i = 1; i <= graf.knoten; ++i) {
    const int *von = graf.feld + graf.zeiger[i], *bis = std::upper_bound(von, graf.feld + graf.zeiger[i + 1], graf.knoten);
    std::ranges::sort(geklebt[i]);
    const auto doppelte = std::ranges::unique(geklebt[i]);
    std::set_union(von, bis, geklebt[i].begin(), doppelte.begin(), std::back_inserter(g.feld));
    g.zeiger.push_back(static_cast<int>(g.feld.size()));
  }
  g.adresse.resize(g.feld.size());
  g.werte = blockadressen_vergeben(graf.knoten, g.zeiger.data(), g.feld.data(), g.adresse.data(),
                                   [&v](int i, int k) { return blockwerte(v.matrix, i, k); });
  return g;
}

// The order that keeps the factor sparse.
std::vector<int> folge_bestimmen(const Knotengraf& graf) {
  Nachbarn n;
  for (int i = 1; i <= graf.knoten; ++i) {
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1]; ++e)
      if (graf.feld[e] != i) n.feld.push_back(graf.feld[e] - 1);
    n.zeiger.push_back(static_cast<int>(n.feld.size()));
  }
  std::vector<int> folge = dissektionsfolge(std::move(n));
  for (int& k : folge) ++k;
  return folge;
}

// K + N D N'
Werte klebematrix_bestimmen(const Verklebt& v, const Klebegraf& g) {
  const Blockmatrix& m = v.matrix;
  const Knotengraf& graf = m.graf;
  Werte werte(g.werte + 1);
  for (int i = 1; i <= graf.knoten; ++i)
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1] && graf.feld[e] <= i; ++e)
      std::copy_n(m.werte + m.adresse[e], blockwerte(m, i, graf.feld[e]), &werte[g.adresse[g.eintrag(i, graf.feld[e])]]);
  for (const std::size_t s : v.geklebte)
    for (const auto& [a, anteil] : v.kraefte[s])
      for (const auto& [b, anderer] : v.kraefte[s]) {
        if (b > a) break;
        const int i = knoten_von(graf, a), k = knoten_von(graf, b), zeile = a - graf.freiheitsgrad[i];
        const long long reihe = g.adresse[g.eintrag(i, k)] + (i == k ? zeile * (zeile + 1) / 2 : zeile * graf.breite(k));
        werte[reihe + b - graf.freiheitsgrad[k]] += klebersteifigkeit(v, s) * anteil * anderer;
      }
  return werte;
}

// false: there is no memory for it, or no file.
bool verkleben(Verklebt& v) {
  const Klebegraf g = klebegraf_bestimmen(v);
  const Knotengraf graf{v.matrix.graf.knoten, g.zeiger.data(), g.feld.data(), v.matrix.graf.freiheitsgrad};
  zerlegung_planen(v.zerlegung, graf, folge_bestimmen(graf));
  const long long frei = freier_arbeitsspeicher() - 8 * g.werte;
  if (restespeicher(v.zerlegung, 1) > frei) return false;
  const Werte werte = klebematrix_bestimmen(v, g);
  const bool auslagern = speicherbedarf(v.zerlegung) > std::min(frei, v.speicher);
  const Blockmatrix matrix{graf, g.adresse.data(), werte.data(), v.matrix.fest, v.matrix.diagonal};
  if (!zerlegen(v.zerlegung, matrix, auslagern, arbeitsverzeichnis())) return false;
  v.pivots.resize(graf.freiheitsgrad[graf.knoten + 1]);
  pivots_lesen(v.zerlegung, v.pivots.data());
  return true;
}

void ohne_kleber_weitermachen(Verklebt& v) {
  v.geklebte.clear();
  v.schritte_ohne = std::numeric_limits<int>::max();
}

// Steps that leave more than there was before: the bodies bend far more easily than their places give way, and each digit of the
// gaps takes many of them. Where these would cost more than glue, it comes at once.
void schritte_schaetzen(Verklebt& v, const Werte& luft, const Werte& kraft) {
  constexpr double je_ziffer = 15;
  const double rest = produkt(luft, kraft);
  if (rest > std::exchange(v.rest, rest) && je_ziffer * std::log10(groesster_betrag(luft) / v.genau) > v.schritte_ohne)
    v.schritte_ohne = 0;
}

}  // namespace

int schritte_statt_kleber(const Matrixzerlegung& faktor) {
  constexpr double anteil = 0.2;  // of the multiplications for each value of the factor
  return static_cast<int>(anteil * gesamtaufwand(faktor) / static_cast<double>(std::max(1ll, faktor.baum.faktorwerte())));
}

bool geschlossene_zerlegen(Verklebt& v, const std::vector<char>& zu) {
  constexpr std::size_t merkbar = 3000;  // so many times fewer others aren't
  if (std::exchange(v.zu, zu) != zu) v.rest = std::numeric_limits<double>::infinity();
  if (v.schritte_ohne > 0) {
    --v.schritte_ohne;
    return false;
  }
  std::vector<std::size_t> stellen, andere;
  for (std::size_t i = 0; i < zu.size(); ++i)
    if (zu[i] && klebbar(v, i)) stellen.push_back(i);
  std::ranges::set_symmetric_difference(stellen, v.geklebte, std::back_inserter(andere));
  if (merkbar * andere.size() <= stellen.size()) return false;
  v.geklebte = std::move(stellen);
  if (!verkleben(v)) ohne_kleber_weitermachen(v);
  return true;
}

// Who is open gets no force, and who isn't glued counts for itself.
Werte kraefte_schaetzen(Verklebt& v, const Werte& luft) {
  Werte kraft(luft.size()), last(v.pivots.size());
  for (std::size_t i = 0; i < luft.size(); ++i)
    if (v.zu[i] && !v.starr[i]) kraft[i] = luft[i] / v.eigene[i];
  if (v.geklebte.empty()) {
    schritte_schaetzen(v, luft, kraft);
    return kraft;
  }
  for (const std::size_t s : v.geklebte)
    for (const auto& [d, wert] : v.kraefte[s]) last[d] += v.zu[s] ? klebersteifigkeit(v, s) * luft[s] * wert : 0;
  if (!einsetzen(v.zerlegung, v.pivots.data(), 1, last.data(), static_cast<long long>(last.size()) - 1)) {
    ohne_kleber_weitermachen(v);
    return kraft;
  }
  for (const std::size_t s : v.geklebte) {
    double weg = 0;
    for (const auto& [d, wert] : v.kraefte[s]) weg += wert * last[d];
    kraft[s] = v.zu[s] ? klebersteifigkeit(v, s) * (luft[s] - weg) : 0;
  }
  return kraft;
}

}  // namespace korvex
