// Meshes of a flow that overlap and need no common nodes. At its own edge each takes velocities or pressure from the other:
//
//   ┌───────────────┬──●          o: nodes of A that follow an element of B
//   │  A         ●  │  o          ●: nodes of B that follow an element of A
//   └────────────●──┴──o──────────┐
//                ●       B        │
//                └────────────────┘
//
// After each iteration the nodes get what the other mesh has at their place, and the next one keeps it.
#pragma once

namespace korvex {

void bewegten_rand_fixieren(const int* bedingung);  // with the other conditions
void bewegte_randbedingungen_anpassen();            // after each iteration

}  // namespace korvex
