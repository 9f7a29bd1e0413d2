// Where what was picked meets another face of the part: which conditions there belong to that one.
//
//     o───o───o───o      The top bears a load, and the side below it was picked. The load at the nodes of the edge is the top's
//    / top           as its faces beside the edge show: their other nodes bear the same one. A single node or half a face has
//   #───#───#───#        no such neighbour.
//   #   #   #   #
#pragma once

#include "editing/randbedingungseingabe.h"

namespace korvex {

// Takes the parts of the neighbours out of `teile`, parts of conditions at picked nodes, and returns them. `gewaehlt` has by node
// the places for which it was picked. Of equal conditions at a node each neighbour keeps one; those of the picked faces come
// first if `eigene_zuerst`.
std::vector<Bedingungsteil> nachbarteile_abtrennen(std::vector<Bedingungsteil>& teile, std::span<const Stellen> gewaehlt,
                                                   bool eigene_zuerst);

}  // namespace korvex
