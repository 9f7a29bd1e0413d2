// The cards of a bulk-data deck that are elements and properties here. Reader and writer look into the same tables.
//
//        8---15---7          CHEXA and CPENTA list the corners, the edges of the lower face, the upright edges and those
//       /|       /|          of the upper face. Here the upright edges come last:
//     16 |     14 |
//     /  20    /  19           CHEXA  1 ... 8   9 10 11 12   17 18 19 20   13 14 15 16
//    5---13---6   |            CPENTA 1 ... 6   7 8 9        13 14 15      10 11 12
//    |   4--11|---3
//   17  /     18 /
//    | 12     | 10
//    |/       |/
//    1----9---2
#pragma once

#include <algorithm>

#include "formats/nastran_karten.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

// A card becomes `typ`, or its linear partner when one of its mid-side nodes is left out.
struct Elementkarte {
  std::string_view name;
  int typ;
  bool eben = false;  // a plane element of an axisymmetric model: both faces of a flat solid are the same nodes
  std::uint64_t kennung = kartenname(name);
};
inline constexpr Elementkarte elementkarten[] = {
    {"CROD", E_STAB},          {"CBAR", E_BALKEN},       {"CBEAM", E_BALKEN},     {"CTRIA3", E_DREIECK3},
    {"CTRIA6", E_DREIECK6},    {"CQUAD4", E_VIERECK4},   {"CQUAD8", E_VIERECK8},  {"CTETRA", E_TETRAEDER10},
    {"CPENTA", E_KEIL15},      {"CPYRAM", E_PYRAMIDE13}, {"CHEXA", E_HEXAEDER20}, {"CQUADX4", E_HEXAEDER8, true},
    {"CTRAX3", E_KEIL6, true},
};

// The card that an element is written with, null for a type that has none.
constexpr const Elementkarte* karte_des_elements(int typ) {
  const Elementgestalt& g = elementgestalt(typ);
  const auto* karte = std::ranges::find_if(
      elementkarten, [&](const Elementkarte& k) { return !k.eben && (k.typ == g.grundtyp || k.typ == g.quadratisch); });
  return karte == std::end(elementkarten) ? nullptr : karte;
}

// From the order of the card to that of the store, and back.
inline void nastran_kanten_tauschen(int typ, int* knoten) {
  if (typ == E_KEIL15) std::swap_ranges(knoten + 9, knoten + 12, knoten + 12);
  if (typ == E_HEXAEDER20) std::swap_ranges(knoten + 12, knoten + 16, knoten + 16);
}

// What follows the numbers of property and material.
enum Kartenwerte { STABFLAECHE, QUERSCHNITT_PBAR, QUERSCHNITT_PBEAM, PROFIL, SCHALENDICKE, LAGEN, KEINE_WERTE };

// The first card of a type and kind is the one that is written.
struct Propertykarte {
  std::string_view name, gruppe;  // a property without a name is called "PBAR_17" after its group
  int typ;
  Kartenwerte werte;
  std::uint64_t kennung = kartenname(name);
};
inline constexpr Propertykarte propertykarten[] = {
    {"PROD", "PROD", PROPERTY_STAB, STABFLAECHE},
    {"PBAR", "PBAR", PROPERTY_BALKEN, QUERSCHNITT_PBAR},
    {"PBEAM", "PBAR", PROPERTY_BALKEN, QUERSCHNITT_PBEAM},
    {"PBARL", "PBAR", PROPERTY_BALKEN, PROFIL},
    {"PBEAML", "PBAR", PROPERTY_BALKEN, PROFIL},
    {"PSHELL", "PSHELL", PROPERTY_SCHALE, SCHALENDICKE},
    {"PCOMP", "PCOMP", PROPERTY_SCHALE, LAGEN},
    {"PSOLID", "PSOLID", PROPERTY_SOLID, KEINE_WERTE},
};

}  // namespace korvex
