// What the shown result is called under the colour legend, in the language of the interface.
//
//   palettentitel(231, 2)   // "y-Verschiebung" or "y-displacement"; empty: a component that has no name
#pragma once

#include <string>
#include <string_view>

namespace korvex {

std::string_view palettentitel(int schluessel, int komponente);

// The shown load case is a mode. Modes are as large as they were scaled, and their stresses are those of no load.
inline bool eigenformen_gezeigt = false;

// Of what is shown, with what an engineer has to know about its numbers: "Mises-Vergleichsspannung (Elementmitte)".
std::string anzeigetitel();

}  // namespace korvex
