// The section keywords: one property for each, named after its element set.
#pragma once

namespace korvex {

void abaqussection_einlesen();

// *SECTION REFINEMENT. Nothing uses the levels yet, so the deck reader does not call it.
void section_verfeinerung();

}  // namespace korvex
