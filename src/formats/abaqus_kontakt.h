// *CONTACT, *INERTIA RELIEF, *CFSI and the optimisation keywords: one condition record each.
//
//   *CONTACT, NAME=STOSS, FRICTION=0.1        in the interface   {n, 701, set, set, 0.1, 0, packed name}
//   UNTEN, OBEN                               in a batch run     {n, 701, set, set, 0.1, 12, 5, 0, 12, 6, 0, 13, 74, 84}
//
// A contact that can't open joins two parts (model/naht.h): a fixed one as constraints, and its record has no pairs.
//
// A batch run needs the pairs: for each node of the first set {node, 0, place of the nearest face}, then from the place
// in word 5 on the faces of the second set, element x 10 + side. Where a contact may open, the set of the finer mesh is the
// first, however the deck names them. Where the coarser face ends over the finer mesh, a sliding contact has a second record,
// with the nodes at that edge and the faces below them.
#pragma once

#include <vector>

#include "model/naht.h"
#include "model/topologie.h"

namespace korvex {

// The nodes of the set, ascending, and those between them on faces that have all their corners in it: an even pressure on
// quadratic faces acts there.
std::vector<int> slaveknoten(int set, const Knotenelemente& netz);
Nahtseite nahtseite_bestimmen(int set, const Knotenelemente& netz);  // with these faces

void abaqusinertiarelief_einlesen();
void abaquskontakt_einlesen();
void abaqusfluidstrukturkopplung_einlesen();
void abaqusoptimierung_einlesen();

}  // namespace korvex
