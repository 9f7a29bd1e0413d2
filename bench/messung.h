// What the measurements share: the clock, and a cube of n x n x n hexahedra.
//
//   const double sekunden = dauer([&] { eingabedatei_lesen(pfad); });
//
//   const Wuerfel w{100};                               // numbers from 1, x runs fastest
//   for (int k = 1; k <= w.knoten(); ++k) w.ort(k);     // {x, y, z}
//   for (int e = 1; e <= w.elemente(); ++e) w.ecken(e); // as a C3D8 wants them
#pragma once

#include <algorithm>
#include <array>
#include <limits>
#include <string>

#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "platform/uhr.h"

namespace korvex {

// Seconds of the fastest of so many attempts.
template <class Tun>
double dauer(Tun tun, int versuche = 1) {
  double beste = std::numeric_limits<double>::infinity();
  for (int i = 0; i < versuche; ++i) {
    const double start = uhr_sekunden();
    tun();
    beste = std::min(beste, uhr_sekunden() - start);
  }
  return beste;
}

// The limit for every reader: the size of a file, and how long it takes just to copy it into memory.
struct Abschrift {
  double mb, sekunden;
};
inline Abschrift datei_abschreiben(const std::string& pfad) {
  std::string inhalt;
  const double sekunden = dauer([&] { datei_einlesen(pfad, inhalt); });
  return {static_cast<double>(inhalt.size()) / 1e6, sekunden};
}

struct Wuerfel {
  int n, m = n + 1;

  int knoten() const { return m * m * m; }
  int elemente() const { return n * n * n; }
  std::array<int, 3> ort(int knoten) const { return {(knoten - 1) % m, (knoten - 1) / m % m, (knoten - 1) / m / m}; }
  std::array<int, 8> ecken(int element) const {
    const int i = element - 1, u = 1 + i % n + i / n % n * m + i / n / n * m * m, o = u + m * m;
    return {u, u + 1, u + 1 + m, u + m, o, o + 1, o + 1 + m, o + m};
  }
};

// Into the model at hand. `property(element)` gives each element its section.
inline void gitterknoten_anlegen(int nx, int ny, int nz, float kante = 1) {
  for (int i = 0; i < nx * ny * nz; ++i) {
    const int ort[] = {i % nx, i / nx % ny, i / nx / ny};
    const float xyz[] = {kante * static_cast<float>(ort[0]), kante * static_cast<float>(ort[1]),
                         kante * static_cast<float>(ort[2])};
    knoten_schreiben(i + 1, xyz);
  }
}
template <class Property>
void wuerfel_anlegen(const Wuerfel& w, float kante, Property property, int typ = E_HEXAEDER8) {
  gitterknoten_anlegen(w.m, w.m, w.m, kante);
  for (int e = 1; e <= w.elemente(); ++e) {
    int satz[12] = {typ, e, property(e), 8};
    std::ranges::copy(w.ecken(e), satz + 4);
    element_schreiben(satz);
  }
}

}  // namespace korvex
