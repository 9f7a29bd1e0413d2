/*
 * Lays regular grids on the faces of imported parts and measures them by their nodes. A box shows
 * that the parts and distortions of the sides arrive; a cylinder shows that its curved side takes
 * a grid while its flat ends are refused. The order of the nodes, row by row, is what the checks
 * rely on.
 */
#include "geometry/seitengitter.h"

#include <gtest/gtest.h>

#include <cmath>

#include "formats/deck.h"
#include "geometry/geonetz.h"
#include "geometry/stepimport.h"
#include "model/geometrie.h"
#include "orte.h"

using namespace korvex;

namespace {

Vektor knoten(int i) {
  int nummer;
  float rs[2], xyz[3];
  geoknoten_lesen(i, &nummer, rs, xyz);
  return vektor(xyz);
}

}  // namespace

// Every face of a box, and the side of a cylinder that has been cut open along its seam.
TEST(Seitengitter, TeileUndVerzerrungenJederSeite) {
  const Testdeck deck(IMPORT);
  geofelder_definieren(1);
  stepdatei_einlesen(std::string(KORVEX_TEILE) + "/quader.step");
  for (const Freiformflaeche& f : bauteilflaechen(1)) {
    ASSERT_TRUE(grundflaeche_vernetzen(f, {4, 2}, {2, 1, 2, -3}));
    EXPECT_EQ(geoelement_anzahl(), 8);
    // Four by two parts make rows of five nodes: 1 to 5, 6 to 10 and 11 to 15. In the first and
    // last row the last part is twice as long as the first.
    EXPECT_NEAR(laenge(knoten(5) - knoten(4)), 2 * laenge(knoten(2) - knoten(1)), 1e-4);
    EXPECT_NEAR(laenge(knoten(15) - knoten(14)), 2 * laenge(knoten(12) - knoten(11)), 1e-4);
    double inhalt = 0;
    for (int e = 1; e <= 8; ++e) {
      int k[4];
      geoelement_lesen(e, &k[0], &k[1], &k[2], &k[3]);
      // Half the cross product of the diagonals is the area of a flat quadrilateral.
      inhalt += laenge(kreuzprodukt(knoten(k[2]) - knoten(k[0]), knoten(k[3]) - knoten(k[1]))) / 2;
    }
    EXPECT_NEAR(inhalt, laenge(knoten(5) - knoten(1)) * laenge(knoten(11) - knoten(1)), 1e-3);
  }
  stepdatei_einlesen(std::string(KORVEX_TEILE) + "/zylinder.step");
  // The box is still there as component 1, so the cylinder is component 2.
  for (const Freiformflaeche& f : bauteilflaechen(2)) {
    EXPECT_EQ(grundflaeche_vernetzen(f, {12, 12}, {1, 1, 1, 1}), f.form.typ == ZYLINDER);
    for (int i = 1; i <= geoknoten_anzahl() && f.form.typ == ZYLINDER; ++i)
      EXPECT_NEAR(std::hypot(knoten(i).x, knoten(i).y), 3, 1e-5);
  }
  geofelder_definieren(0);
}
