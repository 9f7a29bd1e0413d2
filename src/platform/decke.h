// What lies over everything for a while, the 3D view too: menus, lists, tooltips. It has a picture and a window of its own, so
// that nothing behind it is drawn anew when it goes.
//
//   decke_beginnen();                    // schirm() is that picture now; what was there before has gone
//   decke_belegen({200, 60, 120, 300});  // this part of it lies over the window
//   bild_fuellen(schirm(), ...);         // in the coordinates of the window
//   decke_beenden();
#pragma once

#include "platform/bild.h"

namespace korvex {

void decke_beginnen();
void decke_belegen(Rechteck r);
void decke_beenden();
void decke_auflegen(Bild& bild);  // onto a picture of the window, as the user sees it

}  // namespace korvex
