// The two sides of a contact that may open: which of them gives the nodes, and where the other one ends.
//
//   ┌────────────┐           o  nodes of the finer mesh meet the coarse face
//   └───o────o───x           x  nodes at its edge meet the faces of the finer mesh
//  ──o───o────o────o────o──
//
//   auto [slave, master] = kontaktpartner_bestimmen(platte, fuss);
//   if (gibt_die_knoten(master, slave)) std::swap(slave, master);
//   kontaktrand_bestimmen(master)     // nodes of the master
#pragma once

#include <array>
#include <map>
#include <vector>

#include "contact/naht.h"
#include "mesh/flaechensuche.h"
#include "mesh/mpcgewichte.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

struct Kontaktpartner {
  std::vector<int> flaechen;  // outer ones, as element x 10 + side
  std::vector<Formpunkte> formen;
  Flaechensuche suche;
  std::vector<int> knoten;      // of faces that look at the other side; all where there is none
  double maschenweite = 0;      // area of such a face on average, or for each node where flat lies on flat; 0 = there is none
  std::map<int, double> druck;  // by node of such faces what it bears of an even pressure. None: sheets or triangles
  double knotenabstand = 0;     // the widest in such a face, on average

  int flaeche_unter(const Vektor& punkt) const;  // its place in `formen`, -1: the point is beside all of them
};
std::array<Kontaktpartner, 2> kontaktpartner_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite);

// Nodes of a coarse mesh would prick a fine one, and the nodes between them would get through: the finer mesh gives the nodes.
// But those of a wide punch lie beside the sheet that it presses, and rows that lie far apart would leave out the nodes between
// them. Where both are alike, the other one does.
bool gibt_die_knoten(const Kontaktpartner& seite, const Kontaktpartner& andere);

// Of two meshes one may be finer on the whole, and the other one where it matters. False where the slave is the coarser one:
// then it has to give the nodes for another reason, everywhere.
bool ist_stellenweise_feiner(const Kontaktpartner& master, const Kontaktpartner& slave);

// Nodes of a side where it ends or turns away sharply, and where a solid bends outwards, however little.
std::vector<int> kontaktrand_bestimmen(const Kontaktpartner& seite);

// Sheets touch with their nodes, but are drawn as middle surfaces: the gap between a node and a face (element x 10 + side) may be
// half of the thickness of those on one side or on both.
bool ist_halbe_blechdicke(double spalt, int knoten, int flaeche, const Knotenelemente& netz);

}  // namespace korvex
