// Entries: one line of text that the user edits. Its type decides what may be typed, see toolkit/tastenfilter.h.
//
//   kwEntry_erzeugen("EY_Kraft", "CO_Dialog");
//   kwEntry_Abmessungen_setzen("EY_Kraft", 10, 10, 100, 22);
//   kwEntry_Typ_setzen("EY_Kraft", 26);                        // one decimal number with a sign
//   kwEntry_Text_setzen("EY_Kraft", "-12.5");
//
// kwUserEntry_Text_geaendert follows every change by the user, kwUserEntry_Returnevent the Return key, kwUserEntry_abgelehnt a
// character that the entry doesn't take. Where one can only part two numbers a blank comes in its place: "1;2".
//
// The rows of a text box are entries that stand in it. The box is told of them through its own Elementart, always with the
// number of the row: `taste` after every key with its code (toolkit/tastenfilter.h), `fokus_verloren` when the row is left.
#pragma once

#include "toolkit/element.h"

namespace korvex {

enum Entrywort {
  ENTRY_ANFANG,   // where in the text the letter at the left edge begins
  ENTRY_CURSOR,   // and the one that the caret stands before; -1 none
  ENTRY_AUSWAHL,  // the other end of the selection; -1: nothing is selected
  ENTRY_TYP,      // Eingabetyp; a text box has its own in the same word, and it holds for the rows
  ENTRY_WEITERE,  // of a row: where the box has lines that are not to be seen, WEITERE_DARUEBER or WEITERE_DARUNTER; 0 nowhere
};
enum { WEITERE_DARUEBER = 1, WEITERE_DARUNTER = 2 };
constexpr int entrylaenge = 255;     // typing stops here
constexpr int tabulatorbreite = 60;  // points

int kwEntry_erzeugen(std::string_view name, std::string_view mutter);
void kwEntry_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwEntry_Text_setzen(std::string_view name, std::string_view text);
void kwEntry_Sichtbarkeit_setzen(std::string_view name, int flag);
void kwEntry_Typ_setzen(std::string_view name, int typ);
void kwEntry_Update(std::string_view name);

int kwEntryMausevent_ausfuehren(int n, Mausevent e);
void kwEntry_Key_einfuegen(int n, int taste);  // a virtual key; + 256 when it is let go
void kwEntry_Buchstabe_einfuegen(int n, unsigned buchstabe);
void kwEntry_blinken(int n);  // it has refused a key and shows it for a moment; 0: the moment is over
void kwEntry_in_Zwischenablage(int n);
void kwEntry_aus_Zwischenablage(int n);

// Offered, and not called yet.
void kwEntry_Text_lesen(std::string_view name, char* text);

}  // namespace korvex
