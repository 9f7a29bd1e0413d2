#include "toolkit/opengl.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/fenster.h"
#include "platform/gl.h"
#include "toolkit/ansicht.h"
#include "toolkit/routing.h"

namespace korvex {

namespace {

bool nur_lesen = false;  // the frame being drawn is for a file, not for the screen

// The place of the 3D view is that of its container; a window has at least one point.
Rechteck platz(int n) {
  Rechteck r = kwElementposition_bestimmen(element(n).mutter);
  r.breite = std::max(r.breite, 1);
  r.hoehe = std::max(r.hoehe, 1);
  return r;
}

void groesse_melden(int n, int erstmals) {
  kwRueckrufe.kwUserOpenGL_konfigurieren(erstmals, element(n).breite, element(n).hoehe);
}

int maus(int n, Mausevent e) {
  if (!kw.openglfenster) return 0;
  if (e.ereignis == MAUS_DRUECKEN) {
    fokus_aendern(n);
    kw.ziehend = n;  // a drag may end beside the view
  }
  const Rechteck r = kwElementposition_bestimmen(n);
  e.x -= r.x;
  e.y -= r.y;
  // Shift or Ctrl may have gone down anywhere.
  if (e.ereignis != MAUS_ZIEHEN && e.ereignis != MAUS_LOSLASSEN) kw.shifttaste = eingabe_umschaltung();
  kwRueckruf(n, kwRueckrufe.kwUserOpenGL_Mausevent, e);
  return n;
}

constexpr Elementart openglart = {.typ = KW_OPENGL, .zeichnen = kwOpenGL_zeichnen, .maus = maus};

}  // namespace

int kwOpenGL_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(openglart, name, mutter);
  if (element(n).mutter) kwElementposition_schreiben(n, 0, 0, platz(n).breite, platz(n).hoehe);
  return n;
}

int kwOpenGL_Taste() { return kw.shifttaste; }

int kwOpenGL_kwElementnummer_bestimmen() {
  for (int n = 1; n <= kwElementanzahl_lesen(); ++n)
    if (element(n).typ == KW_OPENGL && element(n).mutter) return n;
  return 0;
}

void kwOpenGL_Abmessungen_lesen(std::string_view name, int* x, int* y, int* breite, int* hoehe) {
  const int n = kwElementnummer_suchen(KW_OPENGL, name);
  if (!n) return;
  const Rechteck r = kwElementposition_bestimmen(element(n).mutter);
  *x = r.x;
  *y = element(kw.startelement).hoehe - r.y - r.hoehe;
  *breite = r.breite;
  *hoehe = r.hoehe;
}

void kwOpenGL_initialisieren() {
  kw.openglfenster = 0;
  const int n = kwOpenGL_kwElementnummer_bestimmen();
  if (n == 0) return;
  const Rechteck r = platz(n);
  if (!gl_oeffnen(r)) {
    std::fputs("OpenGL ist nicht verfuegbar, die Zeichenflaeche bleibt leer\n", stderr);
    return;
  }
  kw.openglfenster = n;
  kwElementposition_schreiben(n, 0, 0, r.breite, r.hoehe);
  groesse_melden(n, 1);
}

void kwOpenGL_anpassen() {
  if (!kw.openglfenster) return;
  const Rechteck r = platz(kw.openglfenster);
  Element& e = element(kw.openglfenster);
  gl_lage(r);
  if (r.breite == e.breite && r.hoehe == e.hoehe) return;
  e.breite = r.breite;
  e.hoehe = r.hoehe;
  groesse_melden(kw.openglfenster, 0);
}

void kwOpenGL_SwapBuffer() {
  if (kw.openglfenster && !nur_lesen) gl_tauschen();
}

void kwOpenGL_zeichnen(int n) {
  if (n == kw.openglfenster) kwRueckrufe.kwUserOpenGL_zeichnen(kw.elementflag & 2 ? 0 : 1);
}

int kwOpenGL_in_bild(Bild& bild) {
  if (!kw.openglfenster) return 1;
  // A frame that was shown may be gone from the buffer, so a new one is drawn and held back until it is read.
  nur_lesen = true;
  kwRueckrufe.kwUserOpenGL_zeichnen(1);
  nur_lesen = false;
  const bool gelesen = gl_lesen(bild);
  gl_tauschen();
  return gelesen ? 0 : 1;
}

}  // namespace korvex
