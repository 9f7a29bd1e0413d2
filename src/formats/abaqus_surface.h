// The *SURFACE blocks of a deck by name. What their lines mean depends on who names them: *COUPLING wants nodes with
// weights, *TIE sets.
//
//   const Surfaces surfaces = surfaces_auflisten();
//   Deckzeile zeile = keywordzeile(surface_suchen(surfaces, "OBEN"));   // block 0: there is none
#pragma once

#include <compare>
#include <string_view>
#include <vector>

namespace korvex {

struct Surface {
  std::string_view name;
  int block;
  bool davor = false;  // those of this name stand in front of their *COUPLING
  auto operator<=>(const Surface&) const = default;
};
using Surfaces = std::vector<Surface>;  // by name, those of one name in deck order

Surfaces surfaces_auflisten();

// That of a *COUPLING behind which block `ab` comes. Our own decks have one right behind each coupling. Where the first one
// stands before all couplings, and none behind the last, the last one before counts. Without `ab` the first one of all.
int surface_suchen(const Surfaces& surfaces, std::string_view name, int ab = 0);
int surface_mit_anfang_suchen(const Surfaces& surfaces, std::string_view anfang, int ab);  // "S1" finds S10

}  // namespace korvex
