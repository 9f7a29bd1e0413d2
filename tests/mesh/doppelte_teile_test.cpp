/*
 * Builds blocks of bricks or shells, each with its own property, and checks which pairs of parts
 * doppelte_teile() reports as lying in the same place. The blocks go into a global model that is
 * emptied before each build, so the first block written is part 1 and the second part 2. The table
 * holds two blocks per case and runs them in both orders. The second test puts four blocks
 * together, where one covers several others.
 */
#include "mesh/doppelte_teile.h"

#include <gtest/gtest.h>

#include <array>
#include <utility>

#include "model/element.h"
#include "model/knoten.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

using Masse = std::array<double, 3>;

// A block of bricks, or its skin.
struct Block {
  Masse ecke, laenge;
  // Cells along each axis. A 0 in the third place gives a flat sheet and goes with haut, because a
  // brick needs a second layer of nodes.
  std::array<int, 3> teile;
  bool haut = false;

  // Nodes and property are new with each call, so two blocks share no node even where they touch
  // or coincide.
  void anlegen() const {
    const int property = property_schreiben("P" + std::to_string(property_anzahl()), haut ? PROPERTY_SCHALE : PROPERTY_SOLID, 0);
    const int erster = knoten_anzahl() + 1;
    // Node numbers run fastest along x, then y, then z. With 6 x 4 x 2 cells, nummer(1, 1, 1) is
    // erster + 1 + 7 * (1 + 5 * 1) = erster + 43.
    const auto nummer = [&](int i, int j, int k) { return erster + i + (teile[0] + 1) * (j + (teile[1] + 1) * k); };
    for (int k = 0; k <= teile[2]; ++k)
      for (int j = 0; j <= teile[1]; ++j)
        for (int i = 0; i <= teile[0]; ++i) {
          const int n[] = {i, j, k};
          float ort[3];
          // An axis without cells has only the node at ecke, and the test for 0 avoids dividing by
          // zero. Lengths may be negative: two negative ones, as in the long plate, turn the block
          // over without turning its bricks inside out.
          for (int d = 0; d < 3; ++d) ort[d] = static_cast<float>(ecke[d] + (teile[d] ? laenge[d] * n[d] / teile[d] : 0));
          knoten_schreiben(nummer(i, j, k), ort);
        }
    const auto schreiben = [&](std::vector<int> knoten) {
      std::vector<int> satz = {haut ? E_VIERECK4 : E_HEXAEDER8, element_anzahl() + 1, property, static_cast<int>(knoten.size())};
      satz.insert(satz.end(), knoten.begin(), knoten.end());
      element_schreiben(satz.data());
    };
    // A sheet has no layer of cells, yet the loop must run once to write its bottom.
    for (int k = 0; k < std::max(teile[2], 1); ++k)
      for (int j = 0; j < teile[1]; ++j)
        for (int i = 0; i < teile[0]; ++i) {
          const auto flaeche = [&](int z) {
            return std::vector{nummer(i, j, z), nummer(i + 1, j, z), nummer(i + 1, j + 1, z), nummer(i, j + 1, z)};
          };
          std::vector<int> knoten = flaeche(k);
          if (haut) {  // its bottom, and its top where it has one
            if (k == 0) schreiben(knoten);
            if (teile[2] && k == teile[2] - 1) schreiben(flaeche(k + 1));
            continue;
          }
          const std::vector<int> oben = flaeche(k + 1);
          knoten.insert(knoten.end(), oben.begin(), oben.end());
          schreiben(knoten);
        }
  }
};

}  // namespace

TEST(DoppelteTeile, NurWasAmSelbenOrtLiegt) {
  const Block platte{{0, 0, 0}, {60, 40, 10}, {6, 4, 2}}, haut{{0, 0, 0}, {60, 40, 10}, {7, 5, 1}, true};
  const struct {
    const char* name;
    Block erstes, zweites;
    bool doppelt;
  } faelle[] = {
      {"finer", platte, {{0, 0, 0}, {60, 40, 10}, {11, 7, 3}}, true},
      {"grown by a third", platte, {{0, 0, 0}, {80, 40, 10}, {9, 5, 2}}, true},
      {"moved away", platte, {{0, 0, 50}, {60, 40, 10}, {6, 4, 2}}, false},
      {"a neighbour", platte, {{0, 0, 10}, {60, 40, 10}, {6, 4, 2}}, false},
      {"an insert", platte, {{15, 10, 2}, {30, 20, 6}, {6, 4, 2}}, false},
      {"the skin of the solid", haut, platte, true},
      {"a foil on the solid", platte, {{0, 0, 10}, {60, 40, 0}, {5, 5, 0}, true}, false},
      {"a sheet twice", {{0, 0, 0}, {60, 40, 0}, {5, 5, 0}, true}, {{0, 0, 0}, {60, 40, 0}, {7, 3, 0}, true}, true},
      {"layers of a long plate", {{0, 0, 0}, {1000, 800, .1}, {20, 16, 1}}, {{0, 800, 0}, {1000, -800, -.1}, {21, 16, 1}}, false},
      {"two sheets", {{0, 0, 0}, {60, 40, 0}, {5, 5, 0}, true}, {{0, 0, 0.5}, {60, 40, 0}, {7, 3, 0}, true}, false},
  };
  for (const auto& f : faelle)
    for (const bool verkehrt : {false, true}) {
      SCOPED_TRACE(testing::Message() << f.name << verkehrt);
      parameter_initialisieren();
      daten_initialisieren();
      (verkehrt ? f.zweites : f.erstes).anlegen();
      (verkehrt ? f.erstes : f.zweites).anlegen();
      const std::vector<Teilepaar> paare = doppelte_teile();
      ASSERT_EQ(paare.size(), f.doppelt);
      // Whichever block comes first, the pair has the smaller number in front.
      for (const auto& [erstes, zweites] : paare) EXPECT_EQ(std::pair(erstes, zweites), std::pair(1, 2));
    }
}

// A weld has a property of its own, and a pin was drawn into the part, which has no hole.
TEST(DoppelteTeile, StueckeEinesTeils) {
  parameter_initialisieren();
  daten_initialisieren();
  Block{{0, 0, 0}, {50, 20, 20}, {5, 2, 2}}.anlegen();
  Block{{50, 0, 0}, {50, 20, 20}, {5, 2, 2}}.anlegen();
  // The pin fills 10 x 10 x 20 = 2000, a tenth of block 1 and a twentieth of block 4, and no pair
  // with it is expected.
  Block{{10, 5, 0}, {10, 10, 20}, {2, 2, 3}}.anlegen();
  // As long as blocks 1 and 2 together, so each of them lies wholly inside it but covers only half
  // of it.
  Block{{0, 0, 0}, {100, 20, 20}, {13, 3, 3}}.anlegen();
  std::vector<std::pair<int, int>> paare;
  for (const auto& [erstes, zweites] : doppelte_teile()) paare.emplace_back(erstes, zweites);
  EXPECT_EQ(paare, (std::vector<std::pair<int, int>>{{1, 4}, {2, 4}}));
}
