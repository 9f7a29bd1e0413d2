// What the deck reader cannot see line by line: missing material values, conditions on degrees of freedom that a node does
// not have, beams along their own orientation vector. Findings go to the run log; an error ends the run after this step.
#pragma once

namespace korvex {

void eingabegroessen_ueberpruefen();

}  // namespace korvex
