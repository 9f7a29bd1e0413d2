// Virtual keys: the numbers that keys have for the toolkit.
#pragma once

namespace korvex {

enum Taste {
  TASTE_RUECK = 8,
  TASTE_TAB = 9,
  TASTE_RETURN = 13,
  TASTE_SHIFT = 16,
  TASTE_STRG = 17,
  TASTE_ALT = 18,
  TASTE_ESC = 27,
  TASTE_LEER = 32,
  TASTE_SEITE_HOCH = 33,
  TASTE_SEITE_RUNTER = 34,
  TASTE_ENDE = 35,
  TASTE_POS1 = 36,
  TASTE_LINKS = 37,
  TASTE_HOCH = 38,
  TASTE_RECHTS = 39,
  TASTE_RUNTER = 40,
  TASTE_ENTF = 46,
  TASTE_0 = 48,  // to 57
  TASTE_A = 65,  // to 90
  TASTE_C = 67,
  TASTE_V = 86,
  TASTE_NUM0 = 96,  // to 105
  TASTE_NUM_PUNKT = 110,
  TASTE_UE = 186,
  TASTE_PLUS = 187,
  TASTE_KOMMA = 188,
  TASTE_MINUS = 189,
  TASTE_PUNKT = 190,
  TASTE_RAUTE = 191,
  TASTE_OE = 192,
  TASTE_SZ = 219,
  TASTE_AE = 222,
  TASTE_KLEINER = 226,
};

}  // namespace korvex
