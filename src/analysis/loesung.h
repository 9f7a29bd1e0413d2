// Solving an iteration and taking its increments into the node values.
#pragma once

#include "analysis/iteration.h"

namespace korvex {

// Factorises and solves: right-hand side in the first vector of bvek, increments in the second.
void lineares_gleichungssystem_loesen();
void matrix_zerlegen();  // the first half alone

// What can move without any force (couplings/koerperhalt.h) is held while a static system is solved: else its pivots are
// rounding, and the part lies anywhere. False where the load drives such a part: it is an error, or its supports are gone for the
// rest of the run, as a pull may have made it stiff, and the iteration has to be solved again.
void lose_teile_halten();
bool lose_teile_freigeben();  // when the contact is solved, too

// A warning where a linear run has turned a beam much farther than its small rotations may, and farther than all beams together
// have bent and twisted: only a joint can have let it. Rounded coordinates give such a mechanism a little stiffness, so that no
// pivot tells of it. Springs that are wound from beams turn far by themselves. After the last solve of a run or load case.
void weite_bewegung_melden();

// Adds the relaxed increments to the node values and reports the largest. False, with an error in the log, when one is no
// finite number or the part flies away.
bool berechnungsgroessen_zuweisen(Iterationsbericht& bericht);

// End of a time step: this one becomes the last one, with velocities and accelerations where the physics has them.
void instationaere_berechnungsgroessen_zuweisen();

}  // namespace korvex
