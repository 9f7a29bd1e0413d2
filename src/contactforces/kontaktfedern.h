// Bodies that nothing but their contact holds. Without contact the matrix would let them fly, so soft springs hold them where
// they may touch:
//
//     ▼ ▼ ▼
//    ███████        The springs must not carry anything. What they do is given back as a load, until the contact carries all of
//    ⌇  ⌇  ⌇        it: the body comes to rest on its faces, slides along them to where it is stopped, or flies away.
//   ▓▓▓▓▓▓▓▓▓
//
//   federn_anbringen();                                // into the matrix, before it is factorised
//   ...                                                // solve for x
//   gegen_umfallen_halten(x);
//   const Werte los = ohne_federn_loesen(acht, x);     // x with contact
//   if (!los.empty()) ... bewegung_beschreiben(los);   // of the body that nothing holds
#pragma once

#include <string>

#include "contactforces/achtknotenseiten.h"
#include "contactforces/wertevektor.h"

namespace korvex {

void steifigkeit_merken();  // of each degree of freedom, before those that follow others are taken out of the matrix
void federn_anbringen();    // none over time, as long as inertia holds every body

// In steps of minutes it does no more: mass / step² is rounding beside the stiffness. From then on the run has the same springs
// as a static one. False where there are none to add.
bool traegheit_ersetzen();

// A stressed body that turns may want to fall over: then springs come or get stiffer, and x is solved for anew.
void gegen_umfallen_halten(double* x);

// Returns what the springs can't let go of, since a body would fly away: empty where contact holds all of them.
Werte ohne_federn_loesen(Achtknotenseiten& acht, double* x);
std::string bewegung_beschreiben(Werte losgelassen);  // how it would begin to move: along its contact, or away from it

Werte loesen(Werte kraefte);  // the way that these forces push the bodies, and the springs hold them

}  // namespace korvex
