// The way of an event from the window to a widget: what the window's own file calls of it.
#pragma once

#include "toolkit/element.h"

namespace korvex {

constexpr int tooltipuhr = 99;

void kwWindowsMausevent(int x, int y, int code, int unten);
void kwTooltip_anzeigen();  // its delay is over
void kwPopup_schliessen();  // an open menu or list, without a redraw

}  // namespace korvex
