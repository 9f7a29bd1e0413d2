// Widgets from tables: the rows of dialogs, of the main window and of every menu.
#pragma once

#include <string>

#include "viewer/dialog.h"

namespace korvex {

// `mutter` takes the rows that name none. A button without a text shows the picture that has its name: BT_Lupe, "Lupe".
void teile_erzeugen(std::span<const Dialogteil> teile, Text mutter, Text (*sprache)(Text));

// A menu item, or a whole context menu when it has no mother.
struct Menuezeile {
  Text name, mutter, text;
  unsigned merkmale = 0;  // Partnermerkmal; what stands in a menu that is left out goes with it
};
void menue_erzeugen(std::span<const Menuezeile> zeilen);

// Items without a row in `befehle` are left out of their menus, and submenus without an item.
void menues_bereinigen();
bool menue_brauchbar(int item);

// Radio buttons from y on, one below the other. What belongs to the marked one unfolds below it:
//
//   ( ) Vollkreis
//   (o) Hohlkreis
//         Radius: [____]
//   ( ) allgemein
//
// Returns where the next widget can stand.
struct Klappzeile {
  Text radio, tafel = {};
};
int aufklappen(std::span<const Klappzeile> zeilen, int y = 0);

std::string text_lesen(Text widget);                // of an entry or a combo box
std::string boxzeile_anlegen(Text box, Text text);  // one more line in the list of a combo box; its name

}  // namespace korvex
