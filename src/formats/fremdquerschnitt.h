// Beam sections from the measures that other programs give, as the value array of a property (model/property.h).
//
//   propertywerte_schreiben(querschnitt_rechteck(10, 20).data());
//
//        h       The first section axis runs along b: I11 = h b^3 / 12 and I22 = b h^3 / 12.
//      +---+
//    b |   |     The orientation vector belongs to the elements of those programs: here stands a standard one.
//      +---+
#pragma once

#include <vector>

namespace korvex {

std::vector<int> querschnitt_allgemein(float a, float i11, float i12, float i22, float torsion);
std::vector<int> querschnitt_kreis(float radius);
std::vector<int> querschnitt_rohr(float aussenradius, float wanddicke);
std::vector<int> querschnitt_rechteck(float b, float h);
inline std::vector<int> standardquerschnitt() { return querschnitt_allgemein(1, 1, 0, 1, 2); }

}  // namespace korvex
