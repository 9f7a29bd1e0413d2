// Boxes of twelve triangles in the work store of the imports.
#pragma once

#include <initializer_list>

#include "geometry/stlnetz.h"

namespace korvex {

// Corners that stand in the store already are used again.
inline void stlquader(const Vektor& unten, const Vektor& oben, bool verkehrt = false) {
  const Vektor groesse = oben - unten;
  int ecken[8];
  for (int i = 0; i < 8; ++i) {
    const Vektor p = unten + Vektor{i & 1 ? groesse.x : 0, i & 2 ? groesse.y : 0, i & 4 ? groesse.z : 0};
    int k = stlknoten_anzahl();
    while (k > 0 && laenge(stlknoten(k) - p) > 1e-9) --k;
    ecken[i] = k ? k : stlknoten_schreiben(p);
  }
  for (const Ecken& s : {Ecken{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}}) {
    const int a = ecken[s[0]], b = ecken[s[1]], c = ecken[s[2]], d = ecken[s[3]];
    stlelement_schreiben(verkehrt ? Ecken{c, b, a, 0} : Ecken{a, b, c, 0}, 0);
    stlelement_schreiben(verkehrt ? Ecken{a, d, c, 0} : Ecken{c, d, a, 0}, 0);
  }
}

}  // namespace korvex
