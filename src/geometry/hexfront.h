// The front of the hexahedra: the surface of what is still empty. Cells are set on it until nothing more fits.
//
//   +--+--+--+--+       Normals point into the empty space. A face meets its neighbour at a kink where that one rises in
//   |//|        |       front of it by more than 60 degrees; there both become sides of one cell.
//   +--+   ^    |
//   |//|   |    |
//   +--+--+--+--+
#pragma once

#include <array>
#include <unordered_map>
#include <vector>

#include "geometry/hexnetz.h"
#include "geometry/kantennetz.h"

namespace korvex {

struct Frontflaeche {
  Ecken ecken, nachbarn{};       // the fourth corner of a triangle is 0
  std::array<bool, 4> knicke{};  // at each edge
  bool ruht = false;             // carries no cell before the next layer
  bool weg = false;
};

struct Hexfront {
  double groesse;                                       // mean length of the surface's edges
  Hexnetz netz{};                                       // the cells behind the front
  std::vector<Frontflaeche> flaechen{1};                // from 1; they keep their numbers
  std::vector<std::vector<int>> an_knoten{};            // faces at each node
  std::unordered_map<long, std::vector<int>> raster{};  // faces in cubes of space
  std::vector<int> grosse{};                            // those that would fill too many cubes
};

// From the work store of the imports, which holds a closed surface with neighbours. Its nodes become the first of the mesh.
void viewer_tetraeder_in_hexaeder_startflaechen(Hexfront& front);

Vektor frontnormale(const Hexfront& front, const Ecken& ecken);  // of length 1
Vektor frontmitte(const Hexfront& front, const Ecken& ecken);
int frontkante(const Ecken& ecken, int von, int nach);  // which edge runs so, -1 = none
std::vector<int> flaechen_nahe(Hexfront& front, const Vektor& unten, const Vektor& oben);

int frontflaeche_schreiben(Hexfront& front, const Ecken& ecken);
void frontflaeche_loeschen(Hexfront& front, int flaeche);
void viewer_hexaeder_flaechenwinkel(Hexfront& front, int a, int kante_a, int b, int kante_b);  // makes them neighbours

}  // namespace korvex
