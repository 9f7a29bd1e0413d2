// Labels: a text, a picture or both. They take no part in the mouse's way: it reaches what lies behind them.
//
//   kwLabel_erzeugen("LB_Kraft", "CO_Dialog");
//   kwLabel_Abmessungen_setzen("LB_Kraft", 10, 10, -200, 20);  // as wide as its text needs, at most 200
//   kwLabel_Textposition_setzen("LB_Kraft", 0, 15);            // left end and bottom line
//   kwLabel_Text_setzen("LB_Kraft", "Kraft in N");
#pragma once

#include "toolkit/element.h"

namespace korvex {

int kwLabel_erzeugen(std::string_view name, std::string_view mutter);
void kwLabel_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwLabel_Text_setzen(std::string_view name, std::string_view text);
void kwLabel_Textposition_setzen(std::string_view name, int x, int y);

// Offered, and not called yet.
void kwLabel_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwLabel_Pixmap_setzen(std::string_view name, std::string_view pixmap, int x, int y);  // an unknown one: no picture
void kwLabel_Sichtbarkeit_setzen(std::string_view name, int flag);

}  // namespace korvex
