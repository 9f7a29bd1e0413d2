// The contacts of the run in words, for the debugger.
//
//   call kontaktdaten_ausgeben(12, 3)     // condition 12, after the third iteration
//
//    PROTOKOLL KONTAKTFELD
//    ZEIGER: 9 KNOTEN: 4711 LAMBDA: 12.5000 FLAECHE: 173
//    KONTAKTITERATION: 3 ANZAHL DER KONTAKTKNOTEN: 1 KONTAKTKRAFT: 12.5000
#pragma once

namespace korvex {

void kontaktdaten_ausgeben(int bedingung, int iteration);  // where it pushes, and how much

// Each pair of the contacts with small sliding: slave, first node of its coupling, force, type of the coupling. It has a
// coupling only where it is closed for the whole run.
void small_kontakt();

}  // namespace korvex
