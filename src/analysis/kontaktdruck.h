// Who touches, and how hard. Each place of laufzustand.kontakt.stellen has a gap or a force, and none pulls:
//
//       o                gap > 0, force 0
//             o    o     gap 0, force > 0
//   ----------+----+---
//
//   Halbraum halbraum = halbraum_bestimmen();                     // for these places and this matrix
//   stellen_schliessen(spalte_bestimmen(weg), genau, halbraum);   // `weg` follows from the load and the forces so far
//   weg = loesen(summe(last, 1, druck_bestimmen()));              // analysis/kontaktfedern.h: and now from the new ones
#pragma once

#include <vector>

#include "analysis/halbraum.h"
#include "analysis/wertevektor.h"

namespace korvex {

Halbraum halbraum_bestimmen();  // knows no solve yet: what each of them tells stays in it
void stellen_schliessen(const Werte& luft, double genau, Halbraum& halbraum);  // an error where it can't be told

Werte kraefte_lesen();    // by place
Werte druck_bestimmen();  // the same on the solver's unknowns

Werte oeffnung_bestimmen(Werte weg);       // how far a way opens the gap at each place
Werte spalte_bestimmen(const Werte& weg);  // the gaps that it leaves
std::vector<char> beteiligte_bestimmen();  // by degree of freedom: contact forces act there, on a body or on whoever leads it

// Places are found anew in each iteration. Their forces stay with the nodes in between.
void kraefte_ablegen();
void kraefte_wiederfinden();

}  // namespace korvex
