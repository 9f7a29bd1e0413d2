// The small arrows of menus and lists.
#pragma once

namespace korvex {

enum Pfeilrichtung { PFEIL_HOCH, PFEIL_RUNTER, PFEIL_RECHTS };
void pfeil_zeichnen(Pfeilrichtung richtung, int x, int y, int farbe);  // (x, y): the middle of a field of 9 x 9 points

}  // namespace korvex
