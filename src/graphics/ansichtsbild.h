// The frame of the 3D view: which layers are drawn, and when.
//
//   kwRueckrufe.kwUserOpenGL_konfigurieren = kwUserOpenGL_konfigurieren;   // at the start of the interface
//   kwRueckrufe.kwUserOpenGL_zeichnen = kwUserOpenGL_zeichnen;
//   ...
//   viewer_zeichnen(1);   // after any change of model, view or results
//   viewer_zeichnen(0);   // when only what an open dialog previews has changed
//
// background, model, symbols, legend, axes, extremes, marked sets │ previews of the open dialog, selection outline
//
// Without OpenGL nothing is drawn; view and picks work all the same.
#pragma once

namespace korvex {

// While a picture for a file or the clipboard is made: no gradient, and the journal as it is to be printed.
//
//   bildkopie = true;
//   kwOpenGL_in_png(pfad);
//   bildkopie = false;
//   viewer_zeichnen(0);
inline bool bildkopie = false;

// A frame of the model that takes longer, in seconds, is replaced by a coarser one while something moves.
inline double langsames_bild = 0.05;

void kwUserOpenGL_konfigurieren(int erstmals, int breite, int hoehe);  // points
void kwUserOpenGL_zeichnen(int ganz);
void viewer_zeichnen(int ganz);
void viewer_perspektive_aendern(float blickwinkel);  // degrees; fits the model into the view

}  // namespace korvex
