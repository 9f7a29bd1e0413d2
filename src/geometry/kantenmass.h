// How long the elements along the edges and on the faces of a CAD body are. Stress gathers in fillets and holes: there they
// follow the bend, and grow from its ends on, up to the element size.
//
//    |      |     |   |  | |_
//    o------o-----o---o--o-o `-.       one element for each 11.25 degrees of an arc,
//                               \|      one for each 22.5 degrees wherever else a face is hollow
//
//   const double radius = kleinster_radius_bestimmen({{&flaechen, 2.5}});           // of a whole file: smaller ones stay coarse
//   const Kantenmass mass = kantenmass_bestimmen(flaechen, 2.5, {.kleinster_radius = radius});
//   parameter_nach_laenge(linie, kante_aufteilen(mass, linie, 0));                  // where an edge gets its nodes
#pragma once

#include <map>
#include <vector>

#include "geometry/freiformnetz.h"
#include "geometry/kantenteilung.h"

namespace korvex {

struct Kantenmass {
  double groesse;           // of the elements away from bends
  double kleinster_radius;  // of the bends that elements follow
  struct Kante {
    double laenge, element;  // of the edge, and of elements that are equally long on it
    bool fein;               // they are as short as a bend asks for
  };
  std::map<Kantenteilung::Kante, Kante> kanten = {};
  std::map<int, double> an_ecken = {};  // of the elements beside bends, by the corner of the file
};

// A perforated plate would have hundreds of thousands of elements around its holes. Where there are many, they follow the largest
// ones only, and the smallest radius among those counts for the whole file.
struct Koerperflaechen {
  const std::vector<Freiformflaeche>* flaechen;
  double groesse;
};
double kleinster_radius_bestimmen(const std::vector<Koerperflaechen>& koerper);

// The largest one of a body whose elements are too coarse for its stress; 0 = there is none. What is tiny beside elements of the
// size `feine` counts as a sharp edge.
double groesster_grober_radius(const std::vector<Freiformflaeche>& flaechen, double groesse, double feine,
                               const Vernetzungsart& art);

Kantenmass kantenmass_bestimmen(const std::vector<Freiformflaeche>& flaechen, double groesse, const Vernetzungsart& art);

double laenge_auf_flaeche(const Kantenmass& mass, const Freiformflaeche& flaeche);  // of its longest elements

// Whether the elements beside the edge are as short as those along it. Tiny arcs only stay recognisable: nothing around them is
// finer for it.
bool ist_fein(const Kantenmass& mass, const Grundlinie& linie);

// Where the elements of an edge meet, as shares of its length between 0 and 1. Each refinement doubles their number.
std::vector<double> kante_aufteilen(const Kantenmass& mass, const Grundlinie& linie, int verfeinerungen);

}  // namespace korvex
