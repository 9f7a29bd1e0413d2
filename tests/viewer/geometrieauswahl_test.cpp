/*
 * Builds a flat face with a curve above it, turns model points into window pixels and picks there
 * under different filters. All picks go through one matrix, computed after the window was given
 * its size. The last pick hides the curve and repeats the first one.
 */
#include <gtest/gtest.h>

#include "geometry/geometriesatz.h"
#include "graphics/ansichtsbild.h"
#include "graphics/auswahl.h"
#include "graphics/blick.h"
#include "mesh/elementauswahl.h"
#include "model/geometrie.h"
#include "model/pruefnetz.h"

using namespace korvex;

// A curve runs over a face, seen from above.
TEST(Geometrieauswahl, DasVordersteDasDerFilterZulaesst) {
  const Pruefnetz netz;
  Grundflaeche ebene;
  ebene.typ = EBENE, ebene.achsen = am_ursprung;
  Flaechendreiecke dreiecke;
  for (const Vektor& p : {Vektor{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}}) dreiecke.punkte.push_back({p, {p.x, p.y}});
  // Corners count from 1: the triangles 1-2-3 and 1-3-4 split the 4 x 4 square along the diagonal
  // through (2, 2).
  dreiecke.dreiecke = {{3, {1, 2, 3}}, {6, {1, 3, 4}}};
  Grundlinie gerade;
  // At height 1 the line covers the face from x = 1 to 4 and sticks out beyond it up to x = 6.
  gerade.typ = GERADE, gerade.anfangspunkt = {1, 2, 1}, gerade.endpunkt = {6, 2, 1};
  const int flaeche = flaechensatz_schreiben(1, ebene, {}, dreiecke), kurve = kurvensatz_schreiben(gerade);
  kwUserOpenGL_konfigurieren(1, 500, 400);
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  const auto bei = [&](const Vektor& p, int filter) {
    const Vektor bild = bildpunkt(m, augpunkt(m, p));
    return geometrienummer_bestimmen(static_cast<int>(bild.x), static_cast<int>(bild.y), filter);
  };
  constexpr int beide = FILTER_KURVEN | FILTER_FLAECHEN;
  const Vektor kreuzung = {2, 2, 1}, nur_flaeche = {2, 0.5, 0}, nur_kurve = {5, 2, 1}, nichts = {5, 0.5, 0};
  EXPECT_EQ(bei(kreuzung, beide), kurve);
  EXPECT_EQ(bei(kreuzung, FILTER_FLAECHEN), flaeche);
  EXPECT_EQ(bei(nur_flaeche, beide), flaeche);
  EXPECT_EQ(bei(nur_flaeche, FILTER_KURVEN), 0);
  EXPECT_EQ(bei(nur_kurve, beide), kurve);
  EXPECT_EQ(bei(nichts, beide), 0);
  geometrieshow_setzen(kurve, 0);
  EXPECT_EQ(bei(kreuzung, beide), flaeche) << "a hidden curve is not there";
}
