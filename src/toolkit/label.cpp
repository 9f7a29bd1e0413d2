/*
 * Implements the label as an `Elementart` with a drawing and a width function but no mouse
 * function; the setters pass on to the general ones with the type KW_LABEL. A redraw fills the
 * label's rectangle with its own colour and then puts the caption on it.
 */
#include "toolkit/label.h"

#include <algorithm>
#include <cstdlib>

#include "toolkit/bedienung.h"

namespace korvex {

namespace {

constexpr int luft = 10;  // beside the text of a label that is as wide as it needs

int kwLabel_Textbreite_anpassen(int n) {
  const Element& e = element(n);
  // A negative width is an upper limit: with -200, a text of 90 points gives 100, one of 250 gives
  // 200.
  return e.breite >= 0 ? e.breite : std::min(kwTextbreite(e.text) + luft, -e.breite);
}

void kwLabel_zeichnen(int n) {
  const Zeichnung z(n);
  // Cut at the top, a label is left out altogether.
  if (!z.sichtbar || z.kanten & KANTE_OBEN) return;
  kwVordergrund(element(n).farbe);
  kwViereck(1, z.links, z.y, z.rechts - z.links, z.hoehe);
  beschriftung_zeichnen(n, z);
}

constexpr Elementart labelart = {
    .typ = KW_LABEL, .zeichnen = kwLabel_zeichnen, .breite = kwLabel_Textbreite_anpassen, .verweise = beschriftungsverweise};

}  // namespace

int kwLabel_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(labelart, name, mutter);
  // The mother's colour is copied once, so recolouring her later leaves the label as it is.
  if (element(n).mutter) element(n).farbe = element(element(n).mutter).farbe;
  return n;
}

void kwLabel_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_LABEL, name, x, y, breite, hoehe);
}
void kwLabel_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_LABEL, name, rot, gruen, blau);
}
void kwLabel_Text_setzen(std::string_view name, std::string_view text) { kwElement_Text_setzen(KW_LABEL, name, text); }
void kwLabel_Textposition_setzen(std::string_view name, int x, int y) { kwElement_Textposition_setzen(KW_LABEL, name, x, y); }
void kwLabel_Pixmap_setzen(std::string_view name, std::string_view pixmap, int x, int y) {
  kwElement_Pixmap_setzen(KW_LABEL, name, pixmap, x, y);
}
void kwLabel_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_LABEL, name, flag); }

}  // namespace korvex
