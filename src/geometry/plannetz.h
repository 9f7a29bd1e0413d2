// A mesh in the plane, as the steps of the plane mesher hand it on. Lengths are in units of the element size.
#pragma once

#include <cmath>
#include <functional>
#include <vector>

#include "geometry/kantennetz.h"

namespace korvex {

struct Planpunkt {
  double r, s;
};
inline Planpunkt operator+(const Planpunkt& a, const Planpunkt& b) { return {a.r + b.r, a.s + b.s}; }
inline Planpunkt operator-(const Planpunkt& a, const Planpunkt& b) { return {a.r - b.r, a.s - b.s}; }
inline Planpunkt operator*(double f, const Planpunkt& a) { return {f * a.r, f * a.s}; }
inline double laenge(const Planpunkt& a) { return std::sqrt(a.r * a.r + a.s * a.s); }
inline double kreuzprodukt(const Planpunkt& a, const Planpunkt& b) { return a.r * b.s - a.s * b.r; }
inline double punktprodukt(const Planpunkt& a, const Planpunkt& b) { return a.r * b.r + a.s * b.s; }

// Twice the area of the triangle, positive when it runs counter-clockwise.
inline double doppelflaeche(const Planpunkt& a, const Planpunkt& b, const Planpunkt& c) { return kreuzprodukt(b - a, c - a); }

// The way from V-a counter-clockwise to V-b, 0 to 360 degrees.
inline double winkel(const Planpunkt& v, const Planpunkt& a, const Planpunkt& b) {
  const double grad = std::atan2(kreuzprodukt(a - v, b - v), punktprodukt(a - v, b - v)) * 57.29577951308232;
  return grad < 0 ? grad + 360 : grad;
}

using Laengenfeld = std::function<double(const Planpunkt&)>;  // geometry/laengenfeld.h

// Nodes count from 1. Those of the boundary come first and stay as they are.
struct Plannetz : Kantennetz {
  std::vector<Planpunkt> knoten{1};
  int randknoten = 0;
  Laengenfeld elementlaenge = [](const Planpunkt&) { return 1.; };
};

// Nodes of the closed loops around a region: the outer one counter-clockwise, holes clockwise.
using Schleife = std::vector<int>;

}  // namespace korvex
