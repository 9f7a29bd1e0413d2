// Nodes, elements and their sets.
#include <gtest/gtest.h>

#include <vector>

#include "formats/abaqus_elemente.h"
#include "formats/deck.h"
#include "formats/lesemeldungen.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/sets.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;
// The model hands out its lists as arrays with the count in front: {3, 7, 8, 9} becomes 7, 8, 9,
// and a count of 0 an empty list. The result is a copy that can be compared as a whole.
Liste liste(const int* feld) { return Liste(feld + 1, feld + 1 + feld[0]); }

// Takes the internal index of a node, not its number in the deck. The tolerance leaves room for
// the rounding of angles and turned axes in float.
void punkt_erwarten(int knoten, float x, float y, float z) {
  const float* p = knotenkoordinaten(knoten);
  EXPECT_NEAR(p[0], x, 1e-5f) << "node " << knoten;
  EXPECT_NEAR(p[1], y, 1e-5f) << "node " << knoten;
  EXPECT_NEAR(p[2], z, 1e-5f) << "node " << knoten;
}

// The numbers 11 to 18 differ from the internal indices 1 to 8 on purpose of comparison: a list
// that still held deck numbers would not match.
const std::string wuerfel =
    "*NODE\n11, 0., 0., 0.\n12, 1., 0., 0.\n13, 1., 1., 0.\n14, 0., 1., 0.\n"
    "15, 0., 0., 1.\n16, 1., 0., 1.\n17, 1., 1., 1.\n18, 0., 1., 1.\n";

}  // namespace

TEST(AbaqusKnoten, LokaleSysteme) {
  const Testdeck deck;
  // Each block of nodes is subject to the system set before it. SYSTEM=C and SYSTEM=S hold for
  // their own *NODE only, *SYSTEM for the blocks that follow until the next one. The six values
  // after an origin are two directions, not points, and the second, -1, 1, 0, needn't be square to
  // the first.
  EXPECT_EQ(deck.lesen("*NODE\n7, 1.5\n*NODE, SYSTEM=C\n1, 2., 90., 1.\n*NODE, SYSTEM=S\n2, 2., 0., 90.\n"
                       "*SYSTEM\n10., 0., 0.\n*NODE\n3, 1., 2., 3.\n"
                       "*SYSTEM\n10., 0., 0., 0., 2., 0., -1., 1., 0.\n*NODE\n4, 1., 2., 3.\n"
                       "*SYSTEM\n*NODE\n5, 1., 2., 3.\n"),
            0);
  // Node 7 has index 1, since indices follow the order of reading. Coordinates that are left out
  // count as 0.
  punkt_erwarten(1, 1.5f, 0, 0);
  // Radius 2, angle 90 degrees and height 1 give 0, 2, 1.
  punkt_erwarten(2, 0, 2, 1);
  // Radius 2 with 90 degrees as the last angle points along z.
  punkt_erwarten(3, 0, 0, 2);
  punkt_erwarten(4, 11, 2, 3);
  // From the origin 10, 0, 0, the local x of 1 goes along y and the local y of 2 along -x: 10 - 2
  // = 8, then 1, then 3.
  punkt_erwarten(5, 8, 1, 3);  // local x along y, local y along -x
  punkt_erwarten(6, 1, 2, 3);  // a block without a line ends it
  for (int k = 1; k <= 6; ++k) EXPECT_EQ(knoten_markieren(k, 0), 0);
}

TEST(AbaqusKnoten, Sets) {
  const struct {
    const char* keywords;
    // Members keep the order of the rows, and a repeated one keeps its first place. A range may
    // run downwards, as 8 to 2, and passes silently over numbers within it that don't exist, such
    // as 5. An end that doesn't exist, such as 9, is an error and leaves the set empty.
    Liste knoten;  // internal indices: 2, 4, 6, 8 are nodes 1 to 4
    int fehler, warnungen;
  } faelle[] = {
      {"*NSET, NSET=A\n2, 8\n4\n", {1, 4, 2}, 0, 0},
      {"*NSET, NSET=A\n4, 2, 4\n", {2, 1}, 0, 1},
      {"*NSET, NSET=A, GENERATE\n8, 2, 3\n", {1, 4}, 0, 0},  // 2, 5, 8
      {"*NSET, NSET=A, GENERATE\n2, 4\n6, 8\n", {1, 2, 3, 4}, 0, 0},
      {"*NSET, NSET=A, GENERATE\n2, 9\n", {}, 1, 0},
      {"*NSET, NSET=A, GENERATE\n", {}, 0, 0},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen("*NODE\n2, 0.\n4, 0.\n6, 0.\n8, 0.\n" + std::string(fall.keywords)), fall.fehler) << fall.keywords;
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.keywords;
    // The set exists even if its rows were refused or absent, so later definitions can still find
    // it by name.
    ASSERT_EQ(knotensetnummer_bestimmen("A"), 1);
    EXPECT_EQ(liste(knotensetknoten_lesen(1)), fall.knoten) << fall.keywords;
    EXPECT_EQ(knoten_markieren(1, 0), 0);
  }
}

// A type may be in small letters, a row that ends in a comma goes on in the next line, and C3D4H
// is stored as the same type as C3D4. A tetrahedron that is inside out is mended by swapping its
// second and third node.
TEST(AbaqusElemente, TypenUndZeilen) {
  const struct {
    const char* keywords;
    int typ;
    Liste knoten;
  } faelle[] = {
      {"*ELEMENT, TYPE=c3d8r, ELSET=K\n1, 11, 12, 13, 14, 15, 16, 17, 18\n", 212, {1, 2, 3, 4, 5, 6, 7, 8}},
      {"*ELEMENT, TYPE=C3D8, ELSET=K\n1, 11, 12, 13, 14,\n15, 16, 17, 18\n", 112, {1, 2, 3, 4, 5, 6, 7, 8}},
      {"*ELEMENT, TYPE=C3D4H, ELSET=K\n1, 11, 12, 14, 15\n", 106, {1, 2, 4, 5}},
      {"*ELEMENT, TYPE=C3D4, ELSET=K\n1, 11, 14, 12, 15\n", 106, {1, 2, 4, 5}},  // inside out: turned
      {"*ELEMENT, TYPE=T3D2, ELSET=K\n1, 11, 17\n", 101, {1, 7}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    // The section names K before any element is in it, so the two are joined only when the
    // elements are read.
    const std::string section = "*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=K, MATERIAL=M\n1.\n";
    EXPECT_EQ(deck.lesen(section + wuerfel + fall.keywords), 0) << deck.protokoll();
    ASSERT_EQ(element_anzahl(), 1) << fall.keywords;
    EXPECT_EQ(elementtyp_lesen(1), fall.typ);
    EXPECT_EQ(liste(elementknoten_lesen(1)), fall.knoten) << fall.keywords;
    EXPECT_EQ(elementproperty_lesen(1), 1);
    // The element settles the kind of property: the same *SOLID SECTION becomes a bar property
    // once a T3D2 uses it.
    EXPECT_EQ(propertytyp_lesen(1), fall.typ == 101 ? PROPERTY_STAB : PROPERTY_SOLID);
  }
}

// "Element", "degeneriert" makes a wedge of such a brick, but only of one that the window has read.
TEST(AbaqusElemente, DoppelteKnotenNurImFenster) {
  const std::string netz =
      "*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=K, MATERIAL=M\n" + wuerfel + "*ELEMENT, TYPE=C3D8, ELSET=K\n";
  const struct {
    Leseart art;
    const char* element;
    Liste knoten;  // of the element, empty = refused
    // The errors of both ways of reading together, see the sum below.
    int fehler;    // in the window one, how to mend them all
  } faelle[] = {
      {STAPELLAUF, "7, 11, 12, 13, 14, 15, 16, 13, 14\n", {}, 3},
      {IMPORT, "7, 11, 12, 13, 14, 15, 16, 13, 14\n", {1, 2, 3, 4, 5, 6, 3, 4}, 1},
      {IMPORT, "7, 11, 12, 13, 14, 15, 16, 13, 19\n", {}, 2},  // one that doesn't exist
      {IMPORT, "7, 11, 12, 13, 14, 15, 16, 13\n", {}, 2},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck(fall.art);
    lesemeldungen_abholen();  // those of other tests
    // Kept in a variable because the operands of + may be evaluated in either order, and the
    // messages must be fetched after the reading.
    const int im_lauf = deck.lesen(netz + fall.element);
    EXPECT_EQ(im_lauf + lesemeldungen_abholen().fehler, fall.fehler) << fall.element;
    // Element 1 may be asked for only if there is one; a refused element leaves the model without
    // any.
    EXPECT_EQ(element_anzahl() ? liste(elementknoten_lesen(1)) : Liste(), fall.knoten) << fall.element;
  }
}

// Decks of other programs name the section's set by *ELSET; what no section claims gets a default property.
TEST(AbaqusElemente, SectionUeberElementset) {
  const Testdeck deck(IMPORT);
  deck.lesen("*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=K, MATERIAL=M\n*SOLID SECTION, ELSET=L, MATERIAL=M\n" + wuerfel +
             "*ELEMENT, TYPE=C3D4, ELSET=NETZ\n1, 11, 12, 14, 15\n2, 13, 12, 17, 14\n"
             "*ELEMENT, TYPE=C3D4, ELSET=L\n3, 16, 15, 12, 17\n"
             "*ELEMENT, TYPE=S3\n4, 11, 12, 13\n*ELEMENT, TYPE=B31\n5, 11, 12\n"
             "*ELSET, ELSET=K\n1, 3, 4\n");
  ASSERT_EQ(element_anzahl(), 5);
  // Element 1 gets K from the later *ELSET, while 2 is in no set that a section names. Element 3
  // is in L and K and stays with L, the set of its own *ELEMENT. Element 4 is listed in K too, but
  // a shell can't take a solid section and gets the default for shells.
  const char* erwartet[] = {"K", "PSOLID", "L", "PSHELL", "PBAR"};
  for (int e = 1; e <= 5; ++e) {
    EXPECT_EQ(propertyname(elementproperty_lesen(e)), erwartet[e - 1]);
    EXPECT_EQ(propertyphysik_lesen(elementproperty_lesen(e)), PHYSIK_STRUKTUR);
  }
}

// Two tetrahedra fill a pyramid whose base is seen from outside, four one with a neighbour there, or with a base so warped that
// one of two would be inside out. Their new nodes follow those of its base, unless the deck frees them.
TEST(AbaqusElemente, PyramidenImStapellauf) {
  const std::string kopf = "*MATERIAL, NAME=M\n*SOLID SECTION, ELSET=K, MATERIAL=M\n";
  const std::string ecken = "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0.5, 0.5, 1.\n";
  // Nodes 6 to 9 halve the edges of the base, 10 to 13 those to the tip. They are in the deck for
  // the linear pyramid as well, hence the fixed 13 in the node count below.
  const std::string mitten =
      "6, 0.5, 0., 0.\n7, 1., 0.5, 0.\n8, 0.5, 1., 0.\n9, 0., 0.5, 0.\n"
      "10, 0.25, 0.25, 0.5\n11, 0.75, 0.25, 0.5\n12, 0.75, 0.75, 0.5\n13, 0.25, 0.75, 0.5\n";
  const std::string quadratisch = "*ELEMENT, TYPE=C3D13, ELSET=K\n8, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13\n";
  const std::string linear = "*ELEMENT, TYPE=C3D5, ELSET=K\n8, 1, 2, 3, 4, 5\n";
  // Its face 1, 3, 2 covers half of the base.
  const std::string nachbar = "*NODE\n14, 0.5, 0.5, -1.\n*ELEMENT, TYPE=C3D4, ELSET=K\n7, 1, 3, 2, 14\n";
  // A shell on the base is no neighbour in this sense: the pyramid still gives two tetrahedra.
  const std::string haut = "*SHELL SECTION, ELSET=H, MATERIAL=M\n0.1\n*ELEMENT, TYPE=S4, ELSET=H\n7, 1, 2, 3, 4\n";
  const struct {
    std::string element;
    // Two quadratic parts need one new node, halfway along the diagonal of the base. Four need
    // six: the centre of the base, four between it and the corners, and one between it and the
    // tip. The first five lie in the base and are tied to it, the last one is inside and stays
    // free.
    int typ, teile, neue_knoten, gebundene;
  } faelle[] = {{linear, 106, 2, 0, 0},
                {linear + haut, 106, 2, 0, 0},
                {linear + nachbar, 106, 4, 1, 1},
                {quadratisch, 107, 2, 1, 1},
                {quadratisch + nachbar, 107, 4, 6, 5 + 2},  // and two of its own, which the linear neighbour lacks
                {"*PARAMETER, PYRAMID NO CONDENSATION\n" + quadratisch, 107, 2, 1, 0}};
  for (const auto& fall : faelle) {
    SCOPED_TRACE(fall.element);
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(kopf + ecken + mitten + fall.element), 0) << deck.protokoll();
    const int erstes = element_anzahl() - fall.teile + 1;  // behind a neighbour, or alone
    ASSERT_GE(erstes, 1);
    // Only the neighbour brings a second *NODE block, with one node.
    EXPECT_EQ(knoten_anzahl(), 13 + (fall.element.find("*NODE") != std::string::npos) + fall.neue_knoten);
    int gebundene = 0;
    for (int m = 1; m <= mpc_anzahl(); ++m) gebundene += mpcfreiheitsgrad_lesen(m) == 7;
    EXPECT_EQ(gebundene, fall.gebundene);
    float volumen = 0;
    for (int e = erstes; e <= element_anzahl(); ++e) {
      // The parts are numbered on from the pyramid's own number: 8 and 9, or 8 to 11.
      EXPECT_EQ(elementnummer_lesen(e), 8 + e - erstes);
      EXPECT_EQ(elementtyp_lesen(e), fall.typ);
      volumen += elementvolumen_bestimmen(fall.typ, elementknoten_lesen(e));
      // Mid-side nodes lie on their edges.
      constexpr int kanten[][2] = {{1, 2}, {2, 3}, {3, 1}, {1, 4}, {2, 4}, {3, 4}};
      const int* k = elementknoten_lesen(e);
      // A linear part has four nodes and skips this loop. In a quadratic one, node 5 belongs to
      // the edge 1-2 and node 10 to the edge 3-4.
      for (int i = 5; i <= k[0]; ++i) {
        const float *a = knotenkoordinaten(k[kanten[i - 5][0]]), *b = knotenkoordinaten(k[kanten[i - 5][1]]);
        punkt_erwarten(k[i], (a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2);
      }
    }
    // Base 1 times height 1, divided by 3. Gaps between the parts would make the sum too small.
    EXPECT_NEAR(volumen, 1.f / 3, 1e-6f);
  }
}
