#include "formats/netzuebergaenge.h"

#include <algorithm>
#include <cstdint>
#include <unordered_set>
#include <vector>

#include "editing/zuwachs.h"
#include "mesh/netzrand.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Calls f(end, other end, middle) for the edges of all shells and solids that have nodes in the middle of them, or have none.
template <class Funktion>
void kanten_besuchen(int dimension, bool quadratische, Funktion f) {
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e);
    if (elementgestalt(typ).dimension == dimension && hat_kantenmitten(typ) == quadratische)
      elementkanten_besuchen(typ, elementknoten_lesen(e), f);
  }
}

std::uint64_t kante(int a, int b) {
  return static_cast<std::uint64_t>(std::min(a, b)) << 32 | static_cast<std::uint64_t>(std::max(a, b));
}

void offene_mitten_suchen(int dimension, std::vector<bool>& bekannt, std::vector<int>& bindungen) {
  std::vector<bool> ecke_quadratischer(bekannt.size());
  const auto ist_ecke = [&](int k) -> std::vector<bool>::reference { return ecke_quadratischer[k]; };
  bool vorhanden = false;
  kanten_besuchen(dimension, true, [&](int a, int b, int) { vorhanden = ist_ecke(a) = ist_ecke(b) = true; });
  if (!vorhanden) return;
  std::unordered_set<std::uint64_t> gerade;
  kanten_besuchen(dimension, false, [&](int a, int b, int) {
    if (ist_ecke(a) && ist_ecke(b)) gerade.insert(kante(a, b));
  });
  if (gerade.empty()) return;
  kanten_besuchen(dimension, true, [&](int a, int b, int mitte) {
    if (bekannt[mitte] || !gerade.contains(kante(a, b))) return;
    bekannt[mitte] = true;
    constexpr int verschiebungen = 7;
    const int halb = float2integer(0.5f);
    bindungen.insert(bindungen.end(), {MPC_RBE3, verschiebungen, 0, 0, 6, mitte, float2integer(-1), a, halb, b, halb});
  });
}

}  // namespace

void netzuebergaenge_binden() {
  Zuwachs neu;
  std::vector<bool> bekannt = haengende_knoten();
  for (const int dimension : {2, 3}) offene_mitten_suchen(dimension, bekannt, neu.netzrand);
  if (!neu.netzrand.empty()) zuwachs_anfuegen({&neu, 1});
}

}  // namespace korvex
