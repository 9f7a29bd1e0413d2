// Analyses with the natural modes of the structure: the modes themselves, and what the loads make of them in time or at the
// frequencies of a range. Each mode answers for itself, like one mass on one spring:
//
//   q'' + d q' + lambda q = f / m       u = sum of shape * q
#pragma once

#include <vector>

namespace korvex {

int modalanalyse();  // the error count

// The frequencies of a random response: so many steps between the ends of the range and each natural frequency within. With a
// bias above 1 the steps in the middle are that much longer than those at the ends.
//
//   0 to 10, natural 4, steps 2, bias 1:   0  2  4  7  10
std::vector<double> frequenzen_planen(double von, double bis, std::vector<double> eigenfrequenzen, int schritte, double bias);

}  // namespace korvex
