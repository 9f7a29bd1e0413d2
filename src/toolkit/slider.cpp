/*
 * Draws a slider and moves it with the mouse. Its state is three words of the element: the
 * position from 0 to 100, the step, and the part that the mouse holds from press to release.
 * Drawing and hit testing both take their geometry from bahn and schieber_x, so a change there
 * moves picture and hit area together. Mouse changes end in schieben, which calls the application;
 * the setters only store a limited value, without a callback.
 */
#include "toolkit/slider.h"

#include <algorithm>

#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/pixmap.h"
#include "toolkit/routing.h"

namespace korvex {

namespace {

enum { LAGE, SCHRITT, BEDIENT };                          // words
enum Teil { KEINES, SCHIEBER, KNOPF_MINUS, KNOPF_PLUS };  // BEDIENT: what the mouse holds

constexpr int schieberbreite = 11, knopfbreite = 18, halbe_hoehe = 9, groesster_schritt = 50;

//    (-)======|=|========(+)     the track lies between the buttons, if there are any
//       x            x + breite
struct Bahn {
  int x, breite, mitte;
};

// At x 10 and 150 wide, a slider with a step has its track from 28, 114 wide; without one it is
// the whole width.
Bahn bahn(int n) {
  const Rechteck r = kwElementposition_bestimmen(n);
  const int rand = element(n).wort[SCHRITT] ? knopfbreite : 0;
  return {r.x + rand, r.breite - 2 * rand, r.y + element(n).hoehe / 2};  // also where the window cuts it
}

// The left edge of the knob. On a track from 28, 114 wide, position 50 gives 28 + 103 * 50 / 100 =
// 79, and 100 gives 131, where the knob ends with the track.
int schieber_x(int n, const Bahn& b) { return b.x + (b.breite - schieberbreite) * element(n).wort[LAGE] / 100; }

void bild_zeichnen(std::string_view name, bool aktiv, int x, int mitte) {
  const std::string ganz = std::string(name) + (aktiv ? "_aktiv" : "_inaktiv");
  kwPixmap_zeichnen(kwElementnummer_suchen(KW_PIXMAP, ganz), x, mitte - halbe_hoehe);
}

void kwSlider_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  const Element& e = element(n);
  const Bahn b = bahn(n);
  kwVordergrund(e.farbe);
  kwViereck(1, z.x, z.y, z.breite, z.hoehe);
  kwVordergrund(231, 234, 234);
  kwViereck(1, b.x, b.mitte - 1, b.breite, 3);
  kwVordergrund(176, 176, 176);
  kwViereck(1, b.x, b.mitte - 2, b.breite, 1);
  if (e.wort[SCHRITT]) {
    bild_zeichnen("Slider_Minus", e.wort[BEDIENT] == KNOPF_MINUS, b.x - knopfbreite, b.mitte);
    bild_zeichnen("Slider_Plus", e.wort[BEDIENT] == KNOPF_PLUS, b.x + b.breite, b.mitte);
  }
  // Last, so that the knob covers the track.
  bild_zeichnen("Slider", e.wort[BEDIENT] == SCHIEBER, schieber_x(n, b), b.mitte);
}

Teil getroffen(int n, const Bahn& b, const Mausevent& e) {
  const auto in = [&](int x, int breite) { return e.x >= x && e.x <= x + breite; };
  if (e.y < b.mitte - halbe_hoehe || e.y > b.mitte + halbe_hoehe) return KEINES;
  // The knob is tested first: at position 0 its left edge is also the border of the minus button,
  // and the knob wins.
  if (in(schieber_x(n, b), schieberbreite)) return SCHIEBER;
  if (!element(n).wort[SCHRITT]) return KEINES;
  return in(b.x - knopfbreite, knopfbreite) ? KNOPF_MINUS : in(b.x + b.breite, knopfbreite) ? KNOPF_PLUS : KEINES;
}

void schieben(int n, int lage) {
  // Stored before the callback, so that the application reads the new position. At 95 a step of 10
  // gives 105 and is cut to 100.
  element(n).wort[LAGE] = std::clamp(lage, 0, 100);
  zustand_zeigen(n, KW_SICHTBAR);
  kwRueckruf(n, kwRueckrufe.kwUserSlider_Schieberevent);
}

void druecken(int n, const Mausevent& e) {
  Element& s = element(n);
  s.wort[BEDIENT] = getroffen(n, bahn(n), e);
  if (s.wort[BEDIENT] != KEINES) {
    fokus_aendern(n);
    // From here moves and the release come to this slider even when the pointer leaves it.
    kw.ziehend = n;
  }
  const int schritt = s.wort[BEDIENT] == KNOPF_PLUS ? s.wort[SCHRITT] : s.wort[BEDIENT] == KNOPF_MINUS ? -s.wort[SCHRITT] : 0;
  if (schritt)
    schieben(n, s.wort[LAGE] + schritt);
  else
    zustand_zeigen(n, KW_SICHTBAR);
}

// The middle of the knob follows the pointer.
void ziehen(int n, const Mausevent& e) {
  const Bahn b = bahn(n);
  const int weg = b.breite - schieberbreite + 1;
  // Reverses schieber_x. With the track from 28, 114 wide, weg is 104, and a pointer at 80 gives
  // (80 - 28 - 5) * 100 / 104 = 45. The test of weg prevents a division by zero on a track 10
  // wide; values beyond the ends are cut in schieben.
  if (element(n).wort[BEDIENT] == SCHIEBER && weg > 0) schieben(n, (e.x - b.x - schieberbreite / 2) * 100 / weg);
}

int kwSliderMausevent_ausfuehren(int n, Mausevent e) {
  // Relies on the order of the event codes: what lies above MAUS_ZIEHEN is left to others.
  if (e.ereignis > MAUS_ZIEHEN) return 0;
  if (e.ereignis == MAUS_DRUECKEN) druecken(n, e);
  if (e.ereignis == MAUS_ZIEHEN) {
    besuch_aendern(n);
    ziehen(n, e);
  }
  if (e.ereignis == MAUS_LOSLASSEN) {
    element(n).wort[BEDIENT] = KEINES;
    zustand_zeigen(n, KW_SICHTBAR);
  }
  return n;
}

constexpr Elementart sliderart = {.typ = KW_SLIDER, .zeichnen = kwSlider_zeichnen, .maus = kwSliderMausevent_ausfuehren};

}  // namespace

int kwSlider_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(sliderart, name, mutter);
  Element& e = element(n);
  // Copied once, at creation.
  if (e.mutter) e.farbe = element(e.mutter).farbe;
  e.wort[LAGE] = 50;
  return n;
}

void kwSlider_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_SLIDER, name, x, y, breite, hoehe);
}
void kwSlider_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_SLIDER, name, flag); }

void kwSlider_Button_setzen(std::string_view name, int schritt) {
  if (Element* e = kwElement_suchen(KW_SLIDER, name)) e->wort[SCHRITT] = std::clamp(schritt, 0, groesster_schritt);
}
void kwSlider_Schieberposition_setzen(std::string_view name, int lage) {
  if (Element* e = kwElement_suchen(KW_SLIDER, name)) e->wort[LAGE] = std::clamp(lage, 0, 100);
}
int kwSlider_Schieberposition_lesen(std::string_view name) {
  const Element* e = kwElement_suchen(KW_SLIDER, name);
  // An unknown name gives 0, the same as the left end.
  return e ? e->wort[LAGE] : 0;
}

}  // namespace korvex
