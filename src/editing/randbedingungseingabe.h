// New conditions in the place of old ones: at each node and degree of freedom, element and side the newest one holds.
//
//   const int neu[] = {5, R_VERSCHIEBUNG, 17, 7, 0, 0,      // counted arrays, the oldest first: x, y and z of node 17
//                      5, R_VERSCHIEBUNG, 17, 1, 0, wert};  // then x again
//   randbedingungen_abgleichen(neu).weichen;                // what the next line takes away
//   randbedingungen_anwenden(neu);                          // y and z held, x moved by `wert`
//
// Two load cases don't meet: with LOADCASES a condition with one curve leaves those with another. A load does so without it too
// where one of the curves is always 0, as many enter their loads before they choose load cases:
//
//     LF1  1─╲            LF2    ╱─1       Of supports and temperatures such a run takes only the newest, so there the newer one
//             ╲─0             0─╱          replaces the older.
//
// A force leaves the loads of the faces beside its own (editing/bedingungsrand.h). A load of 0 only takes others away.
//
// A stored condition on a set gives way only at the members that are named here: the others keep it, each as its own record.
// A cylindrical support takes the place of every support of its node. It stays when only single degrees of freedom follow.
#pragma once

#include <cstdint>
#include <set>
#include <span>
#include <vector>

#include "model/randbedingung.h"

namespace korvex {

// Places at one target: a bit for each degree of freedom or side. What has no parts takes all of them, and one bit more.
using Stellen = std::uint8_t;
constexpr Stellen alle_stellen = 0x7F;
Stellen bedingungsstellen(const int* bedingung);

// What a stored condition gives to one node or element, or some places of it.
struct Bedingungsteil {
  int bedingung, ziel;
  Stellen stellen;
};

// New conditions beside those that stand where they come.
struct Abgleich {
  std::vector<int> neue;                         // what newer ones among them leave, counted arrays again
  std::vector<Bedingungsteil> weichen, bleiben;  // what gives way, and what goes on there
  std::set<int> endende;                         // curves of what gives way to other ones, 0 = what had none
  std::set<int> kurven;  // of all that gives way and belonged to no face beside: the new ones may want them
};

// New conditions are all of one kind, and each for a single node or element.
Abgleich randbedingungen_abgleichen(std::span<const int> neu);
void randbedingungen_anwenden(std::span<const int> neu);
void randbedingungen_wegnehmen(std::span<const Bedingungsteil> teile);

}  // namespace korvex
