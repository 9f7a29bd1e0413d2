/*
 * Binds the middle nodes of quadratic elements to neighbours that lack them. Edges are matched by
 * a key made of their two end nodes: first quadratic against linear ones, then those of quadratic
 * solids against the diagonals of four-cornered sides. The searches share `bekannt`, a flag for
 * each node that keeps it from being bound twice, and one list of bindings, which joins the model
 * at the end.
 */
#include "formats/netzuebergaenge.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "editing/zuwachs.h"
#include "formats/abaqus_pyramiden.h"
#include "mesh/elementmass.h"
#include "mesh/mpcgewichte.h"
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

constexpr int verschiebungen = 7;

void offene_mitten_suchen(int dimension, std::vector<bool>& bekannt, std::vector<int>& bindungen) {
  std::vector<bool> ecke_quadratischer(bekannt.size());
  const auto ist_ecke = [&](int k) -> std::vector<bool>::reference { return ecke_quadratischer[k]; };
  bool vorhanden = false;
  // Notes too whether there is any quadratic element; a linear mesh is done after this pass.
  kanten_besuchen(dimension, true, [&](int a, int b, int) { vorhanden = ist_ecke(a) = ist_ecke(b) = true; });
  if (!vorhanden) return;
  std::unordered_set<std::uint64_t> gerade;
  kanten_besuchen(dimension, false, [&](int a, int b, int) {
    // A linear edge can match only where both ends are corners of quadratic elements, so others
    // need not be stored.
    if (ist_ecke(a) && ist_ecke(b)) gerade.insert(kantenschluessel(a, b));
  });
  if (gerade.empty()) return;
  kanten_besuchen(dimension, true, [&](int a, int b, int mitte) {
    if (bekannt[mitte] || !gerade.contains(kantenschluessel(a, b))) return;
    bekannt[mitte] = true;
    const int halb = float2integer(0.5f);
    // 6 counts the words behind it, three pairs of node and factor: -1, 0.5 and 0.5 add up to
    // zero, so the middle follows the mean of both ends.
    bindungen.insert(bindungen.end(), {MPC_RBE3, verschiebungen, 0, 0, 6, mitte, float2integer(-1), a, halb, b, halb});
  });
}

// By diagonal: the nodes of a side with four corners, where both ends are corners of quadratic tetrahedra.
using Vierecke = std::unordered_map<std::uint64_t, std::vector<int>>;

Vierecke vierecke_an_tetraedern() {
  std::vector<bool> ecke(static_cast<std::size_t>(knoten_anzahl()) + 1);
  bool vorhanden = false;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int i = 1; elementtyp_lesen(e) == E_TETRAEDER10 && i <= 4; ++i) vorhanden = ecke[elementknoten_lesen(e)[i]] = true;
  Vierecke vierecke;
  if (!vorhanden) return vierecke;
  // A side is filed under each diagonal, corners 0-2 and 1-3, that has tetrahedron corners at both
  // ends; the first side under a key stays.
  const auto aufnehmen = [&](std::span<const int> knoten) {
    for (std::size_t i = 0; i < 2; ++i)
      if (const int a = knoten[i], b = knoten[i + 2]; ecke[a] && ecke[b])
        vierecke.try_emplace(kantenschluessel(a, b), knoten.begin(), knoten.end());
  };
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int s = 1; elementgestalt(elementtyp_lesen(e)).dimension == 3 && s <= elementgestalt(elementtyp_lesen(e)).seiten; ++s) {
      int liste[1 + groesste_seite];
      seitenknoten_ohne_physik_bestimmen(1, e, s, liste);
      if (liste[0] != 4) continue;
      // The count must grow with the nodes appended, or the middle nodes would be cut off.
      liste[0] += seitenmitten_anfuegen(e, liste);
      aufnehmen(zaehlinhalt(liste));
    }
  for (const std::vector<int>& boden : innere_pyramidenboeden()) aufnehmen(boden);
  return vierecke;
}

void offene_diagonalen_suchen(std::vector<bool>& bekannt, std::vector<int>& bindungen) {
  const Vierecke vierecke = vierecke_an_tetraedern();
  if (vierecke.empty()) return;
  kanten_besuchen(3, true, [&](int a, int b, int mitte) {
    const auto viereck = vierecke.find(kantenschluessel(a, b));
    if (viereck == vierecke.end() || bekannt[mitte]) return;
    bekannt[mitte] = true;
    const std::vector<int>& knoten = viereck->second;
    const bool linear = knoten.size() == 4;
    // 2 + 2 * 4 = 10 words, or 2 + 2 * 8 = 18. The factors are the shape functions at the centre
    // of the side: 4 * 0.25 = 1, and 4 * -0.25 + 4 * 0.5 = 1.
    bindungen.insert(bindungen.end(), {MPC_RBE3, verschiebungen, 0, 0, linear ? 10 : 18, mitte, float2integer(-1)});
    for (std::size_t i = 0; i < knoten.size(); ++i)
      bindungen.insert(bindungen.end(), {knoten[i], float2integer(linear ? 0.25f : i < 4 ? -0.25f : 0.5f)});
  });
}

}  // namespace

void netzuebergaenge_binden() {
  Zuwachs neu;
  std::vector<bool> bekannt = haengende_knoten();
  // Shells are matched with shells and solids with solids, each in a run of its own.
  for (const int dimension : {2, 3}) offene_mitten_suchen(dimension, bekannt, neu.netzrand);
  offene_diagonalen_suchen(bekannt, neu.netzrand);
  if (!neu.netzrand.empty()) zuwachs_anfuegen({&neu, 1});
}

}  // namespace korvex
