/*
 * Meshes a plane frame with a hole in three sizes and positions and checks the quadrilaterals one
 * by one, then opens the border and expects a refusal. Rahmen writes the border into the global
 * model and clears that model again in its destructor, so the object must live until the last
 * check. In the first test the plane is derived from the marked lines and then handed to the
 * mesher.
 */
#include "geometry/ebene.h"

#include <gtest/gtest.h>

#include "editing/elementbau.h"
#include "geometry/geonetz.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

// A 6 x 4 frame with a hole of 2 x 1 in a plane that lies askew in space, as marked lines of one unit each.
struct Rahmen {
  Vektor achse1, achse2, ursprung;

  Rahmen(double groesse, double abstand) {
    daten_initialisieren();
    achse1 = groesse * Vektor{0.6, 0, 0.8}, achse2 = groesse * Vektor{0, 1, 0}, ursprung = {abstand, 0, -abstand};
    linien(0, 0, 6, 4);
    linien(2, 1, 2, 1);
  }
  ~Rahmen() { daten_initialisieren(); }

  void linien(int x0, int y0, int breite, int hoehe) const {
    const int anzahl = 2 * (breite + hoehe), vorher = knoten_anzahl();
    for (int i = 0; i < anzahl; ++i) {
      // Walks once around the rectangle from the corner (x0, y0). With 6 x 4 there are 20 steps: i
      // = 6 gives (6, 0), i = 10 gives (6, 4), i = 16 gives (0, 4) and i = 19 gives (0, 1).
      const int x = i <= breite + hoehe ? std::min(i, breite) : std::max(0, 2 * breite + hoehe - i);
      const int y = i <= breite ? 0 : i <= breite + hoehe ? i - breite : std::min(hoehe, anzahl - i);
      float xyz[3];
      ablegen(ursprung + (x0 + x) * achse1 + (y0 + y) * achse2, xyz);
      knoten_schreiben(1000 + vorher + i, xyz);
    }
    for (int i = 0; i < anzahl; ++i) {
      // Lines name their nodes by position, counted from 1, not by the numbers from 1000 on. The
      // remainder leads the last line back to the first node.
      const int satz[] = {101, vorher + i + 1, 0, 2, vorher + 1 + i, vorher + 1 + (i + 1) % anzahl};
      element_markieren(element_schreiben(satz), GEWAEHLT);
    }
  }
};

}  // namespace

TEST(Ebene, RahmenMitLochImRaum) {
  struct Lage {
    double groesse, abstand;
  };
  for (const Lage& lage : {Lage{1, 0}, Lage{25, 1000}, Lage{1e-3, 0.5}}) {
    const Rahmen rahmen(lage.groesse, lage.abstand);
    float ebene[32];
    int offene = 0;
    ASSERT_EQ(ebene_flaeche_lineinzug_geschlossen(&offene, ebene), 0);
    geofelder_definieren(1);
    ASSERT_EQ(ebene_vernetzen(ebene), 0);
    EXPECT_EQ(geoelement_anzahl(), 22);
    double flaeche = 0;
    for (int i = 1; i <= geoelement_anzahl(); ++i) {
      int ecken[4], nummer;
      float rs[2], xyz[3];
      Vektor p[4];
      geoelement_lesen(i, ecken, ecken + 1, ecken + 2, ecken + 3);
      ASSERT_GT(ecken[3], 0);
      for (int k = 0; k < 4; ++k) {
        geoknoten_lesen(ecken[k], &nummer, rs, xyz);
        p[k] = vektor(xyz);
        EXPECT_EQ(nummer, ecken[k] <= knoten_anzahl() ? ecken[k] : 0);
      }
      // Half the cross product of the diagonals, taken along the normal at ebene + 6, is a signed
      // area: an element turned over would lower the sum.
      flaeche += punktprodukt(kreuzprodukt(p[2] - p[0], p[3] - p[1]), vektor(ebene + 6)) / 2;
    }
    EXPECT_NEAR(flaeche, 22 * lage.groesse * lage.groesse, 1e-3 * lage.groesse * lage.groesse);
    for (int e = 1; e <= element_anzahl(); ++e) EXPECT_EQ(element_markieren(e, 0), 0);
    geofelder_definieren(0);
  }
}

TEST(Ebene, OffenerZugBleibtLeer) {
  const Rahmen rahmen(1, 0);
  element_markieren(3, -1);
  const float ebene[32] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  geofelder_definieren(1);
  EXPECT_NE(ebene_vernetzen(ebene), 0);
  EXPECT_EQ(geoelement_anzahl(), 0);
  geofelder_definieren(0);
}
