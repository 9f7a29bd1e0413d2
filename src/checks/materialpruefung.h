// Does every property have a material that its elements can be computed with? A layered one is asked for each of its layers.
// Findings go to the run log.
#pragma once

#include <vector>

namespace korvex {

void materialien_pruefen();
std::vector<int> materialien_der_property(int property);  // those of its layers, each once

// What elements would do under a great load. Beams and *SHELL GENERAL SECTION stay linear in any run.
struct Materialverhalten {
  bool fliesst = false, gummi = false;
};
Materialverhalten materialverhalten();

}  // namespace korvex
