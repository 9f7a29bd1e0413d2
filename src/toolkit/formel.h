// Arithmetic as it is typed into entries and tables.
//
//   float wert;
//   kwFunktion("2*-3 + quad(1,5)", &wert) == 0;  // wert == -3.75
//   kwFunktion("2*(3", &wert) == 1;              // no formula: wert == 0
//
// + - * / and brackets; numbers with a point or a comma, without an exponent; PI; SIN, COS, TAN (radians), EXP, LOG, SQRT,
// QUAD (the square), ABS, SIGN; MIN and MAX of two values parted by ";", of a single one with 0, which then has no comma. Letters
// count in either case, blanks not at all. An empty text is 0. From 256 characters on a text is refused and the value stays as
// it was.
//
// Whoever evaluates a formula can name variables for it. In the text they stand behind a "$":
//
//   const Variable knoten[] = {{"X", 2.5f}, {"Y", -1}};
//   kwFunktion("2*$x + $y", &wert, knoten) == 0;  // wert == 4
//   kwFunktion("$z", &wert, knoten) == 1;         // there is none of that name
#pragma once

#include <span>
#include <string_view>

namespace korvex {

struct Variable {
  std::string_view name;
  double wert;
};

int kwFunktion(std::string_view text, float* wert, std::span<const Variable> variablen = {});

// What is refused although other programs know it: MAX(0,5-$x) and 9.81e-6.
enum Formelirrtum { KEIN_IRRTUM, KOMMA_STATT_SEMIKOLON, MIT_EXPONENT };
Formelirrtum kwFormelirrtum(std::string_view text);

}  // namespace korvex
