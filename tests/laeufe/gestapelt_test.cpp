// Sheets glued on each other in stacks: whoever hangs on whom, they bend as one.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "laeufe/lauf.h"

namespace {

constexpr double dicke = 2;

struct Blech {
  std::array<double, 2> von, bis;
  int lage;                  // from the lowest one on
  std::array<int, 2> teile;  // of the mesh that is unlike the others
};

struct Stapel {
  const char* name;
  std::vector<Blech> bleche;
  std::vector<std::pair<int, std::vector<int>>> fugen;  // one sheet, and those that are one set opposite it
  int gezogenes;                                        // at its far end; the first sheet is held
  double genau;                                         // a part of the way: coarse sheets hold each other at few places

  // `weite` > 0: all meshes have this width, and their nodes lie above each other.
  double weg(double weite, const std::vector<std::size_t>& reihenfolge, bool tie) const {
    std::ostringstream text;
    text.precision(9);
    std::vector<std::string> alle(bleche.size());
    text << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n";
    for (std::size_t b = 0; b < bleche.size(); ++b) {
      const auto& [von, bis, lage, eigene] = bleche[b];
      std::array<int, 2> n = eigene;
      for (std::size_t i = 0; weite > 0 && i < 2; ++i) n[i] = static_cast<int>(std::lround((bis[i] - von[i]) / weite));
      const auto knoten = [&](int i, int j) { return 10000 * (static_cast<int>(b) + 1) + 100 * j + i; };
      text << "*NODE\n";
      for (int j = 0; j <= n[1]; ++j)
        for (int i = 0; i <= n[0]; ++i)
          text << knoten(i, j) << ", " << von[0] + (bis[0] - von[0]) * i / n[0] << ", " << von[1] + (bis[1] - von[1]) * j / n[1]
               << ", " << dicke * lage << "\n";
      text << "*ELEMENT, TYPE=S4, ELSET=E" << b << "\n";
      for (int j = 0; j < n[1]; ++j)
        for (int i = 0; i < n[0]; ++i)
          text << knoten(i, j) << ", " << knoten(i, j) << ", " << knoten(i + 1, j) << ", " << knoten(i + 1, j + 1) << ", "
               << knoten(i, j + 1) << "\n";
      text << "*SHELL SECTION, ELSET=E" << b << ", MATERIAL=M\n" << dicke << "\n*ELSET, ELSET=A" << b << "\n";
      for (int j = 0; j < n[1]; ++j)
        for (int i = 0; i < n[0]; ++i) text << knoten(i, j) << ",\n";
      for (int j = 0; j <= n[1]; ++j)
        for (int i = 0; i <= n[0]; ++i) alle[b] += std::to_string(knoten(i, j)) + ",\n";
      if (b == 0) text << "*NSET, NSET=FEST\n";
      for (int j = 0; b == 0 && j <= n[1]; ++j) text << knoten(0, j) << ",\n";
      if (static_cast<int>(b) == gezogenes) text << "*NSET, NSET=SPITZE\n" << knoten(n[0], n[1] / 2) << "\n";
    }
    for (const std::size_t f : reihenfolge) {
      const auto& [eines, andere] = fugen[f];
      text << "*SURFACE, NAME=FA" << f << ", TYPE=ELEMENT\nA" << eines << ", S1\n*SURFACE, NAME=FB" << f << ", TYPE=ELEMENT\n";
      for (const int b : andere) text << "A" << b << ", S1\n";
      text << "*NSET, NSET=KA" << f << "\n" << alle[eines] << "*NSET, NSET=KB" << f << "\n";
      for (const int b : andere) text << alle[b];
      if (tie)
        text << "*TIE, NAME=T" << f << "\nFA" << f << ", FB" << f << "\n";
      else
        text << "*CONTACT, NAME=K" << f << ", FIXED\nKB" << f << ", KA" << f << "\n";
    }
    text << "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 6\n*CLOAD\nSPITZE, 3, -10.\n*NODE FILE\nU, RF\n*END STEP\n";
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(text.str()), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), 10, 0.01);
    double weitester = 0;
    for (const auto& [k, u] : lauf.werte(korvex::EB_VERSCHIEBUNG)) weitester = std::max(weitester, std::abs(u[2]));
    return weitester;
  }
};

}  // namespace

// Coarse meshes on both sides of a fine one would hold it at each of its nodes, and all of them would be rigid.
TEST(Gestapelt, BiegenSichWieMitGleichenNetzen) {
  const Stapel faelle[] = {
      {"one joint, with the lower and the upper one as one set",
       {{{0, 0}, {100, 20}, 0, {7, 3}}, {{0, 0}, {100, 20}, 1, {20, 4}}, {{0, 0}, {100, 20}, 2, {8, 2}}},
       {{1, {0, 2}}},
       0,
       0.05},
      {"four on each other: the last joint is between two that hang already",
       {{{0, 0}, {100, 20}, 0, {5, 3}},
        {{0, 0}, {100, 20}, 1, {12, 4}},
        {{0, 0}, {100, 20}, 2, {11, 3}},
        {{0, 0}, {100, 20}, 3, {7, 2}}},
       {{0, {1}}, {2, {3}}, {1, {2}}},
       0,
       0.05},
      {"a small one between the nodes of two larger ones",
       {{{0, 0}, {100, 40}, 0, {3, 1}}, {{40, 10}, {60, 30}, 1, {5, 4}}, {{0, 0}, {120, 40}, 2, {5, 1}}},
       {{0, {1}}, {1, {2}}},
       2,
       0.2},
      {"butted plates with a strap on either side",
       {{{0, 0}, {60, 30}, 1, {9, 5}},
        {{60, 0}, {120, 30}, 1, {11, 4}},
        {{40, 0}, {80, 30}, 0, {5, 3}},
        {{40, 0}, {80, 30}, 2, {13, 2}}},
       {{0, {2}}, {1, {2}}, {0, {3}}, {1, {3}}},
       1,
       0.05},
  };
  for (const Stapel& stapel : faelle) {
    std::vector<std::size_t> reihenfolge(stapel.fugen.size());
    for (std::size_t i = 0; i < reihenfolge.size(); ++i) reihenfolge[i] = i;
    const double richtig = stapel.weg(5, reihenfolge, false);
    for (const bool tie : {false, true}) {
      SCOPED_TRACE(std::string(stapel.name) + (tie ? ", *TIE" : ", *CONTACT"));
      EXPECT_NEAR(stapel.weg(0, reihenfolge, tie), richtig, stapel.genau * richtig);
      std::ranges::reverse(reihenfolge);
    }
  }
}
