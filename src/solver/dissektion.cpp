/*
 * Finds an elimination order by cutting a graph again and again. `ordnen` marks each node with a
 * side, copies both sides into graphs with local numbers, puts the separator at the end of its
 * range of the result and descends into the sides. Parts that are small enough go to METIS whole.
 * The two sides write to ranges that do not overlap, so they can run side by side.
 */
#include "solver/dissektion.h"

#include <metis.h>

#include <algorithm>
#include <numeric>

#include "platform/zugleich.h"

namespace korvex {

namespace {

// METIS works on one core, and in one thread of a process at a time. So the first cuts are made here, and the parts are
// ordered side by side. With middles of edges all cuts are made here, down to small parts.
constexpr int schnitte = 3, knoten_mindestens = 5000, mit_kantenmitten_mindestens = 1500;

// The order matters: METIS marks the sides with 0 and 1 and the separator with 2, and its marks
// are compared with these values unchanged.
enum Seite : char { LINKS, RECHTS, TRENNER };

struct Teilgraf {
  Nachbarn nachbarn;
  std::vector<int> knoten;         // their numbers in the whole graph
  std::vector<char> kantenmitten;  // empty when there are none
};

void teil_ordnen(Teilgraf& g, int* folge) {
  idx_t anzahl = g.nachbarn.knoten();
  std::vector<idx_t> platz(anzahl), lokal(anzahl);
  std::iota(lokal.begin(), lokal.end(), 0);
  if (!g.nachbarn.feld.empty())
    METIS_NodeND(&anzahl, g.nachbarn.zeiger.data(), g.nachbarn.feld.data(), nullptr, nullptr, lokal.data(), platz.data());
  // lokal[i] is the local node that gets place i: knoten {7, 9, 12} and lokal {2, 0, 1} give 12,
  // 7, 9. Without links METIS is not called and the nodes keep their order.
  std::transform(lokal.begin(), lokal.end(), folge, [&](int i) { return g.knoten[i]; });
}

// The nodes that have this mark, with the links between them.
Teilgraf auswaehlen(const Teilgraf& g, const std::vector<char>& marken, char marke) {
  Teilgraf t;
  std::vector<int> nummer(marken.size());
  for (std::size_t i = 0; i < marken.size(); ++i)
    if (marken[i] == marke) {
      nummer[i] = static_cast<int>(t.knoten.size());
      t.knoten.push_back(g.knoten[i]);
      if (!g.kantenmitten.empty()) t.kantenmitten.push_back(g.kantenmitten[i]);
    }
  // A second pass, because a link can lead to a later node, whose new number must be known first.
  for (std::size_t i = 0; i < marken.size(); ++i) {
    if (marken[i] != marke) continue;
    for (int e = g.nachbarn.zeiger[i]; e < g.nachbarn.zeiger[i + 1]; ++e)
      if (marken[g.nachbarn.feld[e]] == marke) t.nachbarn.feld.push_back(nummer[g.nachbarn.feld[e]]);
    t.nachbarn.zeiger.push_back(static_cast<int>(t.nachbarn.feld.size()));
  }
  return t;
}

std::vector<char> schneiden(Nachbarn& g) {
  idx_t anzahl = g.knoten(), trenner = 0;
  std::vector<idx_t> teil(anzahl);
  if (anzahl > 0) METIS_ComputeVertexSeparator(&anzahl, g.zeiger.data(), g.feld.data(), nullptr, nullptr, &trenner, teil.data());
  return {teil.begin(), teil.end()};
}

// The middle of an edge goes to the side of its corners, and between both sides to the cut. Couplings may link middles across.
void kantenmitten_zuordnen(const Teilgraf& g, std::vector<char>& seite) {
  const auto hat_nachbarn = [&](std::size_t i, Seite s, bool auch_mitten) {
    const int *feld = g.nachbarn.feld.data(), *zeiger = &g.nachbarn.zeiger[i];
    return std::any_of(feld + zeiger[0], feld + zeiger[1],
                       [&](int k) { return seite[k] == s && (auch_mitten || !g.kantenmitten[k]); });
  };
  // Only corners are asked: a middle not yet visited still has its initial 0, which would read as
  // LINKS. One corner on the left and one in the cut give LINKS; corners on both sides, or all in
  // the cut, give TRENNER.
  for (std::size_t i = 0; i < seite.size(); ++i) {
    if (!g.kantenmitten[i]) continue;
    const bool links = hat_nachbarn(i, LINKS, false), rechts = hat_nachbarn(i, RECHTS, false);
    seite[i] = links == rechts ? TRENNER : links ? LINKS : RECHTS;
  }
  // Moving the left end of a crossing link is enough to part the sides, which are then ordered
  // without knowledge of each other.
  for (std::size_t i = 0; i < seite.size(); ++i)
    if (seite[i] == LINKS && hat_nachbarn(i, RECHTS, true)) seite[i] = TRENNER;
}

std::vector<char> seiten_bestimmen(Teilgraf& g) {
  if (g.kantenmitten.empty()) return schneiden(g.nachbarn);
  Teilgraf ecken = auswaehlen(g, g.kantenmitten, 0);
  const std::vector<char> geschnitten = schneiden(ecken.nachbarn);
  std::vector<char> seite(g.knoten.size());
  for (std::size_t i = 0, ecke = 0; i < seite.size(); ++i)
    if (!g.kantenmitten[i]) seite[i] = geschnitten[ecke++];
  kantenmitten_zuordnen(g, seite);
  return seite;
}

void ordnen(Teilgraf g, int tiefe, int* folge) {
  const bool fertig = g.kantenmitten.empty() ? tiefe == schnitte || g.nachbarn.knoten() < knoten_mindestens
                                             : g.nachbarn.knoten() < mit_kantenmitten_mindestens;
  if (fertig) return teil_ordnen(g, folge);
  const std::vector<char> seite = seiten_bestimmen(g);
  Teilgraf links = auswaehlen(g, seite, LINKS), rechts = auswaehlen(g, seite, RECHTS);
  // With middles no depth ends the recursion, and the side that is not empty could be the whole
  // graph again.
  if (links.knoten.empty() || rechts.knoten.empty()) return teil_ordnen(g, folge);

  // Of 10 nodes with 4 left and 3 right, the left ones get places 0 to 3, the right ones 4 to 6
  // and the separator 7 to 9.
  int *mitte = folge + links.knoten.size(), *ende = mitte + rechts.knoten.size();
  for (std::size_t i = 0; i < seite.size(); ++i)
    if (seite[i] == TRENNER) *ende++ = g.knoten[i];
  g = {};
  const auto rechts_ordnen = [&] { ordnen(std::move(rechts), tiefe + 1, mitte); };
  const auto links_ordnen = [&] { ordnen(std::move(links), tiefe + 1, folge); };
  if (tiefe < schnitte) return zugleich(rechts_ordnen, links_ordnen);
  rechts_ordnen();
  links_ordnen();
}

}  // namespace

std::vector<int> dissektionsfolge(Nachbarn graf, std::vector<char> kantenmitten) {
  const int knoten = graf.knoten();
  Teilgraf alles{std::move(graf), std::vector<int>(knoten), std::move(kantenmitten)};
  std::iota(alles.knoten.begin(), alles.knoten.end(), 0);
  std::vector<int> folge(knoten);
  const GemeinsamerSpeicher speicher(4ll * std::max(1, knoten));
  if (!speicher.anfang) {
    teil_ordnen(alles, folge.data());
    return folge;
  }
  int* ergebnis = reinterpret_cast<int*>(speicher.anfang);
  ordnen(std::move(alles), 0, ergebnis);
  std::copy_n(ergebnis, knoten, folge.begin());
  return folge;
}

// male = 3 gives pieces 0 to 7. Weights, where given, need one value per link, in the order of
// `feld`.
std::vector<int> mehrfach_halbieren(Nachbarn graf, int male) {
  idx_t anzahl = graf.knoten(), stuecke = 1 << male, bedingungen = 1, schnitt = 0;
  std::vector<idx_t> stueck(anzahl);
  METIS_PartGraphRecursive(&anzahl, &bedingungen, graf.zeiger.data(), graf.feld.data(), nullptr, nullptr, graf.gewicht.data(),
                           &stuecke, nullptr, nullptr, nullptr, &schnitt, stueck.data());
  return stueck;
}

}  // namespace korvex
