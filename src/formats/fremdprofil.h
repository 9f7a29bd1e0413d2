// Sections that a deck gives as the name of a shape and its measures, in the order of PBARL and PBEAML.
//
//   const float masse[] = {10, 20, 1, 1};
//   propertywerte_schreiben(profilquerschnitt("BOX", masse).data());
//
//   I    +--d3--+ d6    T  +--d1--+ d3    CHAN +--d1-- d4   L +         BOX +--d1--+ d3    y
//           |              |   |               |              | d4          |      |        ^
//        d1 | d4        d2 |   | d4         d2 | d3        d2 |          d2 |   d4 |        |
//           |              |   |               |              |             |      |    z <-+
//        +--d2--+ d5           +               +------        +--d1-- d3    +------+
//
// "U" is a CHAN whose flanges differ, with the measures of an I.
#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace korvex {

std::vector<int> profilquerschnitt(std::string_view form, std::span<const float> masse);  // empty: a shape without a row
std::size_t profilmasse(std::string_view form);  // how many a card gives, also of round and solid sections; 0 = it is not known

}  // namespace korvex
