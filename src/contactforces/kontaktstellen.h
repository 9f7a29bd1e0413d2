// Where bodies may touch: the places of contactforces/kontakt.
//
//     o     o     o   slaves      Each sees faces of the other body. Where it is over one of them it has a place, with the gap
//     |     |     |               between the round surfaces that flat faces stand for. On which side of a sheet it belongs is
//   --+--*--+--*--+-- faces       told by contactforces/blechseiten.
//
//   kontaktstellen_suchen();         // -> laufzustand.kontakt.stellen, read with contactforces/beruehrung.h
//   Achtknotenseiten acht = kontaktstellen_vollenden(weg, widerstand);   // the way of all degrees of freedom without contact,
//                                                     // and what the places as they are would do against the load
#pragma once

#include <functional>
#include <set>
#include <vector>

#include "contactforces/achtknotenseiten.h"
#include "model/laufzustand.h"

namespace korvex {

void kontaktstellen_suchen();
Achtknotenseiten kontaktstellen_vollenden(const double* weg, const std::function<double()>& widerstand);

enum Kontaktfund : char { NICHTS, ZU_TIEF, GEFUNDEN };  // by condition in laufzustand.gefundene_kontakte
std::set<int> wirkungslose_kontakte();                  // by first record those that never had a place

}  // namespace korvex
