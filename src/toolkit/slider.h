// Sliders: a knob on a track from 0 to 100, with buttons for steps when there is a step.
//
//   kwSlider_erzeugen("SL_Ebene", "CO_Dialog");            // stands at 50
//   kwSlider_Abmessungen_setzen("SL_Ebene", 10, 10, 150, 26);
//   kwSlider_Button_setzen("SL_Ebene", 10);
//
// kwUserSlider_Schieberevent follows every change by the mouse.
#pragma once

#include "toolkit/element.h"

namespace korvex {

int kwSlider_erzeugen(std::string_view name, std::string_view mutter);
void kwSlider_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwSlider_Button_setzen(std::string_view name, int schritt);  // at most 50; 0: no buttons
int kwSlider_Schieberposition_lesen(std::string_view name);

// Offered, and not called yet.
void kwSlider_Sichtbarkeit_setzen(std::string_view name, int flag);
void kwSlider_Schieberposition_setzen(std::string_view name, int lage);

}  // namespace korvex
