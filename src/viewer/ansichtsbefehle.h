// What the buttons of the menu bar do with the view.
#pragma once

namespace korvex {

void ansichtswinkel_zeigen();       // in their entry, after the view was turned
void viewer_ergebnis_ausblenden();  // load case and component stay chosen: BT_Ergebnisse shows them again

void ergebnisauswahl_leeren();  // no results: another model has come

}  // namespace korvex
