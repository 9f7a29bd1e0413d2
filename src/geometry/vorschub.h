// Advancing front: the edges around a region move inwards, one element at a time, until they have met everywhere.
//
//     +-------------------+      +-------------------+
//     |                   |      |                   |
//     |                   |  ->  |  +--+--+          |      each step builds on the first edge of the queue;
//     |                   |      |  |  |  |          |      what it leaves of its element's edges queues up at the end
//     +--+--+--+--+--+--+-+      +--+--+--+--+--+--+-+
#pragma once

#include "geometry/plannetz.h"

namespace korvex {

// Adds nodes and elements of about size 1. Returns the edges that are left, as pairs of nodes; none when the region is full.
std::vector<std::array<int, 2>> region_vorschieben(Plannetz& netz, const std::vector<Schleife>& schleifen);

}  // namespace korvex
