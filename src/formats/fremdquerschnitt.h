// Beam sections from the measures that other programs give, as the value array of a property (model/property.h).
//
//   propertywerte_schreiben(querschnitt_rechteck(10, 20).data());
//
//        h       The first section axis runs along b: I11 = h b^3 / 12 and I22 = b h^3 / 12.
//      +---+
//    b |   |     The direction of a section, its last three values, belongs to the elements of those programs: here stands
//      +---+     a standard one until an element is read that has its own.
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

std::vector<int> querschnitt_allgemein(float a, float i11, float i12, float i22, float torsion);
std::vector<int> querschnitt_kreis(float radius);
std::vector<int> querschnitt_rohr(float aussenradius, float wanddicke);
std::vector<int> querschnitt_rechteck(float b, float h);
inline std::vector<int> standardquerschnitt() { return querschnitt_allgemein(1, 1, 0, 1, 2); }

// Beams that are turned differently need a property each, unless their section is the same however it is turned. The axis
// of the beam has length 1; what a direction has along it does not matter.
bool querschnitt_drehbar(const int* werte);
bool querschnittsrichtung_passt(const int* werte, const Vektor& achse, const Vektor& richtung);
void querschnittsrichtung_setzen(int* werte, const Vektor& richtung);
Vektor querschnittsrichtung(int property);  // the standard one for elements without a beam section

}  // namespace korvex
