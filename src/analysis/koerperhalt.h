// Which bodies their supports alone hold. The others need a contact, or they fly off.
//
//   ▼ ▼ ▼ ▼
//   ███████   not held: only the contact carries it
//   ███████   held
//   ▲▲▲▲▲▲▲
#pragma once

#include <vector>

namespace korvex {

std::vector<char> knoten_ohne_halt();  // by node: 1 = its body can move as a whole

// All elements are solids that hang together by faces or by joints as good as these, beside point masses: nothing is a hinge.
bool ist_ein_koerper();

}  // namespace korvex
