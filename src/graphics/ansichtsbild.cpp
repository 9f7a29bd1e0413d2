#include "graphics/ansichtsbild.h"

#include <algorithm>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/legende.h"
#include "graphics/modellbild.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"
#include "platform/gl.h"
#include "toolkit/opengl.h"

namespace korvex {

namespace {

constexpr float blickwinkel_am_anfang = 12;

int halbe(int x) { return (x - (x < 0)) / 2; }  // rounded down

void modellschichten() {
  zeichnenHintergrund(bildkopie ? 0 : Hintergrund_lesen());
  FEM_zeichnen();
  if (Geometriedarstellung_lesen()) Geometrie_zeichnen();
  if (Ergebnis_lesen() & LEGENDE) Palette_zeichnen();
  Koordinatensystem_zeichnen();
  Extremstellen_kennzeichnen();
}

}  // namespace

void kwUserOpenGL_konfigurieren(int erstmals, int breite, int hoehe) {
  const int seite = std::max(breite, hoehe);
  if (erstmals) Ansichtsperspektive_schreiben(1, blickwinkel_am_anfang);
  eW_schreiben(breite);
  eH_schreiben(hoehe);
  vX_schreiben(halbe(breite - seite));
  vY_schreiben(halbe(hoehe - seite));
  vW_schreiben(seite);
  vH_schreiben(seite);
  bildschirm_zentrieren();
  if (erstmals && gl_bereit()) gl_einrichten();
}

void kwUserOpenGL_zeichnen(int ganz) { viewer_zeichnen(ganz); }

void viewer_zeichnen(int) {
  if (!gl_bereit()) return;
  blick_berichtigen();
  zeichenliste_leeren();
  modellschichten();
  gl_bildanfang(hintergrundfarbe());
  gl_zeichnen(zeichenliste());
  kwOpenGL_SwapBuffer();
}

void viewer_perspektive_aendern(float blickwinkel) {
  Ansichtsperspektive_schreiben(1, blickwinkel);
  blick_berichtigen();
  bildschirm_zentrieren();
}

}  // namespace korvex
