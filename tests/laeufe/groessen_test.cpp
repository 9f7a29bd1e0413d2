// What a run writes, where several quantities, modes or layers stand in one file.
#include <gtest/gtest.h>

#include <cmath>

#include "lauf.h"

namespace {

// The nodes lie 10 apart, so node 21 ends the beam at x = 200. The text of schritt follows *STEP
// directly and has to bring the procedure, the supports and *END STEP itself.
std::string kreisbalken(const std::string& schritt) {
  std::string deck = "*NODE\n";
  for (int i = 1; i <= 21; ++i) deck += std::to_string(i) + ", " + std::to_string(10 * (i - 1)) + ", 0, 0\n";
  deck += "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= 20; ++i) deck += std::to_string(i) + ", " + std::to_string(i) + ", " + std::to_string(i + 1) + "\n";
  return deck +
         "*MATERIAL, NAME=M\n*ELASTIC\n210000, 0.3\n*DENSITY\n7.85e-9\n"
         "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n2\n0, 0, 1\n*STEP\n" +
         schritt;
}

}  // namespace

// A round beam has each bending mode twice, at one frequency: they are cases of their own, each with its stresses.
TEST(Groessen, JedeEigenform) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(kreisbalken("*FREQUENCY\n6, 1\n*BOUNDARY\n1, 1, 6\n*EL FILE\nS\n*NODE FILE\nU\n*END STEP\n")), 0)
      << lauf.protokoll;
  // Six modes with two quantities each, stresses and displacements, make 12 blocks.
  ASSERT_EQ(lauf.bloecke.size(), 12u);
  for (std::size_t i = 0; i < 12; ++i) {
    // Integer division pairs the blocks: 0 and 1 belong to case 1, 10 and 11 to case 6.
    EXPECT_EQ(lauf.bloecke[i].fall, static_cast<int>(i / 2) + 1);
    EXPECT_EQ(lauf.bloecke[i].schicht, 1);
  }
  // For a mode, zeit holds the frequency. A cantilever with radius 2 has 3.516 / (2 pi) *
  // sqrt(210000 / 7.85e-9) * (2 / 2) / 200^2 = 72.35.
  EXPECT_NEAR(lauf.bloecke[0].zeit, 72.35, 0.01);
  double produkt = 0, groesse = 0;
  // The second argument counts the blocks of one key, so these are the shapes of modes 1 and 2.
  const auto erste = lauf.zeilen(231, 0), zweite = lauf.zeilen(231, 1);
  for (std::size_t k = 0; k < erste.size(); ++k)
    for (std::size_t i = 0; i < 3; ++i) {
      produkt += erste[k].werte[i] * zweite[k].werte[i];
      groesse += erste[k].werte[i] * erste[k].werte[i];
    }
  // Measured against the square of the first shape, the bound does not depend on how modes are
  // scaled. A second case that repeated the first would give produkt = groesse and fail.
  EXPECT_LT(std::abs(produkt), 1e-4 * groesse) << "the shapes are perpendicular";
}

// The solid has the lower numbers: the upper face of the shell begins with another element than the lower one.
TEST(Groessen, SchaleNebenSolid) {
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 10, 0, 0\n3, 10, 10, 0\n4, 0, 10, 0\n5, 0, 0, 10\n6, 10, 0, 10\n7, 10, 10, 10\n"
                   "8, 0, 10, 10\n11, 20, 0, 0\n12, 30, 0, 0\n13, 30, 10, 0\n14, 20, 10, 0\n"
                   "*ELEMENT, TYPE=C3D8, ELSET=K\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*ELEMENT, TYPE=S4, ELSET=P\n2, 11, 12, 13, 14\n"
                   "*MATERIAL, NAME=M\n*ELASTIC\n210000, 0\n*SOLID SECTION, ELSET=K, MATERIAL=M\n"
                   "*SHELL SECTION, ELSET=P, MATERIAL=M\n2\n*NSET, NSET=FEST\n1, 2, 3, 4, 11, 14\n*STEP\n*STATIC\n"
                   "*BOUNDARY\nFEST, 1, 6, 0\n*CLOAD\n12, 3, 0.5\n13, 3, 0.5\n7, 3, 1\n"
                   "*EL FILE\nS\n*NODE FILE\nNS\n*END STEP\n"),
      0)
      << lauf.protokoll;
  std::string bloecke;
  for (const korvex::Bofblock& b : lauf.bloecke) bloecke += std::to_string(b.schluessel) + ":" + std::to_string(b.schicht) + " ";
  // One string checks number, order and layers of the blocks together.
  EXPECT_EQ(bloecke, "599:1 599:2 619:1 619:2 ");
  // Only the shell has a layer 2. Its row is therefore the second one below, after the solid, but
  // the first one above.
  const auto unten = lauf.zeilen(599, 0), oben = lauf.zeilen(599, 1);
  EXPECT_EQ(oben[0].nummer, 2);
  // Bending gives about 1 * 5 / (10 * 2^2 / 6) = 0.75 here. Without this bound, two zeros would
  // pass the comparison of opposite signs below.
  EXPECT_GT(std::abs(oben[0].werte[0]), 0.1);
  EXPECT_NEAR(unten[1].werte[0], -oben[0].werte[0], 1e-4);
}

// The temperature of a node stands behind its displacements. It is no rotation and has no moment, and goes on in the next run.
TEST(Groessen, TemperaturNebenVerschiebungen) {
  const std::string netz =
      "*NODE\n1, 0, 0, 0\n2, 10, 0, 0\n3, 10, 10, 0\n4, 0, 10, 0\n5, 0, 0, 10\n6, 10, 0, 10\n7, 10, 10, 10\n8, 0, 10, 10\n"
      "*ELEMENT, TYPE=C3D8, ELSET=K\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*NSET, NSET=LINKS\n1, 4, 5, 8\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000, 0.3\n*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50\n*DENSITY\n7.85e-9\n*SPECIFIC HEAT\n"
      "4.6e8\n*SOLID SECTION, ELSET=K, MATERIAL=M\n*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nK\n*STEP\n";
  const std::string rest = "*BOUNDARY\nLINKS, 1, 3, 0\n*TEMPERATURE\nLINKS, 100\n*NODE FILE\nU, NT, RF\n*END STEP\n";
  Lauf ganz, erster, zweiter;
  ASSERT_EQ(ganz.rechnen(netz + "*DYNAMIC\n1, 10\n" + rest), 0) << ganz.protokoll;
  // Ten steps of 1 make index 9 the last one. Columns 3 to 5 are the places of rotations and
  // moments, where a temperature must not slip in.
  for (const int schluessel : {231, 251})
    for (const auto& zeile : ganz.zeilen(schluessel, 9))
      for (std::size_t i = 3; i < 6; ++i) EXPECT_EQ(zeile.werte[i], 0) << schluessel << ", node " << zeile.nummer;

  ASSERT_EQ(erster.rechnen(netz + "*DYNAMIC\n1, 5\n" + rest), 0) << erster.protokoll;
  // Each run has its own folder, so the result has to be copied before the second run can read it.
  std::filesystem::copy(erster.ordner / "teil.bof", zweiter.ordner / "vorher.bof");
  ASSERT_EQ(zweiter.rechnen(netz + "*RESTART, FILE=vorher.bof\n*DYNAMIC\n1, 5\n" + rest), 0) << zweiter.protokoll;
  const double am_ende = ganz.zeilen(204, 9)[1].werte[0];
  EXPECT_GT(am_ende, 50);
  // Index 4 is the fifth step after the restart, the same moment as index 9 of the whole run: 5 +
  // 5 = 10. A restart from cold would lag behind.
  EXPECT_NEAR(zweiter.zeilen(204, 4)[1].werte[0], am_ende, 0.1);
}
