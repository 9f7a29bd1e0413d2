// Moments of inertia of points about their middle: how these turn on the average.
//
//   Traegheit M;
//   for (const Vektor& d : arme) M.aufnehmen(d);    // M = sum |d|^2 - d d'
//   const Vektor drehung = M.teilen(summe);         // inv(M) sum d x u
//
// Points that count by another lever l than their place, as w d:   M = sum l d - d l',   inv(M) sum l x u
#pragma once

#include "model/vektor.h"

namespace korvex {

struct Traegheit {
  Vektor x{}, y{}, z{};  // rows

  void aufnehmen(const Vektor& d) { aufnehmen(d, d); }
  void aufnehmen(const Vektor& d, const Vektor& hebel) {
    const double q = punktprodukt(d, hebel);
    x = x + Vektor{q, 0, 0} - d.x * hebel;
    y = y + Vektor{0, q, 0} - d.y * hebel;
    z = z + Vektor{0, 0, q} - d.z * hebel;
  }
  Vektor teilen(const Vektor& v) const {
    return 1 / spatprodukt(x, y, z) * (v.x * kreuzprodukt(y, z) + v.y * kreuzprodukt(z, x) + v.z * kreuzprodukt(x, y));
  }
  bool auf_einer_linie() const {  // nothing there tells the turn about it
    constexpr double linie = 1e-5;
    const double halbe_spur = (x.x + y.y + z.z) / 2;
    return !(spatprodukt(x, y, z) > linie * halbe_spur * halbe_spur * halbe_spur);
  }
};

}  // namespace korvex
