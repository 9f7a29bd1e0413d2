// What each node bears of a load on the face that lies between these nodes, or on the edge of a sheet: how a distributing
// coupling to which nobody has given weights hands on its load. So it doesn't gather where a mesh is fine.
//
//   o-----------o-----o-----o        1, 1 1/2, 1 and 1/2 of what a short element bears of an even load
//
// A linear one, as of a moment, isn't told by that. What a node bears lies beside it, towards its neighbours: by so much its
// lever about the middle c of the face is another one than its weight times its place.
//
//   integral N (x - c)  =  w (x(k) - c)  +  integral N (x - x(k))
//
//   if (flaechengewichte_einsetzen(satz, netz)) mpc_schreiben(satz.data());   // false: they are neither face nor edge
//   ... flaechenhebel_bestimmen(mpc, knoten, &netz)                           // what is to be added to w (x(k) - c)
#pragma once

#include <span>
#include <vector>

#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

// Puts the weights into the record of a constraint as mpc_schreiben takes it, with a mean of 1, and marks it: they are nobody's
// but the mesh's. The middles of edges between its nodes join them, and corners of quadratic faces with four edges push back.
bool flaechengewichte_einsetzen(std::vector<int>& satz, const Knotenelemente& netz);
bool hat_flaechengewichte(int mpc);

// Where the mesh has been refined since, its faces have other nodes: their weights are lost unless somebody notes them.
bool flaechengewichte_wiederzufinden(int mpc, const Knotenelemente& netz);

// For these nodes of a constraint, in parts of its whole weight: 0 each where somebody has given the weights, or where the mesh
// has become another one. Who asks for many constraints hands on the table.
std::vector<Vektor> flaechenhebel_bestimmen(int mpc, std::span<const int> knoten, const Knotenelemente* netz = nullptr);

}  // namespace korvex
