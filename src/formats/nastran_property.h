// MAT1 and the properties of a bulk-data deck.
#pragma once

#include <map>
#include <unordered_map>
#include <utility>

namespace korvex {

using Nummernverzeichnis = std::unordered_map<int, int>;  // numbers of the deck to indices; of equal ones the first counts

// By kind and number: PSHELL 1 and PSOLID 1 are two. Under the kind 0 stands the first one of a number.
using Propertyverzeichnis = std::map<std::pair<int, int>, int>;

Nummernverzeichnis nastranmaterial_einlesen();
Propertyverzeichnis nastranproperty_einlesen(const Nummernverzeichnis& materialien);

}  // namespace korvex
