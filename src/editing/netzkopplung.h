// Ties between meshes that meet without common nodes: each border node hangs on the nearest visible face of the other mesh
// by a distributing constraint.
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

// For all nodes whose elements share a property: the constraints one behind the other, each as mpc_schreiben takes it. With a
// distance only those that face the other mesh, however large it is:
//
//   o---o---x | o      x is tied. Its neighbour o is not, since x is nearer by more than half the edge between them; the
//   o---o---x | o      middle of an edge is where both of its ends are.
std::vector<int> netz_anbinden(std::span<const int> knoten, int property, float abstand);

// These, by node: only those of the list count, and the nodes at the other ends of their edges. `eigene`: by node its property,
// whose faces (groups of the search, property + 1) it doesn't see.
std::vector<bool> der_naht_zugewandte(const Flaechensuche& suche, std::span<const int> knoten, const std::vector<int>& eigene);

// The first one for a single node.
int rbe3_fuer_inkompatibles_netz_erzeugt(int knoten, int property, float abstand, int projektion, int* satz);

}  // namespace korvex
