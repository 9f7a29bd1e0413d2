/*
 * Checks how elements are judged by their angles, which diagonal splits a quadrilateral better,
 * and how the record of a line is read back. The angle is compared as a cosine, so a larger angle
 * gives a smaller number; shapes that are warped or have a corner turned inwards yield verwunden
 * instead.
 */
#include "geometry/elementform.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "geometry/geometriesatz.h"
#include "model/geometrie.h"
#include "model/pruefnetz.h"

using namespace korvex;

TEST(Elementform, GroessterWinkel) {
  struct Fall {
    const char* name;
    std::vector<Vektor> ecken;
    double kosinus;
  };
  const Fall faelle[] = {
      {"square, upright", {{0, 0, 0}, {2, 0, 0}, {2, 0, 2}, {0, 0, 2}}, 0},
      {"equilateral", {{0, 0, 0}, {2, 0, 0}, {1, std::sqrt(3.), 0}}, 0.5},
      {"rhombus of 120 degrees", {{0, 0, 0}, {2, 0, 0}, {3, std::sqrt(3.), 0}, {1, std::sqrt(3.), 0}}, -0.5},
      {"warped", {{0, 0, 0}, {1, 0, 1}, {1, 1, 0}, {0, 1, 1}}, verwunden},
      {"corner inwards", {{0, 0, 0}, {4, 0, 0}, {1, 1, 0}, {0, 4, 0}}, verwunden},
  };
  for (const Fall& f : faelle) EXPECT_NEAR(maximaler_elementwinkel(f.ecken), f.kosinus, 1e-12) << f.name;
}

TEST(Elementform, DieKurzeDiagonaleTeiltBesser) {
  const Vektor links = {0, 0, 0}, rechts = {4, 0, 0}, unten = {2, -1, 0}, oben = {2, 1, 0};
  // Both calls choose the short diagonal from unten to oben: 2 means second and third argument, 1
  // means first and fourth. The long one would leave angles of about 127 degrees.
  EXPECT_EQ(winkel_ueberpruefen(links, unten, oben, rechts), 2);
  EXPECT_EQ(winkel_ueberpruefen(unten, rechts, links, oben), 1);
}

TEST(Geometriesatz, LinieninfoAusDemSatz) {
  const Pruefnetz netz;
  Grundlinie l;
  l.nummer = 47, l.typ = GERADE, l.anfang = 12, l.ende = 13, l.rueckwaerts = true, l.endpunkt = {1, 0, 0};
  const int* satz = geometrie_lesen(kurvensatz_schreiben(l));
  // satz[4] is the offset from the start of the record to the part that linieninfo reads.
  const Linieninfo info = linieninfo(satz + satz[4]);
  EXPECT_EQ((std::array{info.nummer, info.typ, info.richtung, info.anfang, info.ende}),
            (std::array{47, int{GERADE}, -1, 12, 13}));
}
