// Everything that bausteine.inc lists.
#pragma once

namespace korvex {

void bausteine_anlegen();

}  // namespace korvex
