// A surface mesh that knows which element lies on the left of each directed edge: neighbours without a table of them.
//
//      c ------- d       Kantennetz netz;
//      | \   2   |       netzelement_anfuegen(netz, {a, b, c, 0});        // 1
//      |   \     |       netzelement_anfuegen(netz, {b, d, c, 0});        // 2
//      | 1   \   |       element_links(netz, b, c) == 1
//      a ------- b       element_links(netz, c, b) == 2                   // the neighbour across b-c
//
// Corners are any numbers above 0, the fourth one of a triangle is 0. Removed elements keep their place and have corners 0.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "model/vektor.h"

namespace korvex {

using Ecken = std::array<int, 4>;

struct Kantennetz {
  struct Eintrag {
    std::uint64_t kante = 0;
    int element = 0;  // 0 for an edge that was there once
  };
  std::vector<Ecken> elemente{1};  // from 1
  std::vector<Eintrag> karte;
  std::size_t belegt = 0;
};

inline int eckenzahl(const Ecken& e) { return e[3] ? 4 : 3; }
inline Vektor flaechennormale(const std::vector<Vektor>& knoten, const Ecken& e) {
  const Vektor orte[] = {knoten[e[0]], knoten[e[1]], knoten[e[2]], knoten[e[3]]};
  return flaechennormale(std::span(orte, eckenzahl(e)));
}

int element_links(const Kantennetz& netz, int von, int nach);

int netzelement_anfuegen(Kantennetz& netz, const Ecken& ecken);
void netzelement_setzen(Kantennetz& netz, int element, const Ecken& ecken);  // corners 0 remove it

// The element's corners, turned so that `ecke` comes first.
Ecken gedreht(const Ecken& ecken, int ecke);

// All elements around a node that `element` belongs to, counter-clockwise from it. Empty when the node lies on an open edge,
// or in the middle of more than a thousand.
std::vector<int> elemente_um_knoten(const Kantennetz& netz, int knoten, int element);

// The element with `alt` replaced by `neu`: a quadrilateral with two equal neighbouring corners becomes a triangle, and
// corners 0 stand for an element of which no area is left.
Ecken ecke_ersetzt(const Ecken& ecken, int alt, int neu);

}  // namespace korvex
