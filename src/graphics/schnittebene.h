// The cutting plane: what lies beyond it is taken away, and the solids are closed where it cuts them.
//
//    1---2            1---2           a face loses its corners beyond the plane: the line of the cut is drawn as an edge
//    |   |  /         |   a
//    4---3 /          4---b
//       /
//
// The undeformed model is cut. The corners of the pieces lie between the drawn positions, with values in between.
#pragma once

#include <span>
#include <vector>

#include "graphics/farbskala.h"

namespace korvex {

struct Schnittebene {
  Vektor normale{0, 0, 0};  // towards what is taken away; no length: nothing is
  double abstand = 0;       // of the plane from the origin
  bool operator==(const Schnittebene&) const = default;
};
Schnittebene schnittebene_lesen();                                       // the settings, a little beyond the nodes that lie on it
inline double ueberstand(const Schnittebene& ebene, const float* ort) {  // above 0: taken away
  return punktprodukt(ebene.normale, vektor(ort)) - ebene.abstand;
}

struct Schnittecke : Wertpunkt {
  double ueberstand;
};
struct Schnittstueck : Vieleck {
  int kanten;  // bit k: the edge from corner k to the next one is drawn
};

// What remains of a face of three or four corners, with the edge bits of its record (mesh/oberflaechen.h): up to two pieces
// of three or four corners; none when all of it is taken away.
constexpr int groesste_restezahl = 2;
int flaeche_schneiden(std::span<const Schnittecke> flaeche, int kanten, Schnittstueck* reste);

// The section through a solid whose corners stand in the order of its node list. It faces what is taken away.
constexpr int groesste_schnittzahl = 5;
int volumen_schneiden(int typ, std::span<const Schnittecke> ecken, Vieleck* schnitte);

// The sections through all shown solids, ascending. Over the mid-side nodes they meet faces that are drawn over them too.
struct Schnittflaeche : Vieleck {
  int element;
};
std::vector<Schnittflaeche> schnittflaechen_bestimmen(const Schnittebene& ebene, bool ueber_mitten);

// Smallest x, y, z, then largest x, y, z of the shown nodes in the undeformed model; returns their number.
int schnittebene_minmax_bestimmen(float* box);

}  // namespace korvex
