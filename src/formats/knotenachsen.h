// Nodes whose degrees of freedom count along axes of their own, as other programs allow it.
//
//   const Knotenachsen schraeg = {Vektor{0.7, 0.7, 0}, Vektor{-0.7, 0.7, 0}, Vektor{0, 0, 1}};
//   lager_in_achsen_schreiben(nullptr, knoten, 1, 0, zeile);    // global axes: a support at once
//   lager_in_achsen_schreiben(&schraeg, knoten, 1, 0, zeile);   //  0.7 x + 0.7 y = 0      x = -y
//   lager_in_achsen_schreiben(&schraeg, knoten, 2, 0, zeile);   // -0.7 x + 0.7 y = 0      y = 0, and so x = 0
//   achsengleichungen_schreiben();                              // one support in x and y
//
// Two directions of a turned node may want the same degree of freedom. So whatever names such a node waits until the file is
// read. Then each row solves for one degree of freedom that no other row has.
#pragma once

#include <array>
#include <vector>

#include "model/vektor.h"

namespace korvex {

using Knotenachsen = std::array<Vektor, 3>;
inline Vektor aus_knotenachsen(const Knotenachsen& a, const Vektor& v) { return v.x * a[0] + v.y * a[1] + v.z * a[2]; }

void lager_in_achsen_schreiben(const Knotenachsen* achsen, int knoten, int maske, float wert, int zeile);

// A node that follows a rigid region along its own axes. False: they don't matter, since it follows in all directions of a kind.
bool starre_bindung_vormerken(const Knotenachsen* achsen, int knoten, int referenz, int maske, int zeile);

// An equation {n, 1101, node, degree of freedom, coefficient, ...} grows by a degree of freedom 1 to 6, in the axes of its node.
// A coefficient of 0 adds nothing, and what is left with one term is a support.
void term_in_achsen_anfuegen(std::vector<int>& satz, const Knotenachsen* achsen, int knoten, int freiheitsgrad, float faktor);
void gleichung_schreiben(std::vector<int> satz, bool gedreht, int zeile);  // one in which a turned node stands has to wait

// The last call of a reader: supports where it can, else equations. They hold nothing but 0: what is left is named.
void achsengleichungen_schreiben();

}  // namespace korvex
