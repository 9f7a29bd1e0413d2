// Meshes for the tests of the mesh tools. Nodes lie on a lattice and are found again by their place, so that elements
// hang together wherever they touch; mid-side nodes come by themselves.
//
//   Pruefnetz netz;
//   netz.element(112, zelle(0, 0, 0));        // the unit cell, its corners 4 lattice steps apart
//   netz.element(113, zelle(1, 0, 0));
//   netz.gitter(104, 3, 2);                   // 3 x 2 squares in the plane z = 0
#pragma once

#include <array>
#include <map>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/parameter.h"
#include "model/topologie.h"

namespace korvex {

using Ort = std::array<int, 3>;
constexpr int zellenschritt = 4;

inline std::vector<Ort> zelle(int x, int y, int z) {
  std::vector<Ort> ecken;
  for (const Ort& e : {Ort{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}})
    ecken.push_back({zellenschritt * (x + e[0]), zellenschritt * (y + e[1]), zellenschritt * (z + e[2])});
  return ecken;
}

// Corners of the cell at the origin on which one element of the type has its right shape.
inline std::vector<Ort> einzelecken(int typ) {
  const std::vector<Ort> z = zelle(0, 0, 0);
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (gestalt.dimension == 3 && gestalt.ecken == 4) return {z[0], z[1], z[3], z[4]};
  if (gestalt.dimension == 3 && gestalt.ecken == 6) return {z[0], z[1], z[3], z[4], z[5], z[7]};
  return z;
}

struct Pruefnetz {
  std::map<Ort, int> orte;

  Pruefnetz() {
    parameter_initialisieren();
    daten_initialisieren();
  }

  int knoten(const Ort& ort) {
    int& k = orte[ort];
    const float xyz[] = {ort[0] / 4.f, ort[1] / 4.f, ort[2] / 4.f};
    return k ? k : k = knoten_schreiben(knoten_anzahl() + 1, xyz);
  }
  int ecke(int x, int y, int z = 0) { return knoten({zellenschritt * x, zellenschritt * y, zellenschritt * z}); }

  // A shown element on the first of these corners, as many as the type takes.
  int element(int typ, const std::vector<Ort>& ecken, int property = 0) {
    const Elementgestalt& gestalt = elementgestalt(typ);
    std::vector<int> satz = {typ, element_anzahl() + 1, property, gestalt.knoten};
    for (int i = 0; i < gestalt.ecken; ++i) satz.push_back(knoten(ecken.at(i)));
    for (const auto& [mitte, a, b] : kantenmitten(typ)) {
      const Ort &p = ecken[a - 1], &q = ecken[b - 1];
      satz.push_back(knoten({(p[0] + q[0]) / 2, (p[1] + q[1]) / 2, (p[2] + q[2]) / 2}));
    }
    const int e = element_schreiben(satz.data());
    elementshow_setzen(e, 1);
    for (int i = 4; i < static_cast<int>(satz.size()); ++i) element_am_knoten(satz[i]);
    return e;
  }

  void gitter(int typ, int spalten, int zeilen, int property = 0) {
    for (int y = 0; y < zeilen; ++y)
      for (int x = 0; x < spalten; ++x) element(typ, zelle(x, y, 0), property);
  }
  void wuerfel(int typ, int n) {
    for (int i = 0; i < n * n * n; ++i) element(typ, zelle(i % n, i / n % n, i / n / n));
  }
};

}  // namespace korvex
