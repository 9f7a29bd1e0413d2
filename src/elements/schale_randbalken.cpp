/*
 * Ties the twist of the middle node of a shell's edge to beams that run along that edge. The
 * search files each beam under keys of two nodes, looks up the edges of the shells there and
 * leaves the hits by shell element in laufzustand.randbalken. For one element the binding reads
 * them, measures the twist and its derivatives by the rotations of the three nodes, and adds a
 * torsion spring to matrix and force. It finds nothing for an element unless the search has run
 * before.
 */
#include "elements/schale_randbalken.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "elements/aufbauart.h"
#include "elements/balken.h"
#include "elements/direktor.h"
#include "model/element.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

bool hat_rand_mit_mitten(int typ) { return ist_schale(typ) && hat_kantenmitten(typ); }

// By node: the other ends of rigid arms that join it to one node each.
std::unordered_map<int, std::vector<int>> starre_arme() {
  constexpr int alle_richtungen = 63, ein_knoten = 4;
  std::unordered_map<int, std::vector<int>> arme;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int* liste = mpcknoten_lesen(m);
    if (mpctyp_lesen(m) != MPC_RBE2 || mpcfreiheitsgrad_lesen(m) != alle_richtungen || liste[0] != ein_knoten) continue;
    // Entered both ways, so that the arm is found from whichever end the beam has.
    arme[liste[1]].push_back(liste[3]);
    arme[liste[3]].push_back(liste[1]);
  }
  return arme;
}

// By the way between two nodes: the beams that join them.
std::unordered_map<std::uint64_t, std::vector<int>> balken_zwischen_knoten() {
  std::unordered_map<std::uint64_t, std::vector<int>> balken;
  const auto arme = starre_arme();
  // The node itself, then the far ends of its arms. An arm that starts at the end of another one
  // is not followed.
  const auto enden = [&](int knoten) {
    std::vector<int> alle = {knoten};
    if (const auto a = arme.find(knoten); a != arme.end()) alle.insert(alle.end(), a->second.begin(), a->second.end());
    return alle;
  };
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementtyp_lesen(e) != E_BALKEN) continue;
    const int* knoten = elementknoten_lesen(e);
    // With one arm at each end, a beam is filed under 2 x 2 = 4 pairs of nodes, the mixed ones
    // included.
    for (const int a : enden(knoten[1]))
      for (const int b : enden(knoten[2])) balken[kantenschluessel(a, b)].push_back(e);
  }
  return balken;
}

// By how much the node in the middle is twisted against the ends of the edge, and what each component of their rotations adds.
struct Verdrehung {
  double winkel = 0;
  // Three components for each node, in the order middle, a, b. The index that eintragen takes is
  // this place, 0 to 2, not the number of a node.
  std::array<double, 9> ableitung = {};

  void eintragen(int knoten, const Vektor& v) {
    const double werte[] = {v.x, v.y, v.z};
    std::copy_n(werte, 3, ableitung.begin() + 3 * knoten);
  }
};

// `normale`: of the sheet at rest. Where nodes turn far it tells the twist, since a sheet leaves them to spin about it.
Verdrehung verdrehung_bestimmen(const std::array<int, 3>& knoten, const Vektor& normale) {
  const auto [mitte, a, b] = knoten;
  const Vektor kante = knotenort(b) - knotenort(a);
  Verdrehung v;
  if (!aufbau_mit_grossen_wegen()) {
    const Vektor t = normiert(kante);
    v.winkel = punktprodukt(t, aufbau_drehung(mitte) - 0.5 * (aufbau_drehung(a) + aufbau_drehung(b)));
    for (int i = 0; i < 3; ++i) v.eintragen(i, i == 0 ? t : -0.5 * t);
    return v;
  }
  // The axis follows the displaced edge. Its own change with the displacements has no part in the
  // derivatives, which are for rotations alone.
  const Vektor t = normiert(kante + aufbau_weg(b) - aufbau_weg(a));
  Vektor n[3];
  double dn[3][3][3];
  for (std::size_t i = 0; i < 3; ++i) n[i] = normale + direktorweg(normale, aufbau_drehung(knoten[i]), true, dn[i]);
  const Vektor enden = 0.5 * (n[1] + n[2]);
  // For unit normals across t this is the sine of the twist: 0.1 rad gives 0.0998.
  v.winkel = punktprodukt(t, kreuzprodukt(enden, n[0]));
  for (int i = 0; i < 3; ++i) {
    // The triple product t (enden x n0) is also n0 (t x enden) and enden (n0 x t). Each end makes
    // up half of enden, hence the 0.5.
    const Vektor an = i == 0 ? kreuzprodukt(t, enden) : 0.5 * kreuzprodukt(n[0], t);
    v.eintragen(i, an.x * vektor(dn[i][0]) + an.y * vektor(dn[i][1]) + an.z * vektor(dn[i][2]));
  }
  return v;
}

}  // namespace

void randbalken_suchen() {
  auto& randbalken = laufzustand.randbalken;
  randbalken.clear();
  const auto vorhanden = [](auto art) {
    return ersten_suchen(element_anzahl(), [=](int e) { return art(elementtyp_lesen(e)); }) != 0;
  };
  if (!vorhanden([](int typ) { return typ == E_BALKEN; }) || !vorhanden(hat_rand_mit_mitten)) return;
  const auto balken = balken_zwischen_knoten();
  std::set<std::pair<int, int>> bekannte;  // node in the middle and beam: two sheets may share an edge
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!hat_rand_mit_mitten(elementtyp_lesen(e))) continue;
    const int* knoten = elementknoten_lesen(e);
    // Places in the table count from 1, behind the number of nodes, and are stored from 0. Of two
    // sheets at an edge the first one found takes the spring, so its stiffness isn't added twice.
    for (const auto& [mitte, a, b] : kantenmitten(elementtyp_lesen(e)))
      if (const auto hier = balken.find(kantenschluessel(knoten[a], knoten[b])); hier != balken.end())
        for (const int einer : hier->second)
          if (bekannte.emplace(knoten[mitte], einer).second) randbalken[e].push_back({einer, {mitte - 1, a - 1, b - 1}});
  }
}

void randbalken_binden(int element, double* K, double* f) {
  const auto hier = laufzustand.randbalken.find(element);
  if (hier == laufzustand.randbalken.end()) return;
  const int *knoten = elementknoten_lesen(element) + 1, n = 6 * knoten[-1];
  const Vektor normale =
      normiert(kreuzprodukt(knotenort(knoten[1]) - knotenort(knoten[0]), knotenort(knoten[2]) - knotenort(knoten[0])));
  for (const auto& [balken, stellen] : hier->second) {
    const Verdrehung v = verdrehung_bestimmen({knoten[stellen[0]], knoten[stellen[1]], knoten[stellen[2]]}, normale);
    // Each half of the beam is twice as stiff as the whole, and both hold the middle node: 2 + 2 =
    // 4.
    const double steifigkeit = 4 * balken_drehsteifigkeit(balken);
    for (int i = 0; i < 9; ++i) {
      // Rotations follow the three displacements of a node: for i = 4 and b, a or m at place 2 the
      // row is 6 * 2 + 3 + 1 = 16.
      const int zeile = 6 * stellen[i / 3] + 3 + i % 3;
      const double moment = steifigkeit * v.ableitung[i];
      f[zeile] -= moment * v.winkel;
      for (int j = 0; j < 9; ++j) K[n * zeile + 6 * stellen[j / 3] + 3 + j % 3] += moment * v.ableitung[j];
    }
  }
}

}  // namespace korvex
