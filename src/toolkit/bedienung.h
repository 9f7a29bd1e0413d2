// What buttons, labels and the other controls have in common: a text and a picture at fixed places, and a state that shows.
//
//   enum { AKTIV = BESCHRIFTUNG, TYP };  // a type's own words come behind these
//   kwElement_Textposition_setzen(KW_LABEL, "LB_Kraft", 0, 15);
//   beschriftung_zeichnen(n, Zeichnung(n));
#pragma once

#include "toolkit/zeichnen.h"

namespace korvex {

enum Beschriftungswort { TEXT_X, TEXT_Y, BILDVERWEIS, BILD_X, BILD_Y, BESCHRIFTUNG };
constexpr unsigned beschriftungsverweise = 1u << BILDVERWEIS;

void kwElement_Textposition_setzen(int typ, std::string_view name, int x, int y);
void kwElement_Pixmap_setzen(int typ, std::string_view name, std::string_view pixmap, int x, int y);

void beschriftung_zeichnen(int n, const Zeichnung& z);
void bild_ganz_zeichnen(int pixmap, int x, int y, const Zeichnung& z);  // not at all when it is cut on the left or right

// Changes the look of a control, unless it was hidden meanwhile; drawn only where everything around it is shown, too.
void zustand_zeigen(int n, int zustand);

}  // namespace korvex
