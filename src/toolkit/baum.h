// Tree views: a hierarchy of items, each with a text and, if wanted, a check box and a picture.
//
//   kwTreeview_erzeugen("TV_Strukturbaum", "CO_Strukturbaum");       // in a container that scrolls
//   kwTreeviewItem_erzeugen("TI_Knotenset", "TV_Strukturbaum");
//   kwTreeviewItem_Text_setzen("TI_Knotenset", "Knotenset");
//   kwTreeviewItem_erzeugen("TI_Kset_Rand", "TI_Knotenset");
//   kwTreeviewItem_Checkbox_setzen("TI_Kset_Rand", CHECKBOX_OHNE);
//   kwTreeview_Update("TV_Strukturbaum");                            // once, after all changes
//
// kwUserTreeviewItem_Mausevent tells of a press on an item, kwUserTreeviewItem_Checkevent of one on its check box. A menu
// that is then opened with kwMenuItem_aufrufen stands beside the item.
#pragma once

#include "toolkit/element.h"

namespace korvex {

enum Checkbox { CHECKBOX_KEINE = 0, CHECKBOX_OHNE = 1, CHECKBOX_MIT = 2 };

int kwTreeview_erzeugen(std::string_view name, std::string_view mutter);
void kwTreeview_Update(std::string_view name);

int kwTreeviewItem_erzeugen(std::string_view name, std::string_view mutter);
void kwTreeviewItem_Text_setzen(std::string_view name, std::string_view text);
void kwTreeviewItem_Expandieren_setzen(std::string_view name, int flag);
void kwTreeviewItem_Checkbox_setzen(std::string_view name, int zustand);
int kwTreeviewItem_Checkbox_lesen(std::string_view name);
void kwTreeviewItem_Pixmap_setzen(std::string_view name, std::string_view pixmap);

// Offered, and not called yet.
void kwTreeviewItem_Text_lesen(std::string_view name, char* text);
void kwTreeviewItem_Schriftfarbe_setzen(std::string_view name, int grau);  // greyed, its check box stays as it is
int kwTreeviewItem_Schriftfarbe_lesen(std::string_view name);
int kwTreeviewItem_Toechteranzahl(std::string_view name);
void kwTreeviewItem_Tochtername(std::string_view name, int nummer, char* text);  // the first one is 1
void kwTreeviewItem_Tochtertext(std::string_view name, int nummer, char* text);
void kwTreeviewItem_Update(std::string_view name);

}  // namespace korvex
