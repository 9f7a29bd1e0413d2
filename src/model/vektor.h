// Points and directions in space.
//
//   const Vektor n = kreuzprodukt(b - a, c - a);
//   const double flaeche = laenge(n) / 2;
#pragma once

#include <algorithm>
#include <cmath>
#include <span>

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
inline Vektor normiert(const Vektor& a) {  // without length it stays as it is
  const double l = laenge(a);
  return l > 0 ? 1 / l * a : a;
}

constexpr Vektor modellachsen[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

// Of a flat face with three corners or four, unit length: it looks to where these turn to the left.
inline Vektor flaechennormale(std::span<const Vektor> e) {
  return normiert(e.size() == 3 ? kreuzprodukt(e[1] - e[0], e[2] - e[0]) : kreuzprodukt(e[2] - e[0], e[3] - e[1]));
}

// The box around the points that it has taken in.
struct Kasten {
  Vektor unten{HUGE_VAL, HUGE_VAL, HUGE_VAL}, oben{-HUGE_VAL, -HUGE_VAL, -HUGE_VAL};

  void aufnehmen(const Vektor& p) {
    unten = {std::min(unten.x, p.x), std::min(unten.y, p.y), std::min(unten.z, p.z)};
    oben = {std::max(oben.x, p.x), std::max(oben.y, p.y), std::max(oben.z, p.z)};
  }
  bool leer() const { return unten.x > oben.x; }
  Vektor mitte() const { return 0.5 * (unten + oben); }
  double diagonale() const { return laenge(oben - unten); }
};

}  // namespace korvex
