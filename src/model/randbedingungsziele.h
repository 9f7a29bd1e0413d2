// What a condition applies to: the node or element it names, or the members of its set.
//
//   for (int knoten : zielknoten(randbedingungen_lesen(i))) ...
#pragma once

#include <span>
#include <string>
#include <vector>

#include "model/randbedingung.h"
#include "model/sets.h"

namespace korvex {

inline std::span<const int> zielknoten(const int* bedingung) {
  if (bedingung[RW_ZIEL] < 0) return zaehlinhalt(knotensetknoten_lesen(-bedingung[RW_ZIEL]));
  return {bedingung + RW_ZIEL, bedingung[RW_ZIEL] > 0 ? 1u : 0u};
}

inline std::span<const int> zielelemente(const int* bedingung) {
  if (bedingung[RW_ZIEL] < 0) return zaehlinhalt(elementsetelement_lesen(-bedingung[RW_ZIEL]));
  return {bedingung + RW_ZIEL, bedingung[RW_ZIEL] > 0 ? 1u : 0u};
}

// By node, as bits: where a displacement is prescribed. And the same for the user, "1, 3" for the bits 0 and 2.
std::vector<int> vorgegebene_freiheitsgrade();
std::string komponenten(int maske);

}  // namespace korvex
