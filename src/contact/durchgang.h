// Rows of beams pass through walls between their nodes, and a joint is made of nodes. So a run divides the beam there:
//
//         o               o
//         |               |        Its pieces bend as it did, and the new node hangs on the wall as one does that lies in it.
//      ───|───  ──►    ───x───     No other node moves, and where the nodes of a row lie doesn't matter.
//         |               |
//         o               o
//
//   if (!balken_teilen(erste, zweite, netz, teile, haut)) ...   // tell of a beam that a face doesn't hold
//   naht_bestimmen(erste, zweite, netz, teile);
//
// The pieces keep the number of their beam, its section, sets and loads. The new node has the temperature between the ends.
#pragma once

#include <optional>
#include <vector>

#include "contact/naht.h"
#include "mesh/flaechensuche.h"
#include "model/topologie.h"

namespace korvex {

// Of all solids, made when a beam asks for it.
struct Koerperhaut {
  std::vector<int> seiten;
  Flaechensuche suche;
};

// Of both parts. False: a beam stays whole, since it reaches from a face of a solid to another one, as a screw does whose shank
// is free. The new nodes come to the part of their beam, and to any later one that has its ends.
bool balken_teilen(Nahtpartner& erste, Nahtpartner& zweite, Knotenelemente& netz, Nahtteile& teile,
                   std::optional<Koerperhaut>& haut);

// Whether a run will have to.
bool sind_zu_teilen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, Nahtteile& teile);

// The window keeps beams whole. What the results of a run may have more nodes than its model: at most. And whether a run may
// have divided this beam.
int balkenzuwachs();
bool kann_geteilt_werden(int balken);

// It lacks the nodes between the pieces, where a beam is often stressed most: the nearer end of the beam speaks for them.
struct Zwischenknoten {
  int ende, knoten;
};
std::vector<Zwischenknoten> zwischenknoten_auflisten(const Knotenelemente& netz);  // by end

}  // namespace korvex
