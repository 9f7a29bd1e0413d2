// Does every property have a material that its elements can be computed with? A layered one is asked for each of its layers.
// Findings go to the run log.
#pragma once

namespace korvex {

void materialien_pruefen();

}  // namespace korvex
