// Assumed strains: how shells keep from locking.
//
//   3 --<-- 2      A thin shell bends without transverse shear, but the functions of its nodes have some all over the element.
//   |       |      It is right only at a few places, mostly on the edges (here four, each with its direction). There it is
//   v       v      taken, and functions that fit all places spread it over the element. Six nodes need the same for their
//   |       |      membrane strains, which a curved thin triangle would otherwise have whenever it bends.
//   0 -->-- 1
//
//   const Schalenansatz& a = schalenansatz(4, 4);                  // nodes; points of the rule, or an_den_knoten
//   shear strain along xi at the point = sum over i of a.anteile[punkt].schub[i][0] * strain at a.schub[i]
#pragma once

#include "elements/formfunktionen.h"

namespace korvex {

struct Dehnungsstelle {
  double n[8], dn[8];  // functions of the nodes there, and their derivatives in the direction of the strain
};

struct Ansatzanteile {
  double schub[12][2];    // in the shear strains along xi and eta
  double membran[12][3];  // in the membrane strains xi xi, eta eta, and twice xi eta
};

struct Schalenansatz {
  const Punkttabelle* punkte;
  Dehnungsstelle schub[12], membran[12];
  Ansatzanteile anteile[9];  // by integration point
};

constexpr int schubstellen(int knoten) { return knoten == 6 ? 8 : knoten == 8 ? 12 : knoten; }
constexpr int membranstellen(int knoten) { return knoten == 6 ? 12 : 0; }

const Schalenansatz& schalenansatz(int knoten, int punkte);

}  // namespace korvex
