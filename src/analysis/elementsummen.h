// What picked elements add up to, and which of them are badly shaped.
//
//   const Elementsumme s = elemente_summieren(elemente);                   // s.masse, s.schwerpunkt
//   for (const auto& [element, wert] : elemente_pruefen(GUETE_MIN_WINKEL, 20, elemente)) ...
#pragma once

#include <span>
#include <vector>

#include "model/vektor.h"

namespace korvex {

struct Elementsumme {
  double flaeche = 0;  // of shells
  double volumen = 0, masse = 0;
  Vektor schwerpunkt = {};                        // means nothing while a mass is missing
  bool ohne_volumen = false, ohne_masse = false;  // of at least one element
};
Elementsumme elemente_summieren(std::span<const int> elemente);

enum Guetemass {
  GUETE_MIN_VOLUMEN,  // below the limit: length, area or volume
  GUETE_MAX_VOLUMEN,  // above it, like the others below except for the smallest angle
  GUETE_MIN_WINKEL,   // in degrees
  GUETE_MAX_WINKEL,
  GUETE_KANTENVERHAELTNIS,  // longest over shortest edge
  GUETE_WARPWINKEL          // quadrilaterals only: how far they leave their plane, in degrees
};
struct Elementguete {
  int element;
  float wert;
};
std::vector<Elementguete> elemente_pruefen(Guetemass mass, float grenzwert, std::span<const int> elemente);

}  // namespace korvex
