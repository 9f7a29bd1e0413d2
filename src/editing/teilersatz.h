// A part that was read again takes the place of its old mesh.
//
//   netze_ersetzen(doppelte_teile(...));   // {old, new} properties: afterwards the new elements have the old property
//
//    before                               after
//    WINKEL  steel    old mesh            WINKEL  steel    new mesh
//    WINKEL2 -        new mesh
//
// Sets that held the whole old mesh hold the new one, so gravity on all elements goes on. What else names the old mesh goes
// with it. A solid in the place of a skin keeps its own property, with the material of the skin. Where the old mesh had several
// materials the new one has none: the user says which goes where.
#pragma once

#include <span>

#include "mesh/doppelte_teile.h"

namespace korvex {

void netze_ersetzen(std::span<const Teilepaar> paare);

}  // namespace korvex
