// Formulas that are evaluated at many places: for each node, face or moment in time the variables have other values.
//
//   const float werte[] = {0, 2, 3, 4};                                                    // t, x, y, z
//   viewer_analytische_funktion_auswerten(FORMEL_ORT, werte, "2*$x + $y", &ergebnis) == 0;   // ergebnis == 7
#pragma once

#include <string_view>
#include <vector>

namespace korvex {

// Which variables the formula may name.
enum Formelvariablen {
  FORMEL_ZEIT = 0x1,       // $t
  FORMEL_ORT = 0xE,        // $x, $y, $z; bits 2, 4 and 8 for each alone
  FORMEL_SPANNUNG = 0x80,  // alone: $sx, $sy, $sz, $txy, $txz, $tyz, $s1, $s2, $s3, $sm, from the first value on
};
int viewer_analytische_funktion_auswerten(int variablen, const float* werte, std::string_view formel, float* ergebnis);

// A curve over time, as it is typed: "[0:0.5:2]SIN($t)". The interval {start, step, end} is taken off the front.
//
//   double intervall[3];
//   if (viewer_intervallgrenzen_bestimmen(text, intervall) == 0) paare = kurve_auswerten(text, intervall);   // {0, 0, 0.5, ...}
int viewer_intervallgrenzen_bestimmen(std::string_view& text, double* intervall);      // 1 = none that makes sense
std::vector<float> kurve_auswerten(std::string_view formel, const double* intervall);  // empty: no value, or too many

}  // namespace korvex
