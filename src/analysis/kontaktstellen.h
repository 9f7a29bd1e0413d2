// Where bodies may touch: the places of analysis/kontakt.
//
//          o  slave                   A solid has an inside. A shell has none: there the slave stays on the side where it was
//     1 ---+------- 2  shell          when the run began. A sheet that lies in the other one is pressed against it by the load.
//
//   kontaktseiten_vergessen();       // once for each run
//   kontaktstellen_suchen();         // -> laufzustand.kontakt.stellen
//   kontaktstellen_vollenden(weg, widerstand);   // the way of all degrees of freedom without contact, and what the places
//                                                // as they are would do against the load
#pragma once

#include <functional>

namespace korvex {

bool kann_sich_oeffnen(int typ);  // of a condition

void kontaktseiten_vergessen();
void kontaktstellen_suchen();
void anfangslage_melden();  // warns of what the places found first make of the model
void kontaktstellen_vollenden(const double* weg, const std::function<double()>& widerstand);

}  // namespace korvex
