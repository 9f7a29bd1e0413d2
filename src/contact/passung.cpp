/*
 * Sets `spalt` for the nodes in `nahe` of both parts, whose `unter` and gaps must be there
 * already. Each node starts with its measured distance; then round places are pooled by pair of
 * surfaces, and a pool's verdict may overwrite it.
 */
#include "contact/passung.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "contact/nahtlage.h"
#include "model/vektor.h"

namespace korvex {

namespace {

bool ist_runde_stelle(const Nahtknoten& k) {
  const double wenig = merkliche_rundung * k.unter->diagonale;  // who lies on the flat face has just its rise as a gap
  const auto dreieck = [](const Nahtflaeche* f) { return f->form.ecken == 3; };
  return k.rundung > wenig && k.gemessen < k.rundung + wenig && (dreieck(k.unter) || std::ranges::any_of(k.eigene, dreieck));
}

// The places between two smooth surfaces: a pin may be tight in one half of its hole and have play in the other.
struct Passung {
  std::vector<Nahtknoten*> stellen;
  double luft = 0, quadrate = 0, dicke = 0;
};

std::map<std::pair<int, int>, Passung> passungen_bestimmen(Nahtteil& a, Nahtteil& b) {
  std::map<std::pair<int, int>, Passung> passungen;
  for (const Nahtteil* s : {&a, &b})
    for (Nahtknoten* k : s->nahe) {
      if (!ist_runde_stelle(*k)) continue;
      // The own face most parallel to the other side decides, whichever way it looks; without
      // faces this is the end iterator, so the next line checks first.
      const auto ueber = std::ranges::max_element(
          k->eigene, {}, [&](const Nahtflaeche* f) { return std::abs(punktprodukt(f->normale, k->unter->normale)); });
      const int hier = k->eigene.empty() ? -1 : (*ueber)->oberflaeche, dort = k->unter->oberflaeche;
      // Keys have the surface of `a` first, so nodes from both sides share a pool.
      Passung& p = passungen[s == &a ? std::pair(hier, dort) : std::pair(dort, hier)];
      p.stellen.push_back(k), p.luft += k->luft, p.quadrate += k->luft * k->luft, p.dicke += k->dicke;
    }
  return passungen;
}

}  // namespace

void spiel_ausgleichen(Nahtteil& a, Nahtteil& b) {
  constexpr double einig = 2;
  for (const Nahtteil* s : {&a, &b})
    for (Nahtknoten* k : s->nahe) k->spalt = k->gemessen;
  for (const auto& [oberflaechen, passung] : passungen_bestimmen(a, b)) {
    const double anzahl = static_cast<double>(passung.stellen.size()), luft = passung.luft / anzahl;
    // Rounding can push the variance just below zero.
    const double streuung = std::sqrt(std::max(0., passung.quadrate / anzahl - luft * luft));
    const double mittel = std::max(0., std::abs(luft) - passung.dicke / anzahl);
    // Without sheets, gaps 0.1 and 0.2 scatter by 0.05 and both become 0.15; -0.1 and 0.2 become
    // 0; 0.1 and 0.4 stay as measured.
    for (Nahtknoten* k : passung.stellen)
      if (mittel <= streuung || mittel > einig * streuung) k->spalt = mittel <= streuung ? 0 : mittel;
  }
}

}  // namespace korvex
