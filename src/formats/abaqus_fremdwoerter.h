// Words in decks of other programs that mean another model. They are errors: all others only steer, print or explain, and are
// passed over with a warning.
//
//   fremdes_keyword_aendert_das_modell("*MPC") == true
//   fremde_angabe_aendert_das_modell("*SHELL SECTION", "OFFSET=0.5") == true    // OFFSET=0. changes nothing
#pragma once

#include <string_view>

namespace korvex {

bool fremdes_keyword_aendert_das_modell(std::string_view keyword);
bool fremde_angabe_aendert_das_modell(std::string_view keyword, std::string_view feld);

}  // namespace korvex
