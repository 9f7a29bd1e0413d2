// A small model for the tests of single elements and patches of them.
//
//   modell_beginnen();
//   int stahl = material({{MATERIAL_ELASTIZITAET, {1, 210000, 0.3f, -275}}});   // kind, rows
//   int p = section(PROPERTY_SOLID, stahl);
//   int e = element(106, p, {knoten(0, 0, 0), knoten(1, 0, 0), knoten(0, 1, 0), knoten(0, 0, 1)});
//   knotenwerte_anlegen(3);              // after the last node: three degrees of freedom each, all 0
//   knotenberechnungsgroessen(2)[0] = 0.1f;
#pragma once

#include <array>
#include <map>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/text.h"

namespace korvex {

// The model is global, so what an earlier test left must go first. Nodes and elements are then
// numbered from 1 again.
inline void modell_beginnen() {
  parameter_initialisieren();
  daten_initialisieren();
  lauf_beginnen();
}

// Each block needs at least its kind, as werte[0] is read unasked. {1, 5, 20} is written as the
// length 3, the integer 1 and two converted floats.
inline int material(const std::map<int, std::vector<float>>& bloecke) {
  const int m = material_schreiben("MATERIAL");
  for (const auto& [block, werte] : bloecke) {
    std::vector<int> woerter = {static_cast<int>(werte.size()), static_cast<int>(werte[0])};
    // A plain cast would cut 7.8 down to 7.
    for (std::size_t i = 1; i < werte.size(); ++i) woerter.push_back(float2integer(werte[i]));
    // Takes no material number, so the blocks have to be written before the next material is
    // begun.
    materialwerte_schreiben(block, woerter.data());
  }
  return m;
}

// Without values none are written; the caller can add them itself, for example the layers of a
// shell, before it writes another section.
inline int section(int typ, int material, const std::vector<float>& werte = {}, int physik = PHYSIK_STRUKTUR) {
  const int p = property_schreiben("SECTION", typ, material);
  std::vector<int> woerter = {static_cast<int>(werte.size())};
  for (const float w : werte) woerter.push_back(float2integer(w));
  if (!werte.empty()) propertywerte_schreiben(woerter.data());
  propertyphysik_schreiben(p, physik);
  return p;
}

inline int knoten(double x, double y, double z) {
  const float xyz[] = {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
  return knoten_schreiben(knoten_anzahl() + 1, xyz);
}

inline int element(int typ, int property, const std::vector<int>& knoten) {
  std::vector<int> satz = {typ, element_anzahl() + 1, property, static_cast<int>(knoten.size())};
  satz.insert(satz.end(), knoten.begin(), knoten.end());
  return element_schreiben(satz.data());
}

inline void knotenwerte_anlegen(int freiheitsgrade) {
  // Node k starts at 1 + (k - 1) * n: with three degrees of freedom node 2 begins at 4.
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenfreiheitsgrad(k) = 1 + (k - 1) * freiheitsgrade;
  // Continues the same count to one past the last node: 7 for two nodes with three each.
  zusatzknoten_schreiben(-1, 1 + knoten_anzahl() * freiheitsgrade);
  berechnungsgroessen_dimensionieren(1, knoten_anzahl() * freiheitsgrade);
}

// Call it after the last node, as the field is sized and filled by the present number of nodes.
inline void temperaturen_setzen(float grad) {
  parameter_schreiben(321, 1);
  temperatur_dimensionieren(knoten_anzahl());
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotentemperatur(k) = grad;
}

}  // namespace korvex
