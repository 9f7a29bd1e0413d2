// Ties follow when the meshes that they join are refined (model/netzkopplung.h tells how a tie is made).
//
//     o-----o-----o        o--o--o--o--o     the tied nodes: new ones between them are tied as well,
//     .  .  .  .  .   ==>  .  .  .  .  .
//   x---------x---------x  x----x----x----x  and all hang on the faces that are there now
#pragma once

#include <span>
#include <vector>

#include "model/vektor.h"

namespace korvex {

// The new nodes as zwischenknoten_lagern has them; the refined elements are in the model, those before them are not. Ties of
// nodes that have lost their elements go, and so do those of nodes that hang in their own mesh (model/netzrand.h).
void naehte_anpassen(std::span<const int> zwischen);

// Nodes have other places now. Who has slid along the face that carries him hangs on what is below him there, in the same part.
// False when somebody has nothing below him: his tie is gone.
bool naehte_verlegen(const std::vector<Vektor>& vorher);

}  // namespace korvex
