// Texts of the 3D view: the numbers of many nodes, without a monitor.
//
//   bench_schriften [texts]     default 1000
//
// Seconds, the best of three. The ratios compare with bitmaps in 14 passes, one for each degree of coverage, from display lists.
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "../tests/xserver.h"
#include "graphics/ansichtsbild.h"
#include "graphics/schriftbild.h"
#include "graphics/zeichen_gl.h"
#include "messung.h"
#include "model/geometrie.h"
#include "model/parameter.h"
#include "platform/fenster.h"
#include "platform/gl.h"
#include "platform/gl_befehle.h"

using namespace korvex;

namespace {

// Draws the same numbers in two ways and compares the times: as bitmaps from display lists, one
// pass for each degree of coverage, and through the program's own drawing list. Each layer has 128
// lists, so a character code is itself the offset within its layer. main needs the X server, the
// window and OpenGL, in this order, before listen_anlegen can make any lists. Both ways end with
// glFinish, so the time includes the drawing and not only the handing over of commands.
constexpr int schichten = 14, zeichen_je_schicht = 128;

GLuint listen_anlegen() {
  const Schriftbild& schrift = init_font(1);
  const GLuint anfang = glGenLists(schichten * zeichen_je_schicht);
  for (int k = 0; k < schichten; ++k)
    for (char c = ' '; c < 127; ++c) {
      const Glyphe& g = schrift.glyphe(c);
      std::vector<unsigned char> bits(3 * glyphenhoehe);
      for (int y = 0; y < glyphenhoehe; ++y)
        for (int x = 0; x < g.breite; ++x)
          if (schrift.deckung[schrift.platz(g.x + x, g.y + y)] == std::lround(255. * (13 - k) / 13))
            bits[3 * y + x / 8] |= static_cast<unsigned char>(0x80 >> x % 8);
      glNewList(anfang + static_cast<GLuint>(k * zeichen_je_schicht + c), GL_COMPILE);
      // The width moves the raster position on, so the lists of a text set its characters side by
      // side without further positions.
      glBitmap(24, glyphenhoehe, 0, 0, static_cast<float>(g.breite), 0, bits.data());
      glEndList();
    }
  return anfang;
}

struct Text {
  Vektor ort;
  std::string nummer;
};

void in_schichten_zeichnen(const std::vector<Text>& texte, GLuint listen) {
  zeichenliste_leeren();
  stift({.tiefe = IMMER, .raum = BILD});
  // One point is enough to have gl_zeichnen set up the view in which the raster positions below
  // are placed.
  punkt({0, 0, 0});
  gl_bildanfang(weiss);
  gl_zeichnen(zeichenliste());  // the view
  for (const Text& t : texte) {
    glEnable(GL_BLEND);
    for (int k = 0; k < schichten; ++k) {
      // Has to stand before glRasterPos3d, which takes over the colour current at that moment.
      // Layer 0 is opaque, layer 1 has 12/13, and layer 13 is fully transparent.
      glColor4f(0, 0, 0, 1 - static_cast<float>(k) / 13);
      glRasterPos3d(t.ort.x, t.ort.y, 0);
      // Added to each byte of the text: '1' has code 49 and calls list 49 of layer k.
      glListBase(listen + static_cast<GLuint>(k * zeichen_je_schicht));
      glCallLists(static_cast<GLsizei>(t.nummer.size()), GL_UNSIGNED_BYTE, t.nummer.data());
    }
    glDisable(GL_BLEND);
  }
  glFinish();
}

void aus_der_liste_zeichnen(const std::vector<Text>& texte, bool mit_punkten) {
  zeichenliste_leeren();
  stift({.tiefe = IMMER, .raum = BILD});
  for (const Text& t : texte) {
    // Points and texts then alternate in the list, instead of texts following one another.
    if (mit_punkten) punkt(t.ort);
    schrift(t.ort, t.nummer);
  }
  gl_bildanfang(weiss);
  gl_zeichnen(zeichenliste());
  glFinish();
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 1000;
  if (!xserver_starten("1280x1024x24") || !fenster_oeffnen("Texte", 1000, 800, 0, "", {}) || !gl_oeffnen({0, 0, 1000, 800}))
    return std::puts("no OpenGL"), 1;
  daten_initialisieren();
  parameter_initialisieren();
  prepost_definieren();
  kwUserOpenGL_konfigurieren(1, 1000, 800);
  std::vector<Text> texte;
  // Scattered over the window: x from 20 to 919, y from 30 to 779. For i = 30 that is 20 + 1110 %
  // 900 = 230 and 30 + 1830 % 750 = 360.
  for (int i = 0; i < n; ++i) texte.push_back({{20. + i * 37 % 900, 30. + i * 61 % 750, 0}, std::to_string(100000 + 7 * i)});
  const GLuint listen = listen_anlegen();
  // Measured first, because zeile divides by it; its own line therefore shows a ratio of 1.
  const double schichtweise = dauer([&] { in_schichten_zeichnen(texte, listen); }, 3);
  const auto zeile = [&](const char* was, double sekunden) {
    std::printf("%-32s %8.2f ms   ratio %.3f\n", was, sekunden * 1e3, sekunden / schichtweise);
  };
  std::printf("%i numbers\n", n);
  zeile("  14 passes of bitmaps", schichtweise);
  zeile("  one texture", dauer([&] { aus_der_liste_zeichnen(texte, false); }, 3));
  zeile("  one texture, each at a point", dauer([&] { aus_der_liste_zeichnen(texte, true); }, 3));
}
