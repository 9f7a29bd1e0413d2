/*
 * Stores and draws the text and picture that controls have in common, at places counted from the
 * control's own corner, and redraws a control whose state changes.
 */
#include "toolkit/bedienung.h"

#include "toolkit/farben.h"
#include "toolkit/pixmap.h"

namespace korvex {

void kwElement_Textposition_setzen(int typ, std::string_view name, int x, int y) {
  Element* e = kwElement_suchen(typ, name);
  if (!e) return;
  e->wort[TEXT_X] = x;
  e->wort[TEXT_Y] = y;
}

void kwElement_Pixmap_setzen(int typ, std::string_view name, std::string_view pixmap, int x, int y) {
  Element* e = kwElement_suchen(typ, name);
  if (!e) return;
  e->wort[BILDVERWEIS] = kwElementnummer_suchen(KW_PIXMAP, pixmap);
  e->wort[BILD_X] = x;
  e->wort[BILD_Y] = y;
}

void bild_ganz_zeichnen(int pixmap, int x, int y, const Zeichnung& z) {
  // A picture that does not fit between the visible sides is dropped only if kanten names the left
  // or right edge; otherwise it may jut out.
  const bool ganz = x >= z.links && x + kwPixmapbreite_lesen(pixmap) < z.rechts;
  if (ganz || !(z.kanten & (KANTE_LINKS | KANTE_RECHTS))) kwPixmap_zeichnen(pixmap, x, y);
}

void beschriftung_zeichnen(int n, const Zeichnung& z) {
  const Element& e = element(n);
  bild_ganz_zeichnen(kwElementverweis_lesen(n, BILDVERWEIS), z.x + e.wort[BILD_X], z.y + e.wort[BILD_Y], z);
  kwVordergrund(FARBE_SCHWARZ);
  kwText_zeichnen(z.x + e.wort[TEXT_X], z.y + e.wort[TEXT_Y], e.text, z.links, z.rechts);
}

void zustand_zeigen(int n, int zustand) {
  // A hidden control stays hidden, even if a release or a leaving pointer is reported late.
  if (element(n).zustand == KW_VERBORGEN) return;
  element(n).zustand = zustand;
  if (kwElement_angezeigt(n)) kwElement_zeichnen(n);
}

}  // namespace korvex
