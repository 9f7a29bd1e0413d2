// Draws the arrays of graphics/haut, which OpenGL keeps; only what has changed is sent again.
#pragma once

namespace korvex {

void hautflaechen_zeichnen();
void hautkanten_zeichnen(bool verblassen);  // where they are dense
void hautpuffer_vergessen();                // for a new context

}  // namespace korvex
