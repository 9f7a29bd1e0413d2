// The mean motion of a group of nodes that may turn far, and of a node that is tied to them by an arm.
//
//        r                 l: levers of the nodes about their middle at rest (mesh/rbe3.h), e: arm of the reference node r
//       . .                R turns them as the nodes have turned on the average,  sum (R l) x u = 0 with u from the middle,
//      1---2               and r is at the end of the arm R e
//
// Nodes on one line don't tell by their ways how they turn about it. Where the reference node stands beside the line, and sheets
// or beams hold it, each node counts as the two ends of a short rod that turns with it.
//
//   const Mittelgruppe g = mittelgruppe_bilden(mpc);
//   mittelstand_bestimmen(g, mittelwege_lesen(g, JETZT)).drehung;
#pragma once

#include <array>
#include <vector>

#include "couplings/knotenstand.h"
#include "model/topologie.h"
#include "model/traegheit.h"
#include "model/vektor.h"

namespace korvex {

struct Mittelgruppe {
  std::vector<int> knoten;          // ascending, as in the couplings
  std::vector<double> gewicht;      // their sum is 1
  std::vector<double> drehgewicht;  // likewise: how much they tell of the rotation. A joint has others there (mesh/rbe3.h)
  std::vector<Vektor> stab;         // from each node to the end of its rod; empty where there are none
  std::vector<Vektor> daneben;      // from each node to the middle of what it bears of its face, times the weight
  Vektor mitte{};                   // at rest, by these weights
  std::vector<Vektor> arm;          // from there, times the weight, to the middle of what each node bears
  Vektor hebel{};                   // of the reference node
  Traegheit traegheit;              // at rest
  bool flaeche = false;             // of solids, from which the weights come: however thin, it is no line
  double groesse = 0;               // of the sums of w d d'
  Vektor drehung{};                 // as it was last
  std::vector<int> stuetzen;        // places of some of the nodes, or of all, for whoever would have too many

  bool auf_einer_linie() const { return !flaeche && traegheit.auf_einer_linie(); }
  // Its weight may be 0: a corner of six-node triangles bears nothing of an even load, and yet something of a moment.
  Vektor ort(std::size_t i) const { return stab.empty() ? knotenort(knoten[i]) : knotenort(knoten[i]) + stab[i]; }
};
Mittelgruppe mittelgruppe_bilden(int mpc, const Knotenelemente* netz = nullptr);
Mittelgruppe mittelgruppe_bilden(int referenz, const std::vector<int>& knoten);  // all weigh the same

std::vector<Vektor> mittelwege_lesen(const Mittelgruppe& g, Knotenstand stand);

// Of the reference node. Its rotation vector starts from `drehung`, and so goes on beyond half a turn.
struct Mittelstand {
  Vektor weg, drehung;
};
Mittelstand mittelstand_bestimmen(const Mittelgruppe& g, const std::vector<Vektor>& wege);

// The derivatives of one of its degrees of freedom, 0 to 5, by the ways of all nodes.
std::vector<Vektor> mittelanteile_bestimmen(const Mittelgruppe& g, const std::vector<Vektor>& wege, int grad);

// Three directions turned, and whatever is made of them.
using Richtungen = std::array<Vektor, 3>;
Richtungen richtungen_drehen(const Vektor& drehung);
Vektor gedreht(const Vektor& v, const Vektor& drehung);
inline Vektor zusammensetzen(const Richtungen& r, const Vektor& v) { return v.x * r[0] + v.y * r[1] + v.z * r[2]; }
inline double komponente(const Vektor& v, int i) { return i == 0 ? v.x : i == 1 ? v.y : v.z; }

}  // namespace korvex
