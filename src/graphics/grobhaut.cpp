#include "graphics/grobhaut.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

namespace korvex {

namespace {

constexpr unsigned keine = ~0u;

Grobhaut grob;
std::vector<unsigned> vertreter;  // of each corner of the skin
std::vector<unsigned> urbilder;   // in the skin, of each corner here
double gemachte_zelle = 0;
int eckenstand = 0, dreiecksstand = 0, linienstand = 0;

// The corner that stands for each cell, found by the cell's place.
struct Zellen {
  std::vector<unsigned> erste;
  std::vector<std::uint64_t> ort;
  std::size_t maske;

  explicit Zellen(std::size_t ecken) {
    std::size_t platz = 1024;
    while (platz < 2 * ecken) platz *= 2;
    erste.assign(platz, keine);
    ort.resize(platz);
    maske = platz - 1;
  }
  unsigned& an(std::uint64_t zelle) {
    std::size_t i = zelle * 0x9E3779B97F4A7C15u >> 20 & maske;
    while (erste[i] != keine && ort[i] != zelle) i = (i + 1) & maske;
    ort[i] = zelle;
    return erste[i];
  }
};

// The lattice is shifted by an odd share of a cell: flat parts of a model often lie at round numbers, and rounding would
// spread them over two layers.
std::uint64_t zellenort(const Ecke& ecke, double teile) {
  std::uint64_t ort = 0;
  for (const float x : ecke.ort)
    ort = ort << 21 | (static_cast<std::uint64_t>(static_cast<std::int64_t>(std::floor(x * teile + 0.37))) & 0x1FFFFF);
  return ort;
}

// Corners on borders and creases stand for the others of their cell, so that outlines keep their shape.
void vertreter_bestimmen(const Haut& haut, double zelle) {
  const double teile = 1 / zelle;
  Zellen zellen(haut.ecken.size());
  const auto melden = [&](unsigned ecke) {
    unsigned& erste = zellen.an(zellenort(haut.ecken[ecke], teile));
    if (erste == keine) {
      erste = static_cast<unsigned>(urbilder.size());
      urbilder.push_back(ecke);
      grob.ecken.push_back(haut.ecken[ecke]);
    }
    return erste;
  };
  urbilder.clear();
  grob.ecken.clear();
  if (!haut.klassen.empty()) std::for_each_n(haut.linien.begin(), haut.klassen[0].anzahl, melden);
  vertreter.resize(haut.ecken.size());
  for (unsigned i = 0; i < vertreter.size(); ++i) vertreter[i] = melden(i);
}

void dreiecke_vergroebern(const Haut& haut) {
  grob.dreiecke.clear();
  for (std::size_t i = 0; i < haut.dreiecke.size(); i += 3) {
    const unsigned a = vertreter[haut.dreiecke[i]], b = vertreter[haut.dreiecke[i + 1]], c = vertreter[haut.dreiecke[i + 2]];
    if (a != b && b != c && c != a) grob.dreiecke.insert(grob.dreiecke.end(), {a, b, c});
  }
}

void linien_vergroebern(const Haut& haut) {
  grob.linien.clear();
  grob.klassen.clear();
  for (const Kantenklasse& k : haut.klassen) {
    const int anfang = static_cast<int>(grob.linien.size());
    for (int i = k.anfang; i < k.anfang + k.anzahl; i += 2) {
      const unsigned a = vertreter[haut.linien[i]], b = vertreter[haut.linien[static_cast<std::size_t>(i) + 1]];
      if (a != b) grob.linien.insert(grob.linien.end(), {a, b});
    }
    grob.klassen.push_back({anfang, static_cast<int>(grob.linien.size()) - anfang, k.abstand});
  }
}

}  // namespace

const Grobhaut& grobhaut_lesen() { return grob; }

const Grobhaut& grobhaut_bestimmen(double zelle) {
  const Haut& haut = haut_lesen();
  const bool gleich =
      std::array{eckenstand, dreiecksstand, linienstand} == std::array{haut.eckenstand, haut.dreiecksstand, haut.linienstand};
  const double faktor = zelle / gemachte_zelle;  // small steps of the zoom keep the cells
  if (gleich && faktor > 0.7 && faktor < 1.4) return grob;
  eckenstand = haut.eckenstand;
  dreiecksstand = haut.dreiecksstand;
  linienstand = haut.linienstand;
  gemachte_zelle = zelle;
  vertreter_bestimmen(haut, zelle);
  dreiecke_vergroebern(haut);
  linien_vergroebern(haut);
  ++grob.stand;
  return grob;
}

bool knoten_vertreten(int knoten) {
  const std::vector<unsigned>& ecken = haut_lesen().knotenecke;
  const std::size_t k = static_cast<std::size_t>(knoten);
  return grobes_bild && k < ecken.size() && ecken[k] < vertreter.size() && urbilder[vertreter[ecken[k]]] != ecken[k];
}

}  // namespace korvex
