// *SYSTEM, *NODE and *NSET.
#pragma once

namespace korvex {

void abaqusknoten_einlesen();  // builds interne_knotennummer
void abaqusknotenset_einlesen();

// A local frame {origin, a, b, c} and points given in it.
//   -1 resets the frame to the global one, -2 makes it orthonormal from origin, a and a vector in the plane of a and b,
//   1, 2, 3 move a point from rectangular, cylindrical, spherical coordinates (degrees) into the global system.
void koordinatensystem_beruecksichtgen(int art, float* system, float* punkt);

}  // namespace korvex
