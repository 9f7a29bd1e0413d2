// Facet files, ASCII or binary.
//
//   stlfelder_definieren(1);
//   if (viewer_stldatei_einlesen("teil.stl", 25.4) == 0) ...   // no facets in it
//
// A binary file is one whose size fits the count in its head; everything else is read as text. Corners that lie closer
// together than a hundredth of the shortest edge become one node. Facets without an area are left out, and their neighbours close
// the gap.
#pragma once

#include <string>

namespace korvex {

int viewer_stldatei_einlesen(const std::string& pfad, double faktor);  // the number of facets

}  // namespace korvex
