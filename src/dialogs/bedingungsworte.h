// Conditions in words, for the lines above the save button: one for all places that get the same.
//
//   {node 4, uy, 5} {node 4, ux uz, 0} {node 5, ux uy uz, 0}  ─►  1 Knoten: ux uy=5 uz
//                                                                 1 Knoten: ux uy uz
//   {element 7, side 2, 10, Wind} ...                         ─►  3 Seiten: 10 Wind
//
// A formula gives each node its own value. Then the directions are told, since one too many holds the part.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "viewer/sprache.h"

namespace korvex {

constexpr Text lagerrichtungen[] = {"ux", "uy", "uz", "alpha", "beta", "gamma"};

//   25 Knoten, zusammen z: 1500      A text with its values. The values stand in one column.
//               ersetzt z: 1000
struct Hinweis {
  std::string text;
  std::vector<std::string> werte = {};
  bool umbruch = false;  // long values go on in the next line; otherwise the column moves below the texts
};

// Of one kind to the user, counted arrays in a row. Several at one place act together.
std::vector<Hinweis> bedingungen_in_worten(std::span<const int> bedingungen);
// "696 von 19844 Elementen": what an own weight takes of the model.
Hinweis gewichtsanteil_in_worten(std::span<const int> bedingungen);
bool wirken_gleich(std::span<const int> bedingungen, std::span<const int> andere);  // each place gets the same in both

}  // namespace korvex
