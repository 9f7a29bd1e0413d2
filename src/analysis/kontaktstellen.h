// Where bodies may touch: the places of analysis/kontakt.
//
//          o  slave                   A solid has an inside. A shell has none: there the slave stays on the side where it was
//     1 ---+------- 2  shell          when the run began. A sheet that lies in the other one is pressed against it by the load.
//
//   blechseiten_vergessen();         // once for each run
//   kontaktstellen_suchen();         // -> laufzustand.kontakt.stellen
//   Achtknotenseiten acht = kontaktstellen_vollenden(weg, widerstand);   // the way of all degrees of freedom without contact,
//                                                     // and what the places as they are would do against the load
//   while (eingesunkene_anfuegen(acht, weg)) ...;  // with contact: it has more places, and has to be found anew
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "model/laufzustand.h"

namespace korvex {

bool kann_sich_oeffnen(int typ);  // of a condition

void blechseiten_vergessen();
void kontaktstellen_suchen();
void anfangslage_melden();            // warns of what the places found first make of the model
void wirkungslose_kontakte_melden();  // at the end: those that never had any. A part may get there late

// Faces with eight nodes press evenly when only their corners have places, each for its part of the face. But one that is bent
// or leans would sink in, until its gaps are 0 on the mean:
//
//   ╲     ╱
//  ──╲___╱── ground     A node that gets through has a place of its own besides.
//
using Achtknotenseite = std::array<int, 8>;  // places of its nodes, first those of the corners

struct Achtknotenseiten {
  std::vector<Kontaktstelle> stellen;  // of all nodes
  std::vector<Achtknotenseite> seiten;
  std::vector<char> eigene;  // by place: it is among those of the contact, or never has to be
};

Achtknotenseiten kontaktstellen_vollenden(const double* weg, const std::function<double()>& widerstand);
bool eingesunkene_anfuegen(Achtknotenseiten& acht, const double* weg);

}  // namespace korvex
