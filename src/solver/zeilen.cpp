#include "solver/zeilen.h"

#include <algorithm>
#include <cstdlib>

#include "solver/gesamtmatrix.h"
#include "solver/prozesse.h"

namespace korvex {

namespace {

// Calls f(entry, node, neighbour, values) for every block: first those that stand in the rows, which are one piece of memory
// where the nodes are neighbours, then the mirror blocks.
template <class F>
void fuer_bloecke(const Blockmatrix& m, const std::vector<char>& eigen, F f) {
  const Knotengraf& g = m.graf;
  for (const bool untere : {true, false})
    for (int i = 1; i <= g.knoten; ++i)
      for (int e = g.zeiger[i]; eigen[i] && e < g.zeiger[i + 1] && g.feld[e] <= (untere ? i : g.knoten); ++e)
        if (const int k = g.feld[e]; untere || (k > i && !eigen[k])) f(e, i, k, blockwerte(m, std::max(i, k), std::min(i, k)));
}

// Blocks that follow each other in memory go out as one message.
struct Sendung {
  int an;
  const double* anfang = nullptr;
  long long werte = 0;
  std::vector<double> puffer = {};

  void anfuegen(const double* block, int anzahl) {
    if (werte > 0 && block == anfang + werte) {
      werte += anzahl;
      return;
    }
    stueck_beenden();
    anfang = block;
    werte = anzahl;
  }
  void stueck_beenden() {
    constexpr long long kurz = 1 << 12;
    constexpr std::size_t voll = 1 << 17;
    if (werte <= kurz) puffer.insert(puffer.end(), anfang, anfang + werte);
    if (werte > kurz || puffer.size() > voll) puffer_senden();
    if (werte > kurz) parallel_senden(an, anfang, 8 * werte);
    werte = 0;
  }
  void puffer_senden() {
    parallel_senden(an, puffer.data(), static_cast<long long>(8 * puffer.size()));
    puffer.clear();
  }
};

}  // namespace

long long zeilen_adressieren(const Blockmatrix& m, const std::vector<char>& eigen, long long* adresse) {
  const Knotengraf& g = m.graf;
  long long stelle = 1;
  fuer_bloecke(m, eigen, [&](int e, int i, int k, int werte) {
    adresse[e] = k <= i ? stelle : -stelle;
    stelle += werte;
    if (k >= i || !eigen[k]) return;
    const int* gespiegelt = std::lower_bound(g.feld + g.zeiger[k], g.feld + g.zeiger[k + 1], i);
    adresse[gespiegelt - g.feld] = -adresse[e];
  });
  return stelle - 1;
}

void zeilen_senden(int an, const Blockmatrix& m, const std::vector<char>& eigen) {
  Sendung s{an};
  fuer_bloecke(m, eigen, [&](int e, int, int, int werte) { s.anfuegen(m.werte + std::abs(m.adresse[e]), werte); });
  s.stueck_beenden();
  s.puffer_senden();
}

}  // namespace korvex
