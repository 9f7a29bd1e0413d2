/*
 * Checks how the radius of hollow surfaces is found, and how a smallest radius to be meshed
 * follows from all bodies together. The first test builds rational spline surfaces by hand and
 * looks at them from either side; the second imports a perforated plate and hands in its surfaces
 * several times over, as if the file held many such plates.
 */
#include "geometry/rundung.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "geometry/kantenmass.h"
#include "geometry/stepimport.h"
#include "orte.h"

using namespace korvex;

namespace {

// Between two quarters of a circle.
Grundflaeche splineflaeche(double unten, double oben, double hoehe) {
  // The cosine of 45 degrees, the weight that makes a quadratic spline a true quarter circle.
  constexpr double w = 0.7071067811865476;
  Grundflaeche f;
  f.typ = RATIONALE_SPLINEFLAECHE;
  f.spline[0] = {2, {0, 0, 1, 1}}, f.spline[1] = {3, {0, 0, 0, 1, 1, 1}};
  // Coordinates are already multiplied by their weight: for a radius of 2 the middle point (2, 2)
  // goes in as (1.414, 1.414).
  for (const auto& [r, z] : {std::pair(unten, 0.), {oben, hoehe}})
    for (const Splinepunkt& p : {Splinepunkt{r, 0, z, 1}, {r * w, r * w, z * w, w}, {0, r, z, 1}}) f.punkte.push_back(p);
  flaeche_vorbereiten(f);
  return f;
}

}  // namespace

TEST(Rundung, NurHohleFlaechenZaehlen) {
  struct Fall {
    const char* was;
    Grundflaeche flaeche;
    int sinn;
    double radius;
  };
  for (const Fall& f : {Fall{"seen from its axis", splineflaeche(2, 2, 7), 1, 2},
                        {"from outside", splineflaeche(2, 2, 7), -1, 0},
                        {"nobody knows", splineflaeche(2, 2, 7), 0, 2},
                        {"a plane with round lines", splineflaeche(2, 5, 0), 0, 0},
                        {"the tip of a cone", splineflaeche(0, 5, 5), 1, 0}}) {
    SCOPED_TRACE(f.was);
    // Where 0 is expected the tolerance is 0 as well, so the result must be exactly 0.
    EXPECT_NEAR(hohlradius_bestimmen(f.flaeche, f.sinn, {0, 0}, {1, 1}), f.radius, 0.02 * f.radius);
  }
}

// Ten perforated plates must not have ten times the elements of one.
TEST(Rundung, DieGrenzeGiltFuerDieGanzeDatei) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(stepdatei_einlesen(std::string(KORVEX_TEILE) + "/proben/loch.step").meldung, nullptr);
  const std::vector<Freiformflaeche> flaechen = bauteilflaechen(1);
  const auto kleinster = [&](int anzahl, double groesse) {
    return kleinster_radius_bestimmen(std::vector<Koerperflaechen>(anzahl, {&flaechen, groesse}));
  };
  EXPECT_LT(kleinster(5, 12), 1);
  EXPECT_GT(kleinster(20, 12), 1);
  EXPECT_LT(kleinster(20, 4), 1);  // a smaller size helps
}
