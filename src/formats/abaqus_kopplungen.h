// *COUPLING, *KINEMATIC COUPLING, *TIE with their *SURFACE, and *EQUATION.
#pragma once

namespace korvex {

void abaquscoupling_einlesen();
void abaqustie_einlesen();
void abaqusequation_einlesen();

}  // namespace korvex
