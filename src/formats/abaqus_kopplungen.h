// What ties nodes together: *COUPLING, *KINEMATIC COUPLING, *TIE with the *SURFACE blocks they name, and *EQUATION.
//
//   *COUPLING, CONSTRAINT NAME=DECKEL, REF NODE=9, SURFACE=OBEN      a constraint of type 2 with the mask 7:
//   *DISTRIBUTING                                                    {9, -1.0, 5, 0.25, 6, 0.75}
//   1, 3
//   *SURFACE, NAME=OBEN, TYPE=NODE
//   5, 1.
//   6, 3.
//   *TIE, NAME=NAHT                    each node of NEBEN follows the nearest face of HAUPT by a constraint of type 2, and
//   NEBEN, HAUPT                       moves onto it unless ADJUST=NO
//   *EQUATION                          a condition {7, 1101, 1, 3, 1.0, 2, 3, -1.0}
//   2
//   1, 3, 1., 2, 3, -1.
#pragma once

namespace korvex {

void abaquscoupling_einlesen();
void abaqustie_einlesen();
void abaqusequation_einlesen();

}  // namespace korvex
