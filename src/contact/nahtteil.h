// One party of a joint: its nodes, its faces, and the smooth surfaces that these make.
//
//   const std::shared_ptr<Nahtteil> teil = nahtteil_bilden({knoten, seiten}, netz);
//   Nahtteil& sohle = oberflaeche_herausloesen(*teil, flaeche.oberflaeche);        // as a part of its own
#pragma once

#include <map>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "contact/knotennormalen.h"
#include "contact/naht.h"
#include "mesh/flaechensuche.h"
#include "mesh/mpcgewichte.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

constexpr double liegt_darin = 0.002;  // of a face: what is as near as that lies in it

struct Nahtflaeche {
  int seite;  // element x 10 + side
  Formpunkte form;
  Vektor mitte, normale;  // that of a solid leads out of it
  double diagonale, inhalt;
  bool blech;
  int oberflaeche;  // the same number for all faces that go on smoothly
};

// Where a node lies on the other part, for one joint.
struct Nahtlage {
  const Nahtflaeche* unter = nullptr;    // of the other part: the one on which it may lie
  double abstand = 0, gemessen = 0;      // from there, and between the round surfaces; half of the thickness of sheets is no gap
  double luft = 0, rundung = 0;          // of a Rundspalt
  double dicke = 0;                      // half of that of the sheets here
  bool darueber = false, genau = false;  // over the face, or a little beside it; just over it
  double spalt = 0;                      // as it counts
  bool steht = false;                    // above the joint
  bool dabei = false;                    // it belongs to the joint

  // What is out here stays out: the joint doesn't grow over it either.
  bool kommt_in_frage() const { return unter && darueber && !steht; }
};

struct Nahtknoten : Nahtlage {
  int nummer = 0;
  std::vector<const Nahtflaeche*> eigene;  // of its part
  bool innen = false;
};

struct Nahtteil {
  std::vector<Nahtknoten> knoten;  // by number
  std::vector<Nahtflaeche> flaechen;
  Flaechensuche suche;
  std::shared_ptr<const Knotennormalen> normalen;
  bool ausgewaehlt = false;                                  // faces of solids that somebody has picked
  std::vector<std::pair<int, std::vector<int>>> ueberstand;  // sheets that reach out of the part, and their corners there
  double groesste = 0, blechdicke = 0;                       // the largest diagonal of a face, and half of a thickness
  std::vector<Nahtknoten*> nahe;                             // by number: those that have a place on the other part
  std::shared_ptr<std::vector<int>> eingelassene = std::make_shared<std::vector<int>>();  // by number: those inside its solids
  std::vector<const Nahtflaeche*> nach_oberflaeche;       // the faces by the number of their surface
  std::map<int, std::unique_ptr<Nahtteil>> oberflaechen;  // each as a part, as far as joints have asked for it
};

Nahtknoten* knoten_suchen(Nahtteil& s, int nummer);

int dimension(int element);
std::span<const int> ecken_lesen(int element);
double halbe_blechdicke(int knoten, const Knotenelemente& netz);

void flaechen_auflisten(Nahtteil& s, const std::vector<int>& seiten);
// Makes them known to the search and to their nodes.
void flaechen_zuordnen(Nahtteil& s);

std::shared_ptr<Nahtteil> nahtteil_bilden(const Nahtpartner& naht, const Knotenelemente& netz);
std::shared_ptr<Nahtteil> nahtteil_merken(const Nahtpartner& naht, const Knotenelemente& netz, Nahtteile& teile);  // once

// One smooth surface as a part of its own, with the round normals of the whole skin. `einzelne`: the nodes that have no face.
constexpr int einzelne = -1;
Nahtteil& oberflaeche_herausloesen(Nahtteil& s, int nummer);

}  // namespace korvex
