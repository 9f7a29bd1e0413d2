// Which faces of another part a node may touch. It looks with each of its own surfaces, and touches the nearest face that this
// one sees:
//
//          │ sheet
//    wall ▓│               its lower edge sees the floor, its back the wall, and its front nothing
//         ▓o▓▓▓▓▓▓▓ floor
//
//   const std::vector<Blick> blicke = blicke_bestimmen(slaves, netz);          // as the deck is read
//
//   const Gegenueber andere = gegenueber_bilden(flaechen, verformt);           // as both parts lie now, or as they were drawn
//   for (const Anblick& a : anblicke_bestimmen(andere, blicke of one node, its faces)) ...
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "mesh/flaechensuche.h"
#include "mesh/mpcgewichte.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

// A surface of a node by one of its faces, element x 10 + side. Sides 2 to 5 of a sheet are its edges, the first between corners
// 1 and 2, and side 6 is its back. 0 looks everywhere: the node has no face.
struct Blick {
  int knoten, flaeche;
};

// Faces that go on smoothly at a node are one surface. Nodes inside of a part have none. Those of one node follow each other.
std::vector<Blick> blicke_bestimmen(std::span<const int> knoten, const Knotenelemente& netz);

// Where sheets end: the edges that only one of these faces has, as the `flaeche` of a Blick.
std::vector<int> blechraender_bestimmen(std::span<const int> seiten);

// The other part: its faces, and by box of `nach_blick` where they look.
struct Gegenueber {
  struct Flaeche {
    Vektor mitte, normale;  // it looks out of a solid; a sheet looks to both sides
    double groesse;
    bool blech;
  };
  struct Richtungen {
    Vektor unten, oben;
  };
  std::vector<Flaeche> flaechen;
  std::vector<Richtungen> kaesten;
  Flaechensuche suche, nach_blick;  // the same faces; in the second one, those of a box look along one axis
  double groesste = 0;
  bool verformt = true;
};
Gegenueber gegenueber_bilden(std::span<const int> flaechen, bool verformt = true);

bool sieht(int seite, const Gegenueber& andere, int flaeche);  // the face by its place in the list, from 0 on

// Of the faces those that are named, with all that go on smoothly from them, and all sheets. Ascending.
std::vector<int> glatt_ausbreiten(std::span<const int> flaechen, std::vector<int> von);

struct Anblick {
  int blick, flaeche;               // their places in both lists, from 0 on
  double gerade, luft;              // -1: they look straight at each other; and the gap before the flat face
  std::optional<Vektor> auf_kante;  // a sheet bends down over the end of the face and rests on that edge: where it looks there
};

// `blicke` are those of one node, `eigene` all outer faces of its part there. `flach`: sheets may lie on sheets.
std::vector<Anblick> anblicke_bestimmen(const Gegenueber& andere, std::span<const Blick> blicke, std::span<const int> eigene,
                                        bool flach);

}  // namespace korvex
