// Elements and sets of a bulk-data deck.
#pragma once

#include <span>
#include <vector>

#include "formats/nastran_knoten.h"
#include "formats/nastran_property.h"

namespace korvex {

// Builds interne_elementnummer. Directions and offsets of beams count along the axes of their nodes.
void nastranelemente_einlesen(Propertyverzeichnis properties, const Knotensysteme& systeme);
void nastranset_einlesen();

// Fills {type, number, property 0, count, nodes} from the grids of a card or a table entry. A second-order element that
// lacks a mid-side node becomes its linear partner, and one that is inside out is turned. False: a node does not exist.
bool nastranelement_zusammenstellen(int typ, int nummer, std::span<const int> grids, std::vector<int>& satz);

}  // namespace korvex
