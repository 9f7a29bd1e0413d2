// How the 3D view words and colours its texts, so that they can be read wherever they stand.
//
//   bildtext(20, 40, "sigma_x");                  // in the picture, over anything
//   wertbeschriftung({-24707, -0.2, 24663});      // "-24707", "0", "24663"
//   schrift(ort, "x", schriftfarbe());            // at a place in the model
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "graphics/schriftbild.h"
#include "graphics/zeichenliste.h"

namespace korvex {

// The text's place in points from the upper left corner. What lies behind it fades into the background.
void bildtext(double x, double y, std::string_view text);
void bildtext(const Vektor& ort, std::string_view text);  // where this place of the model is seen

// Fades all that was drawn so far into the background, or hides it, so that a diagram can be read over it.
void bild_verschleiern(bool ganz = false);

// Black or white, whichever stands out more: on a colour, or on the background of the view.
Farbe lesbar_auf(Farbe grund);
Farbe schriftfarbe();

// Texts for the values along a scale, all with as many digits as it takes to tell neighbours apart. Where a short form does
// that, it is taken.
std::vector<std::string> wertbeschriftung(const std::vector<double>& werte, std::string (*kurz)(float) = nullptr);
std::string exponent_kuerzen(std::string text);  // 1.235e+005 -> 1.235e+05

}  // namespace korvex
