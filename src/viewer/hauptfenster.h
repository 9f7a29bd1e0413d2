// The main window: menu bar, tree or open dialog on the left, the 3D area on the right.
//
//   hauptfenster_erzeugen(1000, 800);   // every widget, every dialog; the size is that of the 3D area
//   kwView_starten(0);                  // until the window is closed
#pragma once

#include <string>

#include "viewer/sprache.h"

namespace korvex {

void hauptfenster_erzeugen(int breite, int hoehe);

// The button of the OK bar, with a text in the user's language; an empty one is that of a bar at rest.
void speicherknopf_beschriften(Text text);

void programm_beenden(int);  // asks first

void nach_dem_start_melden(std::string text);  // a message about something that was read before there was a window

}  // namespace korvex
