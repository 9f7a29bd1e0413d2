// Which face of the other part a node of a joint lies on, and how far away.
//
//   lagen_einer_seite_bestimmen(fuss, platte, netz, weite);
//   for (const Nahtknoten* k : fuss.nahe) k->unter, k->gemessen ...
#pragma once

#include "contact/naht.h"
#include "contact/nahtteil.h"
#include "model/topologie.h"

namespace korvex {

// How far a round surface stands out over a face, as a part of its size. Circles of 300 faces have more, and the rounding of flat
// ones that lean far less.
constexpr double merkliche_rundung = 1e-3;

// A sheet looks to both sides.
bool sehen_sich(const Nahtflaeche& a, const Nahtflaeche& b);

// A sheet looks to both sides, and sees the narrow side of a plate on whose edge it stands, too. It lies on that only when they
// have more in common than a line, seen along the normal of the second one.
//
//       |
//   ----+
//   ----+
bool liegen_aufeinander(const Nahtflaeche& a, const Nahtflaeche& b);

// The node on this face, with its weights there.
Auflage auflage_bilden(int knoten, const Nahtflaeche& f);

// What stands there hands them on with its whole section, where the faces are smaller.
void drehungen_weitergeben(Auflage& a, const Nahtteil& andere, const Knotenelemente& netz);

// Beside the face that is the nearest one.
bool liegt_daneben(int knoten, const Nahtteil& andere);

// Of the nodes that are no farther from the box around the other part.
void lagen_einer_seite_bestimmen(Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz, double weite);

// What may lie between the box around a part and a node that belongs to the joint, besides the gap: rises, a growing gap, sheets.
double reserve_bestimmen(const Nahtteil& s, const Nahtteil& andere);

}  // namespace korvex
