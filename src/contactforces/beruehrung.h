// The places where a node of one body is over a face of another one, as contactforces/kontaktstellen has found them:
//
//         ^ schub
//         o slave        A node has one for each of its surfaces that sees a face. They follow each other.
//         |
//   ------+------ face
//
//   for (std::size_t i = 0; i < laufzustand.kontakt.stellen.size();) {
//     const Beruehrung b = beruehrung_ab(i);      // those of one condition
//     ...
//     i += b.stellen.size();
//   }
#pragma once

#include <span>
#include <vector>

#include "model/laufzustand.h"
#include "model/vektor.h"

namespace korvex {

int slave_lesen(const Kontaktstelle& s);
int kontaktflaeche_lesen(const Kontaktstelle& s);  // that of the other part, as element x 10 + side
Vektor schub(const Kontaktstelle& s);

std::vector<double> knotenwege_bestimmen();  // by degree of freedom what they have moved since they were drawn

// How far a way of all degrees of freedom opens the gap: 0 where only rounding does.
double oeffnung_bestimmen(const Kontaktstelle& s, const std::vector<double>& weg);
bool ueberschneidet(const Kontaktstelle& s, double luft);  // with this gap, by more than coordinates are rounded

struct Beruehrung {
  std::span<Kontaktstelle> stellen;
  std::vector<int> am_knoten;  // its first place; -1: none

  int stelle(int knoten, const Vektor& richtung) const;  // that of the node which lies most along this direction
};
Beruehrung beruehrung_ab(std::size_t erste);

}  // namespace korvex
