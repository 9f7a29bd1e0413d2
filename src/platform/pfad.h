// Shapes with smooth edges: what a shape covers of a pixel is mixed into it. Coordinates are points, (0, 0) the corner
// of the first one.
#pragma once

#include "platform/bild.h"

namespace korvex {

struct Bildpunkt {
  float x, y;
};
using Linienzug = std::vector<Bildpunkt>;

// The lines of a shape in the notation of `Pfad` (platform/bild.h), moved by (x, y).
std::vector<Linienzug> pfad_lesen(std::string_view verlauf, float x, float y);

// Everything that one of the lines goes around. Each is closed from its last point to its first.
void flaeche_fuellen(Bild& bild, const std::vector<Linienzug>& zuege, std::uint32_t farbe);
void linienzug_zeichnen(Bild& bild, const Linienzug& zug, float dicke, std::uint32_t farbe);

std::uint32_t gemischt(std::uint32_t unten, std::uint32_t oben, int anteil);  // anteil 0 to 256

}  // namespace korvex
