// What the shown result is called under the colour legend, in the language of the interface.
//
//   palettentitel(231, 2)   // "y-Verschiebung" or "y-displacement"; empty: a component that has no name
#pragma once

#include <string_view>

namespace korvex {

std::string_view palettentitel(int schluessel, int komponente);

}  // namespace korvex
