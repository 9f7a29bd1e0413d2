// Which nodes of a model lie on its visible surface.
#pragma once

namespace korvex {

// Offered, and not called yet.

// Flags per node, from 1: 1 at a shell, 2 on a visible face of a solid, 4 on a face inside. Elements at the nodes as from
// elementanzahl_pro_knoten; `werte` holds eight values per node, of which the nodes of collapsed faces lose the first seven.
// In an axisymmetric model every node with a first value counts as surface.
void lstdatei_oberflaechenknoten_kennzeichnen(const int* start, const int* liste, int* marken, float* werte);

}  // namespace korvex
