#include "graphics/ansichtsbild.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "graphics/auswahl.h"
#include "graphics/bildspeicher_gl.h"
#include "graphics/blick.h"
#include "graphics/eintragsbilder.h"
#include "graphics/ergebnisformen.h"
#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "graphics/legende.h"
#include "graphics/modellbild.h"
#include "graphics/randsymbole.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"
#include "model/randbedingung.h"
#include "platform/fenster.h"
#include "platform/gl.h"
#include "platform/uhr.h"
#include "toolkit/opengl.h"
#include "toolkit/routing.h"

namespace korvex {

namespace {

constexpr float blickwinkel_am_anfang = 12;

int halbe(int x) { return (x - (x < 0)) / 2; }  // rounded down

void schichten_auflisten() {
  zeichenliste_leeren();
  zeichnenHintergrund(bildkopie ? 0 : Hintergrund_lesen());
  FEM_zeichnen();
  if (Geometriedarstellung_lesen()) Geometrie_zeichnen();
  Ergebnisdarstellung_zeichnen();
  if (Randbedingungen_lesen() & ZEIGE_SYMBOLE) randbedingungen_zeichnen();
  if (Ergebnis_lesen() & LEGENDE) Palette_zeichnen();
  Koordinatensystem_zeichnen();
  Extremstellen_kennzeichnen();
  (bildkopie ? markierte_knoten_und_elemente_darstellen : markierte_knoten_und_elementsets_zeichnen)();
  if (bildkopie) info_zeichnen(0);
}

void liste_zeichnen() {
  gl_bildanfang(hintergrundfarbe());
  gl_zeichnen(zeichenliste());
}

// Everything that a frame of the model depends on, besides its list.
struct Bildstand {
  std::array<int, 34> ansicht{};  // the slots of view and window
  std::array<int, 3> haut{};
  Farbe hintergrund;
  bool operator==(const Bildstand&) const = default;
};
Bildstand bildstand() {
  constexpr int erster = 503;
  Bildstand s;
  for (int i = 0; i < static_cast<int>(s.ansicht.size()); ++i) s.ansicht[i] = parameter_lesen(erster + i);
  const Haut& haut = haut_bestimmen();
  s.haut = {haut.eckenstand, haut.dreiecksstand, haut.linienstand};
  s.hintergrund = hintergrundfarbe();
  return s;
}

struct {
  Bildstand stand;
  Zeichenliste liste;
  bool gemerkt = false, genau = false;
  double dauer = 0, zeit = -INFINITY;  // of the last exact frame; when the last frame was drawn
} letztes;

// A model that takes long to draw is shown with fewer triangles while it moves: when only the view differs from the last
// frame, or when that was a moment ago. As soon as nothing moves any more the exact frame follows.
bool in_bewegung(const Bildstand& stand) {
  constexpr double kurz = 0.2;
  if (letztes.dauer <= langsames_bild || stand == letztes.stand) return false;
  return stand.haut == letztes.stand.haut || uhr_sekunden() - letztes.zeit < kurz;
}

void modell_zeichnen() {
  constexpr int ruhe = 150;  // milliseconds
  const double anfang = uhr_sekunden();
  const Bildstand stand = bildstand();
  grobes_bild = in_bewegung(stand);
  if (grobes_bild) grobhaut_bestimmen(zellenbreite / punkte_je_laenge());
  schichten_auflisten();
  if (!grobes_bild && letztes.gemerkt && letztes.genau && stand == letztes.stand && zeichenliste() == letztes.liste) {
    gl_bildanfang(hintergrundfarbe());
    return bild_zuruecklegen();
  }
  liste_zeichnen();
  gl_beenden();
  if (!grobes_bild) letztes.dauer = uhr_sekunden() - anfang;
  letztes.gemerkt = bild_merken();
  letztes.genau = !grobes_bild;
  letztes.stand = stand;
  std::swap(letztes.liste, zeichenliste());
  letztes.zeit = uhr_sekunden();
  if (grobes_bild) zeitgeber_starten(bilduhr, ruhe);
}

// What changes faster than the model lies over the kept frame.
void vorschau_zeichnen() {
  zeichenliste_leeren();
  viewer_info_zeichnen(0);
  if (Ausschnitt_lesen()) ausschnitt2_zeichnen(0);
  gl_zeichnen(zeichenliste());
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
  if (erstmals || blick_ist_eingepasst()) bildschirm_zentrieren();
  letztes.gemerkt = false;
  if (erstmals && gl_bereit()) gl_einrichten();
}

void kwUserOpenGL_zeichnen(int ganz) { viewer_zeichnen(ganz); }

void viewer_zeichnen(int ganz) {
  if (!gl_bereit()) return;
  blick_berichtigen();
  erschienenes_einpassen();
  if (bildkopie) {
    grobes_bild = false;
    schichten_auflisten();
    liste_zeichnen();
  } else if (ganz || !letztes.gemerkt) {
    modell_zeichnen();
  } else {
    gl_bildanfang(hintergrundfarbe());
    bild_zuruecklegen();
  }
  if (!bildkopie) vorschau_zeichnen();
  kwOpenGL_SwapBuffer();
}

void viewer_perspektive_aendern(float blickwinkel) {
  Ansichtsperspektive_schreiben(1, blickwinkel);
  blick_berichtigen();
  bildschirm_zentrieren();
}

}  // namespace korvex
