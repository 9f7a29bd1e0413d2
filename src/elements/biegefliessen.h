// Elements with one point yield by its stress. In the middle of a bent layer that is 0: the layer stays elastic under any load,
// and nobody would know.
//
//   stress    /|            m   of the mean of all corners
//            / |            v   by which the corners vary about it
//     ------o--|---         o   the one point
//          |  /
//          | /              one layer: v is far larger than m. Of several layers the outer ones have both, and yield by
//          themselves
//
//   biegefliessen_pruefen();   // after each time step
//   biegefliessen_melden();    // after a run or load case: a warning with the worst element
#pragma once

namespace korvex {

void biegefliessen_pruefen();
void biegefliessen_melden();

}  // namespace korvex
