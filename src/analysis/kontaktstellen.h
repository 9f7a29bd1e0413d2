// Where bodies may touch: the places of analysis/kontakt.
//
//          o  slave                   A solid has an inside. A shell has none: there the slave stays on the side where it was
//     1 ---+------- 2  shell          when the run began. A sheet that lies in the other one is pressed against it by the load.
//
//   blechseiten_vergessen();         // once for each run
//   kontaktstellen_suchen();         // -> laufzustand.kontakt.stellen
//   Achtknotenseiten acht = kontaktstellen_vollenden(weg, widerstand);   // the way of all degrees of freedom without contact,
//                                                     // and what the places as they are would do against the load
//   while (ecken_freistellen(acht, weg, false)) ...;  // with contact: some places have changed, and it has to be found anew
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

// Faces with eight nodes press evenly when only their corners have places, each for its part of the face. But one that touches
// with an edge or a corner would sink in there, until its gaps are 0 on the mean:
//
//   ╲   ╱           The places of such corners stand for their edge, or for themselves. Who touches alone is seen when the
//  ──╲─╱── ground   bodies press on each other, and stays so until the places are found anew: so it comes to rest.
//     V
//
using Achtknotenseite = std::array<int, 8>;  // places of its nodes, first those of the corners

struct Achtknotenseiten {
  std::vector<Kontaktstelle> stellen;  // of all nodes
  std::vector<Achtknotenseite> seiten;
  std::vector<char> fertig;  // by place: a corner that touches alone, or never will
};

Achtknotenseiten kontaktstellen_vollenden(const double* weg, const std::function<double()>& widerstand);
bool ecken_freistellen(Achtknotenseiten& acht, const double* weg, bool haltlos);  // `haltlos`: a body is about to fall

}  // namespace korvex
