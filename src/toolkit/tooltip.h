// Tooltips: a text in a box beside the widget it explains, shown when the pointer rests there.
//
//   kwTooltip_erzeugen("TP_Ok", "BT_Ok");
//   kwTooltip_Text_setzen("TP_Ok", "die Eingabe wird gespeichert;und der Dialog geschlossen");  // ";" begins a new line
//
// A tooltip of a text box is one for each of its rows, so the box must have its size by then. The setters reach them all.
#pragma once

#include "toolkit/element.h"

namespace korvex {

void kwTooltip_erzeugen(std::string_view name, std::string_view erklaert);  // the widget it explains
void kwTooltip_Text_setzen(std::string_view name, std::string_view text);
void kwTooltips_aktivieren();  // all off, or on again

// For widgets that have one.
void kwTooltip_anfordern(int n);    // the pointer is on widget n: its first daughter, if that is a tooltip, shows after its delay
void kwTooltip_Timer(int tooltip);  // the same for a known one; 0 hides the one that is pending or shown
void kwTooltip_anzeigen();          // the delay is over

// Offered, and not called yet.
void kwTooltip_Zeit_setzen(std::string_view name, int millisekunden);  // until it shows, at first 500
void kwTooltip_Zeilenbreite(std::string_view name, int breite);        // longer lines are broken, at first 300
void kwTooltip_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);

}  // namespace korvex
