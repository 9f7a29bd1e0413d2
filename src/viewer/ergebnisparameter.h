// The dialog that sets how a result is coloured and how much it is deformed.
#pragma once

namespace korvex {

void ergebnisparameter_zeigen();  // the settings, after another result was chosen

}  // namespace korvex
