// A seam that is joined only where the nodes of two meshes met
//
//   o-------o---o      The corners are one. x lies on the coarse side and hangs on nothing: the part gives way there as if it
//   |       x---o      had a crack.
//   o-------o---o
#pragma once

namespace korvex {

void offene_naehte_melden();  // the run's constraints and contacts are known by then

}  // namespace korvex
