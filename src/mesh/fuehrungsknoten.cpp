/*
 * Works out how many degrees of freedom elements give each node, how many constraints and
 * equations ask of nodes that are not held, and which point loads act at a node. Each function
 * reads the model afresh and keeps nothing. The two tables are indexed by node number, with entry
 * 0 unused.
 */
#include "mesh/fuehrungsknoten.h"

#include <algorithm>
#include <array>
#include <map>

#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

std::vector<int> elementfreiheitsgrade_bestimmen() {
  std::vector<int> freiheitsgrade(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      int& grade = freiheitsgrade[k];
      // A node shared by an element with 3 and one with 6 gets 6, whatever their order.
      grade = std::max(grade, elementgestalt(elementtyp_lesen(e)).freiheitsgrade);
    }
  return freiheitsgrade;
}

std::vector<int> fuehrungsknoten_bestimmen(const std::vector<char>& gehalten) {
  std::vector<int> freiheitsgrade(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const auto verlangen = [&](int knoten, bool drehend) {
    const std::size_t k = static_cast<std::size_t>(knoten);
    // Held nodes keep their 0. For others the largest demand wins, so constraints and equations
    // may come in any order.
    if (!gehalten[k]) freiheitsgrade[k] = std::max(freiheitsgrade[k], drehend ? 6 : 3);
  };
  // A rigid region turns about its reference node, also where only its translations follow. With less than those the node
  // would tilt freely, and a distributing coupling takes from it what it does not name.
  constexpr int translationen = 7;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int typ = mpctyp_lesen(m), maske = mpcfreiheitsgrad_lesen(m);
    const int* liste = mpcknoten_lesen(m);
    if (typ > MPC_RBE3 || liste[0] == 0) continue;
    // Mask 7 gives the reference node of an RBE2 6 and its followers 3; mask 3 gives both 3.
    verlangen(liste[1], typ == MPC_RBE2 ? maske >= translationen : maske > translationen);
    for (int i = 3; typ == MPC_RBE2 && i < liste[0]; i += 2) verlangen(liste[i], maske > translationen);
  }
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    // Triples from entry 2, node first and then its degree of freedom: 2 asks for 3, 5 asks for 6.
    // An incomplete triple at the end is passed over.
    for (int j = 2; r[RW_TYP] == R_GLEICHUNG && j + 2 <= r[0]; j += 3) verlangen(r[j], r[j + 1] > 3);
  }
  return freiheitsgrade;
}

std::vector<Knotenlast> knotenlasten_bestimmen(int knoten) {
  std::map<int, std::array<double, 6>> summen;  // by curve
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[RW_TYP] != R_PUNKTLAST || r[RW_STELLE] < 1 || r[RW_STELLE] > 6) continue;
    // A node that a record names twice bears its load twice.
    const auto wie_oft = std::ranges::count(zielknoten(r), knoten);
    if (wie_oft)
      summen[r[RW_AMPLITUDE]][static_cast<std::size_t>(r[RW_STELLE]) - 1] +=
          static_cast<double>(wie_oft) * integer2float(r[RW_WERT]);
  }
  std::vector<Knotenlast> lasten;
  // Places 1 to 3 make the force, 4 to 6 the moment. Curves without a load here leave no entry.
  for (const auto& [kurve, s] : summen) lasten.push_back({vektor(s.data()), vektor(s.data() + 3)});
  return lasten;
}

}  // namespace korvex
