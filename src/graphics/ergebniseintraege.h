// Records of the journal about results: values at nodes and elements, flow through faces, streamlines, weld seams.
//
//   {70120, n, flow, element, side, element, side}      the sides, and in their middle Q=12.5
//
// Each function draws one record with the pen that its row has set.
#pragma once

#include <string>

#include "graphics/eintrag.h"

namespace korvex {

std::string ergebnisinfo_ausgeben(float wert);  // 1.500e+005 -> 1.50e+5

void ergebniswerte_zeichnen(const Eintrag& e);             // {70110, n, 1 nodes or 2 elements or minus that, indices}
void durchfluss_zeichnen(const Eintrag& e);                // 70120 and 70130; with three forces 70140 and 70150
void stromlinien_zeichnen(const Eintrag& e);               // 70300
void gespeicherte_stromlinien_zeichnen(const Eintrag& e);  // {70310, n, node, stored line, ...}
void isoflaechen_zeichnen(const Eintrag& e);               // {70400, n, -, -, -, corners, x, y, z, ..., corners, ...}
void schweissspannungen_zeichnen(const Eintrag& e);        // 15201

}  // namespace korvex
