// Everything that bausteine.inc lists.
#pragma once

#include <span>

#include "viewer/dialog.h"

namespace korvex {

void bausteine_anlegen();
std::span<const Dialog* const> alle_dialoge();

}  // namespace korvex
