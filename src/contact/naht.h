// Who hangs on whom where two parts are joined: every node of the one over a face of the other one follows its place there.
//
//       o---o---o---o      x  lies on the plate: it hangs on the face below it
//       |   |   |   |      o  stands above its neighbour, or farther from the plate than those that are the nearest
//       x---x   o---o
// ==+===+===+===|===|===   The plate's nodes beside the foot hang on nothing.
//
//   Nahtpartner fuss = {{11, 12, ...}, {10 * element + side, ...}}, platte = ...;
//   for (const Auflage& a : auflagen_bestimmen(fuss, platte, netz)) naht_schreiben("FUSS", ++nummer, a);
//
// Each node is asked for itself, so the parts may be named in either order, and with all of their nodes and faces. Of a sheet
// that stands on the other part its edge is glued.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "mesh/mpcgewichte.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

struct Nahtpartner {
  std::vector<int> knoten, seiten;  // the faces between them, as element x 10 + side
  bool operator==(const Nahtpartner&) const = default;
};

// The nodes of the set, ascending, with the faces that have all their corners in it and the nodes between these: an even pressure
// on quadratic faces acts there.
Nahtpartner nahtpartner_bestimmen(int set, const Knotenelemente& netz);

struct Auflage {
  int seite = 0;           // the face, 0 = there is none; element x 10 where the node lies inside a solid
  int freiheitsgrade = 7;  // what it hands on: ways, with a lever where there is one, or rotations too
  Formpunkte form;         // its nodes; in entry 0 the one that hangs
  float gewichte[groesste_seite] = {};
  std::vector<std::pair<int, float>> traeger;  // by weight; those of the face come first
  bool traegt = true;                          // false: it hangs between those that hold the joint, so that it isn't free
  int knoten() const { return form.knoten[0]; }
};

// A joint is the sum of its pairs of smooth surfaces that have the smallest gap: each sole of a bench is glued for itself, and
// the walls of a slot stay free beside a tongue with play. Of each pair that side hangs which lies on more of the other one, and
// where both are alike, the one with more nodes. Of the other side those hang that carry nobody. If neither holds by a whole face
// or by rotations, both hang.
//
// abstand: where somebody has typed it or it is known, all that ends within it belongs to the joint, also the edge of a sheet
// beside the other part; with kein_abstand all that lies over it. Below 0 the nearest node tells the gap. Between faces of solids
// that somebody has picked any gap counts then.
std::vector<Auflage> auflagen_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz,
                                        double abstand = -1);

// The same, and how far a face is away that lies close over the other part and doesn't belong to the joint: a low relief, or a
// bad fit. 0 = there is none.
struct Naht {
  std::vector<Auflage> auflagen;
  double ausgelassen = 0;
  bool in_bohrung = false;  // a beam on the axis of a bore would hang on one side of it
};
Naht naht_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, double abstand = -1);

// Who hangs through an earlier joint.
struct Angebundene {
  struct Halt {
    std::vector<int> traeger;
    Vektor normale = {0, 0, 0};  // of the face that they make, 0 = they make none
  };
  int gelesen = 0;  // so many constraints are known
  std::unordered_map<int, Halt> knoten;
};
void anbinden(Angebundene& angebundene, std::span<const int> paare);  // as nahtpaare gives them
void angebundene_lesen(Angebundene& angebundene);                     // from the constraints that have come since

// The same for many joints: a part is formed once for all of them. Whoever moves nodes in between forgets the parts that have
// them.
struct Nahtteil;
using Nahtteile = std::vector<std::pair<Nahtpartner, std::shared_ptr<Nahtteil>>>;
Naht naht_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, Nahtteile& teile,
                    double abstand = -1, Angebundene* angebundene = nullptr);

// One for each node, however far beside its face: for who is tied already.
std::vector<Auflage> naechste_auflagen(const std::vector<int>& knoten, const std::vector<int>& seiten,
                                       const Knotenelemente& netz);

// Over the face, or beside it by so little that the gap of a bent surface may be there.
bool liegt_darueber(const Auflage& auflage);

// The node that hangs and those that carry it, each with its weight, as a constraint has them. Those of the face come first.
std::vector<int> nahtpaare(const Auflage& auflage);

// As the constraint "RBE3_TIE_<name>_<number>" (mesh/rbe3.h).
void naht_schreiben(const std::string& name, int nummer, const Auflage& auflage);

}  // namespace korvex
