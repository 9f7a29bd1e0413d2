// Nodes and elements of an ANSYS archive.
#pragma once

#include <array>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "formats/ansys_property.h"
#include "formats/knotenachsen.h"

namespace korvex {

using Ansysknotenachsen = std::unordered_map<int, Knotenachsen>;  // of the turned nodes, by their index
Ansysknotenachsen ansysknoten_einlesen();                         // builds interne_knotennummer

// Angles in degrees: about z, then about the new x, then about the new y.
Knotenachsen ansysachsen_bestimmen(const std::array<float, 3>& winkel);

struct Ansyselemente {
  std::vector<int> orientierungsknoten;                    // they say how beams are turned
  std::unordered_map<int, std::array<int, 8>> druckecken;  // I to P of the elements with a pressure, by their index
  std::unordered_set<int> ebene;                           // those of them whose faces are their edges
};
Ansyselemente ansyselemente_einlesen(Ansysmerkmale merkmale);  // builds interne_elementnummer

// They are done with, unless something else uses them.
void orientierungsknoten_loeschen(const std::vector<int>& knoten);

// Offered, and not called yet.
void freie_serendipityknoten_loeschen();  // every node that no element has

}  // namespace korvex
