// Natural frequencies and mode shapes of the structure at rest: K v = lambda M v with lambda = (2 pi f)^2.
//
//   const Eigenformen formen = eigenwerte_und_eigenvektoren_bestimmen();   // as many as the deck asks for, and there are
//   eigenfrequenz(formen.werte[0]);                                        // in Hz
//   formen.form(0)[g];                                                     // degree of freedom g of the first shape
//
// They are those next to the shift (slot 121), in the order of their frequencies. Of a body that nothing holds the rigid motions
// come first, with the eigenvalues 1e-12, 2e-12, ...
#pragma once

#include <array>
#include <vector>

#include "model/arbeitsfelder.h"

namespace korvex {

struct Eigenform {
  double eigenwert = 0, masse = 0;  // v' M v
  // Of a motion of the supports along x, y, z and about them: how far it drives the mode, and the mass that follows.
  std::array<double, 6> partizipation{}, effektive_masse{};
};

struct Eigenformen {
  std::vector<Eigenform> werte;
  std::vector<double> verschiebungen;  // the largest translation of a shape is 1

  const double* form(int m) const { return verschiebungen.data() + static_cast<long long>(m) * gesamtfreiheitsgrade_lesen(); }
};

Eigenformen eigenwerte_und_eigenvektoren_bestimmen();
double eigenfrequenz(const Eigenform& form);  // 0 for a rigid motion

}  // namespace korvex
