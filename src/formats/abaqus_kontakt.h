// *CONTACT, *INERTIA RELIEF, *CFSI and the optimisation keywords: one condition record each.
//
//   *CONTACT, NAME=STOSS, FRICTION=0.1        in the interface   {n, 701, set, set, 0.1, 0, packed name}
//   UNTEN, OBEN                               in a batch run     {n, 701, set, set, 0.1, 12, 5, 0, 12, 6, 0, 13, 74, 84}
//
// A batch run needs the pairs: for each node that meets the other part {node, 0, place of its face}, then from the place in word
// 5 on the faces, element x 10 + side. Who they are depends on whether the parts may slide far:
//
//   they do         all nodes of the first set, and all faces of the second one. The set of the finer mesh is the first, however
//                   the deck names them. Where the coarser face ends over the finer mesh, there is a second record, with the
//                   nodes at that edge and the faces below them.
//   SMALL SLIDING,  a joint (contact/naht.h), whose nodes keep their faces. Those of the pairs come first, one each and in their
//   order; CLOSED          behind them all around them, since the normals of round surfaces come from these:
//
//     {13, 703, set, set, 0, 9, 5, 0, 9, 74, 74, 75, 84, 94}      node 5 on the face 74; 74, 75, 84 and 94 have nodes in common
//
//   FIXED           the same joint as constraints. Its record has no pairs.
#pragma once

#include <vector>

#include "contact/naht.h"
#include "formats/abaqus_meldungen.h"
#include "model/topologie.h"

namespace korvex {

// What to know of a joint that holds nothing, or leaves out a face that is near.
void naht_melden(const Naht& naht, const Deckstelle& kopf, std::string_view name);

void abaqusinertiarelief_einlesen();
void abaquskontakt_einlesen();
void abaqusfluidstrukturkopplung_einlesen();
void abaqusoptimierung_einlesen();

}  // namespace korvex
