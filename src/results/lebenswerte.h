// What the values of fatigue results mean. They come from files of the partner product alone, in the order of its columns.
//
//   lebenswerte(EB_LEBENSDAUER)[4].auswahl == "Auslastungsgrad"      // component 4
//   lebenswerte(EB_VERSCHIEBUNG).empty()                             // another kind of result
#pragma once

#include <span>
#include <string_view>

namespace korvex {

struct Lebenswert {
  std::string_view auswahl;            // where the component is chosen
  std::string_view deutsch, englisch;  // under the colour legend
  std::string_view kurz;               // in front of the value of a node or element
};

std::span<const Lebenswert> lebenswerte(int schluessel);

}  // namespace korvex
