// The outer faces of a flow, without looking for any: around a node inside, the gradients of the shape functions add up to
// nothing; at the edge they leave the node's share of the face, as a vector outwards.
//
//   const std::vector<Vektor> rand = randflaechen_bestimmen();
//   abfluss += punktprodukt(u, rand[k]);     // of node k, in units of the run
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

std::vector<Vektor> randflaechen_bestimmen();  // by node

// What the conditions let out in a unit of time beyond what they let in, where they leave no other way; else 0.
double erzwungener_abfluss();

// The power that the fluid brings along where a prescribed velocity lets it in.
double zustromleistung();

}  // namespace korvex
