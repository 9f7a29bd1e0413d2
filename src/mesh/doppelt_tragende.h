// Where a part bears twice, since something was made anew and the old one stayed:
//
//   o===========o      a beam lies under its two halves: it is named. Nothing of it is to be seen
//   o=====o=====o
//
// Only what has nodes in common counts.
#pragma once

#include <vector>

namespace korvex {

// Elements of the structure that lie on others, ascending. Of two the larger one, of equal ones and of solids the later.
std::vector<int> doppelt_tragende();

}  // namespace korvex
