/*
 * Gathers the prescribed displacement directions of each node as a bit mask, and writes such a
 * mask as numbers from 1.
 */
#include "model/randbedingungsziele.h"

#include "model/knoten.h"
#include "model/mathe.h"
#include "model/text.h"

namespace korvex {

std::vector<int> vorgegebene_freiheitsgrade() {
  std::vector<int> masken(knoten_anzahl() + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    // Bits beyond the node's own freedoms are dropped: with three of them, mask 63 counts as 7.
    for (const int k : zielknoten(b)) masken[k] |= b[RW_STELLE] & (zwei_hoch(bewegungsfreiheitsgrade(k)) - 1);
  }
  return masken;
}

std::string komponenten(int maske) {
  std::string text;
  for (int i = 0; maske >> i; ++i)
    if (maske >> i & 1) text += formatiert(text.empty() ? "%i" : ", %i", i + 1);
  return text;
}

}  // namespace korvex
