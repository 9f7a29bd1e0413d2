/*
 * Checks that tiny features of a part neither spoil the mesh nor cost volume. The first test
 * imports sample parts in three sizes and looks at the volume and the worst ratio of edge lengths
 * in the global model, which is why a Testdeck is set up for each run. The second calls
 * ohne_kleinformen directly with faces of a ball.
 */
#include "geometry/kleinformen.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "geometry/cadimport.h"
#include "geometry/modellinhalt.h"
#include "orte.h"

using namespace korvex;

namespace {

float groesstes_kantenverhaeltnis() {
  float groesstes = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    float masse[4];
    extreme_elementwinkel_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e), masse);
    groesstes = std::max(groesstes, masse[2]);
  }
  return groesstes;
}

}  // namespace

// A run refuses elements whose edges differ by more than a thousand.
TEST(Kleinformen, WasKeinElementAufloestStoertNicht) {
  struct Fall {
    const char* name;
    double volumen;
  };
  for (const Fall& fall : {Fall{"ecke_ab_1", 999.975},
                           {"ecke_ab_2", 1000},
                           {"ecke_ab_3", 1000},
                           {"ecke_ab_4", 1000},
                           {"ecke_ab_5", 1000},
                           {"haarfeine_stufe", 12565.11},
                           {"haarfeine_bohrung", 4188.79}})
    for (const double groesse : {0, 1, 2}) {
      SCOPED_TRACE(::testing::Message() << fall.name << " " << groesse);
      const Testdeck deck(IMPORT);
      const std::string datei = std::string(KORVEX_TEILE) + "/proben/" + fall.name + ".step";
      EXPECT_STREQ(caddatei_importieren({datei, groesse, VOLUMEN, 1}).meldung, nullptr);
      // A tenth of a percent allows 1 in 1000, so a tiny corner of 0.025 may stay or go, but
      // losing a real part of the body would show.
      EXPECT_NEAR(summe(modell_messen()).volumen, fall.volumen, 0.001 * fall.volumen);
      EXPECT_LT(groesstes_kantenverhaeltnis(), 500);
    }
}

// A ball stays when its only edge is too small.
TEST(Kleinformen, KugelnBleiben) {
  Freiformflaeche kugel;
  kugel.form.nummer = 7, kugel.form.typ = KUGEL, kugel.form.radius[0] = 10, kugel.form.achsen = am_ursprung;
  flaeche_vorbereiten(kugel.form);
  EXPECT_EQ(ohne_kleinformen({kugel}, 1).size(), 1);  // it never had an edge
  Grundlinie kreis;
  kreis.nummer = 1, kreis.typ = KREIS, kreis.radius[0] = kreis.radius[1] = 1e-4;
  kreis.achsen = am_ursprung, kreis.achsen.ursprung = {0, 0, 10};
  // A circle of radius 1e-4 around the top of the ball. The exact height there is only 5e-10 below
  // 10.
  kreis.anfangspunkt = kreis.endpunkt = {1e-4, 0, 10};
  kugel.linien = {kreis};
  // Copied before the number and direction change: the cap keeps 7 and the forward circle, the
  // rest of the ball gets 8 and the same circle backwards.
  Freiformflaeche kappe = kugel;
  kugel.form.nummer = 8, kugel.linien[0].rueckwaerts = true;
  const std::vector<Freiformflaeche> rest = ohne_kleinformen({kappe, kugel}, 1);
  // At size 1 the cap disappears, and the rest loses its only edge but must remain as a whole
  // ball.
  ASSERT_EQ(rest.size(), 1);
  EXPECT_EQ(rest[0].form.nummer, 8);
  EXPECT_TRUE(rest[0].linien.empty());
  // At size 1e-5 the same circle is large enough to be kept.
  EXPECT_EQ(ohne_kleinformen({kugel}, 1e-5)[0].linien.size(), 1);
}
