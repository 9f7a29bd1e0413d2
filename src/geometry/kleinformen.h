// What no element can resolve goes before a body is meshed: tiny edges, and faces as narrow as they are.
//
//        ____________              ____________
//       /|           |            |            |        Both nodes of the short edges would lie side by side, and no run
//      |/____________|     ->     |____________|        accepts such elements.
//
//   ohne_kleinformen(bauteilflaechen(bauteil), 2.5);       // all faces of a body, for elements of this size
#pragma once

#include "geometry/freiformnetz.h"

namespace korvex {

std::vector<Freiformflaeche> ohne_kleinformen(const std::vector<Freiformflaeche>& alle, double groesse);

}  // namespace korvex
