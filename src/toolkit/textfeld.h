// Text boxes: many lines that the application fills and reads one by one and the user edits as a whole.
//
//   kwTextbox_erzeugen("TB_Tabelle", "CO_Dialog");
//   kwTextbox_Abmessungen_setzen("TB_Tabelle", 10, 10, 200, 108);  // six rows to be seen, and they stay six
//   kwTextbox_Zeilen_loeschen("TB_Tabelle", 1, textende);
//   kwTextbox_Zeile_einfuegen("TB_Tabelle", textende, "0.0 1.5");
//   kwTextbox_Update("TB_Tabelle");
//
// Lines count from 1. Their type decides what may be typed, see toolkit/tastenfilter.h.
#pragma once

#include "toolkit/element.h"

namespace korvex {

constexpr int textende = 1000000000;  // as the number of a line: behind the last one

int kwTextbox_erzeugen(std::string_view name, std::string_view mutter);
void kwTextbox_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwTextbox_Typ_setzen(std::string_view name, int typ);

// A line before the present line `nummer`. A box whose only line was emptied by the user counts as empty. The box is not
// drawn. Returns the row that the box now holds for the current one.
int kwTextbox_Zeile_einfuegen(std::string_view name, int nummer, std::string_view text);
void kwTextbox_Zeilen_anfuegen(std::string_view name, std::span<const std::string> zeilen);  // however many, at once
void kwTextbox_Zeilen_loeschen(std::string_view name, int von, int bis);
int kwTextbox_Zeilenanzahl(std::string_view name);
void kwTextbox_Zeile_lesen(std::string_view name, int nummer, char* text);

void kwTextbox_Eingabe_abschliessen(std::string_view name);  // no cursor, no selection
void kwTextbox_Update(std::string_view name);                // the same, and drawn

// One row of a table: blanks up to the next tab stop, then the second text. It stays within the line of a text box.
void kwText_mit_Tabulator_zusammensetzen(char* text, std::string_view zweiter);

// Offered, and not called yet.
void kwTextbox_Sichtbarkeit_setzen(std::string_view name, int flag);
int kwTextbox_Zeilennummer(std::string_view name);  // the line that was edited, pressed or inserted last

}  // namespace korvex
