/*
 * Reads short material decks and compares the stored blocks of values, the coordinate systems and
 * the number of errors. werte() turns a block into a list of floats, so that a whole table can be
 * compared at once. Blocks are read by the number of the material, which is looked up by name
 * beforehand.
 */
#include <gtest/gtest.h>

#include <vector>

#include "formats/deck.h"
#include "model/koordinatensystem.h"
#include "model/material.h"

using namespace korvex;

namespace {

// The kind of law and the values of a block, as floats; empty when the material has none.
std::vector<float> werte(int material, int block) {
  // feld[0] is the position of the last value. feld[1], the kind of law, is a plain integer, while
  // the values behind it are encoded floats, hence the two conversions.
  const int* feld = materialwerte_lesen(material, block);
  if (!feld) return {};
  std::vector<float> liste = {static_cast<float>(feld[1])};
  for (int i = 2; i <= feld[0]; ++i) liste.push_back(integer2float(feld[i]));
  return liste;
}

using Liste = std::vector<float>;

}  // namespace

TEST(AbaqusMaterial, Wertebloecke) {
  const struct {
    const char* keywords;
    int block;
    // A row without a temperature is filled up with -275, so 210000 and 0.3 are followed by it.
    // *ELSET ends the material: the *DENSITY behind it no longer belongs to Stahl, and block 2
    // stays empty.
    Liste erwartet;
  } faelle[] = {
      {"*ELASTIC\n210000., 0.3\n", 1, {1, 210000, 0.3f, -275}},
      {"*ELASTIC\n210000., 0.3, 20.\n200000., 0.3, 100.\n", 1, {1, 210000, 0.3f, 20, 200000, 0.3f, 100}},
      {"*ELASTIC, TYPE=lamina\n9., 4., 0.3, 1., 2., 3.\n", 1, {2, 9, 4, 0.3f, 1, 2, 3, -275}},
      {"*ELASTIC, TYPE=ENGINEERING CONSTANTS\n9., 9., 9., 0.1, 0.1, 0.1, 1., 2.\n3., 20.\n",
       1,
       {3, 9, 9, 9, 0.1f, 0.1f, 0.1f, 1, 2, 3, 20}},
      {"*ELASTIC, TYPE=ENGINEERING CONSTANTS\n9., 9., 9., 0.1, 0.1, 0.1, 1., 2., 3.\n",
       1,
       {3, 9, 9, 9, 0.1f, 0.1f, 0.1f, 1, 2, 3, -275}},
      {"*HYPERELASTIC, NEO HOOKE\n1.5, 0.1\n*ELASTIC\n1., 0.\n", 1, {11, 1.5f, 0.1f, -275}},  // only one law: a warning
      {"*DENSITY\n7.85e-9\n8., 100.\n", 2, {1, 7.85e-9f, -275, 8, 100}},
      {"*EXPANSION, TYPE=ortho\n1., 2., 3.\n", 3, {2, 1, 2, 3, -275}},
      {"*PLASTIC\n250., 0.\n300., 0.05\n*VISCOSITY\n1.\n", 4, {1, 250, 0, -275, 300, 0.05f, -275}},
      {"*SPECIFIC HEAT\n4.\n*STEP\n*CONDUCTIVITY\n50.\n", 6, {1, 50, -275}},  // *STEP has been read and ends no material
      {"*ELASTIC\n1., 0.\n*ELSET, ELSET=A\n*DENSITY\n1.\n", 2, {}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen("*MATERIAL, NAME=Stahl\n" + std::string(fall.keywords)), 0) << deck.protokoll();
    ASSERT_EQ(materialnummer_bestimmen("Stahl"), 1);
    EXPECT_EQ(werte(1, fall.block), fall.erwartet) << fall.keywords;
  }
}

TEST(AbaqusMaterial, Koordinatensysteme) {
  const Testdeck deck;
  // The vectors (1, 0, 0) and (2, 0, 0) of B are parallel and span no plane, so B is the one error
  // and is not stored.
  EXPECT_EQ(deck.lesen("*ORIENTATION, NAME=A\n1., 0., 0., 0., 1., 0.\n*ORIENTATION, NAME=B\n1., 0., 0., 2., 0., 0.\n"), 1);
  ASSERT_EQ(koordinatensystem_anzahl(), 1);
  const Liste achsen(koordinatensystemachsen_lesen(1), koordinatensystemachsen_lesen(1) + 9);
  EXPECT_EQ(achsen, (Liste{1, 0, 0, 0, 1, 0, 0, 0, 0}));
}

// Of two rows without a temperature none can be chosen. A row that stands there twice does no harm, nor does a jump.
TEST(AbaqusMaterial, ZeilenOhneTemperatur) {
  // The order of the rows matters: one without a temperature is accepted in front of or behind a
  // row at -50, but not behind one at 0 or 20.
  const struct {
    const char* zeilen;
    int fehler;
  } faelle[] = {{"210000., 0.3\n100000., 0.3\n", 1},       {"210000., 0.3\n210000., 0.3\n100000., 0.3\n", 1},
                {"210000., 0.3\n210000., 0.3\n", 0},       {"210000., 0.3, 20.\n100000., 0.3, 20.\n", 0},
                {"210000., 0.3\n100000., 0.3, -50.\n", 0}, {"210000., 0.3, 20.\n100000., 0.3\n", 1},
                {"210000., 0.3, 0.\n100000., 0.3\n", 1},   {"210000., 0.3, -50.\n100000., 0.3\n", 0}};
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen("*MATERIAL, NAME=Stahl\n*ELASTIC\n" + std::string(fall.zeilen)), fall.fehler) << fall.zeilen;
  }
}
