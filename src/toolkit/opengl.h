// The 3D view in the widget tree: it fills the container it was created in. What it shows is drawn by the application,
// see kwUserOpenGL_* in toolkit/ansicht.h. Its size and the mouse come in points, like everything else; only OpenGL itself
// counts pixels:
//
//   const int s = anzeige_massstab();  // platform/fenster.h
//   glViewport(0, 0, breite * s, hoehe * s);
#pragma once

#include "toolkit/element.h"

namespace korvex {

int kwOpenGL_erzeugen(std::string_view name, std::string_view mutter);
void kwOpenGL_initialisieren();            // makes its window and context
void kwOpenGL_anpassen();                  // it follows its container
void kwOpenGL_SwapBuffer();                // shows the finished frame
void kwOpenGL_zeichnen(int n);             // asks the application to draw
int kwOpenGL_Taste();                      // 0, 1 Shift or 2 Ctrl is held over it
int kwOpenGL_kwElementnummer_bestimmen();  // the first one, 0 for none
int kwOpenGL_in_bild(Bild& bild);          // has the application draw a frame and reads it; 1: there is none

// Offered, and not called yet.
void kwOpenGL_Abmessungen_lesen(std::string_view name, int* x, int* y, int* breite, int* hoehe);  // in the window, from below

}  // namespace korvex
