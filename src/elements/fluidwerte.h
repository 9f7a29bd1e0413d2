// What the material of a flow tells. A fluid has one viscosity and one density, whatever the temperature.
#pragma once

namespace korvex {

int fluidmaterial(int property);         // of a layered section that of its first layer
double fluid_viskositaet(int material);  // kinematic
double fluid_dichte(int material);
double groesster_druckfaktor();  // characteristic density over the least one of the model

// What a porous body does to the flow in it: nu R u for each unit of mass, R = {xx, yy, zz, xy, xz, yz}. Returns 0 and zeros
// where the material has no permeability.
int fluid_permeabilitaet(int material, int property, double* R);

}  // namespace korvex
