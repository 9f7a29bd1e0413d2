// Coordinate systems: a name and nine floats.
//
//   int werte[10] = {9};                      // a on axis 1, b in the plane of axes 1 and 2, the origin (zeros when absent)
//   int k = koordinatensystem_schreiben("FASER", werte);
//   float* a = koordinatensystemachsen_lesen(k);   // a[0 .. 8]
#pragma once

#include "model/speicher.h"

namespace korvex {

int koordinatensystem_schreiben(std::string_view name, const int* werte);  // ten words: 9 and the floats
inline int koordinatensystem_anzahl() { return koordinatensystemzeiger[0]; }
inline int koordinatensystem_markieren(int system, int flag) {
  return satz_markieren(speicher[KOORDINATENSYSTEME], system, flag);
}
inline float* koordinatensystemachsen_lesen(int system) {
  return reinterpret_cast<float*>(satz_lesen(speicher[KOORDINATENSYSTEME], system) + 3);
}
std::string_view koordinatensystemname(int system);
inline void koordinatensystemname_lesen(int system, char* text) { record_setzen(text, koordinatensystemname(system)); }

// The first system whose name begins with the text, 0 = none. With CSYS-A and CSYS in this order, "CSYS" finds CSYS-A:
// ask for the exact name first, and for the beginning only where abbreviations are allowed.
int koordinatensystemnummer_bestimmen(std::string_view anfang);
int koordinatensystemnummer_genau_bestimmen(std::string_view name);

}  // namespace korvex
