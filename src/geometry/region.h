// Fills the loops of the work store with quadrilaterals and triangles of about size 1.
//
//   geofelder_definieren(1);
//   ...                                   // nodes and loops, see geometry/geonetz.h
//   if (region_fuellen() == 0) ...        // every edge of the loops belongs to one element now
//
// A loop that lies in no other is an outline, one in it a hole, one in the hole an outline again; in which direction they run is
// free. Nodes of the loops stay as they are, so two regions that share an edge fit together.
#pragma once

#include <set>

namespace korvex {

// Returns the number of fronts left: 0 = filled. Loops that cross are not filled at all. Beside the nodes with
// these numbers the elements are as short as the edges there, and grow from there on.
int region_fuellen(const std::set<int>& feine = {});

}  // namespace korvex
