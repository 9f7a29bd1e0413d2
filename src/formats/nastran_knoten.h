// GRID, and the coordinate systems in which nodes and forces may be given.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "formats/knotenachsen.h"
#include "model/vektor.h"

namespace korvex {

enum Systemart { SYSTEM_OHNE, SYSTEM_RECHTWINKLIG, SYSTEM_ZYLINDRISCH, SYSTEM_SPHAERISCH };

// A system as seen from the basic one. Without a kind it changes nothing: the basic system, or one that can't be built.
struct Basissystem {
  int art = SYSTEM_OHNE;
  Vektor ursprung{}, achsen[3] = {};
};
using Basissysteme = std::unordered_map<int, Basissystem>;

// A system as it stands in a file: its three points are nodes, or given in yet another system.
struct Systemangabe {
  int art, bezug;
  Vektor punkte[3];
  int knoten[3];
};
using Systemangaben = std::unordered_map<int, Systemangabe>;

// Brings the nodes from `erster` on into the basic system. The numbers are those of the systems that they are given in.
Basissysteme knoten_ins_basissystem(Systemangaben angaben, int erster, std::vector<int> systemnummern);

// 90 degrees on the radius 2 of a cylindrical system: {2, 90, 0} is ursprung + 2 achsen[1].
Vektor basispunkt(const Basissystem& system, const Vektor& punkt);
// Components of a vector at a point of the basic system: {1, 0, 0} in a cylindrical system points away from its axis.
Vektor basisrichtung(const Basissystem& system, const Vektor& ort, const Vektor& richtung);

// Degrees of freedom of a node count along the axes of its own system, GRID field 7: its number by the node's index.
struct Knotensysteme {
  Basissysteme systeme;
  std::unordered_map<int, int> eigene;  // only of nodes that have one
};

// For results of nodes that stand in the model already, all of them in the basic system: interne_knotennummer must stand.
// `eigene` as above. A deck is asked for its GRID, GRDSET and CORD cards alone; none: it can't be read.
Knotensysteme modell_knotensysteme(Systemangaben angaben, std::unordered_map<int, int> eigene);
std::optional<Knotensysteme> deck_knotensysteme(const std::string& pfad);

std::optional<Knotenachsen> knotenachsen(const Knotensysteme& k, int knoten);  // none: those of the basic system
Vektor aus_knotenachsen(const Knotensysteme& k, int knoten, const Vektor& v);  // the same vector in the basic system

// Writes nodes, builds interne_knotennummer, and returns all systems of the deck. Their permanent supports follow with the
// others (formats/nastran_lasten.h).
Knotensysteme nastranknoten_einlesen();

}  // namespace korvex
