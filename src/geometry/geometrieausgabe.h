// For inspection: what a geometry record of the model is made of, on standard output, and its surface as a keyword deck.
//
//   advanced_face_ausgeben(interne_geometrienummer_bestimmen(47));      // the face with this number in its file
#pragma once

#include <string>

#include "geometry/grundflaeche.h"

namespace korvex {

// Offered, and not called yet.
int interne_geometrienummer_bestimmen(int nummer);  // the first record with this number, 0 = none
void advanced_face_ausgeben(int geometrie);         // its surface, and the curves around it
void flaeche_ausgeben(const Grundflaeche& flaeche);
void linie_ausgeben(const Grundlinie& linie);
int grundflaeche_ausgeben(const Grundflaeche& flaeche, const std::string& pfad);  // 5 x 5 shells over u, v = 0 to 1; 1 = written

}  // namespace korvex
