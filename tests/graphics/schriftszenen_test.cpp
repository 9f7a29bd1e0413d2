/*
 * Checks how text gets into the picture. One test draws the same text through the draw list and by
 * plain OpenGL bitmaps and compares the pixels, another looks at how the draw list groups markers,
 * labels and lines, and the last lays out all printable characters for viewing. The direct OpenGL
 * calls take effect at once while the list waits, so the list has to be drawn and emptied before
 * them.
 */
#include <algorithm>
#include <cmath>
#include <random>
#include <string>

#include "graphics/schriftbild.h"
#include "graphics/listenbild.h"
#include "platform/gl_befehle.h"

namespace korvex {
namespace {

// Each degree of coverage as a layer of its own: bit by bit, as opaque as the degree tells.
void in_schichten_zeichnen(int x, int y, const std::string& text, Farbe farbe) {
  // Layer 1 has opacity 1 and layer 14 has 0, in steps of 1/13. Layer 2 takes the pixels with a
  // coverage of lround(255 * 12 / 13) = 235. A pixel has one degree, so it is blended in at most
  // one layer.
  constexpr int schichten = 14;
  const Schriftbild& schrift = init_font(1);
  GLint fenster[4];
  glGetIntegerv(GL_VIEWPORT, fenster);
  glMatrixMode(GL_PROJECTION);
  glLoadIdentity();
  glOrtho(fenster[0], fenster[0] + fenster[2], fenster[1], fenster[1] + fenster[3], -1, 1);
  glEnable(GL_BLEND);
  for (int k = 1; k <= schichten; ++k) {
    const float deckung = 1 - static_cast<float>(k - 1) / 13;
    // glRasterPos takes over the current colour for the bitmaps that follow, so the colour has to
    // be set first. Setting the position again also takes each layer back to the start of the
    // text.
    glColor4f(farbe.r / 255.f, farbe.g / 255.f, farbe.b / 255.f, deckung);
    glRasterPos2i(x, y);
    for (const char c : text) {
      const Glyphe& g = schrift.glyphe(c);
      // Three bytes a row without padding, the leftmost pixel in the highest bit: column 10 is bit
      // 0x20 of the second byte. This fits a GL_UNPACK_ALIGNMENT of 1 and glyphs up to 24 pixels
      // wide.
      std::vector<unsigned char> bits(3 * glyphenhoehe);
      for (int j = 0; j < glyphenhoehe; ++j)
        for (int i = 0; i < g.breite; ++i)
          if (schrift.deckung[schrift.platz(g.x + i, g.y + j)] == std::lround(255 * deckung))
            bits[3 * j + i / 8] |= static_cast<unsigned char>(0x80 >> i % 8);
      // glBitmap moves the raster position on by the glyph's width, which puts the next character
      // beside it.
      glBitmap(24, glyphenhoehe, 0, 0, static_cast<float>(g.breite), 0, bits.data());
    }
  }
  glDisable(GL_BLEND);
}

// Tiles of 3 by 3 pixels, so that blending is tried over many colours. The generator starts afresh
// with the same seed, as both pictures need the same ground.
void zufaelliger_grund() {
  std::mt19937 zufall(5);
  stift({.tiefe = IMMER, .raum = BILD});
  for (double x = 0; x < 500; x += 3)
    for (double y = 0; y < 60; y += 3) {
      stift().farbe = farbwort(static_cast<int>(zufall() & 0xFFFFFF));
      viereck({x, y, 0}, {x + 3, y, 0}, {x + 3, y + 3, 0}, {x, y + 3, 0});
    }
}

TEST(Schriftszenen, a_text_looks_as_if_drawn_in_layers) {
  const std::string text = "Rg 1.23e+05 @&%Wv~ xyz";
  for (const Farbe farbe : {schwarz, rot, weiss}) {
    const Bild textur = liste_aufnehmen("schrift_textur", [&] {
      zufaelliger_grund();
      schrift({10, 40, 0}, text, farbe);
    });
    const Bild schichten = liste_aufnehmen("schrift_schichten", [&] {
      zufaelliger_grund();
      gl_zeichnen(zeichenliste());
      zeichenliste_leeren();
      // OpenGL counts rows from the bottom, the draw list's picture space from the top.
      in_schichten_zeichnen(10, 800 - 40, text, farbe);
    });
    EXPECT_EQ(std::ranges::mismatch(textur.rgb, schichten.rgb).in1, textur.rgb.end());
  }
}

TEST(Schriftszenen, markers_with_labels_go_to_the_screen_together) {
  zeichenliste_leeren();
  stift({});
  for (int i = 0; i < 3; ++i) {
    stift().farbe = i ? rot : blau;
    punkt({1. * i, 0, 0});
    schrift({1. * i, 0, 0}, std::to_string(i));
  }
  linie({0, 0, 0}, {1, 0, 0});
  punkt({3, 0, 0});
  const auto& stuecke = zeichenliste().stuecke;
  // Three markers, their three labels, the line, the last marker: a change of colour doesn't start
  // a new piece, but the line does.
  ASSERT_EQ(stuecke.size(), 4u);
  EXPECT_EQ(stuecke[0].anzahl, 3);
  EXPECT_EQ(stuecke[1].anzahl, 3);
  // Three markers and the two ends of the line come before it among the shared corners.
  EXPECT_EQ(stuecke[3].anfang, 5) << "behind the line";
  EXPECT_EQ(zeichenliste().ecken[2].ort[0], 2);
  EXPECT_EQ(zeichenliste().texte[2].text, "2");
}

// Every character in three colours, on light, dark and meshed ground.
TEST(Schriftszenen, all_characters) {
  const Bild bild = liste_aufnehmen("schrift", [] {
    stift({.tiefe = IMMER, .raum = BILD});
    const Farbe gruende[] = {weiss, farbwort(0x303840), farbwort(0x98FF98)};
    for (int g = 0; g < 3; ++g) {
      const double oben = 260 * g + 10;
      stift().farbe = gruende[g];
      viereck({0, oben, 0}, {1000, oben, 0}, {1000, oben + 250, 0}, {0, oben + 250, 0});
      stift().farbe = schwarz;
      stift().breite = 1;
      for (int i = 0; g == 2 && i < 100; ++i) linie({10. * i, oben, 0}, {10. * i, oben + 250, 0});
      for (int i = 0; g == 2 && i < 25; ++i) linie({0, oben + 10 * i, 0}, {1000, oben + 10 * i, 0});
      int zeile = 0;
      for (const Farbe farbe : {schwarz, rot, weiss})
        for (char c = ' '; c < 127; zeile += 24) {
          std::string text;
          for (; c < 127 && schriftbreite(text + c) < 960; ++c) text += c;
          schrift({20, oben + 30 + zeile, 0}, text, farbe);
        }
    }
  });
  EXPECT_EQ(bild_farbe(bild, 5, 15), 0xFFFFFFu);
}

}  // namespace
}  // namespace korvex
