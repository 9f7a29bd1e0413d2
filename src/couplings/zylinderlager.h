// Cylindrical supports that go round with the part, under NONLINEAR STRAIN: a node keeps its distance from the axis.
//
//     b │  o             a, b: its place as seen from the axis, r: its distance at rest
//       │r╱
//       │╱               a = ±√(r² - b²)      b leads, and a follows by the factor of now, b / a
//       ┼───── a
//
// Where a gets short the two change places. They can't where a joint names them: then the run ends with an error.
#pragma once

#include "couplings/knotenstand.h"

namespace korvex {

bool zylinderlager_dreht_sich(const int* kopplung);
void zylinderlager_wenden(int kopplung);  // before the others, in each iteration
void zylinderlager_anpassen(int* kopplung);
double zylinderlager_bestimmen(const int* kopplung, Knotenstand stand);
double zylinderlager_kruemmung(const int* kopplung);  // second derivative of a by b

// The force along a that the support bears turns with the node.
void zylinderlager_versteifen(double* matrix, const int* kopplung, double kraft);

}  // namespace korvex
