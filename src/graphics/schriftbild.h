// The font of the 3D view: 95 characters of one proportional face, drawn from strokes (graphics/glyphen.inc) for the pixels of
// this screen, so that they are as sharp with two pixels for a point as with one.
//
//   schriftbreite("123") == 32                                 // points; the baseline is 5 above the text's place
//
//   const Schriftbild& bild = init_font(anzeige_massstab());   // all characters in one picture
//   int x = 0;
//   for (const char c : darstellbar("4711")) {
//     const Glyphe& g = bild.glyphe(c);                        // columns from g.x, rows from g.y upwards
//     x += g.breite;
//   }
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace korvex {

constexpr int glyphenhoehe = 20;  // points
constexpr int erstes_zeichen = 32, zeichenzahl = 95;

// What can be drawn of the text: umlauts in UTF-8 or Latin-1 become ae, oe, ue and ss, all else that is not ASCII goes.
std::string darstellbar(std::string_view text);
int schriftbreite(std::string_view text);

struct Glyphe {
  int x, y, breite;  // pixels in the picture; glyphenhoehe points high
};
struct Schriftbild {
  int massstab = 0;  // pixels for a point
  int breite = 0, hoehe = 0;
  std::vector<unsigned char> deckung;  // row by row from the lowest: 255 where a character covers the pixel
  std::array<Glyphe, zeichenzahl> glyphen{};
  std::size_t platz(int x, int y) const { return static_cast<std::size_t>(y * breite + x); }
  const Glyphe& glyphe(char zeichen) const { return glyphen[zeichen - erstes_zeichen]; }
};
const Schriftbild& init_font(int massstab);  // drawn at the first call

}  // namespace korvex
