// Nodes that come between others are held as these are, or a clamped face would come loose when its elements are refined.
//
//   o-----o        o--x--o      both ends of the edge are clamped: so is x
//
// A new node joins every node set that holds all of its neighbours, unless a point load names the set: the load would grow.
// There, and where single nodes are held, it gets conditions of its own, between different values the one in between.
// Supports, temperatures and flow conditions count; point loads do not. Between nodes of a rigid coupling it belongs to it.
// Inside a wall with one temperature on each side it gets none, if heat flows there: its own is computed. On a beam it is held
// only in what a plane model leaves out, such as the way out of the plane of a frame: between two supports a beam sags.
#pragma once

#include <span>
#include <vector>

namespace korvex {

// The new nodes, as mesh/netzrand.h lists them. What holds a node already does so once.
void zwischenknoten_lagern(std::span<const int> zwischen);

// The way back, for nodes (by index) that their elements give up: they leave their sets and rigid couplings, and lose what holds
// them alone. Loads and supports would otherwise be spread over nodes that bear nothing.
void lagerung_aufheben(const std::vector<bool>& knoten);

}  // namespace korvex
