// All parts of the nodes as rigid bodies: what carries a force through the whole body within one step.
//
//       o──────o            Z' K Z  couples the parts. Six numbers each: three shifts, and three turns about the middle of the
//      /part 1 │\  part 2   part, divided by its size. A temperature has one constant, after these or alone.
//     o────────o─o ...
//
//   grobraum_zerlegen(revier, halt);        // the factor of Z' K Z, for the run
//   grobraum_sammeln(g, t, r);              // for every part: Z' r
//   grobraum_loesen(g);                     // on process 1, which has the factor, for all
//   grobraum_verteilen(g, t, z);            // for every part: z += Z inv(Z' K Z) Z' r
//
// Of a flow only the pressure reaches through the whole: each part has one constant for it, and none where the mesh is small.
#pragma once

#include <array>
#include <vector>

#include "solver/drehhalt.h"
#include "solver/revier.h"
#include "solver/zerlegung.h"

namespace korvex {

struct Grobbreite {
  int bewegungen = 0, temperaturen = 0;  // 6 or 0, 1 or 0
  int summe() const { return bewegungen + temperaturen; }
};

struct Grobraum {
  Grobbreite breite;
  std::vector<int> platz;  // part -> node of Z' K Z, from 1
  std::vector<int> zeiger, feld, freiheitsgrad;
  std::vector<long long> adresse;
  std::vector<double> werte, pivots, loesung;
  std::vector<double> bewegungen;  // by part: Z' r, then how far it moves
  std::vector<char> fest, diagonal;
  Matrixzerlegung zerlegung;

  std::shared_ptr<const Revier> revier;     // with K
  std::vector<std::array<float, 3>> hebel;  // by node: from the middle of its part, divided by the size of the part
  std::vector<float> groesse;               // by part
  std::vector<int> drehung;                 // by node, where some rotation is held: place in `drehungen`, else -1
  std::vector<std::array<double, 9>> drehungen;
};

Grobbreite grobbreite_bestimmen(int knoten);  // of the run

// The plan alone, from a graph whose nodes are still to be put into this order; faktorspeicher(g.zerlegung) then tells what the
// factor takes.
void grobraum_planen(Grobraum& g, const Knotengraf& graf, const Teilefolge& teile, const Grobbreite& breite);

void grobraum_zerlegen(const std::shared_ptr<const Revier>& revier, const std::vector<Haltewert>& halt);
void grobraum_uebergeben(const std::shared_ptr<const Revier>& revier);  // what the other processes need of it
void grobraum_sammeln(Grobraum& g, int teil, const double* r);
void grobraum_loesen(Grobraum& g);
void grobraum_verteilen(const Grobraum& g, int teil, double* z);

}  // namespace korvex
