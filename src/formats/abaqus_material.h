// *ORIENTATION, and *MATERIAL with the keywords that follow it.
#pragma once

#include <string_view>
#include <vector>

namespace korvex {

void abaqusorientation_einlesen();
void abaqusmaterial_einlesen();

// What a deck says of a material, in the order in which it is written:
//
//   *ELASTIC, TYPE=LAMINA           {"*ELASTIC", "TYPE", "LAMINA", 7, werte}
//   *HYPERELASTIC, NEO HOOKE        {"*HYPERELASTIC", "NEO HOOKE", "NEO HOOKE", 3, werte}
//   *DENSITY                        {"*DENSITY", "", "", 2, werte}
struct Materialtabelle {
  std::string_view keyword, parameter, gesetz;
  int breite;        // of a row; its last value is the temperature
  const int* werte;  // {n, kind of law, row by row}
};
std::vector<Materialtabelle> materialtabellen(int material);

}  // namespace korvex
