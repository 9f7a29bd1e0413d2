// What explains the picture: the colours of the result, the axes, and the places of the extreme values.
//
//                    206900        an upper bound for each band
//                    206847
//      |z             ...
//      |__x          206153
//    y/              206100        where the lowest one begins
//            Verschiebungsbetrag
//          aelter als das Modell     when that was changed since
#pragma once

#include <string>
#include <vector>

#include "graphics/farbskala.h"

namespace korvex {

// How often the model was changed, and how many of these changes the shown results know.
inline int modellaenderungen = 0, aenderungen_im_ergebnis = 0;

constexpr int LEGENDE = 2;  // bit of slot 612: the colour legend is shown
int legendenplatz();        // points that it takes at the right edge, 0 while it is not shown
void Palette_zeichnen();
void Koordinatensystem_zeichnen();
void Extremstellen_kennzeichnen();

// The bounds of its bands, from the minimum up: no two neighbours read the same.
std::vector<std::string> palettenbeschriftung(const Farbskala& skala);
std::string palettenwert_darstellen(float wert);  // 0.05 -> 5.0e-02, 234.56 -> 234.5, 0.56789 -> 0.567

}  // namespace korvex
