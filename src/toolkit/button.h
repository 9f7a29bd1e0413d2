// Buttons, radio buttons and check buttons.
//
//   kwButton_erzeugen("BT_Ok", "CO_Dialog");
//   kwButton_Abmessungen_setzen("BT_Ok", 10, 10, 205, 25);
//   kwButton_Text_setzen("BT_Ok", "Eingabe speichern");
//   kwButton_Textposition_setzen("BT_Ok", 45, 18);  // left end and bottom line
//   kwButton_Pixmap_setzen("BT_Ok", "Ok", 25, 7);   // top left corner
//
// kwUserButton_Mausevent tells of a press at once, not when the button is let go. The radio buttons in one mother are a
// group: one of them is marked, at first the one that was created last. Radio and check buttons are as wide as their
// text needs, at most as given.
#pragma once

#include "toolkit/element.h"

namespace korvex {

enum Buttontyp { BUTTON_ERHABEN = 1, BUTTON_WEISS = 2, BUTTON_HELLBLAU = 3 };  // in a menu bar 2 from the start, else 1

int kwButton_erzeugen(std::string_view name, std::string_view mutter);
void kwButton_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwButton_Text_setzen(std::string_view name, std::string_view text);
void kwButton_Textposition_setzen(std::string_view name, int x, int y);
void kwButton_Pixmap_setzen(std::string_view name, std::string_view pixmap, int x, int y);  // an unknown one: no picture
void kwButton_Sichtbarkeit_setzen(std::string_view name, int flag);
void kwButton_Typ_setzen(std::string_view name, int typ);
void kwButton_Update(std::string_view name);

// The raised face, also of a combo box. Its round corners show the colour of what it stands on.
void kwButton_Grundflaeche_zeichnen(int zustand, int x, int y, int breite, int hoehe);

int kwRadiobutton_erzeugen(std::string_view name, std::string_view mutter);
void kwRadiobutton_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwRadiobutton_Markierung_setzen(std::string_view name);  // and takes the mark from the others of its group
int kwRadiobutton_Markierung_lesen(std::string_view name);

int kwCheckbutton_erzeugen(std::string_view name, std::string_view mutter);
void kwCheckbutton_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwCheckbutton_Text_setzen(std::string_view name, std::string_view text);
void kwCheckbutton_Sichtbarkeit_setzen(std::string_view name, int flag);
void kwCheckbutton_Checkbox_setzen(std::string_view name, int flag);
int kwCheckbutton_Checkbox_lesen(std::string_view name);

// Offered, and not called yet.
void kwButton_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);  // kept, but not drawn
void kwButton_Text_lesen(std::string_view name, char* text);
void kwButton_aktivieren(std::string_view name, int flag);  // 0: it ignores the mouse
void kwRadiobutton_Text_setzen(std::string_view name, std::string_view text);
void kwRadiobutton_Sichtbarkeit_setzen(std::string_view name, int flag);

}  // namespace korvex
