/*
 * Collects the element sides spanned by a set of nodes, reduces them to the outer ones and
 * searches the nearest to a point. Sides travel as one number, ten times the element plus the
 * side, so results can be compared directly.
 */
#include "mesh/seiten.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "model/pruefnetz.h"

using namespace korvex;

// Two cubes side by side, a sheet on the first one and a beam along its edge.
TEST(Seiten, ZwischenKnoten) {
  Pruefnetz netz;
  const int links = netz.element(E_HEXAEDER20, zelle(0, 0, 0)), rechts = netz.element(E_HEXAEDER8, zelle(1, 0, 0));
  const std::vector<Ort> z = zelle(0, 0, 0);
  const int blech = netz.element(E_VIERECK4, {z[4], z[5], z[6], z[7]});
  netz.element(E_BALKEN, {z[4], z[5]});
  const Knotenelemente am_knoten = knotenelemente_bestimmen();
  std::vector<int> alle, oben;
  for (int k = knoten_anzahl(); k > 0; --k) {
    alle.push_back(k);
    if (knotenkoordinaten(k)[2] == 1) oben.push_back(k);
  }
  const std::vector<int> seiten = seiten_zwischen(alle, am_knoten), aussen = aussenseiten(seiten);
  // Six sides for each cube and one for the sheet; the beam has none.
  EXPECT_EQ(seiten.size(), 13u);
  EXPECT_EQ(aussen.size(), 11u) << "the two cubes share one";
  // The nodes were listed from the highest number down, yet the sides come in the order of the
  // elements.
  EXPECT_EQ(seiten_zwischen(oben, am_knoten), (std::vector{10 * links + 2, 10 * rechts + 2, 10 * blech + 1}));

  const float punkt[] = {1.5f, 0.5f, 3};
  const Flaechentreffer t = naechste_flaeche(seitensuche_bilden(aussen), punkt);
  ASSERT_GT(t.flaeche, 0);
  // The hit counts from 1 within the list handed to the search, so it must be looked up in the
  // same list.
  EXPECT_EQ(aussen[static_cast<std::size_t>(t.flaeche) - 1], 10 * rechts + 2);
}

TEST(Seiten, GroesseInJederFolge) {
  Pruefnetz netz;
  std::vector<Ort> ecken = {{0, 0, 0}, {1, 0, 0}, {0, 40, 0}};
  do {
    const Formpunkte f = seite_lesen(10 * netz.element(E_DREIECK3, ecken) + 1);
    // Places are quarters of a unit, so the legs are 0.25 and 10. The size follows the long
    // direction, whichever corner comes first.
    EXPECT_NEAR(seitengroesse(f), 10, 0.01);
  } while (std::ranges::next_permutation(ecken).found);
}
