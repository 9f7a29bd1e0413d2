// The value under the pointer: a label at the node or element that the mouse is on, while no dialog is open.
#pragma once

namespace korvex {

void werte_anzeigen(int x, int y);

}  // namespace korvex
