// Points and numbers as words of a geometry record, one after the other.
#pragma once

#include <initializer_list>
#include <vector>

#include "model/text.h"
#include "model/vektor.h"

namespace korvex {

inline Vektor vektor_lesen(const int*& wort) {
  const Vektor v = {integer2float(wort[0]), integer2float(wort[1]), integer2float(wort[2])};
  wort += 3;
  return v;
}
inline void anfuegen(std::vector<int>& woerter, std::initializer_list<double> werte) {
  for (const double x : werte) woerter.push_back(float2integer(static_cast<float>(x)));
}
inline void anfuegen(std::vector<int>& woerter, const Vektor& v) { anfuegen(woerter, {v.x, v.y, v.z}); }

}  // namespace korvex
