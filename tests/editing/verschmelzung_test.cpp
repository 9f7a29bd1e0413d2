/*
 * Counts the nodes that find no partner where separately meshed parts meet. Each case builds its
 * parts with nodes of their own, pairs the nodes that lie in the same place, and passes these
 * pairs to partnerlose_bestimmen, which tells hanging nodes from loose ones. The nodes are not
 * merged here; the list of pairs alone says what would be.
 */
#include "editing/verschmelzung.h"

#include <gtest/gtest.h>

#include <functional>

#include "mesh/netzrand.h"
#include "model/pruefnetz.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

struct Teil {
  Ort ecke, laenge;
  std::array<int, 3> teile;  // 0 along z: a sheet
};

// Nodes of its own for each part.
void bauen(const std::vector<Teil>& teile) {
  Pruefnetz netz;
  for (const auto& [ecke, laenge, n] : teile) {
    netz.orte.clear();
    // A sheet has 0 divisions along z but still needs one layer of cells. The index runs along x
    // first: with divisions 1, 2, 2 cell 3 lies at 0, 1, 1. The lengths divide evenly by the
    // divisions used, so nodes of different parts meet in exactly equal places.
    for (int i = 0; i < n[0] * n[1] * std::max(n[2], 1); ++i) {
      const Ort stelle = {i % n[0], i / n[0] % n[1], i / n[0] / n[1]};
      std::vector<Ort> ecken = zelle(0, 0, 0);
      for (Ort& p : ecken)
        for (std::size_t a = 0; a < 3; ++a) p[a] = ecke[a] + (n[a] ? (stelle[a] + p[a] / zellenschritt) * laenge[a] / n[a] : 0);
      netz.element(n[2] ? E_HEXAEDER8 : E_VIERECK4, ecken);
    }
  }
}

// Gives each node the lowest earlier one in the same place, or 0. A target never has a target
// itself, for the search would have met that one first. Entry 0 is unused, as nodes count from 1.
std::vector<int> gleiche_orte(const std::function<bool(const Vektor&)>& gefragt) {
  std::vector<int> ziele(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int ziel = 1; ziel < k && !ziele[k]; ++ziel)
      if (knotenort(ziel) == knotenort(k) && gefragt(knotenort(k))) ziele[k] = ziel;
  return ziele;
}

// An entry has two leading words, the second of which counts the words after them; with a count of
// 4 the next entry begins six words on.
int anzahl(const std::vector<int>& liste) {
  int n = 0;
  for (std::size_t i = 0; i < liste.size(); i += 2 + static_cast<std::size_t>(liste[i + 1])) ++n;
  return n;
}

}  // namespace

TEST(Verschmelzung, WerHaengtUndWerLoseBleibt) {
  const Ort wuerfel = {12, 12, 12}, blech = {12, 12, 0};
  const auto ueberall = [](const Vektor&) { return true; };
  const auto unten = [](const Vektor& p) { return p.z == 0; };
  // One face against 2 x 2: of the 9 nodes on the finer side 4 meet corners and 5 hang. Two
  // against three: 16 less 4 corners are 12, and the coarser side adds none. In the last case the
  // nodes at x = 12 lie on a face that is covered only by half, so they are loose.
  const struct {
    const char* name;
    std::vector<Teil> teile;
    std::function<bool(const Vektor&)> gefragt;
    int haengende, lose;
  } faelle[] = {
      {"alike", {{{0, 0, 0}, wuerfel, {1, 2, 2}}, {{12, 0, 0}, wuerfel, {1, 2, 2}}}, ueberall, 0, 0},
      {"one meets two", {{{0, 0, 0}, wuerfel, {1, 1, 1}}, {{12, 0, 0}, wuerfel, {1, 2, 2}}}, ueberall, 5, 0},
      {"two meet three: the finer ones hang",
       {{{0, 0, 0}, wuerfel, {1, 2, 2}}, {{12, 0, 0}, wuerfel, {1, 3, 3}}},
       ueberall,
       12,
       0},
      {"sheets", {{{0, 0, 0}, blech, {1, 2, 0}}, {{12, 0, 0}, blech, {1, 3, 0}}}, ueberall, 2, 0},
      {"a sheet on the edge of a block", {{{0, 0, 0}, wuerfel, {1, 1, 1}}, {{12, 0, 0}, blech, {1, 4, 0}}}, ueberall, 3, 0},
      {"two blocks meet above the middle of a third",
       {{{0, 0, 0}, {24, 12, 12}, {1, 1, 1}}, {{0, 0, 12}, wuerfel, {1, 1, 1}}, {{12, 0, 12}, wuerfel, {1, 1, 1}}},
       ueberall,
       2,
       0},
      {"a crack, merged at its end", {{{0, 0, 0}, wuerfel, {1, 2, 2}}, {{12, 0, 0}, wuerfel, {1, 2, 2}}}, unten, 0, 0},
      {"a crack with unlike faces", {{{0, 0, 0}, wuerfel, {1, 2, 2}}, {{12, 0, 0}, wuerfel, {1, 4, 4}}}, unten, 2, 5},
      {"a strip across a seam",
       {{{0, 0, 0}, wuerfel, {1, 1, 1}}, {{12, 0, 0}, wuerfel, {1, 1, 1}}, {{8, 4, 12}, {8, 4, 4}, {2, 1, 1}}},
       ueberall,
       0,
       0},
      {"half of a face is covered", {{{0, 0, 0}, {24, 12, 12}, {1, 1, 1}}, {{0, 0, 12}, wuerfel, {1, 1, 1}}}, ueberall, 0, 2},
  };
  for (const auto& f : faelle) {
    bauen(f.teile);
    const Partnerlose partnerlose = partnerlose_bestimmen(gleiche_orte(f.gefragt));
    EXPECT_EQ(anzahl(partnerlose.haengende), f.haengende) << f.name;
    EXPECT_EQ(partnerlose.lose, f.lose) << f.name;
  }
}
