// Who touches, and how hard. Each place of laufzustand.kontakt.stellen has a gap or a force, and none pulls:
//
//       o                gap > 0, force 0
//             o    o     gap 0, force > 0
//   ----------+----+---
//
//   Fugenwissen wissen;                                         // for these places and this matrix
//   stellen_schliessen(spalte_bestimmen(weg), genau, wissen);   // `weg` follows from the load and the forces so far
//   weg = loesen(summe(last, 1, druck_bestimmen()));            // contactforces/kontaktfedern.h: and now from the new ones
#pragma once

#include <memory>
#include <vector>

#include "contactforces/wertevektor.h"

namespace korvex {

struct Verklebt;  // contactforces/verklebt.h

// What solves have told: how places move each other (laufzustand.kontaktwege), or, where too many touch for that, how hard they
// press while they are glued.
struct Fugenwissen {
  bool wiedergefunden = false;  // these places among those of the iteration before
  std::shared_ptr<Verklebt> verklebt = {};
};
void stellen_schliessen(const Werte& luft, double genau, Fugenwissen& wissen);  // an error where it can't be told

Werte kraefte_lesen();    // by place
Werte druck_bestimmen();  // the same on the solver's unknowns

Werte oeffnung_bestimmen(Werte weg);       // how far a way opens the gap at each place
Werte spalte_bestimmen(const Werte& weg);  // the gaps that it leaves
std::vector<char> beteiligte_bestimmen();  // by degree of freedom: contact forces act there, on a body or on whoever leads it

// By degree of freedom, as if none followed others. Whoever leads is as stiff as all that it leads at a contact: a whole body
// that follows a *KINEMATIC node leaves nothing but rounding of its stiffness in the matrix.
Werte steifigkeit_bestimmen();

// Places are found anew in each iteration. Their forces stay with the nodes in between.
void kraefte_ablegen();
void kraefte_wiederfinden();

}  // namespace korvex
