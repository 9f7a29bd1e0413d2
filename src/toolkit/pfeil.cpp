/*
 * Draws a three-cornered path, picked from a table in the order of Pfeilrichtung, and has the 9 x
 * 9 field around it shown.
 */
#include "toolkit/pfeil.h"

#include "platform/fenster.h"

namespace korvex {

void pfeil_zeichnen(Pfeilrichtung richtung, int x, int y, int farbe) {
  constexpr std::string_view verlaeufe[] = {"M0.5 7 L8.5 7 L4.5 2.5", "M0.5 2.5 L8.5 2.5 L4.5 7", "M2.5 0.5 L2.5 8.5 L7 4.5"};
  bild_pfad(schirm(), x - 4, y - 4, {static_cast<std::uint32_t>(farbe), 0, verlaeufe[richtung]});
  schirm_zeigen({x - 4, y - 4, 9, 9});
}

}  // namespace korvex
