// Nodes whose degrees of freedom count along axes of their own, as other programs allow it.
//
//   const Knotenachsen schraeg = {Vektor{0.8, 0.6, 0}, Vektor{-0.6, 0.8, 0}, Vektor{0, 0, 1}};
//   lager_in_achsen_schreiben(&schraeg, knoten, 4, 0, zeile);   // along a global axis: a support
//   lager_in_achsen_schreiben(&schraeg, knoten, 1, 0, zeile);   // 0.8 x + 0.6 y = 0
//   lager_in_achsen_schreiben(nullptr, knoten, 1, 0, zeile);    // global axes
#pragma once

#include <array>
#include <vector>

#include "model/vektor.h"

namespace korvex {

using Knotenachsen = std::array<Vektor, 3>;
inline Vektor aus_knotenachsen(const Knotenachsen& a, const Vektor& v) { return v.x * a[0] + v.y * a[1] + v.z * a[2]; }

// Writes supports where it can, and equations otherwise, which hold nothing but 0: what is left is named.
void lager_in_achsen_schreiben(const Knotenachsen* achsen, int knoten, int maske, float wert, int zeile);

// Adds a degree of freedom 1 to 6 to an equation {n, 1101, node, degree of freedom, coefficient, ...}.
void term_in_achsen_anfuegen(std::vector<int>& satz, const Knotenachsen* achsen, int knoten, int freiheitsgrad, float faktor);
void gleichung_abschliessen(std::vector<int> satz);  // counts its words and writes it

}  // namespace korvex
