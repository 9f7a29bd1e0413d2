// The components of the open STEP file: which faces belong together, what they are called, and where they stand.
//
//   product bolt ── occurrence ──► product assembly ── occurrence ──► ...        each occurrence has a place of its own:
//                                                                                a bolt used four times is four components
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "geometry/grundlinie.h"

namespace korvex {

struct Steporientierung {
  int flaeche;  // number in the file
  bool umgedreht;
};
struct Stepteil {
  std::string name;
  Achsen lage = am_ursprung;
  std::vector<Steporientierung> flaechen;
};
inline constexpr char TEIL_OHNE_NAMEN[] = "FLAECHEN";

std::vector<Stepteil> stepteile_lesen();

// By the number of each face, curve and representation: the record that tells its units. 0 has that of the first body, for what
// has none.
std::unordered_map<int, int> stepkontexte_lesen();

}  // namespace korvex
