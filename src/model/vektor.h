// Points and directions in space.
//
//   const Vektor n = kreuzprodukt(b - a, c - a);
//   const double flaeche = laenge(n) / 2;
#pragma once

#include <cmath>

namespace korvex {

struct Vektor {
  double x, y, z;
  bool operator==(const Vektor&) const = default;
};

inline Vektor vektor(const float* p) { return {p[0], p[1], p[2]}; }
inline Vektor vektor(const double* p) { return {p[0], p[1], p[2]}; }

inline void ablegen(const Vektor& v, float* ziel) {
  ziel[0] = static_cast<float>(v.x);
  ziel[1] = static_cast<float>(v.y);
  ziel[2] = static_cast<float>(v.z);
}

inline Vektor operator+(const Vektor& a, const Vektor& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vektor operator-(const Vektor& a, const Vektor& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vektor operator*(double f, const Vektor& a) { return {f * a.x, f * a.y, f * a.z}; }

inline double punktprodukt(const Vektor& a, const Vektor& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vektor kreuzprodukt(const Vektor& a, const Vektor& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double spatprodukt(const Vektor& a, const Vektor& b, const Vektor& c) { return punktprodukt(a, kreuzprodukt(b, c)); }
inline double laenge(const Vektor& a) { return std::sqrt(punktprodukt(a, a)); }

}  // namespace korvex
