// Pixmaps: the small pictures of the interface, found by name.
//
//   kwPixmap_erzeugen_mit_char("Ok", ok_xpm);              // an XPM array
//   kwPixmap_erzeugen_mit_Pfaden("Haken", 20, 20, haken);  // shapes: as sharp on a 4K screen as on any other
//   kwPixmap_zeichnen(kwElementnummer_bestimmen(KW_PIXMAP, "Ok"), x, y);
//
//   constexpr Pfad haken[] = {{0x1F6FB5, 2.5f, "M4 10 L8 14 L16 5"}};  // later shapes cover earlier ones
#pragma once

#include <span>
#include <string>

#include "toolkit/element.h"

namespace korvex {

// The shapes stay with the caller.
int kwPixmap_erzeugen_mit_Pfaden(std::string_view name, int breite, int hoehe, std::span<const Pfad> pfade);
// A set of pictures, as one table.
struct Pixmapzeile {
  const char* name;
  int breite, hoehe;
  std::span<const Pfad> pfade;
};
void kwPixmaps_erzeugen(std::span<const Pixmapzeile> zeilen);
int kwPixmapbreite_lesen(int pixmap);  // 0 for no pixmap
int kwPixmaphoehe_lesen(int pixmap);
void kwPixmap_zeichnen(int pixmap, int x, int y);

// Check boxes, radio buttons, expanders and slider parts, with the names that their widgets ask for:
//   Checkbutton_ohne_inaktiv   Checkbutton_mit_inaktiv   Checkbutton_ohne_aktiv   Checkbutton_mit_aktiv   13 x 13
//   Radiobutton_ohne_inaktiv   Radiobutton_mit_inaktiv   Radiobutton_ohne_aktiv   Radiobutton_mit_aktiv   13 x 13
//   Checkbox_ohne              Checkbox_mit              (tree)                                           13 x 13
//   Plus                       Minus                     (tree)                                            9 x 9
//   Slider_inaktiv             Slider_aktiv              (knob)                                           11 x 19
//   Slider_Minus_inaktiv       Slider_Minus_aktiv        Slider_Plus_inaktiv      Slider_Plus_aktiv       18 x 18
void kwView_StandardPixmap_erzeugen();

// Offered, and not called yet.
void kwPixmap_Transparenzfarbe_setzen(std::string_view name, int rot, int gruen, int blau);

// An XPM array with colours "c #RRGGBB" and "c None"; with any other there is no pixmap (0).
int kwPixmap_erzeugen_mit_char(std::string_view name, const char* const* xpm);
int kwPixmap_erzeugen_mit_Datei(std::string_view name, const std::string& pfad);  // the same array as C source; 0: it is none

}  // namespace korvex
