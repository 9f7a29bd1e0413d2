// Walls of a flow, and regions that turn.
//
//   ───────●───────●───────    wall nodes: what is prescribed elsewhere stays, the rest rests or follows the wall's law
//      \   |  c    |           c: middle of the element next to the wall
//   ///////////////////////    the real wall, where the mesh leaves out its layer of this thickness
//
// In the layer the speed grows with the distance, in turbulence from some way on with its logarithm. So the speed in the middle
// tells that of the wall nodes. A wall that turns takes the fluid along.
#pragma once

#include "model/vektor.h"

namespace korvex {

void waende_einbauen();  // after all other conditions: fixes what they left free

void freien_wert_setzen(int knoten, int groesse, double wert);  // what no condition has fixed yet

Vektor omega_bestimmen();  // angular velocity of the turning regions now, in units of the run

}  // namespace korvex
