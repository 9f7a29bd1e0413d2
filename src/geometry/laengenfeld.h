// How long elements should be at each place of a region: beside some of its nodes as long as the edges there, and from there on
// longer, up to 1.
//
//   netz.elementlaenge = laengenfeld_bestimmen(netz, schleifen, feine_knoten);
//   netz.elementlaenge({3, 4});
#pragma once

#include "geometry/plannetz.h"

namespace korvex {

constexpr double laengenwuchs = 1;  // per length of the way from there

Laengenfeld laengenfeld_bestimmen(const Plannetz& netz, const std::vector<Schleife>& schleifen, const std::vector<char>& feine);

}  // namespace korvex
