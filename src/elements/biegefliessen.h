// Elements with one point yield by its stress. Of a few layers that bend it knows a part, and in the middle nothing: such an
// element stays elastic beyond the load under which it should yield, and nobody would know.
//
//   stress    /|            m   of the mean of all corners
//            / |            v   by which the corners vary about it
//     ------o--|---         o   the one point
//          |  /
//          | /              in the middle v is far larger than m
//
// A solid there yields by its hourglass motions (volumen_stabilisierung.h), unless something pulls on it, too. A sheet in its own
// plane doesn't.
//
//   biegefliessen_pruefen();   // after each time step
//   biegefliessen_melden();    // after a run or load case: a warning with the worst element
#pragma once

namespace korvex {

void biegefliessen_pruefen();
void biegefliessen_melden();

}  // namespace korvex
