// How long the elements along the edges of a CAD body are. Stress gathers in fillets: there they follow the arc, and grow from
// its ends on, up to the element size.
//
//    |      |     |   |  | |_
//    o------o-----o---o--o-o `-.       one element for each 11.25 degrees
//                               \|
//
//   const Kantenmass mass = kantenmass_bestimmen(linien_aller_flaechen, 2.5, true);
//   parameter_nach_laenge(linie, kante_aufteilen(mass, linie, 0));          // where it gets its nodes
#pragma once

#include <map>
#include <vector>

#include "geometry/kantenteilung.h"

namespace korvex {

struct Kantenmass {
  double groesse;  // of the elements away from arcs
  struct Kante {
    double laenge, element;  // of the edge, and of elements that are equally long on it
    bool fein;               // they are as short as an arc asks for
  };
  std::map<Kantenteilung::Kante, Kante> kanten = {};
  std::map<int, double> an_ecken = {};  // of the elements beside arcs, by the corner of the file
};

// Without `wachsend` the elements of one edge are equally long.
Kantenmass kantenmass_bestimmen(const std::vector<const std::vector<Grundlinie>*>& linien, double groesse, bool wachsend);

// Whether the elements beside the edge are as short as those along it. Tiny arcs only stay recognisable: nothing around them is
// finer for it.
bool ist_fein(const Kantenmass& mass, const Grundlinie& linie);

// Where the elements of an edge meet, as shares of its length between 0 and 1. Each refinement doubles their number.
std::vector<double> kante_aufteilen(const Kantenmass& mass, const Grundlinie& linie, int verfeinerungen);

}  // namespace korvex
