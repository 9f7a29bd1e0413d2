// The normals that a round surface has at the nodes of its mesh of flat faces.
//
//    \    |    /                | /       Where faces turn evenly, a node has the normal of the arc that they stand for.
//     o---o---o        o--------o         At a fold it has one for each side: a sole beside its chamfer, a bore at its
//    /         \                 \        end.
//
//   const Knotennormalen normalen = knotennormalen_bestimmen(flaechen);   // element x 10 + side
//   eckennormale(seite, ecke, eben, normalen)
//
// contact/rundflaeche finds places on that surface.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "mesh/mpcgewichte.h"
#include "model/vektor.h"

namespace korvex {

// Each face has one at each of its corners. Those that meet almost flat share that of one round surface, and those of a coarse
// circle do where they turn evenly.
struct Knotennormale {
  Vektor eben, rund;  // of the face, and of its surface here
  bool im_bogen;      // the face bends as its surface does, even where that ends in a fold. Else bogennormale() takes it as flat
  bool schluessel;    // the face may be one of a key: of six flats that pass for a circle, or a sole and two flanks for an arc
};
// By node. Where a mesher put the middles of edges on the bent surface, the faces are that surface.
struct Knotennormalen : std::unordered_map<int, std::vector<Knotennormale>> {
  bool gebogen = false;
  bool schluessel = false;  // anywhere
};

struct Normalenart {
  bool verformt = false;        // of the surface as it is in the run, else as in the model
  bool beidseitig = false;      // what turns evenly counts as round, and is so up to its folds, be it a sole between chamfers:
                                // gemeinsame_rundung() then asks the other side
  bool auch_schluessel = true;  // and so are the flats of a key
};
// Wants all faces of the surface, in any order: 0 and those that come twice don't count.
Knotennormalen knotennormalen_bestimmen(std::vector<int> flaechen, Normalenart art = {});

// Of the surface at a corner of a face. The second one tells how the face bends, and is its own at a fold where nothing sure is
// known of that: else a flat face beside a slope would seem bent.
Vektor eckennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen);
Vektor bogennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen);
bool ist_schluesselseite(const Formpunkte& seite, const Knotennormalen& normalen);  // both as in the model

// By face the number of its smooth surface: the sole of a foot, the wall of a slot, a bore. Faces go on smoothly where their
// round normals agree at a corner that they share. The normals are those of the whole skin: cut out, a sole between fillets looks
// rounder than it is.
std::vector<int> oberflaechen_bestimmen(std::span<const int> flaechen, const Knotennormalen& normalen);

}  // namespace korvex
