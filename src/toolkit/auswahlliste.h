// Combo boxes: a text and the list that it is chosen from.
//
//   kwCombobox_erzeugen("CX_Ebene", "CO_Dialog");
//   kwCombobox_Abmessungen_setzen("CX_Ebene", 10, 10, 100, 22);
//   kwCombobox_Text_setzen("CX_Ebene", "x");
//   kwComboboxItem_erzeugen("CI_X", "CX_Ebene");
//   kwComboboxItem_Text_setzen("CI_X", "x");
//
//   kwCombobox_Entry_zuweisen("CX_Ebene", "EY_Ebene");  // the text can also be typed; "" takes the entry away again
//
// kwUserCombobox_Text_geaendert follows a choice.
#pragma once

#include "toolkit/element.h"

namespace korvex {

enum Comboboxtyp { COMBOBOX_ERHABEN = 1, COMBOBOX_WEISS = 2 };  // in a menu bar 2 from the start, else 1

int kwCombobox_erzeugen(std::string_view name, std::string_view mutter);
void kwCombobox_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwCombobox_Text_setzen(std::string_view name, std::string_view text);
void kwCombobox_Sichtbarkeit_setzen(std::string_view name, int flag);
void kwCombobox_Typ_setzen(std::string_view name, int typ);
void kwCombobox_Entry_zuweisen(std::string_view name, std::string_view entry);
int kwCombobox_Entry_aktiv(std::string_view name);
void kwCombobox_Update(std::string_view name);

int kwComboboxItem_erzeugen(std::string_view name, std::string_view combobox);
void kwComboboxItem_Text_setzen(std::string_view name, std::string_view text);
void kwComboboxItem_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwComboboxItem_aktivieren(std::string_view name, int flag);  // 0: it is left out of the list

// Offered, and not called yet.
void kwCombobox_Text_lesen(std::string_view name, char* text);
void kwCombobox_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);  // kept, but not drawn
int kwCombobox_Sichtbarkeit_lesen(std::string_view name);
int kwCombobox_Itemanzahl_lesen(std::string_view name);
void kwCombobox_Itemname_lesen(std::string_view name, int nummer, char* text);  // the first one is 1
void kwComboboxItem_Text_lesen(std::string_view name, char* text);

}  // namespace korvex
