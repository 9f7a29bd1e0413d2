// MAT1 and the properties of a bulk-data deck.
#pragma once

#include <unordered_map>

namespace korvex {

using Nummernverzeichnis = std::unordered_map<int, int>;  // numbers of the deck to indices; of equal ones the first counts

Nummernverzeichnis nastranmaterial_einlesen();
Nummernverzeichnis nastranproperty_einlesen(const Nummernverzeichnis& materialien);

}  // namespace korvex
