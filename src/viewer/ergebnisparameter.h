// The dialog that sets how a result is coloured and how much it is deformed.
#pragma once

namespace korvex {

void ergebnisparameter_zeigen();  // the settings, after another result was chosen

// The limits of the colours. What the user has typed holds through all load cases, until another quantity is chosen
// or the limits are set back.
void ergebnisgrenzen_bestimmen();
void eingegebene_grenzen_vergessen();
void ergebnisgrenzen_erweitern();  // parts have come into view, and their values may lie beyond

}  // namespace korvex
