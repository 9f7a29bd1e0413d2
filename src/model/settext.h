// The members of a set as a text file holds them: the numbers that the user knows, one a line.
//
//   settext(speicher[KNOTENSETS], 1)                         // "    4711\n    4712\n"
//   settext_lesen(speicher[KNOTENSETS], "4712 0x10\nabc 4711")   // indices of the nodes 4712, 16 and 4711
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "model/speicher.h"

namespace korvex {

std::string settext(const Speicherpaar& sets, int set);

// Numbers as in C: 010 is eight. What is no number, or one that nothing has, is passed over.
std::vector<int> settext_lesen(const Speicherpaar& sets, std::string_view text);

}  // namespace korvex
