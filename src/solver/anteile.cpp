// Which process works off which subtrees of a factorisation.
//
//            x            process 1: the fronts above the shares, which need what remains of them, and a share of its own
//        ┌───┴───┐
//        x       x
//      ┌─┴─┐   ┌─┴─┐
//     [1] [2] [3] [4]
#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

#include "model/einstellungen.h"
#include "solver/zerlegung.h"

namespace korvex {

namespace {

using Wurzeln = std::set<std::pair<double, int>>;  // work of the subtree, front

// The largest first, each to whoever has least. Returns what the busiest has to do.
double verteilen(const Wurzeln& wurzeln, int prozesse, std::vector<Prozessanteil>& anteile) {
  std::vector<double> last(prozesse);
  anteile.clear();
  for (auto w = wurzeln.rbegin(); w != wurzeln.rend(); ++w) {
    const auto wer = std::ranges::min_element(last);
    *wer += w->first;
    anteile.push_back({static_cast<int>(wer - last.begin()) + 1, 0, w->second});
  }
  return *std::ranges::max_element(last);
}

}  // namespace

// Splitting the largest subtree makes the shares more equal and leaves more above them, which has to wait: as long as the time
// for both gets shorter.
void anteile_bestimmen(Matrixzerlegung& z, int prozesse) {
  constexpr double lohnt = 0.97;
  const Eliminationsbaum& baum = z.baum;
  const std::vector<double> aufwand = aufwand_der_baeume(baum);
  Wurzeln wurzeln;
  double beste = 0;
  for (int f = 0; f < baum.anzahl(); ++f)
    if (baum.fronten[f].elter < 0) wurzeln.emplace(aufwand[f], f), beste += prozesse * aufwand[f];
  std::vector<Prozessanteil> versuch;
  z.anteile.clear();
  for (double darueber = 0; darueber < beste && !wurzeln.empty();) {
    if (const double dauer = darueber + prozesse * verteilen(wurzeln, prozesse, versuch); dauer < lohnt * beste) {
      beste = dauer;
      z.anteile = versuch;
    }
    const int f = wurzeln.rbegin()->second;
    if (!std::ranges::binary_search(z.obere, f)) break;  // one thread works it off alone
    wurzeln.erase(std::prev(wurzeln.end()));
    darueber += baum.fronten[f].aufwand;
    for (const int kind : baum.kinder_von(f)) wurzeln.emplace(aufwand[kind], kind);
  }
  std::erase_if(z.anteile, [](const Prozessanteil& a) { return a.prozess == 1; });
  std::ranges::sort(z.anteile, {}, &Prozessanteil::wurzel);
  z.prozess.assign(baum.anzahl(), 1);
  for (Prozessanteil& a : z.anteile) {
    a.von = erste_front(baum, a.wurzel);
    std::fill(z.prozess.begin() + a.von, z.prozess.begin() + a.wurzel + 1, static_cast<char>(a.prozess));
  }
}

std::vector<char> knoten_des_anteils(const Matrixzerlegung& z, int prozess) {
  std::vector<char> eigen(z.baum.platz.size());
  for (const Prozessanteil& a : z.anteile)
    for (int p = z.baum.fronten[a.von].anfang; p < z.baum.fronten[a.wurzel].ende && a.prozess == prozess; ++p)
      eigen[z.baum.folge[p]] = 1;
  return eigen;
}

bool hilft(const Matrixzerlegung& z) { return !z.prozess.empty() && parallel_nummer() != 1; }
bool eigene_front(const Matrixzerlegung& z, int front) { return z.prozess.empty() || z.prozess[front] == parallel_nummer(); }

}  // namespace korvex
