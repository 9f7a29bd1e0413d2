// Takes the work store of an import into the model.
//
//   viewer_stldatei_elemente_schreiben(1, 1.0, [](int gruppe, bool volumen) {
//     return formatiert(volumen ? "STL-Volumen%i" : "STL-Flaechen%i", gruppe);
//   });
#pragma once

#include <functional>
#include <string>

namespace korvex {

using Gruppenname = std::function<std::string(int gruppe, bool volumen)>;
std::string stl_propertyname(int gruppe, bool volumen);  // "STL-Flaechen1", "STL-Volumen1"

// Elements from `erstes` on and the nodes they use, coordinates times `laenge`. Properties are made when they are missing;
// new numbers follow the largest ones in the model.
void viewer_stldatei_elemente_schreiben(int erstes, double laenge, const Gruppenname& propertyname);

}  // namespace korvex
