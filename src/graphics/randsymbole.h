// Supports, loads and other conditions as symbols at their nodes and faces.
//
//   |>--   supports, loads along an axis; the head tells it: x green, y red, z blue
//   (-     the same about an axis
//
//   Randbedingungen_schreiben(1 | RS_LAGER | RS_LASTEN);   // bit 1: the layer is drawn at all
//   randbedingungen_zeichnen();
//
// Symbols keep their size on the screen.
#pragma once

namespace korvex {

enum Randsymbolbit {
  RS_ALLE = 0x1,
  RS_LAGER = 0x2,
  RS_LASTEN = 0x4,
  RS_DRUECKE = 0x8,
  RS_STROEMUNG = 0x10,
  RS_WAENDE = 0x20,
  RS_SCHWERKRAFT = 0x40,
  RS_TEMPERATUREN = 0x80,
  RS_KOPPLUNGEN = 0x100,
  RS_GLEICHUNGEN = 0x200
};
void randbedingungen_zeichnen();

}  // namespace korvex
