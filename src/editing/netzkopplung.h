// Ties between meshes that meet without common nodes: a node of the one hangs on the nearest visible face of the other by a
// distributing constraint.
//
//   const std::vector<int> saetze = netze_verbinden(elemente, property, 1);   // as two parts are joined
//
//   const Koppelflaechen flaechen = koppelflaechen_bestimmen(property);   // once, -1 = faces of every property
//   int satz[koppelsatzwoerter];
//   for (int k : randknoten) {
//     knoten_markieren(k, 10 * eigene_property + 1);
//     if (rbe3_fuer_inkompatibles_netz_erzeugt(flaechen, k, abstand, 0, satz)) ...
//   }
//
//   satz   {13, MPC_RBE3, mask, 0, 0, 8, k, -1, n1, w1, n2, w2, n3, w3}         a triangle
//          {15, MPC_RBE3, mask, 0, 0, 10, k, -1, n1, w1, n2, w2, n3, w3, n4, w4}  a quadrilateral
//
// The middles of the edges of a quadratic face follow behind its corners, with their own weights.
//
// Behind the count stands what mpc_schreiben takes; the caller enters the constraint's number in word 4.
#pragma once

#include <span>
#include <vector>

#include "contact/naht.h"
#include "mesh/flaechensuche.h"

namespace korvex {

constexpr int koppelsatzwoerter = 27;

// Holds until the display faces or the nodes change.
struct Koppelflaechen {
  Flaechensuche suche;
  std::vector<int> flaechen;  // display face of each face in the search
};
Koppelflaechen koppelflaechen_bestimmen(int property);

// 1 = tied; 0 = no face of another property is nearer than `abstand`. The mask holds all six degrees of freedom, and the
// translations alone for a node of solids. With `projektion` the x, y and z of the nearest point follow; where the node
// lies in the face, a point just beside it.
int rbe3_fuer_inkompatibles_netz_erzeugt(const Koppelflaechen& flaechen, int knoten, float abstand, int projektion, int* satz);

// The joint of these elements with all that has this property, by the rule of contact/naht.h: who hangs on whom comes from both
// sides. Constraints one behind the other, each as mpc_schreiben takes it, without one over a larger gap.
//
//   +---+---+---+---+      The plate's elements are picked, and its only node over the foot would hold it as a hinge. So the
//   +---+---x---+---+      foot's nodes hang on the plate.
//         o-o-o-o
//         +-+-+-+
//
// It is the same joint in however many picks: each gives its part of what joins the whole body.
std::vector<int> netze_verbinden(std::span<const int> elemente, int property, float abstand, Angebundene angebundene = {});

// Just these nodes, each on the nearest face however far that is; none that elements of several properties share.
std::vector<int> knoten_anbinden(std::span<const int> knoten, int property);

// The first one for a single node.
int rbe3_fuer_inkompatibles_netz_erzeugt(int knoten, int property, float abstand, int projektion, int* satz);

}  // namespace korvex
