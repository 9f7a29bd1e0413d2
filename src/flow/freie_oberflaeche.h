// Flows that do not fill their mesh. Each node has the signed distance to the surface, which is where it is 0:
//
//    -1.5 ───── -1.5 ───── -1.5        no fluid: taken out of the computation
//      |          |          |
//    -0.5 ───── -0.5 ───── -0.5        elements that the surface cuts count whole: above it the pressure goes on
//   ~~~~~~~~~~~~~~~~~~~~~~~~~~~~~      below zero as it grows below
//     0.5 ─────  0.5 ─────  0.5
//
// The flow carries the distance along. What it has bent by then is measured anew after each step.
#pragma once

namespace korvex {

void oberflaeche_anlegen();         // at the start: the node set whose name begins with LIQUID is fluid
void stroemungsgebiet_markieren();  // with the conditions of each iteration: what holds in the surface and beyond
void nulllevel_reinitialisieren();  // after each time step

}  // namespace korvex
