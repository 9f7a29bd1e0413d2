// Records of the journal about CAD geometry: what is to be made, moved, shown or deleted.
//
//   {8000, n, face, 2, curve, 3}      Ebene ... Linienlaenge: 12.5
//
// Each function draws one record with the pen that its row has set.
#pragma once

#include "graphics/eintrag.h"

namespace korvex {

void neue_linie_zeichnen(const Eintrag& e);      // 7010 to 7030
void neue_flaeche_zeichnen(const Eintrag& e);    // 7110 to 7140
void bauteilwechsel_zeichnen(const Eintrag& e);  // 7310: faces as their component sees them
void bauteillage_zeichnen(const Eintrag& e);     // 8210: a component at its new place
void geometrieinfo_zeichnen(const Eintrag& e);   // 8000

}  // namespace korvex
