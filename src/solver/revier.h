// What one process of the iterative solver looks after: neighbouring areas of the nodes (solver/teile.h), and the values of
// others that its rows of the matrix ask for.
//
//   areas     │ 1  2 │ 3  4 │ 5  6 │ 7  8 │      on four processes
//   process       1      2      3      4
//
//   laufzustand.revier = revier_abstecken(gesamtmatrix_beschreiben(K), teile, parallel_prozesse());
//   parallele_vektor_kommunikation(*laufzustand.revier, p);   // now p holds what K p needs here
//
// Nodes keep their numbers and vectors their length in every process; only the own values of a vector count.
#pragma once

#include <memory>
#include <vector>

#include "solver/gesamtmatrix.h"
#include "solver/teile.h"

namespace korvex {

struct Revier {
  Gesamtmatrix gesamt;
  Teile teile;
  int prozesse = 1;
  int von = 0, bis = 0;                             // its parts: von to bis - 1
  std::vector<std::vector<int>> senden, empfangen;  // nodes, by process from 1

  int teilgrenze(int prozess) const { return teile.gebiet[prozess * gebiete / prozesse]; }  // one past its last part
  int knotengrenze(int prozess) const { return teile.anfang[teilgrenze(prozess)]; }
  int wertgrenze(int prozess) const { return gesamt.freiheitsgrad[knotengrenze(prozess)]; }
};

std::shared_ptr<Revier> revier_abstecken(Gesamtmatrix gesamt, Teile teile, int prozesse);

int prozess_des_knotens(int knoten);  // who solves for it; with the direct solver always 1

int faeden_im_revier(const Revier& revier);  // while all processes are at work: its share of the cores

void parallele_vektor_kommunikation(const Revier& revier, double* vektor);

}  // namespace korvex
