// Whole runs with beams against the formulas of the textbook.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/lauf.h"

namespace {

// A bracket of two beams, along x and then along y, 500 mm each, of ten elements; node 1 is held, node 21 carries the load.
std::string winkel(const std::string& querschnitt, const std::string& schritt) {
  std::ostringstream deck;
  deck << "*NODE\n";
  for (int i = 0; i <= 20; ++i) deck << i + 1 << ", " << 50 * std::min(i, 10) << ", " << 50 * std::max(i - 10, 0) << ", 0.\n";
  deck << "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= 20; ++i) deck << i << ", " << i << ", " << i + 1 << "\n";
  deck << "*ELSET, ELSET=ALLE, GENERATE\n1, 20\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n"
       << querschnitt << "*STEP\n"
       << schritt << "*NODE FILE\nU, RF\n*EL FILE, POSITION=NODES\nS\n*END STEP\n";
  return deck.str();
}

constexpr double I = 7853.98164, G = 210000 / 2.6;

}  // namespace

// The far arm bends, the near one bends and twists. Further iterations and steps change nothing.
TEST(Balken, WinkelUnterQuerlast) {
  const double biegung = 500. * 500 * 500 / (3 * 210000 * I), soll = 10 * (2 * biegung + 500. * 500 * 500 / (G * 2 * I));
  for (const std::string& schritt : {std::string("*STATIC\n"), std::string("*PARAMETER, ITERATION=5\n*STATIC\n0.5, 1.\n")}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(winkel("*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n10.\n0., 0., 1.\n",
                                  schritt + "*BOUNDARY\n1, 1, 6\n*CLOAD\n21, 3, 10.\n")),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(231)[21][2], soll, 1e-4 * soll);
    EXPECT_NEAR(lauf.werte(251)[1][2], -10, 0.01);
    EXPECT_NEAR(lauf.werte(599)[1][0], 5000 * 10 / I, 0.01);  // bending at the support; the far arm's weight twists it
    EXPECT_NEAR(lauf.werte(599)[1][5], 5000 * 10 / (2 * I), 0.01);
  }
}

// From moments of inertia alone nobody can tell the stress at the edge.
TEST(Balken, AllgemeinerQuerschnittWarntVorFehlenderBiegespannung) {
  const std::string schritt = "*STATIC\n*BOUNDARY\n1, 1, 6\n*CLOAD\n21, 3, 10.\n";
  Lauf kreis, allgemein;
  ASSERT_EQ(kreis.rechnen(winkel("*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n10.\n0., 0., 1.\n", schritt)), 0);
  ASSERT_EQ(allgemein.rechnen(winkel(
                "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=GENERAL\n314., 7854., 0., 7854., 15708.\n0., 0., 1.\n", schritt)),
            0);
  EXPECT_EQ(kreis.anzahl("SECTION=GENERAL"), 0);
  EXPECT_EQ(allgemein.anzahl("SECTION=GENERAL"), 1) << allgemein.protokoll;
}
