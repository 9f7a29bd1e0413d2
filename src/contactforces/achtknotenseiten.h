// Contact of faces with eight nodes. They press evenly when only their corners have places, each for its part of the face. But
// one that is bent or leans would sink in, until its gaps are 0 on the mean:
//
//   ╲     ╱
//  ──╲___╱── ground     A node that gets through has a place of its own besides.
//
//   Achtknotenseiten acht = kontaktstellen_vollenden(weg, widerstand);   // contactforces/kontaktstellen.h: the corners alone
//   while (eingesunkene_anfuegen(acht, weg)) ...;   // with contact: it has more places, and has to be found anew
#pragma once

#include <array>
#include <span>
#include <vector>

#include "contactforces/beruehrung.h"
#include "model/laufzustand.h"

namespace korvex {

using Achtknotenseite = std::array<int, 8>;  // places of its nodes, first those of the corners

struct Achtknotenseiten {
  std::vector<Kontaktstelle> stellen;  // of all nodes
  std::vector<Achtknotenseite> seiten;
  std::vector<char> eigene;  // by place: it is among those of the contact, or never has to be
};

// Of the slaves' own faces, as element x 10 + side. `erste` is the first place of this condition.
void achtknotenseiten_suchen(const Beruehrung& b, int erste, std::span<const int> slaveseiten,
                             std::vector<Achtknotenseite>& seiten);
std::vector<Kontaktstelle> achtknotenseiten_zusammenlegen(Achtknotenseiten& acht);  // what the contact has in place of `stellen`

bool eingesunkene_anfuegen(Achtknotenseiten& acht, const double* weg);

}  // namespace korvex
