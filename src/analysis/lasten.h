// The conditions of the model at the current time: fixed degrees of freedom and the loads in the right-hand side.
//
//   randbedingungen_einbauen();            // knotenfixierung of every node, and bvek
//   matrix_und_vektor_erzeugen(...);
#pragma once

namespace korvex {

void randbedingungen_einbauen();

// A node that hangs in its mesh is as warm as those that carry it (model/netzrand.h), unless it has a temperature of its own.
// Part of the above, and of the start.
void haengende_temperaturen_bestimmen();

}  // namespace korvex
