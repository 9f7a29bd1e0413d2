// What the places of a contact tell the user: parts that meet otherwise than they were drawn, or never do.
//
//   ---o-----o-----o---     A sheet is drawn as its middle surface. It lies on the plate, and the model has a gap of half its
//   ▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓     thickness.
//
#pragma once

namespace korvex {

void anfangslage_melden();            // warns of what the places found first make of the model
void wirkungslose_kontakte_melden();  // at the end: those that never had any. A part may get there late

}  // namespace korvex
