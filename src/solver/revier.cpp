/*
 * Works out which node values the processes need from each other, and exchanges them.
 * revier_abstecken takes over matrix description and parts, sets the own range and derives the
 * lists `senden` and `empfangen` from the graph. parallele_vektor_kommunikation then packs, sends
 * and unpacks along these lists. Each process builds its lists alone, so all must have been given
 * the same graph and the same parts.
 */
#include "solver/revier.h"

#include <algorithm>
#include <utility>

#include "model/einstellungen.h"
#include "model/laufzustand.h"
#include "platform/faeden.h"
#include "solver/prozesse.h"

namespace korvex {

namespace {

// The graph has both halves of the matrix: who reads a value here owns one that is read there.
void nachbarn_bestimmen(Revier& r) {
  const Knotengraf& g = r.gesamt.matrix.graf;
  const int nummer = parallel_nummer(), anfang = r.knotengrenze(nummer - 1), ende = r.knotengrenze(nummer);
  r.senden.resize(r.prozesse + 1);
  r.empfangen.resize(r.prozesse + 1);
  // p only climbs within a row, so the entries of a row must ascend. Since i rises too, `senden`
  // comes out sorted and without duplicates; `empfangen` gets a node once per reading row and is
  // put right below. Both ends of a pair thus list the same nodes in the same order.
  for (int i = anfang; i < ende; ++i)
    for (int e = g.zeiger[i], p = 1; e < g.zeiger[i + 1] && g.feld[e] <= g.knoten; ++e) {
      const int k = g.feld[e];
      if (k >= anfang && k < ende) continue;
      while (k >= r.knotengrenze(p)) ++p;
      r.empfangen[p].push_back(k);
      if (r.senden[p].empty() || r.senden[p].back() != i) r.senden[p].push_back(i);
    }
  for (std::vector<int>& knoten : r.empfangen) {
    std::ranges::sort(knoten);
    knoten.erase(std::unique(knoten.begin(), knoten.end()), knoten.end());
  }
}

void werte_senden(const Revier& r, int an, const double* vektor, std::vector<double>& puffer) {
  const int* erster = r.gesamt.matrix.graf.freiheitsgrad;
  puffer.clear();
  for (const int k : r.senden[an]) puffer.insert(puffer.end(), vektor + erster[k], vektor + erster[k + 1]);
  parallel_senden(an, puffer.data(), static_cast<long long>(8 * puffer.size()));
}

void werte_empfangen(const Revier& r, int von, double* vektor, std::vector<double>& puffer) {
  const Knotengraf& g = r.gesamt.matrix.graf;
  std::size_t werte = 0;
  for (const int k : r.empfangen[von]) werte += static_cast<std::size_t>(g.breite(k));
  puffer.resize(werte);
  // After a failure the vector keeps its old values.
  if (!parallel_empfangen(von, puffer.data(), static_cast<long long>(8 * werte))) return;
  const double* wert = puffer.data();
  for (const int k : r.empfangen[von]) {
    std::copy_n(wert, g.breite(k), vektor + g.freiheitsgrad[k]);
    wert += g.breite(k);
  }
}

}  // namespace

std::shared_ptr<Revier> revier_abstecken(Gesamtmatrix gesamt, Teile teile, int prozesse) {
  const auto r = std::make_shared<Revier>();
  r->gesamt = std::move(gesamt);
  r->teile = std::move(teile);
  r->prozesse = prozesse;
  const int nummer = prozesse > 1 ? parallel_nummer() : 1;
  // teilgrenze reads `teile` and `prozesse`, so both are set first.
  r->von = r->teilgrenze(nummer - 1);
  r->bis = r->teilgrenze(nummer);
  if (prozesse > 1) nachbarn_bestimmen(*r);
  return r;
}

int prozess_des_knotens(int knoten) {
  int p = 1;
  while (laufzustand.revier && knoten >= laufzustand.revier->knotengrenze(p)) ++p;
  return p;
}

// 16 threads on 8 processes give 2 each; 4 threads would give 0, hence the lower limit.
int faeden_im_revier(const Revier& r) { return std::max(1, faeden_anzahl() / r.prozesse); }

// In every round all processes meet in pairs, and the lower number speaks first: so nobody waits for somebody who waits for him,
// however long the messages are.
void parallele_vektor_kommunikation(const Revier& r, double* vektor) {
  std::vector<double> puffer;
  const int nummer = parallel_nummer();
  for (int runde = 1; runde < r.prozesse; ++runde) {
    // Process 2 of four meets 1, then 4, then 3. The pairing by exclusive or needs a power of two
    // as the number of processes.
    const int anderer = ((nummer - 1) ^ runde) + 1;
    // Links run both ways, so an empty list here means that nothing comes back either, and the
    // other side skips the round as well.
    if (r.senden[anderer].empty()) continue;
    if (nummer < anderer) werte_senden(r, anderer, vektor, puffer);
    werte_empfangen(r, anderer, vektor, puffer);
    if (nummer > anderer) werte_senden(r, anderer, vektor, puffer);
  }
}

}  // namespace korvex
