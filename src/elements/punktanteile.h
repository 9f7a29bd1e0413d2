// What is shown at a place of an element: a value of its own, or what its integration points say.
//
//    |       x          Where a part yields, only its integration points (x) know how much of their strain is plastic, and so
//    |   x       o      their stress: from there it goes on in a straight line to the nodes (o). A small error in a strain is
//    |_x_________:__    a large one in the stress, so what changes its volume as little as rubber does is shown the same way.
//
//   const std::span<const double> anteile = punktanteile(element, 2, 1, 0);   // at the first node
//   if (anteile.empty()) ...                                                 // the strain there tells the stress
//   for (std::size_t p = 0; p < anteile.size(); ++p) wert += anteile[p] * punktwert[p];
#pragma once

#include <span>

namespace korvex {

// Share of each integration point in what is shown at a place, as many as there are. Empty: the place has a value of its own, and
// nothing has yielded around it. art: 1 the middle, 2 node `nummer`, 3 integration point `nummer`, both from 1. Of a solid
// computed as a shell the nodes are those of its surface; schicht: from 0.
std::span<const double> punktanteile(int element, int art, int nummer, int schicht);

// The same for the derivatives of the shape functions, at the middle (1) or a node (2) of a solid with so many nodes.
std::span<const double> ableitungsanteile(int knotenzahl, int art, int nummer);

}  // namespace korvex
