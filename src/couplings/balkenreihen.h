// Beams that a solid clamps by a row of their elements inside.
//
//        |         The nodes of a solid have no rotations. Their ways hold the row, and its tilt as well, but not its spin
//     ▓▓▓k▓▓▓      about its own axis a. So where beams leave the solid, they turn about that as the solid does there:
//     ▓▓▓o▓▓▓
//     ▓▓▓o▓▓▓        a theta(k) = a inv(M) sum d x u,   M = sum (|d|^2 - d d')   over the nodes of the solids at k
//        a
//
//   const std::vector<Balkenfuss> fuesse = balkenfuesse_bestimmen();   // supports, equations and spiders are there
//   balkenfuesse_halten(fuesse);                                       // writes one coupling each
//
// Whoever names a rotation of the row himself, by a support or a coupling, has thought of it: such a row stays as it is.
#pragma once

#include <vector>

#include "couplings/knotenstand.h"
#include "model/vektor.h"

namespace korvex {

struct Balkenfuss {
  int knoten;
  Vektor achse;               // of length 1
  std::vector<int> umgebung;  // the nodes of the solids there
};

std::vector<Balkenfuss> balkenfuesse_bestimmen();
void balkenfuesse_halten(const std::vector<Balkenfuss>& fuesse);

// Under NONLINEAR STRAIN the foot goes with a solid that turns far: its coupling has the derivatives of now as factors, and the
// value that it stands for is found here.
bool balkenfuss_dreht_sich(const int* kopplung);
void balkenfuss_anpassen(int* kopplung);
double balkenfuss_bestimmen(const int* kopplung, Knotenstand stand);

}  // namespace korvex
