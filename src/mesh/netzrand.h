// Nodes on a side of an element that doesn't know them: its neighbour was refined, it was not.
//
//   o-------o---o      x has no part in the left element and would come loose there. It is tied to the corners
//   |       |   |      of that side, with the weights of its place: editing/randerneuerung makes these ties.
//   |       x---o
//   |       |   |      All lists are {node, n, the nodes between which it lies}, one behind the other.
//   o-------o---o
//
//   for (const auto& [mpc, freiheitsgrade] : wirksame_raender())
//     rbe3_zu_kopplungen_umwandeln(0, mpc, freiheitsgrade);
#pragma once

#include <span>
#include <vector>

#include "model/speicher.h"
#include "model/topologie.h"

namespace korvex {

void zwischenknoten_besuchen(std::span<const int> zwischen, auto f) {  // f(node, those between which it lies)
  for (std::size_t i = 0; i < zwischen.size(); i += 2 + static_cast<std::size_t>(zwischen[i + 1]))
    f(zwischen[i], zaehlinhalt(&zwischen[i + 1]));
}

bool ist_netzrand(int mpc);
std::vector<bool> haengende_knoten();      // by node
std::vector<int> gebundene_raender();      // what is tied, and between which nodes
constexpr float ohne_randgewicht = 1e-4f;  // weights below are those of nodes that only belong to the same side

// What each tie hands on, as bits of the degrees of freedom. One that a support, a given value or another coupling has is none
// of them. Where only beams use the node it is nothing: a beam bends between its ends. In a flow the pressure stays free.
//   `vergeben`   by node, what other couplings lead; empty = what those of the model name
constexpr int RANDTEMPERATUR = 1 << 9;  // behind all others, wherever a node has it
struct Randbindung {
  int mpc, freiheitsgrade;
};
void vorgegebene_eintragen(std::vector<int>& masken);  // by node: adds what supports, given values and temperatures have
std::vector<Randbindung> wirksame_raender(std::vector<int> vergeben = {});

// The elements at each node, and those on whose side it hangs.
Knotenelemente knotenelemente_mit_raendern();

}  // namespace korvex
