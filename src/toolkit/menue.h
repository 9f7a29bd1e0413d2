// Menu bars and menus.
//
//   kwMenubar_erzeugen("MB_Menubar", "Fenster");
//   kwMenubar_Abmessungen_setzen("MB_Menubar", 5, 5, 3000, 50);
//   kwMenubar_Orientierung_setzen("MB_Menubar", MENUBAR_REIHE | MENUBAR_UMBRUCH);
//   kwMenuItem_erzeugen("MI_Datei", "MB_Menubar");        // in the bar: a picture and an arrow, or a text
//   kwMenuItem_Abmessungen_setzen("MI_Datei", 1, 1, 50, 34);
//   kwMenuItem_erzeugen("MI_Geometrie", "MI_Datei");      // a row of its menu
//   kwMenuItem_Text_setzen("MI_Geometrie", "Geometrie");
//   kwMenuItem_erzeugen("MI_Einlesen", "MI_Geometrie");   // a row of the submenu, and so on
//
//   kwMenuItem_erzeugen("MI_Knoten", "");                 // without a mother: a context menu
//   kwMenuItem_aufrufen("MI_Knoten");                     // opens it at the pointer
//
// kwUserMenuItem_ausgewaehlt tells which item was chosen. A menu lies over everything, the 3D view too.
#pragma once

#include "toolkit/element.h"

namespace korvex {

enum Menubarorientierung { MENUBAR_REIHE = 1, MENUBAR_UMBRUCH = 4 };  // side by side; in as many rows as it takes

int kwMenubar_erzeugen(std::string_view name, std::string_view mutter);
void kwMenubar_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwMenubar_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwMenubar_Orientierung_setzen(std::string_view name, int orientierung);
void kwMenubar_Update(std::string_view name);  // after something in it was shown or hidden: the window is laid out anew

bool ist_item(int n);  // the number of a menu item; tooltips have the same type
int kwMenuItem_erzeugen(std::string_view name, std::string_view mutter);
void kwMenuItem_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwMenuItem_Text_setzen(std::string_view name, std::string_view text);
void kwMenuItem_Pixmap_setzen(std::string_view name, std::string_view pixmap, int x, int y);  // an unknown one: no picture
void kwMenuItem_aktivieren(std::string_view name, int flag);                                  // 0: it is left out of its menu
void kwMenuItem_aufrufen(std::string_view name);

// Offered, and not called yet.
void kwMenuItem_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwMenuItem_Text_lesen(std::string_view name, char* text);
void kwMenuItem_Textposition_setzen(std::string_view name, int x, int y);

}  // namespace korvex
