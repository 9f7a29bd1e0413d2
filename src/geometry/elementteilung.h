// Cuts elements that came out too long: a mesh of size 1 in the plane may be stretched where the surface is steep.
//
//      +-------+          +---+---+
//      |       |          |   |   |      Only edges between two elements are cut, both elements in the same point: the
//      |       |    ->    |   |   |      boundary keeps its nodes, and the mesh has no gaps.
//      +-------+          +---+---+
#pragma once

#include <functional>

#include "geometry/plannetz.h"
#include "model/vektor.h"

namespace korvex {

// Offered, and not called yet.

// `ort` tells where a point of the plane lies on the surface. No inner edge stays longer than three times the size there,
// unless ten rounds are too few for it.
void viewer_zu_grosse_elemente_teilen(Plannetz& netz, double groesse, const std::function<Vektor(const Planpunkt&)>& ort);

}  // namespace korvex
