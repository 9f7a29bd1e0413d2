// MAT1 and the properties of a bulk-data deck.
#pragma once

#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "formats/nastran_karten.h"

namespace korvex {

using Nummernverzeichnis = std::unordered_map<int, int>;  // numbers of the deck to indices; of equal ones the first counts

// By kind and number: PSHELL 1 and PSOLID 1 are two. Under the kind 0 stands the first one of a number.
using Propertyverzeichnis = std::map<std::pair<int, int>, int>;

// Decks in pounds and inches have weights for densities. The factor that makes masses of them is a parameter of this name.
inline constexpr std::string_view massenparameter = "WTMASS";
Nummernverzeichnis nastranmaterial_einlesen();
Propertyverzeichnis nastranproperty_einlesen(const Nummernverzeichnis& materialien);

// The layers of a PCOMP as the value array of a property, {n, thickness, points, material, angle, ...}.
std::vector<int> nastranlagen_lesen(const Kartenfelder& f, const Nummernverzeichnis& materialien);

}  // namespace korvex
