// Parts that are there twice, in two meshes of one place: both bear, so the part is twice as stiff.
//
//   for (const auto& [erstes, zweites] : doppelte_teile()) ...   // properties, the older one first
//
//    ____________        The ends of their boxes lie near each other, and most middles of elements (x) of each lie in elements
//   |  x | x  |  |       of the other. Liners, inserts and sheets on each other have the same box at most.
//   |____x____|x_|
#pragma once

#include <functional>
#include <vector>

namespace korvex {

struct Teilepaar {
  int erstes, zweites;
};

// Of all pairs that somebody asks about. A part whose pieces have properties of their own makes a pair with each. A skin and a
// solid are one part where the skin lies on the solid.
std::vector<Teilepaar> doppelte_teile(const std::function<bool(int erstes, int zweites)>& gefragt = [](int, int) {
  return true;
});

}  // namespace korvex
