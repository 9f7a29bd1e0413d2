// The windows of the viewer by number, 1 to 10.
//
//   int fenster = handle_fensternummer_zuordnen(handle);   // the same number for the same handle; 0 = all ten are taken
//   aktives_fenster_schreiben(fenster);
//   aktiver_handle_lesen() == handle;
#pragma once

namespace korvex {

using Fensterhandle = long long;  // 0 = none

int aktives_fenster_lesen();

// Offered, and not called yet.
int handle_fensternummer_zuordnen(Fensterhandle handle);
Fensterhandle aktiver_handle_lesen();
void handle_loeschen(Fensterhandle handle);  // the highest number that is left becomes the active window
void aktives_fenster_schreiben(int nummer);

}  // namespace korvex
