// Stresses that Abaqus gives at the integration points of an element, taken at its nodes: the peaks are there.
//
//    o-----------o      The linear function that fits the values best goes on to the nodes. Its value at node k (from 0):
//    |  3     4  |
//    |           |      const std::vector<double>& g = punktgewichte(E_VIERECK4, 4);
//    |  1     2  |      g[4 * k] * wert1 + g[4 * k + 1] * wert2 + g[4 * k + 2] * wert3 + g[4 * k + 3] * wert4
//    o-----------o
//
// Where only one point is given, or nobody knows where so many lie, every node takes their mean.
#pragma once

#include <vector>

namespace korvex {

const std::vector<double>& punktgewichte(int elementtyp, int punkte);

}  // namespace korvex
