// What an entry says that takes a number or, behind a "=", a formula of the place.
//
//   Eingabewert wert;                                         // "", "0,5" or "=2*$x"
//   if (!wert_lesen("EY_TemperaturWert", wert)) return 0;     // the user was told
//   float grad;
//   if (!wert_an(wert, knotenkoordinaten(k), &grad)) ...      // the formula has no value there
#pragma once

#include <string>

#include "viewer/sprache.h"

namespace korvex {

struct Eingabewert {
  bool leer = true;
  float zahl = 0;
  std::string formel = {};
};

bool wert_lesen(Text entry, Eingabewert& wert);
bool wert_an(const Eingabewert& wert, const float* xyz, float* zahl);  // with $x, $y and $z

bool formel_zulassen(Text formel);  // before it is evaluated. False: it is meant for another program, and the user was told

}  // namespace korvex
