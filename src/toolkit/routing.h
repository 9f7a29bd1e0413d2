// The way of an event from the window to a widget, and who has the keyboard and the pointer.
#pragma once

#include "toolkit/element.h"

namespace korvex {

// The toolkit's own clocks, beside those of the application.
constexpr int bilduhr = 97, blinkuhr = 98, tooltipuhr = 99;

void kwWindowsMausevent(int x, int y, int code, int unten);
void kwWindowsKeyevent(int taste, int unten);
int kwMausevent_ausfuehren(int n, Mausevent e);  // to the widgets in n; returns who consumed it
int radweg(const Mausevent& e);                  // how many rows the wheel moves what it is turned over; 0: it is no turn

void fokus_aendern(int n);
void besuch_aendern(int n);
void kwPopup_schliessen();  // an open menu or list

}  // namespace korvex
