/*
 * Draws buttons and turns mouse events into their three looks: normal, pointed at and pressed. The
 * look is the element's zustand, which the mouse functions change through zustand_zeigen and which
 * picks the colours when drawing. The application is called on the press, not on the release; the
 * release only decides whether the button goes back to pointed at or normal. An inactive button
 * takes no mouse events and its text is greyed.
 */
#include "toolkit/button.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/fenster.h"
#include "platform/pfad.h"
#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/farben.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"

namespace korvex {

namespace {

// BESCHRIFTUNG is 5, so these are words 5 and 6, behind those for text and picture.
enum { AKTIV = BESCHRIFTUNG, TYP };

// The raised face for the states normal, pointed at and pressed: two fields that shade downwards inside an edge and a rim.
struct Grundflaeche {
  std::uint32_t oben, oben_bis, unten, unten_bis, rand;
  int innen_oben, innen_unten, seite_oben, seite_unten;
};
// One row for each state, in the order of the states, found with state - 1.
constexpr Grundflaeche grundflaechen[] = {
    {0xEDEDED, 0xEDEDED, 0xD6D6D6, 0xD6D6D6, 0x707070, 0xFCFCFC, 0xF3F3F3, 0xFBFBFB, 0xF4F4F4},
    {0xE1F3FC, 0xE1F3FC, 0xB5E2FA, 0xB5E2FA, 0x3C7FB1, 0xFAFDFE, 0xE8F5FC, 0xF6FBFE, 0xECF7FD},
    {0xE5F4FC, 0xC4E5F6, 0x98D1EF, 0x72B9DF, 0x2C628B, 0x9EB0BA, 0x68B3DB, 0xA6BFCE, 0x69A1BF},
};
constexpr float eckradius = 3.5f;  // the outermost point of a corner stays free

void verlauf(std::uint32_t von, std::uint32_t bis, int x, int y, int breite, int hoehe) {
  if (von == bis) return kwFlaeche(static_cast<int>(von), x, y, breite, hoehe);
  for (int i = 0; i < hoehe; ++i)
    kwFlaeche(static_cast<int>(gemischt(von, bis, 256 * i / std::max(hoehe - 1, 1))), x, y + i, breite, 1);
}

void rund_fuellen(std::uint32_t farbe, int x, int y, int breite, int hoehe, float radius) {
  constexpr int teile = 8;
  Linienzug zug;
  for (int i = 0; i < 4 * (teile + 1); ++i) {
    const int ecke = i / (teile + 1);  // clockwise from the lower right one
    // Taking off ecke repeats the angle where corners meet: points 8 and 9 are both at a quarter
    // turn, but around different centres, and the line between them is the straight side.
    const float winkel = (i - ecke) * std::numbers::pi_v<float> / (2 * teile);
    zug.push_back({(ecke == 0 || ecke == 3 ? x + breite - radius : x + radius) + radius * std::cos(winkel),
                   (ecke < 2 ? y + hoehe - radius : y + radius) + radius * std::sin(winkel)});
  }
  flaeche_fuellen(schirm(), {zug}, farbe);
}

// Two outlines and what they enclose. The normal one cannot be seen on the window's own colour.
void flache_grundflaeche(int zustand, int farbe, int x, int y, int breite, int hoehe) {
  constexpr int raender[][2] = {
      {FARBE_FENSTER, FARBE_FENSTER}, {FARBE_BESUCHT, FARBE_BESUCHT_HELL}, {FARBE_GEDRUECKT, FARBE_GEDRUECKT}};
  // Each rectangle covers the middle of the one before, which leaves outlines one pixel wide. A
  // width of 20 is painted 21, then 19, then 17 wide. The state indexes raender, so it has to be
  // one of the three visible ones.
  for (const int i : {0, 1}) kwFlaeche(raender[zustand - 1][i], x + i, y + i, breite + 1 - 2 * i, hoehe + 1 - 2 * i);
  kwFlaeche(farbe, x + 2, y + 2, breite - 3, hoehe - 3);
}

void kwButton_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  const Element& e = element(n);
  // The face spans only the visible width, while text and picture keep their places relative to
  // z.x.
  const int breite = z.rechts - z.links;
  if (e.wort[TYP] == BUTTON_ERHABEN)
    kwButton_Grundflaeche_zeichnen(e.zustand, z.links, z.y, breite, z.hoehe);
  else
    flache_grundflaeche(e.zustand, e.wort[TYP] == BUTTON_WEISS ? FARBE_WEISS : FARBE_HELLBLAU, z.links, z.y, breite, z.hoehe);
  if (!e.wort[AKTIV]) kwTexthintergrund(textgrau);
  beschriftung_zeichnen(n, z);
}

bool getroffen(int n, const Mausevent& e) {
  const Rechteck r = kwElementposition_bestimmen(n);
  // Both ends count, as the face is drawn one pixel wider and higher than its size: at x 10 with
  // width 20 it covers 10 to 30.
  return e.x >= r.x && e.x <= r.x + r.breite && e.y >= r.y && e.y <= r.y + r.hoehe;
}

void druecken(int n, const Mausevent& e) {
  kwTooltip_Timer(0);  // it would come while the answer waits for the user
  fokus_aendern(n);
  besuch_aendern(n);
  kw.ziehend = n;
  zustand_zeigen(n, KW_GEDRUECKT);
  // Comes last, so that focus, pointer and pressed look are settled before the application takes
  // over.
  kwRueckruf(n, kwRueckrufe.kwUserButton_Mausevent, e);
}

// With its number it is told when the pointer leaves.
void besuchen(int n) {
  besuch_aendern(n);
  // Moves arrive in numbers; without this test each would draw the button anew.
  if (element(n).zustand != KW_BESUCHT) zustand_zeigen(n, KW_BESUCHT);
}

void ueberfahren(int n) {
  // A pressed button keeps its look while the pointer moves, until the release.
  if (element(n).zustand == KW_GEDRUECKT) return;
  besuchen(n);
  kwTooltip_anfordern(n);
}

int kwButtonMausevent_ausfuehren(int n, Mausevent e) {
  if (!element(n).wort[AKTIV] || e.ereignis == MAUS_RUECKWAERTS) return 0;
  if (e.ereignis == MAUS_DRUECKEN) druecken(n, e);
  // The release can arrive with the pointer elsewhere, so its position decides the look.
  if (e.ereignis == MAUS_LOSLASSEN) getroffen(n, e) ? besuchen(n) : zustand_zeigen(n, KW_SICHTBAR);
  if (e.ereignis == MAUS_ZIEHEN) ueberfahren(n);
  if (e.ereignis == MAUS_VERLASSEN) zustand_zeigen(n, KW_SICHTBAR);
  return n;
}

// Losing the focus also ends the pressed look. Only the picture's word is listed in verweise,
// since AKTIV and TYP hold plain values.
constexpr Elementart buttonart = {.typ = KW_BUTTON,
                                  .zeichnen = kwButton_zeichnen,
                                  .maus = kwButtonMausevent_ausfuehren,
                                  .fokus_verloren = [](int n) { zustand_zeigen(n, KW_SICHTBAR); },
                                  .nur_ganz = true,
                                  .verweise = beschriftungsverweise};

}  // namespace

void kwButton_Grundflaeche_zeichnen(int zustand, int x, int y, int breite, int hoehe) {
  const Grundflaeche& f = grundflaechen[std::clamp<int>(zustand, KW_SICHTBAR, KW_GEDRUECKT) - 1];
  const int rechts = x + breite, unten = y + hoehe, mitte = y + hoehe / 2;
  // Smooth corners mix with what lies below. That must not be the face as it was, so the ground's colour comes first.
  kwFlaeche(static_cast<int>(bild_farbe(schirm(), x, y)), x, y, breite + 1, hoehe + 1);
  // Painted from the outside in: the smaller second shape leaves one pixel of the edge showing,
  // and its colour remains as the upper half of the sides. The loop below recolours their lower
  // half.
  rund_fuellen(f.rand, x, y, breite + 1, hoehe + 1, eckradius);
  rund_fuellen(static_cast<std::uint32_t>(f.seite_oben), x + 1, y + 1, breite - 1, hoehe - 1, eckradius - 1);
  for (const int spalte : {x + 1, rechts - 1}) kwFlaeche(f.seite_unten, spalte, mitte, 1, unten - mitte - 2);
  kwFlaeche(f.innen_oben, x + 3, y + 1, breite - 5, 1);
  kwFlaeche(f.innen_unten, x + 3, unten - 1, breite - 5, 1);
  // The two fields meet at mitte without gap or overlap. With a height of 22 the upper one has 9
  // lines from y + 2 and the lower one 10 from y + 11, ending just above the rim at y + 21.
  verlauf(f.oben, f.oben_bis, x + 2, y + 2, breite - 3, mitte - y - 2);
  verlauf(f.unten, f.unten_bis, x + 2, mitte, breite - 3, unten - mitte - 1);
}

int kwButton_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(buttonart, name, mutter);
  Element& e = element(n);
  e.wort[AKTIV] = 1;
  // The mother decides the first look, so a button in a menu bar starts out white.
  e.wort[TYP] = kwElementtyp_lesen(e.mutter) == KW_MENUBAR ? BUTTON_WEISS : BUTTON_ERHABEN;
  return n;
}

void kwButton_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_BUTTON, name, x, y, breite, hoehe);
}
void kwButton_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_BUTTON, name, rot, gruen, blau);
}
void kwButton_Text_setzen(std::string_view name, std::string_view text) { kwElement_Text_setzen(KW_BUTTON, name, text); }
void kwButton_Text_lesen(std::string_view name, char* text) { kwElement_Text_lesen(KW_BUTTON, name, text); }
void kwButton_Textposition_setzen(std::string_view name, int x, int y) { kwElement_Textposition_setzen(KW_BUTTON, name, x, y); }
void kwButton_Pixmap_setzen(std::string_view name, std::string_view pixmap, int x, int y) {
  kwElement_Pixmap_setzen(KW_BUTTON, name, pixmap, x, y);
}
void kwButton_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_BUTTON, name, flag); }

void kwButton_Typ_setzen(std::string_view name, int typ) {
  // Any other number becomes the raised type. The new look waits for the next drawing.
  if (Element* e = kwElement_suchen(KW_BUTTON, name))
    e->wort[TYP] = typ == BUTTON_WEISS || typ == BUTTON_HELLBLAU ? typ : BUTTON_ERHABEN;
}

void kwButton_aktivieren(std::string_view name, int flag) {
  Element* e = kwElement_suchen(KW_BUTTON, name);
  if (!e) return;
  e->wort[AKTIV] = flag != 0;
  // The min only lowers: pointed at or pressed falls back to normal, and a smaller value stays as
  // it is.
  if (!flag) e->zustand = std::min<int>(e->zustand, KW_SICHTBAR);  // it would not hear of the pointer leaving
}

void kwButton_Update(std::string_view name) { kwElement_Update(KW_BUTTON, name); }

}  // namespace korvex
