#include "solver/dissektion.h"

#include <metis.h>

#include <algorithm>
#include <numeric>

#include "platform/zugleich.h"

namespace korvex {

namespace {

// METIS works on one core, and in one thread of a process at a time. So the first cuts are made here, and the parts are
// ordered side by side.
constexpr int schnitte = 3, knoten_mindestens = 5000;

struct Teilgraf {
  Nachbarn nachbarn;
  std::vector<int> knoten;  // their numbers in the whole graph
};

void teil_ordnen(Teilgraf& g, int* folge) {
  idx_t anzahl = g.nachbarn.knoten();
  std::vector<idx_t> platz(anzahl), lokal(anzahl);
  std::iota(lokal.begin(), lokal.end(), 0);
  if (!g.nachbarn.feld.empty())
    METIS_NodeND(&anzahl, g.nachbarn.zeiger.data(), g.nachbarn.feld.data(), nullptr, nullptr, lokal.data(), platz.data());
  std::transform(lokal.begin(), lokal.end(), folge, [&](int i) { return g.knoten[i]; });
}

// The nodes of one side of the cut.
Teilgraf seite_bestimmen(const Teilgraf& g, const std::vector<idx_t>& teil, int seite) {
  Teilgraf s;
  std::vector<int> nummer(teil.size());
  for (std::size_t i = 0; i < teil.size(); ++i)
    if (teil[i] == seite) {
      nummer[i] = static_cast<int>(s.knoten.size());
      s.knoten.push_back(g.knoten[i]);
    }
  for (std::size_t i = 0; i < teil.size(); ++i) {
    if (teil[i] != seite) continue;
    for (int e = g.nachbarn.zeiger[i]; e < g.nachbarn.zeiger[i + 1]; ++e)
      if (teil[g.nachbarn.feld[e]] == seite) s.nachbarn.feld.push_back(nummer[g.nachbarn.feld[e]]);
    s.nachbarn.zeiger.push_back(static_cast<int>(s.nachbarn.feld.size()));
  }
  return s;
}

void ordnen(Teilgraf g, int tiefe, int* folge) {
  idx_t anzahl = g.nachbarn.knoten(), trenner = 0;
  if (tiefe == 0 || anzahl < knoten_mindestens) return teil_ordnen(g, folge);
  std::vector<idx_t> teil(anzahl);
  METIS_ComputeVertexSeparator(&anzahl, g.nachbarn.zeiger.data(), g.nachbarn.feld.data(), nullptr, nullptr, &trenner,
                               teil.data());
  Teilgraf links = seite_bestimmen(g, teil, 0), rechts = seite_bestimmen(g, teil, 1);
  if (links.knoten.empty() || rechts.knoten.empty()) return teil_ordnen(g, folge);

  int* ende = folge + links.knoten.size() + rechts.knoten.size();
  for (std::size_t i = 0; i < teil.size(); ++i)
    if (teil[i] == 2) *ende++ = g.knoten[i];
  g = {};
  zugleich([&] { ordnen(std::move(rechts), tiefe - 1, folge + links.knoten.size()); }, [&] { ordnen(links, tiefe - 1, folge); });
}

}  // namespace

std::vector<int> dissektionsfolge(Nachbarn graf) {
  const int knoten = graf.knoten();
  Teilgraf alles{std::move(graf), std::vector<int>(knoten)};
  std::iota(alles.knoten.begin(), alles.knoten.end(), 0);
  std::vector<int> folge(knoten);
  const GemeinsamerSpeicher speicher(4ll * std::max(1, knoten));
  if (!speicher.anfang) {
    teil_ordnen(alles, folge.data());
    return folge;
  }
  int* ergebnis = reinterpret_cast<int*>(speicher.anfang);
  ordnen(std::move(alles), schnitte, ergebnis);
  std::copy_n(ergebnis, knoten, folge.begin());
  return folge;
}

}  // namespace korvex
