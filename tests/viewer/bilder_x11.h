// The program's window on a screen without a monitor.
#pragma once

#include "platform/bild.h"

namespace korvex {

bool bildschirm_bereitstellen(const char* groesse);  // "1280x1024x24"; for the rest of the process
bool fenster_in_ruhe();                              // the server has done everything and reports nothing more
Bild fenster_aufnehmen();                            // as it stands on the screen, with the 3D view and open menus

}  // namespace korvex
