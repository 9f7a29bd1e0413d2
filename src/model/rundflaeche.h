// The round surface that a mesh of flat faces stands for.
//
//          o        a node over a face. The normal turns evenly from corner to corner, and the node has its place where the
//          normal
//         /         through it meets the face. Led along it, and from there, a shaft turns in its bearing and feels nothing. With
//    o---x----o     the normal of the flat face, or a place beside it, neighbours hold the turn together.
//
//   const Knotennormalen normalen = knotennormalen_bestimmen(flaechen, false);   // element x 10 + side
//   Formpunkte seite = seite_lesen(flaeche);                                     // model/seiten.h
//   formpunkt_setzen(seite, 0, knoten);
//   formkoordinaten_bestimmen(seite, lokal);
//   const Vektor n = rundpunkt_bestimmen(seite, false, normalen, lokal, gewichte);
//
// `verformt` is the surface as it is in the run, else that of the model.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "model/mpcgewichte.h"
#include "model/vektor.h"

namespace korvex {

// Faces that meet almost flat belong to one round surface, and those of a coarse circle where they turn evenly. At a sharp edge
// there are several.
struct Knotennormale {
  Vektor eben, rund;  // of a face at this corner, and of its surface
  bool im_bogen;      // the surface has no fold here
  bool sechseck;      // because flats of a hexagon count as a circle
};
// By node. Where a mesher put the middles of edges on the bent surface, the faces are that surface.
struct Knotennormalen : std::unordered_map<int, std::vector<Knotennormale>> {
  bool gebogen = false;
  bool sechseck = false;  // anywhere
};

// Wants all faces of the surface, in any order: 0 and those that come twice don't count. `beidseitig`: whatever turns evenly
// counts as round, be it a sole between chamfers, or six flats if `auch_sechseck`. gemeinsame_rundung() then asks the other side.
Knotennormalen knotennormalen_bestimmen(std::vector<int> flaechen, bool verformt, bool beidseitig = false,
                                        bool auch_sechseck = true);
Vektor eckennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen);
bool ist_sechseckseite(const Formpunkte& seite, const Knotennormalen& normalen);  // both as in the model

// By face the number of its smooth surface: the sole of a foot, the wall of a slot, a bore. Faces go on smoothly where their
// round normals agree at a corner that they share. The normals are those of the whole skin: cut out, a sole between fillets looks
// rounder than it is.
std::vector<int> oberflaechen_bestimmen(std::span<const int> flaechen, const Knotennormalen& normalen);

// How much of its roundness a face shows to one that may touch it. A shaft and its hole are cut into chords by their meshes, and
// would pinch each other. But a flat sole between two chamfers turns as evenly as they do:
//
//    the other side bends with the face        the other side is flat
//       hole  _.---._                             sole    \_______/
//       shaft  .---.     the arc counts           plate  -----------   the chord counts
//
// In parts along both main directions: a ring with a chamfered bore is round about its shaft, and straight along it.
struct Rundteil {
  double uu = 1, uv = 0, vv = 1;  // along the first edge, and across it
};
struct Rundanteil {
  bool ganz = true;          // the whole arc counts
  Rundteil bogen, beide;     // what counts of the arc, and how much of that is because both sides bend
  Vektor blick = {0, 0, 0};  // normal of the other side, turned to where this one looks
};
struct Rundseite {
  const Formpunkte& form;
  const Knotennormalen& normalen;
  bool verformt;  // so are the normals
};
// `seite` is as in the model, `andere` as it is now: what flat faces have bent since then always counts. Two fifths of the bend
// on the other side are enough for the whole arc, since at its edge a surface shows half of its own. So is an edge between two
// chords that stands on a flat face: a roller turns on it.
Rundanteil gemeinsame_rundung(const Rundseite& seite, const Rundseite& andere);

// The normal at the place of point 0. `lokal` comes as its place along the flat normal, and becomes that along the round one.
Vektor rundpunkt_bestimmen(const Formpunkte& seite, bool verformt, const Knotennormalen& normalen, float* lokal, float* gewichte,
                           const Rundanteil& anteil = {});

// How far the round surface stands out over a place of a flat face, along the face's normal:
//
//        _.-'''-._
//     o'-----------'o
//
double rundung_bestimmen(const Formpunkte& seite, const Knotennormalen& normalen, const float* gewichte,
                         const Rundanteil& anteil = {});
double rundung_am_knoten(const Formpunkte& seite, const Knotennormalen& normalen, int knoten,  // 0 at corners
                         const Rundanteil& anteil = {});

}  // namespace korvex
