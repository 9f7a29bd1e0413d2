// Mends what a mesher of volumes leaves behind.
//
//   Inner points of regular bodies may come ever nearer to each other, until the tetrahedra between them have no volume left
//   in the floats of the model. One of two that are too near goes into the other.
//
//   dichte_punkte_verschmelzen(huelle.punkte, 2.5, &netz);
#pragma once

#include "geometry/tetgen.h"

namespace korvex {

// Points of the surface stay. No tetrahedron gets worse than those that go, unless it is good enough.
void dichte_punkte_verschmelzen(const std::vector<Vektor>& oberflaeche, double kantenlaenge, Tetraedernetz* netz);

}  // namespace korvex
