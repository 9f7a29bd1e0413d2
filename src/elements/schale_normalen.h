// Normals that neighbouring shells share at their nodes.
//
//     _--|--_        A curved shell is a chain of almost flat elements. Each of them for itself would let its nodes spin about
//   -'   |   '-      its own normal and so lose the shell's resistance to twist. With one director at the node, the mean of
//                    the normals around it, the shell is smooth. Across a real fold every side keeps its own.
//
//   schalennormalen_bestimmen();                       // alone, before the elements are computed
//   const Vektor d = schalennormale(knoten, n);        // the node's normal nearest to n
#pragma once

#include <span>

#include "model/vektor.h"

namespace korvex {

constexpr double glatte_kante = 0.9063;  // cosine of 25 degrees: more between two elements is a fold

// Of its surface at its node, from 1; 0: in its middle. `wege`: how far each of its nodes has moved.
Vektor gewoelbte_normale(int element, int stelle, std::span<const Vektor> wege = {});

void schalennormalen_bestimmen();
Vektor schalennormale(int knoten, const Vektor& eigene);

}  // namespace korvex
