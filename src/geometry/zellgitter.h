// Which lines of a plane are near: a grid of square cells, each with the numbers of the lines that may run through it.
//
//   Zellgitter gitter = zellgitter_anlegen(unten, oben, 2);
//   zellen_eintragen(gitter, 17, p, q);                                // line 17 runs from p to q
//   zellen_besuchen(gitter, u, v, [&](int linie) { return ...; });     // true ends the search, and is its result
//   zellen_austragen(gitter, 17, p, q);                                // the others keep their order
//
// A line may be met more than once.
#pragma once

#include <algorithm>
#include <vector>

#include "geometry/plannetz.h"

namespace korvex {

struct Zellgitter {
  Planpunkt ursprung;
  double breite;
  int spalten, zeilen;
  std::vector<std::vector<int>> zellen;
};

inline Zellgitter zellgitter_anlegen(const Planpunkt& unten, const Planpunkt& oben, double breite) {
  constexpr double hoechstens = 4e6;  // a narrow region that lies askew would have many empty cells
  const Planpunkt weite = oben - unten;
  while ((weite.r / breite + 1) * (weite.s / breite + 1) > hoechstens) breite *= 2;
  const int spalten = static_cast<int>(weite.r / breite) + 1, zeilen = static_cast<int>(weite.s / breite) + 1;
  return {unten, breite, spalten, zeilen, std::vector<std::vector<int>>(static_cast<std::size_t>(spalten) * zeilen)};
}

// f(cell) for every cell of the box around two points.
template <class Gitter, class Funktion>
bool zellen_im_kasten(Gitter& gitter, const Planpunkt& u, const Planpunkt& v, Funktion f) {
  const auto platz = [&](double abstand, int anzahl) {
    return static_cast<int>(std::clamp(abstand / gitter.breite, 0., anzahl - 1.));
  };
  const int r0 = platz(std::min(u.r, v.r) - gitter.ursprung.r, gitter.spalten);
  const int r1 = platz(std::max(u.r, v.r) - gitter.ursprung.r, gitter.spalten);
  const int s0 = platz(std::min(u.s, v.s) - gitter.ursprung.s, gitter.zeilen);
  const int s1 = platz(std::max(u.s, v.s) - gitter.ursprung.s, gitter.zeilen);
  for (int s = s0; s <= s1; ++s)
    for (int r = r0; r <= r1; ++r)
      if (f(gitter.zellen[static_cast<std::size_t>(s) * gitter.spalten + r])) return true;
  return false;
}

inline void zellen_eintragen(Zellgitter& gitter, int linie, const Planpunkt& p, const Planpunkt& q) {
  zellen_im_kasten(gitter, p, q, [=](std::vector<int>& zelle) {
    zelle.push_back(linie);
    return false;
  });
}

inline void zellen_austragen(Zellgitter& gitter, int linie, const Planpunkt& p, const Planpunkt& q) {
  zellen_im_kasten(gitter, p, q, [=](std::vector<int>& zelle) {
    zelle.erase(std::ranges::find(zelle, linie));
    return false;
  });
}

template <class Funktion>
bool zellen_besuchen(const Zellgitter& gitter, const Planpunkt& u, const Planpunkt& v, Funktion f) {
  return zellen_im_kasten(gitter, u, v, [&](const std::vector<int>& zelle) {
    for (const int linie : zelle)
      if (f(linie)) return true;
    return false;
  });
}

}  // namespace korvex
