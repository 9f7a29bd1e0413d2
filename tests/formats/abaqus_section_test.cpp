/*
 * Reads section keywords and compares the properties that come of them: type, material, raw
 * values, physics and coordinate system. Properties and materials are numbered from 1 in the order
 * of the deck, and the tests address them by these numbers. Errors are compared as a count, and a
 * section with errors still leaves a property whose contents are checked.
 */
#include <gtest/gtest.h>

#include <vector>

#include "formats/abaqus_knoten.h"
#include "formats/deck.h"
#include "model/koordinatensystem.h"
#include "model/property.h"

using namespace korvex;

namespace {

// Property values are ints that hold whole numbers and the bits of floats side by side, so an
// expected float must be given as its bits.
int w(float x) { return float2integer(x); }

}  // namespace

TEST(AbaqusSection, Properties) {
  const struct {
    const char* keywords;
    int fehler, typ, material;
    // The first entry counts those that follow. A composite has four per layer: thickness, a
    // number that becomes 5 where the deck leaves it out, material and angle, so two layers give
    // 8.
    std::vector<int> werte;
  } faelle[] = {
      {"*BEAM SECTION, ELSET=P, MATERIAL=Alu, SECTION=circ\n5.\n0., 1., 0.\n", 0, 50101, 2, {5, 2, w(5), 0, w(1), 0}},
      {"*BEAM SECTION, ELSET=P, MATERIAL=Alu\n10., 4., 5., 4., 1.\n",
       1,
       50101,
       2,
       {9, 1, w(10), w(4), w(5), w(4), w(1), 0, 0, w(1)}},
      {"*BEAM SECTION, ELSET=P, MATERIAL=Alu, SECTION=PIPE\n5., 6.\n0., 0., 0.\n", 2, 50101, 2, {6, 3, w(5), w(6), 0, 0, 0}},
      // The sizes of an unknown shape are no areas and moments.
      {"*BEAM SECTION, ELSET=P, MATERIAL=Alu, SECTION=RECT\n10., 20.\n0., 1., 0.\n",
       1,
       50101,
       2,
       {9, 1, 0, 0, 0, 0, 0, 0, w(1), 0}},
      {"*SHELL SECTION, ELSET=P, MATERIAL=Stahl\n2.5\n", 0, 50201, 1, {2, w(2.5f), 5}},
      {"*SHELL SECTION, ELSET=P, MATERIAL=Stahl\n2.5, 7\n", 1, 50201, 1, {2, w(2.5f), 7}},
      {"*SHELL GENERAL SECTION, ELSET=P, MATERIAL=Stahl\n2.5\n", 0, 50202, 1, {1, w(2.5f)}},
      {"*SHELL SECTION, ELSET=P, COMPOSITE\n1., 3, Stahl, 45.\n1., , Alu, -45.\n",
       0,
       50201,
       -1,
       {8, w(1), 3, 1, w(45), w(1), 5, 2, w(-45)}},
      {"*SOLID SECTION, ELSET=P, MATERIAL=Alu\n,\n", 0, 50301, 2, {0}},
      {"*SOLID SECTION, ELSET=P, MATERIAL=Alu\n3.\n", 0, 50301, 2, {1, w(3)}},
      {"*MASS, ELSET=P\n2.\n3.\n", 0, 50401, 0, {1, w(3)}},
      {"*MASS, ELSET=P\n", 1, 50401, 0, {0}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    const std::string materialien = "*MATERIAL, NAME=Stahl\n*MATERIAL, NAME=Alu\n";
    // Stahl comes first and is material 1, Alu is 2. In the table, -1 stands for a composite,
    // whose layers name their own materials, and 0 for a mass, which has none.
    EXPECT_EQ(deck.lesen(materialien + fall.keywords), fall.fehler) << deck.protokoll();
    // P is number 1 in every row, so nothing of the row before may be left in the model.
    ASSERT_EQ(propertynummer_bestimmen("P"), 1);
    EXPECT_EQ(propertytyp_lesen(1), fall.typ);
    EXPECT_EQ(propertymaterial_lesen(1), fall.material);
    const int* werte = propertywerte_lesen(1);
    // The count does not include itself, hence the + 1: {2, w(2.5f), 5} is three ints long.
    EXPECT_EQ(std::vector<int>(werte, werte + werte[0] + 1), fall.werte) << fall.keywords;
  }
}

TEST(AbaqusSection, PhysikUndRotation) {
  const Testdeck deck;
  EXPECT_EQ(deck.lesen("*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=A, MATERIAL=M, COMPRESSION\n"
                       "*SOLID SECTION, ELSET=B, MATERIAL=M, INTERNAL SHELL\n"
                       "*SOLID SECTION, ELSET=C, MATERIAL=M\n*BEAM SECTION, ELSET=D, MATERIAL=M\n"
                       "*SECTION PHYSICS, TYPE=fluid and temperature\nC\n*SECTION PHYSICS, TYPE=FLUID\nD\n"
                       "*SECTION ROTATION, AXIS=3, OMEGA=100.\nC\n"),
            1);  // a beam holds no fluid
  EXPECT_EQ(propertyphysik_lesen(1), 0x81);
  EXPECT_EQ(propertyphysik_lesen(2), 0x201);
  // The lowest bit is set for A, B and D but not for C: the given TYPE is not simply added to what
  // a section has otherwise.
  EXPECT_EQ(propertyphysik_lesen(3), 0x86);
  // The refused keyword leaves the beam as it was.
  EXPECT_EQ(propertyphysik_lesen(4), 1);
  EXPECT_EQ(parameter_lesen(P_ROTATION), 3);
  EXPECT_EQ(gleitparameter(P_ROTATIONSGESCHWINDIGKEIT), 100);
}

// It is checked like any other keyword, and changes nothing.
TEST(AbaqusSection, Verfeinerung) {
  // LEVEL=1 and W pass in the second row. That leaves three errors for the third: LEVEL=2, S,
  // which is no fluid, and FEHLT, which no section is called.
  const struct {
    const char* keyword;
    int fehler;
  } faelle[] = {{"*SECTION REFINEMENT\nW\n", 0},
                {"*SECTION REFINEMENT, LEVEL=1\nW\n", 0},
                {"*SECTION REFINEMENT, LEVEL=2\nW, S, FEHLT\n", 3}};
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen("*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=W, MATERIAL=M\n*SOLID SECTION, ELSET=S, MATERIAL=M\n"
                         "*SECTION PHYSICS, TYPE=FLUID\nW\n" +
                         std::string(fall.keyword)),
              fall.fehler);
    // One warning per deck, whether the keyword has errors or not.
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 1) << deck.protokoll();
    EXPECT_EQ(propertyphysik_lesen(1), PHYSIK_FLUID);
  }
}

// With CSYS-A and CSYS in this order, "CSYS" is the second one; "CSY" still finds the first that begins so.
TEST(AbaqusSection, Orientierung) {
  const Testdeck deck;
  EXPECT_EQ(deck.lesen("*ORIENTATION, NAME=CSYS-A\n1., 0., 0., 0., 1., 0.\n*ORIENTATION, NAME=CSYS\n0., 1., 0., 1., 0., 0.\n"
                       "*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=A, MATERIAL=M, ORIENTATION=CSYS\n"
                       "*SOLID SECTION, ELSET=B, MATERIAL=M, ORIENTATION=CSY\n"
                       "*SHELL SECTION, ELSET=C, MATERIAL=M, ORIENTATION=CSYS\n1.\n"
                       "*SHELL GENERAL SECTION, ELSET=D, COMPOSITE, ORIENTATION=CSYS\n1., 3, M, 30.\n"
                       "*SHELL SECTION, ELSET=E, MATERIAL=M, ORIENTATION=FEHLT\n1.\n"),
            1);
  // E names an orientation that does not exist. That is the one error of this deck, and the
  // property stays at 0, without a system.
  const int systeme[] = {2, 1, 2, 2, 0};
  for (int p = 1; p <= 5; ++p) EXPECT_EQ(propertykoordinatensystem_lesen(p), systeme[p - 1]) << p;
}
