// Boxes of triangles in the work store of the imports.
#pragma once

#include <initializer_list>

#include "geometry/stlnetz.h"

namespace korvex {

inline int stlpunkt(const Vektor& p) {  // one that stands in the store already is used again
  int k = stlknoten_anzahl();
  while (k > 0 && laenge(stlknoten(k) - p) > 1e-9 * (1 + laenge(p))) --k;
  return k ? k : stlknoten_schreiben(p);
}

// Two triangles for each of the teile x teile squares of a side.
inline void stlquader(const Vektor& unten, const Vektor& oben, bool verkehrt = false, int teile = 1) {
  const Vektor d = 1. / teile * (oben - unten), x = {d.x, 0, 0}, y = {0, d.y, 0}, z = {0, 0, d.z};
  struct Seite {
    Vektor anfang, u, v;
  };
  for (const Seite& s :
       {Seite{unten, y, x}, {unten, x, z}, {unten, z, y}, {oben, -1 * x, -1 * y}, {oben, -1 * z, -1 * x}, {oben, -1 * y, -1 * z}})
    for (int i = 0; i < teile * teile; ++i) {
      const Vektor p = s.anfang + i % teile * s.u + i / teile * s.v;
      const int a = stlpunkt(p), b = stlpunkt(p + s.u), c = stlpunkt(p + s.u + s.v), e = stlpunkt(p + s.v);
      stlelement_schreiben(verkehrt ? Ecken{c, b, a, 0} : Ecken{a, b, c, 0}, 0);
      stlelement_schreiben(verkehrt ? Ecken{a, e, c, 0} : Ecken{c, e, a, 0}, 0);
    }
}

// A box of a x b x c, its surface in unit squares.
inline void stlquadrate(int a, int b, int c) {
  const auto seite = [](const Vektor& anfang, const Vektor& u, const Vektor& v, int nu, int nv) {
    for (int i = 0; i < nu * nv; ++i) {
      const Vektor p = anfang + i % nu * u + i / nu * v;
      stlelement_schreiben({stlpunkt(p), stlpunkt(p + u), stlpunkt(p + u + v), stlpunkt(p + v)}, 0);
    }
  };
  const Vektor x = {1, 0, 0}, y = {0, 1, 0}, z = {0, 0, 1}, null = {0, 0, 0}, oben = {1. * a, 1. * b, 1. * c};
  seite(null, y, x, b, a), seite(null, x, z, a, c), seite(null, z, y, c, b);
  seite(oben, -1 * x, -1 * y, a, b), seite(oben, -1 * z, -1 * x, c, a), seite(oben, -1 * y, -1 * z, b, c);
}

}  // namespace korvex
