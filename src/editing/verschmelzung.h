// Where merged meshes are unlike, some nodes find no partner.
//
//   o-------o---o      The corners of the coarse side are merged. x lies on it, and an edge along it leads from there to
//   |       x---o      a merged node: it belongs to this seam, and hangs on the side from now on.
//   o-------o---o
//
//   const Partnerlose partnerlose = partnerlose_bestimmen(ziele);
//   ...                                             // the elements get the merged nodes
//   raender_erneuern({}, partnerlose.haengende);    // mesh/netzrand.h
//
// A corner may also lie on the other mesh itself, as where two sides meet three. What only lies across a seam has no such edge,
// and the faces of a crack have no such side: they stay free.
#pragma once

#include <span>
#include <vector>

namespace korvex {

struct Partnerlose {
  std::vector<int> haengende;  // a list as in mesh/netzrand.h
  int lose = 0;                // lie beside the other mesh, or on a part of it that has grown together only here and there
};

// `ziele`: by node the one that takes its place, 0 = it stays.
Partnerlose partnerlose_bestimmen(std::span<const int> ziele);

}  // namespace korvex
