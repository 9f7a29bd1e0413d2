/*
 * Shifts the axes of cylindrical supports after their nodes have moved. The places kept beforehand
 * by knotenorte are compared with the present ones: a first pass over the conditions finds the way
 * of each axis, a second moves the axes whose nodes agree. Nodes must keep their numbers in
 * between.
 */
#include "editing/mitbewegung.h"

#include <algorithm>
#include <array>
#include <map>

#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

// Each node of an axis may have a condition of its own: direction and point make them one.
using Achse = std::array<int, 4>;
// The point is compared by its stored bits, so two that differ by a rounding are separate axes.
Achse achse_lesen(const int* bedingung) {
  return {bedingung[RW_STELLE], bedingung[RW_WERT], bedingung[RW_WERT + 1], bedingung[RW_WERT + 2]};
}

struct Achsenweg {
  Vektor erster;
  bool gemeinsam = true;
};

// Along the axis nodes may go wherever they want.
double abweichung(Vektor a, int achse) {
  (achse == 1 ? a.x : achse == 2 ? a.y : a.z) = 0;
  return laenge(a);
}

}  // namespace

std::vector<Vektor> knotenorte() {
  std::vector<Vektor> orte(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) orte[k] = knotenort(k);
  return orte;
}

bool achsen_mitnehmen(const std::vector<Vektor>& vorher) {
  constexpr double gerundet = 1e-6;
  std::map<Achse, Achsenweg> wege;
  const auto lager_besuchen = [](auto f) {
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (int* b = randbedingungen_lesen(i); b[RW_TYP] == R_ZYLINDERLAGERUNG) f(b);
  };
  lager_besuchen([&](const int* b) {
    for (const int k : zielknoten(b)) {
      const Vektor alt = vorher[k], weg = knotenort(k) - alt;
      Achsenweg& gemeinsamer = wege.try_emplace(achse_lesen(b), Achsenweg{weg}).first->second;
      // Rounding grows with the coordinates: a node 1000 from the origin that hardly moves may
      // deviate by about 0.001.
      const double genau = gerundet * (laenge(alt) + laenge(weg));
      gemeinsamer.gemeinsam &= abweichung(weg - gemeinsamer.erster, b[RW_STELLE]) <= genau;
    }
  });
  // A pass of its own, as writing the new point changes the key under which the conditions of an
  // axis find each other.
  lager_besuchen([&](int* b) {
    const auto weg = wege.find(achse_lesen(b));
    if (weg == wege.end() || !weg->second.gemeinsam) return;
    float punkt[3];
    for (int i = 0; i < 3; ++i) punkt[i] = integer2float(b[RW_WERT + i]);
    ablegen(vektor(punkt) + weg->second.erster, punkt);
    for (int i = 0; i < 3; ++i) b[RW_WERT + i] = float2integer(punkt[i]);
  });
  return std::ranges::all_of(wege, [](const auto& w) { return w.second.gemeinsam; });
}

}  // namespace korvex
