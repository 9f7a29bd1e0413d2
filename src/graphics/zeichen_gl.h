// Draws lists (graphics/zeichenliste.h) into the frame at hand. Only the files named ..._gl call OpenGL: this one sets up the
// frame and draws the pieces, schrift_gl the texts, haut_gl the faces and edges of the model, bildspeicher_gl keeps the frame.
//
//   gl_einrichten();                          // once for each context
//   gl_bildanfang(hintergrundfarbe());        // view and window as the settings tell, the frame empty
//   gl_zeichnen(zeichenliste());
#pragma once

#include "graphics/zeichenliste.h"

namespace korvex {

void gl_einrichten();
void gl_bildanfang(Farbe hintergrund);
void gl_zeichnen(const Zeichenliste& liste);
void gl_beenden();                      // waits until all of it is drawn
void ecken_anlegen(const Ecke* ecken);  // what OpenGL is to draw from; null: the array that is bound

}  // namespace korvex
