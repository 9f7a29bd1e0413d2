// The 3D view: a child window with an OpenGL context that is current for the whole run.
//
//   if (gl_oeffnen({250, 49, 980, 761})) ...   // points in the main window; false: the program runs without a 3D view
//   ... OpenGL calls (platform/gl_befehle.h) ...
//   gl_tauschen();                             // shows the finished frame
#pragma once

#include "platform/bild.h"

namespace korvex {

bool gl_oeffnen(Rechteck lage);
bool gl_bereit();
void gl_lage(Rechteck lage);
void gl_tauschen();
bool gl_lesen(Bild& bild);  // the frame being drawn, pixel by pixel

}  // namespace korvex
