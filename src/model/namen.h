// Names that two records of one kind share after a file was added to a model: whoever chooses by name would get the first.
//
//   const int vorher = material_anzahl();                // STAHL, KUPFER
//   ...                                                  // a file brings STAHL and GUMMI
//   gleiche_namen_aendern(MATERIALIEN, vorher);          // now STAHL(1) and GUMMI
#pragma once

#include <functional>
#include <string>

#include "model/speicher.h"

namespace korvex {

// The name, or with the first number that makes it a free one: STAHL(1).
std::string freier_name(const std::string& name, const std::function<bool(const std::string&)>& vergeben);

// Of materials, properties, sets, and of curves and contacts among the conditions. References go by index and stay.
void gleiche_namen_aendern(Speicherart art, int vorher);

}  // namespace korvex
