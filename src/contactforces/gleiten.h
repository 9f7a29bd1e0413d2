// A linear run knows levers and stiffness of the parts as they were drawn. So its contact is theirs, too: what the nodes have
// moved since opens or closes a gap along its normal. Until something slides on:
//
//     ┌─────┐  →  ┌╌╌╌╌╌┐
//     │     │     ╎     ╎       There the block presses other nodes of the bar, or falls over its end. From then on the run
//   ──┴─────┴─────┴╌╌╌╌╌┴──┐    seeks its places where the nodes are.
//
//   kontaktstellen_suchen() asks whether it does, and lets such a contact follow.
//
// Each contact slides for itself: a press fit stays as it was drawn, though far away a block slides, or the sled that carries it.
// But what slides off its table lands on the next one: that contact follows, too, as soon as the two move past each other.
#pragma once

#include <set>

namespace korvex {

bool folgt_den_knoten(int satz);   // the places of this contact are where the nodes are now, not where they were drawn
std::set<int> gleitende_suchen();  // by first record those that slide on, since the places were found

// From now on these do. True if one of them didn't: the places have to be sought anew.
bool den_knoten_folgen_lassen(std::set<int> kontakte);

}  // namespace korvex
