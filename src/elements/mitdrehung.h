// Trusses and beams whose axes turn with their ends, under NONLINEAR STRAIN. The elements stay linear: what they get are the
// displacements seen from the axes of now.
//
//         b1   E2     __o 2     b1, b2   where each end has turned the second axis of the beam at rest
//          \   |  __--          E1       along the chord
//           \  |--  E1          E2       the part of b1 + b2 across it, E3 = E1 x E2
//          1 o
//
//   const Stabachse s = stabachse_bestimmen(knoten, verschiebungen);   // six values of each end, of which three count
//   const Balkenverformung v = balkenverformung_bestimmen(achsen, s, verschiebungen, true);
//   v[NEIGUNG_V1].wert;                                                // slope of the first end against E1, towards E2
#pragma once

#include <array>

#include "model/vektor.h"

namespace korvex {

struct Stabachse {
  Vektor richtung;  // from the first end to the second, length 1
  double laenge, ruhelaenge, dehnung;
};
Stabachse stabachse_bestimmen(const int* knoten, const double* verschiebungen);

// E1, E2 and E3, from e1, e2 and e3 of the beam at rest.
std::array<Vektor, 3> mitgedrehte_achsen(const Vektor (&achsen)[3], const Stabachse& stab, const double* verschiebungen);

// A value with its first and second derivatives by nine variables: the way of the second end relative to the first, then the
// rotations of the first and of the second end.
struct Balkenwert {
  static constexpr int variablen = 9;
  static constexpr int stelle(int i, int j) { return i * (i + 1) / 2 + j; }  // of the second derivative by i and j <= i

  double wert = 0;
  std::array<double, variablen> erste{};
  std::array<double, variablen*(variablen + 1) / 2> zweite{};
};

// All that a beam feels: how much longer it is, how far each end leans from the chord about E3 and E2, and its twist.
enum Balkenverformungswert {
  STRECKUNG,
  NEIGUNG3_ANFANG,
  NEIGUNG3_ENDE,
  NEIGUNG2_ANFANG,
  NEIGUNG2_ENDE,
  VERDREHUNG,
  BALKENVERFORMUNGEN
};

using Balkenverformung = std::array<Balkenwert, BALKENVERFORMUNGEN>;

// gebogen: a beam is as long as its curve, so an axial force feels how it bends between its ends. Otherwise its chord counts.
Balkenverformung balkenverformung_bestimmen(const Vektor (&achsen)[3], const Stabachse& stab, const double* verschiebungen,
                                            bool gebogen);

// What the slope of one end adds to the length of that curve, b the slope of the other: times the axial force a moment.
inline double bogenzuwachs(double ruhelaenge, double a, double b) { return ruhelaenge / 30 * (4 * a - b); }

}  // namespace korvex
