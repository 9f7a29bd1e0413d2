// Who but its shells has a say in the rotations of a node. Nothing resists the spin of a node about the normal of its shells, so
// it is left alone, tied to the surface or held: elements/schale_spin.h.
//
//   schalennormalen_bestimmen();   // elements/schale_normalen.h; the couplings exist
//   schalendrehungen_bestimmen();
//   if (schalenspin_ist_gehalten(knoten)) ...
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

using Halteachsen = std::vector<Vektor>;                                   // at right angles to one another
Vektor rest_bestimmen(const Halteachsen& achsen, const Vektor& richtung);  // what of it they don't hold
void achse_hinzufuegen(Halteachsen& achsen, const Vektor& neue);

// Whoever wants to hold a direction asks whether that is done: what leans a little from the held axes would hold the others, too.
double freier_anteil(const Halteachsen& gehalten, const Vektor& richtung);  // 1: they hold nothing of it
constexpr double meist_gehalten = 0.5;
inline bool ist_schon_gehalten(const Halteachsen& gehalten, const Vektor& richtung) {
  return freier_anteil(gehalten, richtung) <= meist_gehalten;
}

// By node: the axes along or about which supports hold it. These are conditions, and equations of a single node.
enum Halteart { HAELT_WEGE = 0, HAELT_DREHUNGEN = 3 };  // the first of their components
std::vector<Halteachsen> gehaltene_achsen(Halteart art);

// Half of a sheet, cut in a plane of symmetry, stands for the whole one. By node: the axes across its planes.
//
//     a │          Nodes that may turn only about the axis a lie side by side across it.
//    ___│
//       │''--.     A clamped edge that leans may have the same normals and the same supports, but doesn't lie across a. Where two
//                  planes meet, or one ends at a clamped edge, a node is held about more axes.
std::vector<Halteachsen> schnittebenen_suchen();

void schalendrehungen_bestimmen();
bool schalenspin_ist_frei(int knoten);      // the node may turn about the one normal of its shells, and nothing else holds it
double spinbindung(int knoten);             // how firmly it follows its surface: 1 where a beam, a coupling or a moment turns it
bool schalenspin_ist_gehalten(int knoten);  // its supports lean against the normal
Vektor ohne_gehaltenen_spin(int knoten, const Vektor& drehung);  // what of a turn its supports leave to the node

}  // namespace korvex
