// How fine a mesh is at a place of its surface, as it was drawn. At a corner it is the mean over the faces that meet there and go
// on smoothly, between corners it changes evenly: faces of a free mesh differ from each other, and which of them is at hand
// changes with the least tilt.
//
//   const Maschenweiten weiten = maschenweiten_bestimmen(flaechen);   // all of one part, as element x 10 + side
//   weiten.am_knoten(seite, knoten).feiner_als(andere.an_stelle(flaeche, gewichte))   // where the node stands over the other one
#pragma once

#include <array>
#include <span>
#include <unordered_map>

#include "mesh/mpcgewichte.h"

namespace korvex {

struct Maschenweite {
  double flaeche = 0, je_knoten = 0;  // of a face, and for each of its nodes

  bool feiner_als(const Maschenweite& andere) const;  // clearly, and it has clearly more nodes as well
};

struct Maschenweiten {
  std::unordered_map<int, std::array<Maschenweite, groesste_seite>> an_punkten;  // by face

  Maschenweite am_knoten(int flaeche, int knoten) const;
  Maschenweite an_stelle(int flaeche, std::span<const float> gewichte) const;  // by the weights of its nodes there
};
Maschenweiten maschenweiten_bestimmen(std::span<const int> flaechen);

}  // namespace korvex
