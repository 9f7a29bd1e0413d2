#include "graphics/haut_gl.h"

#include <algorithm>
#include <cmath>

#include "graphics/blick.h"
#include "graphics/haut.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"
#include "platform/gl_befehle.h"

namespace korvex {

namespace {

// Arrays that OpenGL keeps, and which of their versions it has.
struct Puffer {
  GLuint nummer = 0;
  int stand = 0;
};
Puffer eckenpuffer, dreieckspuffer, linienpuffer;

template <class T>
void senden(Puffer& puffer, GLenum ziel, const std::vector<T>& werte, int stand) {
  if (!puffer.nummer) glGenBuffers(1, &puffer.nummer);
  glBindBuffer(ziel, puffer.nummer);
  if (puffer.stand == stand) return;
  glBufferData(ziel, static_cast<GLsizeiptr>(werte.size() * sizeof(T)), werte.data(), GL_DYNAMIC_DRAW);
  puffer.stand = stand;
}

void reihe_zeichnen(GLenum form, int anfang, int anzahl) {
  glDrawElements(form, anzahl, GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(sizeof(unsigned) * static_cast<std::size_t>(anfang)));
}

// The arrays of the skin stay bound only while it is drawn.
template <class Funktion>
void mit_haut(Funktion f) {
  const Haut& haut = haut_lesen();
  senden(eckenpuffer, GL_ARRAY_BUFFER, haut.ecken, haut.eckenstand);
  ecken_anlegen(nullptr);
  f(haut);
  glBindBuffer(GL_ARRAY_BUFFER, 0);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
}

// On the screen, of a length in the model at its centre.
double punkte_je_laenge() {
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  return zoom_lesen() * blick.masstab / std::abs(zbmit_lesen());
}

// Edges that lie 10 points apart or more are drawn in full, those closer than 2 not at all.
float kantendeckung(double punkte) { return static_cast<float>(std::clamp((punkte - 2) / 8, 0., 1.)); }

}  // namespace

void hautpuffer_vergessen() { eckenpuffer = dreieckspuffer = linienpuffer = {}; }

void hautflaechen_zeichnen() {
  mit_haut([](const Haut& haut) {
    senden(dreieckspuffer, GL_ELEMENT_ARRAY_BUFFER, haut.dreiecke, haut.dreiecksstand);
    glShadeModel(GL_FLAT);
    reihe_zeichnen(GL_TRIANGLES, 0, static_cast<int>(haut.dreiecke.size()));
    glShadeModel(GL_SMOOTH);
  });
}

void hautkanten_zeichnen(bool verblassen) {
  mit_haut([&](const Haut& haut) {
    senden(linienpuffer, GL_ELEMENT_ARRAY_BUFFER, haut.linien, haut.linienstand);
    glDisableClientState(GL_COLOR_ARRAY);
    const double massstab = punkte_je_laenge();
    const auto deckung_von = [&](std::size_t i) { return verblassen ? kantendeckung(haut.klassen[i].abstand * massstab) : 1; };
    for (std::size_t i = 0; i < haut.klassen.size();) {
      const float deckung = deckung_von(i);
      const int anfang = haut.klassen[i].anfang;
      int ende = anfang;
      for (; i < haut.klassen.size() && deckung_von(i) == deckung; ++i) ende += haut.klassen[i].anzahl;
      glColor4f(0, 0, 0, deckung);
      if (deckung > 0) reihe_zeichnen(GL_LINES, anfang, ende - anfang);
    }
    glEnableClientState(GL_COLOR_ARRAY);
  });
}

}  // namespace korvex
