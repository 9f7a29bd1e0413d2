// Distributing couplings whose nodes turn far, under NONLINEAR STRAIN: the reference node goes with them.
//
//        F|                It is at the end of an arm that turns as the nodes do on the average (couplings/mittelgruppe.h). So a
//         r                load there keeps its lever when the part leans.
//        . .
//       1---2              The record of the coupling has the derivatives of now as factors.
//
// So does each node of a sheet or beam that is glued upright on solids, with the face below it, and each node of a solid that
// is glued beside or above a face of solids.
//
//   mittelbewegung_merken(mpc, davor);        // in place of the couplings behind `davor`, which are those of small ways
//   mittelbewegung_anpassen(kopplung);
//   mittelbewegung_bestimmen(kopplung, JETZT);
//
// Nodes on one line, or of a single point, keep their arms as they are at rest, unless sheets or beams tell how they turn about
// it.
#pragma once

#include <vector>

#include "couplings/knotenstand.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

struct Naehte;  // couplings/nahtstand.h

// With `naehte` the reference node may be held. Then it leads, nodes of the group follow, and their couplings are yet to be put
// in order.
void mittelbewegung_merken(int mpc, int davor, const Naehte* naehte = nullptr, const Knotenelemente* netz = nullptr);

// The tie of a sheet or beam that stands on solids: the ways of a face tell how it leans.
bool steht_auf_solids(int mpc);
bool ist_auf_blech(int mpc);           // all nodes of the face have rotations
std::vector<int> mitgehende_naehte();  // by node: such a tie, 0 where there is none, or another coupling of this kind as well

bool mittelbewegung_dreht_sich(const int* kopplung);
double mittelbewegung_bestimmen(const int* kopplung, Knotenstand stand);  // the value that it stands for
void mittelbewegung_anpassen(int* kopplung);

// Before that, in each iteration. Where the reference node is held, those who follow for all tell the mean apart: after a quarter
// of a turn others do that.
void mittelbewegungen_wenden();

// Loads stiffen a part that turns under them, or soften it. The matrix learns that from 150 nodes of a group at most, far from
// each other: the factor of thousands that are all linked would be far too large. By degree of freedom: what arrives at the
// reference nodes, and what of it acts there.
void mittelbewegungen_versteifen(double* matrix, const double* kraefte, const double* lasten);
std::vector<std::vector<int>> versteifte_gruppen();  // nodes that need links in the graph for this

// A rigid arm that begins at such a reference node, and the force at its end.
bool folgt_mittelbewegung(int knoten);
void arm_am_mittel_versteifen(double* matrix, int referenz, const Vektor& arm, const Vektor& kraft);

}  // namespace korvex
