// Joints follow when the meshes that they join are refined, deleted in part, or get other places (editing/netzkopplung.h tells
// how a joint is made in the window).
//
//     o-----o-----o        o--o--o--o--o     the nodes that hang: new ones between them do as well,
//     .  .  .  .  .   ==>  .  .  .  .  .
//   x---------x---------x  x----x----x----x  and all lie on the faces that are there now
//
//   const Nahtstand vorher = nahtstand_bestimmen();
//   ...                                                 // nodes move, or elements go
//   if (!naehte_erneuern(vorher)) ...                   // somebody has come loose
#pragma once

#include <span>
#include <vector>

#include "model/vektor.h"

namespace korvex {

bool verbindet_teile(int mpc);  // a tie of a joint, and none within one mesh (mesh/netzrand.h)

// By node, before the change. What is deleted doesn't tell any more to whom it belonged.
struct Nahtstand {
  std::vector<Vektor> orte;
  std::vector<int> teile;  // the same number for all that hangs together, 0 = in no element; empty when there is no joint
};
Nahtstand nahtstand_bestimmen();

// A joint of which a face is gone or refined, or whose nodes have slid along their faces, is glued anew as a whole by the rule of
// contact/naht.h. No gap becomes larger than the largest that it had.
//   `zwischen`   new nodes as zwischenknoten_lagern has them; the elements before them are gone
// Nodes that hang in their own mesh are left to it. False when somebody has nothing below him now.
bool naehte_erneuern(Nahtstand vorher, std::span<const int> zwischen = {});

}  // namespace korvex
