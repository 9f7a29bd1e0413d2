/*
 * Checks the division of elements, either into halves in all directions or into graded layers
 * along one edge. A division is begun once, handed to each element and then completed, and in
 * between it has to remember the nodes on shared edges and faces so that neighbours use the same
 * ones. The tests mostly rely on counts of nodes and elements, unchanged volume and positive
 * Jacobian determinants. Meshes are small and regular, so the expected counts follow from the
 * grid.
 */
#include "editing/elementzerlegung.h"

#include <gtest/gtest.h>

#include "mesh/elementmass.h"
#include "mesh/oberflaechen.h"
#include "model/netzmass.h"

using namespace korvex;

namespace {

struct Schnitt {
  int teilung = 2;
  float verzerrung = 1;
  int kante = ALLE_KANTEN;
};

// Returns how many elements were divided.
int zerlegen(const std::vector<Schnitt>& schnitte) {
  Zerlegung zerlegung = zerlegung_beginnen();
  const int elemente = element_anzahl();
  int zerlegte = 0;
  for (int e = 1; e <= elemente; ++e) {
    const auto& [teilung, verzerrung, kante] = schnitte[(e - 1) % schnitte.size()];
    element_zerlegen(zerlegung, e, teilung, verzerrung, kante);
    // A divided element is marked for removal, which only takes place on completion. The marks
    // therefore have to be read here.
    zerlegte += element_markieren(e, 0) == GEWAEHLT;
  }
  zerlegung_abschliessen(zerlegung);
  EXPECT_EQ(zerlegung.knotennummer, knoten_anzahl());
  EXPECT_TRUE(zaehler_stimmen());
  return zerlegte;
}
// The one empty entry stands for the defaults: two parts, no grading, all edges.
int halbieren() { return zerlegen({{}}); }

}  // namespace

TEST(Elementzerlegung, HalbierenEinesVerzerrtenBlocks) {
  constexpr int n = 3;
  std::mt19937 zufall(7);
  for (const int typ : {112, 212, 109, 106}) {
    SCOPED_TRACE(typ);
    Pruefnetz netz;
    block(netz, typ, n);
    // With moved nodes the volume is kept only if neighbours divide their common faces in the same
    // way.
    verzerren(zufall, 0.15f);
    oberflaechen_bestimmen();
    const int elemente = element_anzahl(), flaechen = oberflaechen_anzahl();
    const double vorher = gesamtvolumen();
    EXPECT_EQ(halbieren(), elemente);
    oberflaechen_bestimmen();
    EXPECT_EQ(element_anzahl(), 8 * elemente);
    // The halved grid has 2n + 1 nodes in each direction, 343 in total. A middle node made twice
    // would show up here.
    EXPECT_EQ(knoten_anzahl(), (2 * n + 1) * (2 * n + 1) * (2 * n + 1));
    EXPECT_EQ(oberflaechen_anzahl(), 4 * flaechen);
    EXPECT_NEAR(gesamtvolumen() / vorher, 1, 1e-6);
    for (int e = 1; e <= element_anzahl(); ++e) ASSERT_GT(kleinste_jacobideterminante(e), 0) << e;
  }
}

TEST(Elementzerlegung, HalbierenVonSchalenUndLinien) {
  // Two quadrilaterals have 6 nodes, and the halved grid has 5 x 3 = 15, hence 9 new ones. Two
  // lines get one new node each.
  const struct { int typ, neue_knoten, teile; } faelle[] = {{101, 2, 4}, {102, 2, 4}, {104, 9, 8}, {204, 9, 8}};
  for (const auto& [typ, neue_knoten, teile] : faelle) {
    Pruefnetz netz;
    netz.gitter(typ, 2, 1, 3);
    const int knoten = knoten_anzahl();
    double vorher = 0, nachher = 0;
    for (int e = 1; e <= 2; ++e) vorher += elementvolumen_bestimmen(typ, elementknoten_lesen(e));
    halbieren();
    EXPECT_EQ(knoten_anzahl() - knoten, neue_knoten) << typ;
    ASSERT_EQ(element_anzahl(), teile) << typ;
    for (int e = 1; e <= teile; ++e) {
      nachher += elementvolumen_bestimmen(typ, elementknoten_lesen(e));
      EXPECT_EQ(elementtyp_lesen(e), typ);
      EXPECT_EQ(elementproperty_lesen(e), 3);
      // The divided elements 1 and 2 are gone, but their numbers aren't used again: the parts
      // start at 3.
      EXPECT_EQ(elementnummer_lesen(e), 2 + e);
      EXPECT_EQ(elementshow_lesen(e), 1);
    }
    EXPECT_FLOAT_EQ(nachher, vorher) << typ;
  }
}

// A division of 0 leaves the height.
TEST(Elementzerlegung, FlachHalbieren) {
  for (const int typ : {112, 109}) {
    Pruefnetz netz;
    block(netz, typ, 1);
    const int elemente = element_anzahl();
    zerlegen({{0}});
    EXPECT_EQ(element_anzahl(), 4 * elemente);
    // 3 x 3 nodes in each of the two levels that were there before.
    EXPECT_EQ(knoten_anzahl(), 18);
    EXPECT_NEAR(gesamtvolumen(), 1, 1e-6);
    // Both directions of the base are halved and the height stays, so the determinant is 0.5 * 0.5
    // * 1.
    for (int e = 1; e <= element_anzahl(); ++e) EXPECT_NEAR(kleinste_jacobideterminante(e), 0.25, 1e-6);
  }
}

TEST(Elementzerlegung, WasNichtGehtBleibt) {
  for (const int typ : {105, 107, 110, 113, 191, 192, 193, 199}) {
    Pruefnetz netz;
    netz.element(typ, einzelecken(typ));
    const int knoten = knoten_anzahl();
    // These types refuse both halving and layers, and must not leave any new nodes behind.
    EXPECT_EQ(halbieren() + zerlegen({{2, 1, 1}}), 0) << typ;
    EXPECT_EQ(knoten_anzahl(), knoten) << typ;
  }
  // These types can be halved or have no layers along a single edge; a request for edge 1 has to
  // leave them as they are.
  for (const int typ : {101, 103, 106}) {
    Pruefnetz netz;
    netz.element(typ, einzelecken(typ));
    EXPECT_EQ(zerlegen({{2, 1, 1}}), 0) << typ;
  }
  Pruefnetz netz;
  netz.element(112, zelle(0, 0, 0));
  // Fewer than two layers are no division, so the element stays in place with its nodes.
  EXPECT_EQ(zerlegen({{1, 1, 2}}) + zerlegen({{0, 1, 2}}), 0);
  EXPECT_EQ(elementknoten_lesen(1)[1], 1);
}

// A hexahedron in the shape of a wedge has no halves, but layers across and along its sharp edge.
TEST(Elementzerlegung, ZusammengefallenerHexaeder) {
  // Three layers put two nodes on each edge that runs in the chosen direction and still has a
  // length. That leaves 2 edges in the first direction, 4 in the second and 3 in the third.
  for (const auto& [kante, neue_knoten] : {std::pair{1, 4}, {2, 8}, {3, 6}}) {
    Pruefnetz netz;
    std::vector<Ort> ecken = zelle(0, 0, 0);
    ecken[1] = ecken[0], ecken[5] = ecken[4];
    netz.element(112, ecken);
    EXPECT_EQ(halbieren(), 0);
    EXPECT_EQ(zerlegen({{3, 1, kante}}), 1);
    EXPECT_EQ(knoten_anzahl(), 6 + neue_knoten);
    EXPECT_NEAR(gesamtvolumen(), 0.5, 1e-6);
  }
}

// Two triangles on a face of a hexahedron, cut by either diagonal: the middle of the face is that of their common edge.
TEST(Elementzerlegung, DreieckeAufEinerHexaederseite) {
  const std::vector<Ort> z = zelle(0, 0, 0);
  for (const int erste : {0, 1}) {
    Pruefnetz netz;
    for (const Ort& ecke : z) netz.knoten(ecke);
    netz.element(103, {z[erste], z[erste + 1], z[erste + 2]});
    // Together with the first triangle this uses the diagonal 0-2 or 1-3. The hexahedron has to
    // find the node in its middle: 3 x 3 x 3 nodes are right, and a second one there would make
    // 28.
    netz.element(103, {z[erste], z[erste + 2], z[(erste + 3) % 4]});
    netz.element(112, z);
    halbieren();
    EXPECT_EQ(knoten_anzahl(), 27);
  }
}

// Along an edge of length 3 the layers are 1 and 2 long from its start, whichever end has the smaller index.
TEST(Elementzerlegung, SchichtenWerdenZumEndeHinDicker) {
  for (const bool umgekehrt : {false, true}) {
    Pruefnetz netz;
    const Ort a = {0, 0, 0}, b = {12, 0, 0}, c = {12, 4, 0}, d = {0, 4, 0};
    // Nodes made beforehand get the smaller numbers, so the edge then runs from the larger to the
    // smaller one. The grading must follow the element and not the numbers.
    if (umgekehrt) netz.knoten(b), netz.knoten(c);
    netz.element(104, {a, b, c, d});
    zerlegen({{2, 2, 1}});
    const auto x = [](int element, int i) { return knotenkoordinaten(elementknoten_lesen(element)[i])[0]; };
    // Element, then its left and right end: a ratio of 2 splits the length 3 into 0 to 1 and 1 to
    // 3.
    for (const auto& [element, links, rechts] : {std::array{1, 0, 1}, {2, 1, 3}}) {
      EXPECT_FLOAT_EQ(x(element, 1), links);
      EXPECT_FLOAT_EQ(x(element, 2), rechts);
      EXPECT_FLOAT_EQ(x(element, 3), rechts);
      EXPECT_FLOAT_EQ(x(element, 4), links);
      EXPECT_EQ(knotenkoordinaten(elementknoten_lesen(element)[1])[1], 0);
    }
  }
}

// Layers are cut again: first, second and third edge are the same directions in all of them.
TEST(Elementzerlegung, NacheinanderInAllenRichtungen) {
  for (const int typ : {E_VIERECK4, E_HEXAEDER8})
    for (const std::vector<int>& folge : {std::vector{1, 2, 3}, {3, 1, 2}, {2, 1, 3}}) {
      Pruefnetz netz;
      netz.element(typ, zelle(0, 0, 0));
      for (const int kante : folge) {
        if (typ == E_VIERECK4 && kante == 3) continue;
        // The number of elements doubles with each pass, so the list is made anew.
        const std::vector<Schnitt> alle(static_cast<std::size_t>(element_anzahl()), {2, 1, kante});
        zerlegen(alle);
      }
      ASSERT_EQ(element_anzahl(), typ == E_VIERECK4 ? 4 : 8);
      for (int e = 1; e <= element_anzahl(); ++e)
        for (const int kante : {1, 2, 3}) {
          if (typ == E_VIERECK4 && kante == 3) continue;
          const int* k = elementknoten_lesen(e);
          // The edges run from node 1 to 2, from 2 to 3 and from 1 to 5. After one cut in each
          // direction they all have to be 0.5 long and point along x, y and z.
          const Vektor d = knotenort(k[std::array{2, 3, 5}[kante - 1]]) - knotenort(k[std::array{1, 2, 1}[kante - 1]]);
          EXPECT_EQ(d, (Vektor{kante == 1 ? 0.5 : 0, kante == 2 ? 0.5 : 0, kante == 3 ? 0.5 : 0}));
        }
    }
}

TEST(Elementzerlegung, SchichtenEinesBlocks) {
  std::mt19937 zufall(3);
  const struct { int typ, kante, achse; } faelle[] = {{112, 1, 0}, {212, 2, 1}, {112, 3, 2}, {109, 1, 2}, {109, 3, 2}};
  for (const auto& [typ, kante, achse] : faelle) {
    SCOPED_TRACE(typ + kante);
    Pruefnetz netz;
    // 11 and 27 have no common factor, so k * 11 % 27 reaches each of the 27 places once. Its
    // digits to base 3 are x, y and z.
    for (int k = 26; k >= 0; --k) netz.ecke(k * 11 % 27 % 3, k * 11 % 27 / 3 % 3, k * 11 % 27 / 9);  // a mixed order
    block(netz, typ, 2);
    const int elemente = element_anzahl();
    zerlegen({{3, 4, kante}});  // 1 : 2 : 4
    EXPECT_EQ(element_anzahl(), 3 * elemente);
    // Two elements of three layers each give 7 levels with 3 x 3 nodes.
    EXPECT_EQ(knoten_anzahl(), 9 * 7);
    EXPECT_NEAR(gesamtvolumen(), 8, 1e-5);
    std::set<int> lagen;
    for (int e = 1; e <= element_anzahl(); ++e) EXPECT_GT(kleinste_jacobideterminante(e), 0.1);
    // The layers 1 : 2 : 4 end at 1/7, 3/7 and 1, so seven times the coordinate is a whole number.
    // The second element adds 8, 10 and 14, graded in the same direction as the first.
    for (int k = 1; k <= knoten_anzahl(); ++k) lagen.insert(std::lround(7 * knotenkoordinaten(k)[achse]));
    EXPECT_EQ(lagen, (std::set{0, 1, 3, 7, 8, 10, 14}));
  }
}

// Neighbours with another number of layers don't fit, but neither takes nodes that belong elsewhere.
TEST(Elementzerlegung, NachbarnMitAndererSchichtzahl) {
  Pruefnetz netz;
  netz.wuerfel(112, 2);
  // The four entries are used twice for eight elements: 2 * (2 + 5 + 4 + 3) = 28.
  zerlegen({{2, 1, 1}, {5, 1, 1}, {4, 1, 1}, {3, 1, 1}});
  EXPECT_EQ(element_anzahl(), 28);
  EXPECT_NEAR(gesamtvolumen(), 8, 1e-5);
  for (int e = 1; e <= element_anzahl(); ++e) EXPECT_GT(kleinste_jacobideterminante(e), 0.1);
}
