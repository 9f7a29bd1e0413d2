// Supports, loads and other conditions as symbols at their nodes and faces.
//
//   |>--   supports, loads along an axis; the head tells it: x green, y red, z blue
//   (-     the same about an axis
//
//   Randbedingungen_schreiben(ZEIGE_SYMBOLE | ZEIGE_LAGER | ZEIGE_PUNKTLASTEN);
//   randbedingungen_zeichnen();
//
// Symbols keep their size on the screen. Where many of a kind stand close together, only some are drawn.
#pragma once

namespace korvex {

void randbedingungen_zeichnen();

}  // namespace korvex
