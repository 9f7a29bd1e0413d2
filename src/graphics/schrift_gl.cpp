/*
 * Draws texts as textured rectangles, one for each character, at whole pixels of the viewport.
 * schriftbild_laden puts the font picture into the bound texture; schriften_zeichnen then projects
 * each text's place with the current matrices, collects the rectangles of the visible ones and
 * draws them in one call under a pixel projection. It binds no texture itself, so the one that was
 * loaded must still be bound, and at the same anzeige_massstab.
 */
#include "graphics/schrift_gl.h"

#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "graphics/schriftbild.h"
#include "platform/fenster.h"
#include "platform/gl_befehle.h"

namespace korvex {

namespace {

using Matrix = std::array<double, 16>;  // column by column

// A text's place in the viewport: pixels from its lower left corner, and the depth there. Outside, nothing of the text shows.
struct Pixelort {
  bool sichtbar;
  float x, y, z;
};
Pixelort pixelort(const Matrix& projektion, const Matrix& modell, const float* ort, const GLint* fenster) {
  constexpr double rundung = 1. / 64;  // a place between two pixels belongs to the right one
  std::array<double, 4> p = {ort[0], ort[1], ort[2], 1};
  // The model matrix has to come first, then the projection.
  for (const Matrix& m : {modell, projektion}) {
    const std::array<double, 4> q = p;
    for (std::size_t i = 0; i < 4; ++i) p[i] = m[i] * q[0] + m[4 + i] * q[1] + m[8 + i] * q[2] + m[12 + i] * q[3];
  }
  const double w = p[3];
  // Tested before the division: a place behind the eye has no positive w and would otherwise be
  // mirrored into the view.
  if (!(w > 0) || std::abs(p[0]) > w || std::abs(p[1]) > w || std::abs(p[2]) > w) return {};
  // In a viewport 800 wide the middle is pixel 400; should rounding make it 399.99, the added 1/64
  // still lifts it to 400.
  const auto pixel = [=](double x, int breite) { return static_cast<float>(std::floor((x / w + 1) / 2 * breite + rundung)); };
  return {true, pixel(p[0], fenster[2]), pixel(p[1], fenster[3]), static_cast<float>(p[2] / w)};
}

// One rectangle for each character, cut from the picture of the whole font.
struct Schriftecke {
  float x, y, z, u, v;
  Farbe farbe;
};
void schriftzug_setzen(const Schriftzug& text, const Pixelort& ort, const Schriftbild& bild, std::vector<Schriftecke>& ecken) {
  const int hoehe = glyphenhoehe * bild.massstab;
  int x = 0;
  for (const char c : darstellbar(text.text)) {
    const Glyphe& g = bild.glyphe(c);
    // Lower left, lower right, upper right, upper left. The picture's rows also run upwards, so
    // the same offsets serve the place and the texture.
    for (const auto& [rechts, oben] : {std::pair(0, 0), {g.breite, 0}, {g.breite, hoehe}, {0, hoehe}})
      ecken.push_back({ort.x + static_cast<float>(x + rechts), ort.y + static_cast<float>(oben), ort.z,
                       static_cast<float>(g.x + rechts) / static_cast<float>(bild.breite),
                       static_cast<float>(g.y + oben) / static_cast<float>(bild.hoehe), text.ecke.farbe});
    x += g.breite;
  }
}

}  // namespace

void schriftbild_laden() {
  const Schriftbild& bild = init_font(anzeige_massstab());
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_ALPHA8, bild.breite, bild.hoehe, 0, GL_ALPHA, GL_UNSIGNED_BYTE, bild.deckung.data());
  // Texels and pixels match one to one, so nothing is to be smoothed. The default filter would
  // also ask for mipmaps, which are not loaded.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
}

// Only where there is ink a text hides what comes later.
void schriften_zeichnen(std::span<const Schriftzug> texte) {
  Matrix projektion, modell;
  GLint fenster[4];
  glGetDoublev(GL_PROJECTION_MATRIX, projektion.data());
  glGetDoublev(GL_MODELVIEW_MATRIX, modell.data());
  glGetIntegerv(GL_VIEWPORT, fenster);
  std::vector<Schriftecke> ecken;
  for (const Schriftzug& text : texte)
    if (const Pixelort ort = pixelort(projektion, modell, text.ecke.ort, fenster); ort.sichtbar)
      schriftzug_setzen(text, ort, init_font(anzeige_massstab()), ecken);
  // Leaves before the matrices are touched, and keeps ecken[0] below valid.
  if (ecken.empty()) return;

  glMatrixMode(GL_PROJECTION);
  glLoadIdentity();
  // Near 1 and far -1 pass z through unchanged, so the depth from pixelort is the depth drawn; the
  // usual -1 and 1 would turn it round.
  glOrtho(0, fenster[2], 0, fenster[3], 1, -1);
  glMatrixMode(GL_MODELVIEW);
  glLoadIdentity();
  glPushAttrib(GL_ENABLE_BIT);
  glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
  glDisable(GL_LIGHTING);
  glDisable(GL_POLYGON_OFFSET_FILL);
  glEnable(GL_TEXTURE_2D);
  glEnable(GL_BLEND);
  glEnable(GL_ALPHA_TEST);
  glAlphaFunc(GL_GREATER, 0);
  for (const GLenum feld : {GL_VERTEX_ARRAY, GL_TEXTURE_COORD_ARRAY, GL_COLOR_ARRAY}) glEnableClientState(feld);
  // Schriftecke has no normals; an array left enabled by the caller would be read for these
  // corners too.
  glDisableClientState(GL_NORMAL_ARRAY);
  glVertexPointer(3, GL_FLOAT, sizeof(Schriftecke), &ecken[0].x);
  glTexCoordPointer(2, GL_FLOAT, sizeof(Schriftecke), &ecken[0].u);
  glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(Schriftecke), &ecken[0].farbe);
  glDrawArrays(GL_QUADS, 0, static_cast<GLsizei>(ecken.size()));
  // Also puts back the caller's array pointers before ecken is destroyed.
  glPopClientAttrib();
  glPopAttrib();
}

}  // namespace korvex
