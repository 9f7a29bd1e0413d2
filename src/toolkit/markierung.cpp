// Radio and check buttons: an indicator that the mouse sets, and a text that it does not reach.
#include <algorithm>
#include <cstdlib>
#include <utility>

#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/button.h"
#include "toolkit/farben.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"

namespace korvex {

namespace {

enum { GESETZT };

// The text begins 20 points in and 5 more stay free behind it.
constexpr int text_x = 20, breite_neben_text = 25;
constexpr int halbe_texthoehe = texthoehe / 2;

// The width that was set is only an upper limit: a text of 60 makes the button 85 wide with breite
// 200, but 70 with breite 70. abs makes a negative breite count by its size.
int textbreite_anpassen(int n) {
  return std::min(kwTextbreite(element(n).text) + breite_neben_text, std::abs(element(n).breite));
}

void zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  const Element& e = element(n);
  const int mitte = z.y + z.hoehe / 2;
  kwVordergrund(e.farbe);
  // The ground is filled first, or the former indicator and text would show through the new ones.
  kwViereck(1, z.links, z.y, z.rechts - z.links, z.hoehe);
  // Gives for example Radiobutton_mit_inaktiv. The parts must match the names in the table of
  // standard pixmaps; every state but KW_SICHTBAR takes an _aktiv picture.
  const std::string bild = std::string(e.typ == KW_RADIOBUTTON ? "Radiobutton" : "Checkbutton") +
                           (e.wort[GESETZT] ? "_mit" : "_ohne") + (e.zustand == KW_SICHTBAR ? "_inaktiv" : "_aktiv");
  bild_ganz_zeichnen(kwElementnummer_suchen(KW_PIXMAP, bild), z.x + 2, mitte - halbe_texthoehe, z);
  kwVordergrund(FARBE_SCHWARZ);
  kwText_zeichnen(z.x + text_x, mitte + halbe_texthoehe - 2, e.text, z.links, z.rechts);
}

// Only a field near the left edge counts: x from r.x + 2 to r.x + texthoehe + 2, and y at most
// halbe_texthoehe from the middle.
bool getroffen(int n, const Mausevent& e) {
  const Rechteck r = kwElementposition_bestimmen(n);
  return e.x > r.x + 1 && e.x <= r.x + texthoehe + 2 && std::abs(e.y - (r.y + r.hoehe / 2)) <= halbe_texthoehe;
}

// Takes the mark from the others in the same mother; returns those that had it.
std::vector<int> allein_markieren(int n) {
  std::vector<int> vorher;
  const int mutter = element(n).mutter;
  // Without a mother no sisters are searched, so such a button takes the mark from no other.
  // std::exchange clears the mark and tells whether it was there.
  for (int t = mutter ? kwElementtochter_lesen(mutter) : 0; t; t = kwElementschwester_lesen(t))
    if (t != n && element(t).typ == KW_RADIOBUTTON && std::exchange(element(t).wort[GESETZT], 0)) vorher.push_back(t);
  element(n).wort[GESETZT] = 1;
  return vorher;
}

void druecken(int n) {
  Element& e = element(n);
  const bool radio = e.typ == KW_RADIOBUTTON;
  // Pressing a marked radio button again neither unmarks it nor leads to a callback.
  if (radio && e.wort[GESETZT]) return;
  if (radio)
    for (const int t : allein_markieren(n)) kwElement_zeichnen(t);
  else
    e.wort[GESETZT] = !e.wort[GESETZT];
  fokus_aendern(n);
  kwTooltip_Timer(0);
  kwElement_zeichnen(n);
  // Comes last, so the application already reads the new mark when it is called.
  kwRueckruf(n, radio ? kwRueckrufe.kwUserRadiobutton_Markierevent : kwRueckrufe.kwUserCheckbutton_Checkevent);
}

void ueberfahren(int n) {
  // Only the step from KW_SICHTBAR changes the look; further moves over the indicator just ask for
  // the tooltip.
  if (element(n).zustand == KW_SICHTBAR) {
    besuch_aendern(n);
    zustand_zeigen(n, KW_BESUCHT);
  }
  kwTooltip_anfordern(n);
}

void verlassen(int n) {
  zustand_zeigen(n, KW_SICHTBAR);
  kwTooltip_Timer(0);
}

int maus(int n, Mausevent e) {
  const bool verlaesst = e.ereignis == MAUS_VERLASSEN;
  // Leaving passes without the hit test, as the pointer may then be anywhere. Any other event must
  // be a press or a move on the indicator, else the result is 0.
  if (!verlaesst && ((e.ereignis != MAUS_DRUECKEN && e.ereignis != MAUS_ZIEHEN) || !getroffen(n, e))) return 0;
  if (verlaesst)
    verlassen(n);
  else if (e.ereignis == MAUS_DRUECKEN)
    druecken(n);
  else
    ueberfahren(n);
  return n;
}

constexpr Elementart radiobuttonart = {
    .typ = KW_RADIOBUTTON, .zeichnen = zeichnen, .maus = maus, .breite = textbreite_anpassen, .nur_ganz = true};
constexpr Elementart checkbuttonart = {
    .typ = KW_CHECKBUTTON, .zeichnen = zeichnen, .maus = maus, .breite = textbreite_anpassen, .nur_ganz = true};

int lesen(int typ, std::string_view name) {
  const Element* e = kwElement_suchen(typ, name);
  return e ? e->wort[GESETZT] : 0;
}

}  // namespace

int kwRadiobutton_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(radiobuttonart, name, mutter);
  element(n).farbe = FARBE_WEISS;
  // The newest button takes the mark, so a group has one from the start. To begin with another,
  // kwRadiobutton_Markierung_setzen has to follow the last creation.
  allein_markieren(n);
  return n;
}

void kwRadiobutton_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_RADIOBUTTON, name, x, y, breite, hoehe);
}
void kwRadiobutton_Text_setzen(std::string_view name, std::string_view text) {
  kwElement_Text_setzen(KW_RADIOBUTTON, name, text);
}
void kwRadiobutton_Sichtbarkeit_setzen(std::string_view name, int flag) {
  kwElement_Sichtbarkeit_setzen(KW_RADIOBUTTON, name, flag);
}
// Moves the mark without a callback and without drawing the buttons concerned.
void kwRadiobutton_Markierung_setzen(std::string_view name) {
  if (const int n = kwElementnummer_suchen(KW_RADIOBUTTON, name)) allein_markieren(n);
}
int kwRadiobutton_Markierung_lesen(std::string_view name) { return lesen(KW_RADIOBUTTON, name); }

int kwCheckbutton_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(checkbuttonart, name, mutter);
  element(n).farbe = FARBE_WEISS;
  return n;
}

void kwCheckbutton_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_CHECKBUTTON, name, x, y, breite, hoehe);
}
void kwCheckbutton_Text_setzen(std::string_view name, std::string_view text) {
  kwElement_Text_setzen(KW_CHECKBUTTON, name, text);
}
void kwCheckbutton_Sichtbarkeit_setzen(std::string_view name, int flag) {
  kwElement_Sichtbarkeit_setzen(KW_CHECKBUTTON, name, flag);
}
void kwCheckbutton_Checkbox_setzen(std::string_view name, int flag) {
  if (Element* e = kwElement_suchen(KW_CHECKBUTTON, name)) e->wort[GESETZT] = flag != 0;
}
int kwCheckbutton_Checkbox_lesen(std::string_view name) { return lesen(KW_CHECKBUTTON, name); }

}  // namespace korvex
