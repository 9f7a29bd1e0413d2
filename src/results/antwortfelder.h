// A random response has two fields: in set 0 of the node values stands what swings with the load, in set 1 what comes a quarter
// of a swing later. At any time a point has the one times cos ωt and the other times sin ωt, so its amplitude is the root of both
// squares. What is computed from displacements is computed from each field:
//
//   for_each field:   set 0 ─► elements ─► stress ─► square ─┐
//                     set 1 ─► elements ─► stress ─► square ─┴► sum
//
//   jedes_feld([&](int feld) { ... });   // once with 0; for a random response once more with 1, while set 0 holds that field
//
// Both sets of all nodes change places for the second call: no other thread may read them.
#pragma once

#include "model/einstellungen.h"

namespace korvex {

inline bool zwei_felder() { return berechnungsart() == BERECHNUNG_RANDOM_RESPONSE; }

void antwortfelder_tauschen();

template <class F>
void jedes_feld(F rechnen) {
  rechnen(0);
  if (!zwei_felder()) return;
  antwortfelder_tauschen();
  rechnen(1);
  antwortfelder_tauschen();
}

// What the file has of a value: in a random response the sum of both squares.
inline float feldwert(int feld, float bisher, float wert) { return zwei_felder() ? (feld ? bisher : 0) + wert * wert : wert; }

}  // namespace korvex
