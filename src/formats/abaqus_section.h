// The section keywords: one property for each, named after its element set.
#pragma once

namespace korvex {

void abaqussection_einlesen();

void section_verfeinerung();  // *SECTION REFINEMENT, when the sections know their physics

}  // namespace korvex
