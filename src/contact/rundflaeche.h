// The round surface that a mesh of flat faces stands for.
//
//          o        A node over a face. The normal turns evenly from corner to corner, and the node has its place x where the
//         /         normal through it meets the face. Led along it, and from there, a shaft turns in its bearing and feels
//    o---x----o     nothing. With the normal of the flat face, or a place beside x, its nodes would hold it between them.
//
//   const Knotennormalen normalen = knotennormalen_bestimmen(flaechen);          // element x 10 + side
//   Formpunkte seite = seite_lesen(flaeche);                                     // mesh/seiten.h
//   formpunkt_setzen(seite, 0, knoten);
//   formkoordinaten_bestimmen(seite, lokal);
//   const Vektor n = rundpunkt_bestimmen(seite, false, normalen, lokal, gewichte);
//
// `verformt` is the surface as it is in the run, else that of the model.
#pragma once

#include "contact/knotennormalen.h"
#include "mesh/mpcgewichte.h"
#include "model/vektor.h"

namespace korvex {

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
  double kante = 0;          // how far that leans to where the corners do: 1 = it stands on an edge
};
struct Rundseite {
  const Formpunkte& form;
  const Knotennormalen& normalen;
  bool verformt;                            // so are the normals
  const Knotennormalen* anfangs = nullptr;  // of a solid those of the model
  double seither = 1;                       // how much of its bend since then counts: what a load dents doesn't get round
};
// `seite` is as in the model, `andere` as it is now: a sheet that was flat has bent round its drum. Two fifths of the bend on the
// other side are enough for the whole arc, since at its edge a surface shows half of its own. So is an edge between two chords
// that stands on a flat face: a roller turns on it. `bewegt`: they see each other where they are now, and not where they were
// drawn.
Rundanteil gemeinsame_rundung(const Rundseite& seite, const Rundseite& andere, bool bewegt = false);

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
