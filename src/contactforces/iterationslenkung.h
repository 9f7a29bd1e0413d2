// How far an iteration goes in a linear run, where forces and ways are proportional: what lies between two equilibria is one,
// too.
//
//     ──────────────►        A strap on its bolt goes too far each time, or a single place touches in every other iteration. So
//     ◄──────────────        from then on each goes as far as the last two say that the rest is, and its forces with it.
//     ──────►
//
// Iterations that go on and on one way, or get longer, feed on faces that lean: contactforces/neigung.h. Then one goes back to
// where the first one had been, and from there on small leans no longer count.
//
// Each group of bodies that press each other goes its own way. Its forces go with it, so that each body stays in equilibrium.
#pragma once

#include "contactforces/wertevektor.h"

namespace korvex {

// x, and the forces of laufzustand.kontakt, which before were these. True where a group has gone back.
bool iteration_lenken(double* x, const Werte& kraefte, const Werte& halt);

}  // namespace korvex
