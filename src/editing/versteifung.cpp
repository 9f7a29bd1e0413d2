/*
 * Works in two passes. Ties at the edge of a mesh are first gathered by the hexahedron side whose
 * corners carry them; then a side counts if its element is flat and another solid has a side among
 * the corners and hanging nodes there. The model is only read.
 */
#include "editing/versteifung.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "mesh/netzrand.h"
#include "model/element.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

using Knoten = std::vector<int>;

bool enthaelt(const Knoten& knoten, int k) { return std::ranges::find(knoten, k) != knoten.end(); }

Knoten seitenecken(int element, int seite) {
  const Elementseite& s = elementgestalt(elementtyp_lesen(element)).seite[seite];
  Knoten ecken;
  for (int i = 0; i < s.anzahl; ++i) ecken.push_back(elementknoten_lesen(element)[s.ecken[i]]);
  return ecken;
}

// Longer than twice the height above it.
bool ist_flach(int element, const Knoten& seite) {
  float laengste = 0, hoehe = 0;
  elementkanten_besuchen(elementtyp_lesen(element), elementknoten_lesen(element), [&](int a, int b, int) {
    // Two ends in the side make an edge of it, one end an edge that rises from it. On its large
    // side a plate of 10 by 10 by 2 is flat, as 10 > 2 * 2.
    const int darin = enthaelt(seite, a) + enthaelt(seite, b);
    float& groesste = darin == 2 ? laengste : hoehe;
    if (darin) groesste = std::max(groesste, knotenabstand(a, b));
  });
  return laengste > 2 * hoehe;
}

}  // namespace

int versteifte_seiten() {
  std::map<std::pair<int, int>, Knoten> haengende;  // by element and side
  const Knotenelemente elemente = knotenelemente_bestimmen();
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (!ist_netzrand(m)) continue;
    const int* paare = mpcknoten_lesen(m);
    Knoten um;
    // Four carriers give a length of 10, with their nodes at 3, 5, 7 and 9, each followed by its
    // weight.
    for (int i = 3; i < paare[0]; i += 2)
      if (integer2float(paare[i + 1]) != 0) um.push_back(paare[i]);
    if (um.empty()) continue;
    for (const int e : elemente.am_knoten(um[0])) {
      if (elementgestalt(elementtyp_lesen(e)).grundtyp != E_HEXAEDER8) continue;
      for (int s = 0; s < elementgestalt(E_HEXAEDER8).seiten; ++s) {
        const Knoten ecken = seitenecken(e, s);
        // A node between two corners fits both sides that share this edge and is entered for each.
        if (std::ranges::all_of(um, [&](int k) { return enthaelt(ecken, k); })) haengende[{e, s}].push_back(paare[1]);
      }
    }
  }
  // Beside an edge of the side there are finer elements too: only those on it have a side there.
  const auto liegt_etwas_darauf = [&](int element, Knoten dort, const Knoten& neue) {
    // With corners 1 to 4, hanging nodes 5 to 8 on the edges and 9 in the middle, a finer side
    // 1-5-9-8 lies wholly in this list.
    dort.insert(dort.end(), neue.begin(), neue.end());
    return std::ranges::any_of(neue, [&](int k) {
      return std::ranges::any_of(elemente.am_knoten(k), [&](int e) {
        const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
        for (int s = 0; e != element && gestalt.dimension == 3 && s < gestalt.seiten; ++s)
          if (std::ranges::all_of(seitenecken(e, s), [&](int ecke) { return enthaelt(dort, ecke); })) return true;
        return false;
      });
    });
  };
  return static_cast<int>(std::ranges::count_if(haengende, [&](const auto& h) {
    const auto& [element, seite] = h.first;
    const Knoten ecken = seitenecken(element, seite);
    return ist_flach(element, ecken) && liegt_etwas_darauf(element, ecken, h.second);
  }));
}

}  // namespace korvex
