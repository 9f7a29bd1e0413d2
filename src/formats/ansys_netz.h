// Nodes and elements of an ANSYS archive.
#pragma once

#include <vector>

#include "formats/ansys_property.h"

namespace korvex {

void ansysknoten_einlesen();  // builds interne_knotennummer

// Builds interne_elementnummer. Returns the nodes that say how beams are turned.
std::vector<int> ansyselemente_einlesen(Ansysmerkmale merkmale);

// They are done with, unless something else uses them.
void orientierungsknoten_loeschen(const std::vector<int>& knoten);

void freie_serendipityknoten_loeschen();  // every node that no element has

}  // namespace korvex
