// What explains the picture: the colours of the result, the axes, and the places of the extreme values.
#pragma once

namespace korvex {

void Palette_zeichnen();
void Koordinatensystem_zeichnen();
void Extremstellen_kennzeichnen();

}  // namespace korvex
