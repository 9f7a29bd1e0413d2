// What the deck reader cannot see line by line: missing material values, conditions on degrees of freedom that a node does
// not have, beams along their own orientation vector. Findings go to the run log; an error ends the run after this step.
#pragma once

#include <string_view>

namespace korvex {

void eingabegroessen_ueberpruefen();
void scharniere_melden();  // sheets and beams that only touch a solid; the couplings exist by then

// The warning about a static run whose results will all be 0. The window repeats it when such a run has ended.
inline constexpr std::string_view nichts_wirkt =
    " Auf das Modell wirkt nichts: keine Last, keine vorgegebene\n Verschiebung, keine Temperatur";

}  // namespace korvex
