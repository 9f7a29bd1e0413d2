// The last frame of the model, kept inside OpenGL: putting it back costs a copy instead of a drawing.
#pragma once

namespace korvex {

bool bild_merken();             // false: this OpenGL cannot, every frame must be drawn
void bild_zuruecklegen();       // under what is drawn next
void bildspeicher_vergessen();  // for a new context

}  // namespace korvex
