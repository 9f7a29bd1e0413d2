// Velocities and pressure of a flow, one after the other in each iteration:
//
//   1  K + S   the velocities that the pressure of now brings about         u* = u + du
//   2  K       the pressure that is missing to keep the volume              div (u* - dt grad phi) = 0
//   3          both are corrected:                                          u = u* - dt grad phi,  p = p + phi - nu div u*
//
// When nothing changes any more, both equations hold: what is computed does not depend on the way there. A static run walks
// there by steps that suit each element, a transient one by its time steps.
#pragma once

namespace korvex {

void stroemung_vorbereiten();  // before each assembly: what the elements have to know of their neighbours

// At the start of a run, and of each step with another gravity: the pressure that holds what pulls at the fluid. Without it a
// flow falls freely at first, and a thin fluid hardly stops again.
void druck_nachfuehren(void (*lasten_einbauen)(), void (*system_zerlegen)());

// In the place of a single solve, when the matrix is factorised: right-hand side in the first vector of bvek, increments in
// the second.
void stroemungsgleichungen_loesen();

}  // namespace korvex
