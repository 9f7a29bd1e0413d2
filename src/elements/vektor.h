// Vectors of three doubles.
#pragma once

#include <cmath>

namespace korvex {

inline double skalarprodukt(const double* a, const double* b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

inline void kreuzprodukt(const double* a, const double* b, double* c) {
  c[0] = a[1] * b[2] - a[2] * b[1];
  c[1] = a[2] * b[0] - a[0] * b[2];
  c[2] = a[0] * b[1] - a[1] * b[0];
}

inline double normieren(double* v) {  // returns the length; a zero vector stays as it is
  const double laenge = std::sqrt(skalarprodukt(v, v));
  if (laenge > 0)
    for (int i = 0; i < 3; ++i) v[i] /= laenge;
  return laenge;
}

}  // namespace korvex
