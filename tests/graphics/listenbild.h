// Pictures of a drawing list without a model, for the layers that explain.
//
//   liste_aufnehmen("achsen", [] { viewer_info_funktionsverlaeufe(1); });   // written as those of graphics/szene.h
#pragma once

#include "graphics/modellbild.h"
#include "graphics/szene.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"

namespace korvex {

template <class Fuellen>
inline Bild liste_aufnehmen(const char* name, Fuellen fuellen, int breite = 1000, int hoehe = 800) {
  EXPECT_TRUE(gl_bereitstellen());
  daten_initialisieren();
  parameter_initialisieren();
  gl_lage({0, 0, breite, hoehe});
  kwUserOpenGL_konfigurieren(1, breite, hoehe);
  zeichenliste_leeren();
  zeichnenHintergrund(1);
  gl_bildanfang(weiss);
  fuellen();
  gl_zeichnen(zeichenliste());
  Bild bild;
  EXPECT_TRUE(gl_lesen(bild));
  szene_ablegen(name, bild);
  return bild;
}

}  // namespace korvex
