// The colours that several kinds of widgets share.
#pragma once

namespace korvex {

enum {
  FARBE_SCHWARZ = 0x000000,
  FARBE_WEISS = 0xFFFFFF,
  FARBE_FENSTER = 0xBFCDDB,
  FARBE_RAND = 0x646464,  // around entries
  FARBE_HELLBLAU = 0xDDEBF9,
  FARBE_BESUCHT = 0x3399FF,       // what the pointer is on: its edge
  FARBE_BESUCHT_HELL = 0xC2E0FF,  // and its face
  FARBE_GEDRUECKT = 0x5592B5,
  FARBE_AUSWAHL = 0x1F5FA8,  // behind selected text, which is white
  FARBE_CURSOR = 0xFF0000,
  FARBE_ABGELEHNT = 0xFFBEBE,  // an entry that has just refused a key
  FARBE_TOOLTIP = 0xF8F8F8,
};

}  // namespace korvex
