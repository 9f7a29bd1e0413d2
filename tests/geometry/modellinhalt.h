// What an import has brought into the model, by property.
//
//   const auto inhalt = modell_messen();
//   EXPECT_NEAR(inhalt.at("STL-Volumen1").volumen, 784, 0.1);
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

// The content of one property, or of several once summe has added them up. Shells fill only the
// area and solids only the volume; bars are just counted.
struct Teilinhalt {
  int balken = 0, schalen = 0, tetraeder = 0;
  double flaeche = 0, volumen = 0;
};

// The volume around a place of a ten-node tetrahedron, given by its shares of the corners.
inline double tetraederdeterminante(const int* knoten, const std::array<double, 4>& anteile) {
  // Row i is the derivative of the place by share i. A corner weighs share * (2 * share - 1),
  // which gives 4 * share - 1; a mid-side node weighs 4 * share a * share b, so it adds to two
  // rows. At the centre, with shares of 0.25, the corners drop out and the mid-side nodes alone
  // decide.
  std::array<Vektor, 4> d;
  for (int i = 0; i < 4; ++i) d[i] = (4 * anteile[i] - 1) * knotenort(knoten[i]);
  for (const auto& [mitte, a, b] : kantenmitten(E_TETRAEDER10)) {
    const Vektor m = knotenort(knoten[mitte - 1]);
    d[a - 1] = d[a - 1] + 4 * anteile[b - 1] * m;
    d[b - 1] = d[b - 1] + 4 * anteile[a - 1] * m;
  }
  // Six times the volume where the sides are straight, and not positive where the element is
  // folded.
  return spatprodukt(d[1] - d[0], d[2] - d[0], d[3] - d[0]);
}

// With its bent sides. The rule is exact for this element.
inline double tetraedervolumen(const int* knoten) {
  // The weights add up to one: -0.8 + 4 * 0.45. The determinant is of third degree in the shares,
  // as is the rule.
  double summe = -0.8 * tetraederdeterminante(knoten, {0.25, 0.25, 0.25, 0.25});
  for (int i = 0; i < 4; ++i) {
    std::array<double, 4> anteile = {1. / 6, 1. / 6, 1. / 6, 1. / 6};
    anteile[i] = 0.5;
    summe += 0.45 * tetraederdeterminante(knoten, anteile);
  }
  return summe / 6;
}

inline bool tetraeder_ist_gebogen(const int* knoten) {
  for (const auto& [mitte, a, b] : kantenmitten(E_TETRAEDER10)) {
    const float *m = knotenkoordinaten(knoten[mitte - 1]), *p = knotenkoordinaten(knoten[a - 1]),
                *q = knotenkoordinaten(knoten[b - 1]);
    // Twice the middle less both ends is zero on a straight side. The tolerance grows with the
    // coordinate because floats get coarser: at 100 it is about 0.001.
    for (int i = 0; i < 3; ++i)
      if (std::abs(2 * m[i] - p[i] - q[i]) > 1e-5f * (1 + std::abs(m[i]))) return true;
  }
  return false;
}

// Solids must be tetrahedra with mid-side nodes, and none may be folded at a corner or in the middle of an edge.
inline std::map<std::string, Teilinhalt> modell_messen() {
  EXPECT_EQ(modellfehler_bestimmen(), "");
  // Properties count from 1. What lands in slot 0 is not handed back.
  std::vector<Teilinhalt> inhalt(property_anzahl() + 1);
  int gefaltete = 0, andere = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    Teilinhalt& i = inhalt[elementproperty_lesen(e)];
    const int typ = elementtyp_lesen(e), dimension = elementgestalt(typ).dimension;
    const float groesse = elementvolumen_bestimmen(typ, elementknoten_lesen(e));
    if (dimension == 1) ++i.balken;
    if (dimension == 2) ++i.schalen, i.flaeche += groesse;
    if (dimension < 3) continue;
    ++i.tetraeder, andere += typ != E_TETRAEDER10;
    // The node list counts from 1, the functions above from 0.
    const int* knoten = elementknoten_lesen(e) + 1;
    if (typ != E_TETRAEDER10 || !tetraeder_ist_gebogen(knoten)) {
      i.volumen += groesse, gefaltete += groesse <= 0;
      continue;
    }
    i.volumen += tetraedervolumen(knoten);
    // With a == b the share becomes 1 and the place is a corner, otherwise the middle of an edge:
    // 4 + 6 places. One element can therefore count several times, which does no harm as the sum
    // must be 0.
    for (int a = 0; a < 4; ++a)
      for (int b = a; b < 4; ++b) {
        std::array<double, 4> anteile = {};
        anteile[a] += 0.5, anteile[b] += 0.5;
        gefaltete += tetraederdeterminante(knoten, anteile) <= 0;
      }
  }
  EXPECT_EQ(gefaltete, 0);
  EXPECT_EQ(andere, 0);
  std::map<std::string, Teilinhalt> nach_namen;
  // Properties without elements are listed with zeros. Of two with the same name the later one
  // stays.
  for (int p = 1; p <= property_anzahl(); ++p) nach_namen[std::string(propertyname(p))] = inhalt[p];
  return nach_namen;
}

inline Teilinhalt summe(const std::map<std::string, Teilinhalt>& inhalt) {
  Teilinhalt s;
  for (const auto& [name, i] : inhalt) {
    s.balken += i.balken, s.schalen += i.schalen, s.tetraeder += i.tetraeder;
    s.flaeche += i.flaeche, s.volumen += i.volumen;
  }
  return s;
}

}  // namespace korvex
