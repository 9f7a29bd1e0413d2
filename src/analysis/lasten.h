// The conditions of the model at the current time: fixed degrees of freedom and the loads in the right-hand side.
//
//   randbedingungen_einbauen();            // knotenfixierung of every node, and bvek
#pragma once

#include <set>
#include <vector>

namespace korvex {

// All loads as they are at the time. Or those of one amplitude, 0 for those without any, as if its factor were 1; or none.
enum Lastauswahl { KEINE_LASTEN = -2, ALLE_LASTEN };
void randbedingungen_einbauen(int amplitude = ALLE_LASTEN);
std::set<int> lastamplituden();

// A node that hangs in its mesh is as warm as those that carry it (mesh/netzrand.h), unless it has a temperature of its own.
// Part of the above, and of the start.
void haengende_temperaturen_bestimmen();

// What pushes from outside at the current time, by degree of freedom.
struct Aussenlasten {
  std::vector<double> kraefte, druck;  // forces and weight, and what presses on faces
};
Aussenlasten aeussere_lasten();

}  // namespace korvex
