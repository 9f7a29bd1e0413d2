// On which side of a sheet a node belongs:
//
//        o  slave             A solid has an inside. A sheet has none: there the slave stays on the side where it was when the
//     ---+------  sheet       run began. One that lies in the sheet is pressed against it by the load.
//
//   blechseiten_vergessen();                                     // before the first step
//   const Blechseiten seiten = blechseiten_bestimmen(flaechen);  // of a condition
//   seite_bestimmen(lage, rb, bisher, netz, seiten);             // of each slave; 0: the load will tell
//   seiten_waehlen(beruehrung_ab(0), netz, weg, widerstand);     // and does so, when it has been solved for
//
// The face word of a pair keeps the side, as the sign of the face's place in the condition. 0: it isn't known yet.
#pragma once

#include <functional>
#include <span>
#include <unordered_map>
#include <vector>

#include "contactforces/beruehrung.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

void blechseiten_vergessen();

// A sheet has two sides, however it is folded. By face: the sheet that it belongs to, > 0 where its normal points to the first.
using Blechseiten = std::unordered_map<int, int>;
Blechseiten blechseiten_bestimmen(std::span<const int> flaechen);

// A slave over a face, seen along the face's own normal.
struct Slavelage {
  int slave, flaeche;
  Vektor fuss, normale;
  double abstand, groesse;  // of the slave, and of the face
  bool verformt;            // small sliding keeps the geometry of the undeformed bodies
};

// > 0: the slave belongs where the normal points. `bisher` is the face word.
double seite_bestimmen(const Slavelage& l, const int* rb, int bisher, const Knotenelemente& netz, const Blechseiten& seiten);

// For all slaves of a contact that have none yet. `weg` is that of all degrees of freedom without contact, `widerstand` what the
// places as they are would do against the load.
void seiten_waehlen(const Beruehrung& b, const Knotenelemente& netz, const std::vector<double>& weg,
                    const std::function<double()>& widerstand);

}  // namespace korvex
