// Solids that would come where others stand already: two bodies in one place bear twice as much.
//
//   ▒▒▒▒▒▒▒▒▒
//   ▒▒▓▓▓▓▒▒▒     a block was filled without its cavity, then that is filled as well
//   ▒▒▓▓▓▓▒▒▒
//   ▒▒▒▒▒▒▒▒▒
#pragma once

#include <span>

#include "editing/zuwachs.h"

namespace korvex {

// One of them and what is there, or two of them. Parts that only dip into each other, as a pin with its flat faces into the
// flat faces of its bore, don't count.
bool koerper_stehen_ineinander(std::span<const Zuwachs> neue);

}  // namespace korvex
