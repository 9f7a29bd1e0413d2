// Records of the journal about conditions whose values are written beside what they are applied to.
//
//   {2730, n, element, -wall, -wall, element, -wall}      W=2.5, Wanddruck aufzeichnen
//
// Conditions are named by their index, or by minus their index behind the node or element that carries them. Each function
// draws one record with the pen that its row has set.
#pragma once

#include "graphics/eintrag.h"

namespace korvex {

void neue_gleichung_zeichnen(const Eintrag& e);      // {2330, n, -, node, -, -, node, -, -, node, ...}
void gleichungen_zeichnen(const Eintrag& e);         // 2340, and 2350 with their terms
void stroemungsgroessen_zeichnen(const Eintrag& e);  // 2620
void waende_zeichnen(const Eintrag& e);              // 2730
void neue_fsi_kopplungen_zeichnen(
    const Eintrag& e);                           // 2900: {node, -, -, -, partner, -, partner, -, partner, -, partner, -} each
void fsi_kopplungen_zeichnen(const Eintrag& e);  // {2920, n, -, -condition, ...}

}  // namespace korvex
