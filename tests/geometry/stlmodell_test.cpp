/*
 * Checks that part of the work store is added to a model that already holds something. Two boxes
 * and a tetrahedron go into the store, only group 2 is written, and the model is then read back.
 */
#include "geometry/stlmodell.h"

#include <gtest/gtest.h>

#include "geometry/stlflaechen.h"
#include "geometry/stlkoerper.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/property.h"
#include "model/topologie.h"

using namespace korvex;

TEST(Stlmodell, ErgaenztDasVorhandene) {
  daten_initialisieren();
  const float punkt[] = {7, 7, 7};
  knoten_schreiben(4711, punkt);
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {1, 1, 1});
  stlquader({3, 0, 0}, {4, 1, 1});
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  // Nodes 9 to 16 belong to the second box. The last argument makes the four corners a tetrahedron
  // instead of a quadrilateral.
  stlelement_schreiben({9, 10, 11, 13}, 2, true);
  viewer_stldatei_elemente_schreiben(25, stl_propertyname, [](const Stlelement& e) { return e.gruppe == 2; });
  stlfelder_definieren(0);

  EXPECT_EQ(modellfehler_bestimmen(), "");
  // The eight nodes of the first box stay out, as its group is not chosen.
  EXPECT_EQ(knoten_anzahl(), 1 + 8 + 6);  // one for each edge of the tetrahedron
  EXPECT_EQ(knotennummer_lesen(2), 4712);
  ASSERT_EQ(element_anzahl(), 13);
  double flaeche = 0;
  for (int e = 1; e <= 12; ++e) {
    EXPECT_EQ(propertyname(elementproperty_lesen(e)), "STL-Flaechen2");
    flaeche += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
  }
  // The factor 25 turns the unit edge into 25, so each side has 625.
  EXPECT_FLOAT_EQ(flaeche, 6 * 25 * 25);
  EXPECT_EQ(elementtyp_lesen(13), E_TETRAEDER10);
  EXPECT_EQ(propertyname(elementproperty_lesen(13)), "STL-Volumen2");
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(13)), PROPERTY_SOLID);
  daten_initialisieren();
}
