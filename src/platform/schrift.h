// Text in the one font of the interface: 13 points high in a line of 15.
//
//   textbreite("ab") == textbreite("a") + textbreite("b");  // no kerning: carets and cutting rely on it
//   bild_text(bild, 10, 20, "Speichern", 0x000000);         // top left corner at (10, 20)
//
// Widths are whole points and known before there is a window. Umlauts and other letters: see platform/buchstaben.h.
#pragma once

#include "platform/bild.h"

namespace korvex {

constexpr int zeilenhoehe = 15;

int textbreite(std::string_view text);
std::string text_gekuerzt(std::string text, int breite);  // ends with dots when it is wider
void bild_text(Bild& bild, int x, int oben, std::string_view text, std::uint32_t farbe);

}  // namespace korvex
