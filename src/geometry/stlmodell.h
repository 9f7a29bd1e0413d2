// Takes the work store of an import into the model.
//
//   viewer_stldatei_elemente_schreiben(1.0, stl_propertyname, [](const Stlelement& e) { return e.volumen; });
#pragma once

#include <functional>
#include <string>

#include "geometry/stlnetz.h"
#include "geometry/tetraederkanten.h"

namespace korvex {

using Gruppenname = std::function<std::string(int gruppe, bool volumen)>;
std::string stl_propertyname(int gruppe, bool volumen);  // "STL-Flaechen1", "STL-Volumen1"
std::string vda_propertyname(int gruppe, bool volumen);  // "VDA-Flaechen1", "VDA-Volumen1"

// Bodies of different files never share a property: the same names, but free ones beside those that the model has now,
// "STL-Volumen1(1)".
Gruppenname freie_propertynamen(const Gruppenname& name);

// The chosen elements and the nodes they use, coordinates times `laenge`. Properties are made when they are missing; new
// numbers follow the largest ones in the model.
void viewer_stldatei_elemente_schreiben(double laenge, const Gruppenname& propertyname,
                                        const std::function<bool(const Stlelement&)>& auswahl,
                                        const Tetraederkanten& kanten = tetraederkanten_bestimmen());

// Whether the work store lies so far from the origin that the model, which keeps seven digits, moves its nodes by more than a
// hundredth of this length.
bool liegt_zu_weit_weg(double kante);

}  // namespace korvex
