#include "graphics/haut_gl.h"

#include <algorithm>
#include <cmath>

#include "graphics/blick.h"
#include "graphics/grobhaut.h"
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
Puffer eckenpuffer, dreieckspuffer, linienpuffer, grobe_ecken;

template <class T>
void senden(Puffer& puffer, GLenum ziel, const std::vector<T>& werte, int stand) {
  if (!puffer.nummer) glGenBuffers(1, &puffer.nummer);
  glBindBuffer(ziel, puffer.nummer);
  if (puffer.stand == stand) return;
  glBufferData(ziel, static_cast<GLsizeiptr>(werte.size() * sizeof(T)), werte.data(), GL_DYNAMIC_DRAW);
  puffer.stand = stand;
}

// `reihe` is null when the places stand in the array that is bound.
void reihe_zeichnen(GLenum form, const unsigned* reihe, int anfang, int anzahl) {
  const char* bytes = reinterpret_cast<const char*>(reihe) + sizeof(unsigned) * static_cast<std::size_t>(anfang);
  glDrawElements(form, anzahl, GL_UNSIGNED_INT, bytes);
}

// The arrays stay bound only while they are drawn.
template <class Funktion>
void mit_ecken(Puffer& puffer, const std::vector<Ecke>& ecken, int stand, Funktion f) {
  senden(puffer, GL_ARRAY_BUFFER, ecken, stand);
  ecken_anlegen(nullptr);
  f();
  glBindBuffer(GL_ARRAY_BUFFER, 0);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
}

// Edges that lie 10 points apart or more are drawn in full, those closer than 2 not at all. In a coarse frame those that are
// closer than its cells would run in zigzags.
float kantendeckung(double punkte) {
  return grobes_bild && punkte < zellenbreite ? 0 : static_cast<float>(std::clamp((punkte - 2) / 8, 0., 1.));
}

void kanten_zeichnen(const std::vector<Kantenklasse>& klassen, const unsigned* linien, bool verblassen) {
  const double massstab = punkte_je_laenge();
  const auto deckung_von = [&](std::size_t i) { return verblassen ? kantendeckung(klassen[i].abstand * massstab) : 1; };
  glDisableClientState(GL_COLOR_ARRAY);
  for (std::size_t i = 0; i < klassen.size();) {
    const float deckung = deckung_von(i);
    const int anfang = klassen[i].anfang;
    int ende = anfang;
    do ende += klassen[i++].anzahl;  // goes on even where a view without a size gives no number
    while (i < klassen.size() && deckung_von(i) == deckung);
    glColor4f(0, 0, 0, deckung);
    if (deckung > 0) reihe_zeichnen(GL_LINES, linien, anfang, ende - anfang);
  }
  glEnableClientState(GL_COLOR_ARRAY);
}

// Few triangles stand exactly as the faces they replace; some are even turned over. So they are lit here by the normal of those
// faces, where OpenGL would look at the turning sense.
Farbe beleuchtet(const Ecke& ecke, const Vektor& zum_auge) {
  const double licht = 0.2 + std::abs(punktprodukt(zum_auge, vektor(ecke.normale)));
  const auto anteil = [licht](unsigned char c) { return static_cast<unsigned char>(std::min(c * licht, 255.)); };
  return {anteil(ecke.farbe.r), anteil(ecke.farbe.g), anteil(ecke.farbe.b)};
}

// A view from nearby leaves out most of a large model.
void grobe_flaechen_zeichnen(const Grobhaut& grob) {
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  const Vektor zum_auge = 1 / zoom_lesen() * vektor(blick.zeile[2]);
  std::vector<Farbe> farben(grob.ecken.size());
  std::vector<unsigned char> draussen(grob.ecken.size());
  for (std::size_t i = 0; i < grob.ecken.size(); ++i) {
    farben[i] = beleuchtet(grob.ecken[i], zum_auge);
    draussen[i] = static_cast<unsigned char>(jenseits(blick, vektor(grob.ecken[i].ort)));
  }
  std::vector<unsigned> dreiecke;
  dreiecke.reserve(grob.dreiecke.size());
  for (auto d = grob.dreiecke.begin(); d != grob.dreiecke.end(); d += 3)
    if (!(draussen[d[0]] & draussen[d[1]] & draussen[d[2]])) dreiecke.insert(dreiecke.end(), d, d + 3);
  glDisable(GL_LIGHTING);
  glBindBuffer(GL_ARRAY_BUFFER, 0);
  glColorPointer(4, GL_UNSIGNED_BYTE, 0, farben.data());
  reihe_zeichnen(GL_TRIANGLES, dreiecke.data(), 0, static_cast<int>(dreiecke.size()));
}

}  // namespace

void hautpuffer_vergessen() { eckenpuffer = dreieckspuffer = linienpuffer = grobe_ecken = {}; }

void hautflaechen_zeichnen() {
  const Haut& haut = haut_lesen();
  const Grobhaut& grob = grobhaut_lesen();
  glShadeModel(GL_FLAT);
  if (grobes_bild)
    mit_ecken(grobe_ecken, grob.ecken, grob.stand, [&] { grobe_flaechen_zeichnen(grob); });
  else
    mit_ecken(eckenpuffer, haut.ecken, haut.eckenstand, [&] {
      senden(dreieckspuffer, GL_ELEMENT_ARRAY_BUFFER, haut.dreiecke, haut.dreiecksstand);
      reihe_zeichnen(GL_TRIANGLES, nullptr, 0, static_cast<int>(haut.dreiecke.size()));
    });
  glShadeModel(GL_SMOOTH);
}

void hautkanten_zeichnen(bool verblassen) {
  const Haut& haut = haut_lesen();
  const Grobhaut& grob = grobhaut_lesen();
  if (grobes_bild)
    mit_ecken(grobe_ecken, grob.ecken, grob.stand, [&] { kanten_zeichnen(grob.klassen, grob.linien.data(), verblassen); });
  else
    mit_ecken(eckenpuffer, haut.ecken, haut.eckenstand, [&] {
      senden(linienpuffer, GL_ELEMENT_ARRAY_BUFFER, haut.linien, haut.linienstand);
      kanten_zeichnen(haut.klassen, nullptr, verblassen);
    });
}

}  // namespace korvex
