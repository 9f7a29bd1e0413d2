/*
 * Fills closed surfaces with solid cells and checks that the cells fit each other and the surface.
 * The surface lives in global facet fields: a block or a part file is written there, its
 * neighbours are determined, and huelle_lesen copies nodes, faces, mean edge length and volume
 * before the cells are made. netz_pruefen then compares the cells with that copy. An open surface
 * must be refused without leaving cells behind.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "geometry/hexvernetzung.h"
#include "geometry/stldatei.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlkoerper.h"
#include "geometry/stlpflege.h"
#include "geometry/stlvernetzung.h"
#include "model/topologie.h"
#include "orte.h"

using namespace korvex;

namespace {

// What a face adds to the volume that it bounds; a bent quadrilateral lies halfway between its two foldings.
double anteil(const std::vector<Vektor>& p, const Ecken& e) {
  // The signed volume of the tetrahedron between the origin and the triangle. Over a closed
  // surface these add up to the enclosed volume, wherever the origin lies.
  const auto dreieck = [&](int a, int b, int c) { return spatprodukt(p[e[a]], p[e[b]], p[e[c]]) / 6; };
  return e[3] ? (dreieck(0, 1, 2) + dreieck(2, 3, 0) + dreieck(0, 1, 3) + dreieck(1, 2, 3)) / 2 : dreieck(0, 1, 2);
}

struct Huelle {
  double kantenlaenge = 0, volumen = 0;
  // Entry 0 is a filler, so that a node number is also its index.
  std::vector<Vektor> knoten{1};
  std::vector<Ecken> flaechen;
};

Huelle huelle_lesen() {
  Huelle h;
  for (int k = 1; k <= stlknoten_anzahl(); ++k) h.knoten.push_back(stlknoten(k));
  int kanten = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = h.flaechen.emplace_back(stlelement(i).ecken);
    // An inner edge is met from both of its elements and counted twice, in the sum and in the
    // number alike, so the mean stays right.
    for (int k = 0, n = eckenzahl(e); k < n; ++k, ++kanten) h.kantenlaenge += laenge(h.knoten[e[(k + 1) % n]] - h.knoten[e[k]]);
    h.volumen += anteil(h.knoten, e);
  }
  h.kantenlaenge /= kanten;
  return h;
}

// Positive cells that meet face to face, and end exactly at the surface.
void netz_pruefen(const Huelle& h, const Hexnetz& netz) {
  // Must come first: the comparison below would read past the end of a shorter list. The nodes of
  // the surface have to keep their numbers and exact positions, and new ones follow behind.
  ASSERT_GE(netz.knoten.size(), h.knoten.size());
  EXPECT_TRUE(std::equal(h.knoten.begin() + 1, h.knoten.end(), netz.knoten.begin() + 1));
  std::map<Ecken, int> seiten;  // how many cells have it, and one more for the surface
  const auto zaehlen = [&](Ecken e) {
    // Sorted corners make a side the same key from either cell. A triangle keeps its 0, which
    // moves to the front.
    std::ranges::sort(e);
    ++seiten[e];
  };
  std::ranges::for_each(h.flaechen, zaehlen);
  double volumen = 0;
  int umgeklappte = 0;
  for (const Zelle& z : netz.zellen) {
    umgeklappte += zellguete(netz, z) <= 0;
    const Elementgestalt& gestalt = elementgestalt(zellentypen[eckenzahl(z)]);
    for (int s = 0; s < gestalt.seiten; ++s) {
      Ecken e{};
      // The corners in the table count from 1, those of the cell from 0.
      for (int i = 0; i < gestalt.seite[s].anzahl; ++i) e[i] = z[gestalt.seite[s].ecken[i] - 1];
      zaehlen(e);
      volumen -= anteil(netz.knoten, e);  // they are seen from inside
    }
  }
  EXPECT_EQ(umgeklappte, 0);
  // Two means cell against cell or cell against surface. A gap leaves 1, an overlap gives 3 or
  // more.
  EXPECT_EQ(std::ranges::count_if(seiten, [](const auto& s) { return s.second != 2; }), 0);
  EXPECT_NEAR(volumen / h.volumen, 1, 1e-6);
}

// A part from its facet file, with a surface of about so many elements of size 1.
void teil_vernetzen(const std::string& teil, int elemente) {
  const std::string datei = std::string(KORVEX_TEILE) + "/" + teil + ".stl";
  stlfelder_definieren(1);
  ASSERT_GT(viewer_stldatei_einlesen(datei, 1), 0);
  double flaeche = 0;
  // The length of stlnormale is twice the area of the facet.
  for (int i = 1; i <= stlelement_anzahl(); ++i) flaeche += laenge(stlnormale(i)) / 2;
  stlfelder_definieren(1);
  // Reads the file again, scaled so that its area equals the wanted number of elements. An area of
  // 100 and 400 elements give the factor 2, and lengths doubled make the area 400.
  viewer_stldatei_einlesen(datei, std::sqrt(elemente / flaeche));
  // The neighbours are determined before the facets are aligned, and again after the meshing and
  // after the deletion of short edges, since both change the elements they refer to.
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  viewer_stldatei_flaechen_vernetzen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_nach_kleine_elementekanten_loeschen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
}

}  // namespace

TEST(Hexaedervernetzung, QuaderWirdZuWuerfeln) {
  for (const auto& [a, b, c] : {std::array{1, 1, 1}, {2, 2, 2}, {3, 3, 1}, {4, 3, 2}, {5, 5, 5}, {7, 4, 6}, {12, 1, 1}}) {
    SCOPED_TRACE(std::to_string(a) + " x " + std::to_string(b) + " x " + std::to_string(c));
    stlfelder_definieren(1);
    stlquadrate(a, b, c);
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    const Huelle h = huelle_lesen();
    Hexnetz netz;
    ASSERT_TRUE(viewer_hexaeder_erzeugen(1, netz));
    netz_pruefen(h, netz);
    // Unit squares on the surface leave room for unit cubes only, so 4 x 3 x 2 must give exactly
    // 24.
    EXPECT_EQ(netz.zellen.size(), a * b * c);
    for (const Zelle& z : netz.zellen) EXPECT_TRUE(eckenzahl(z) == 8 && zellguete(netz, z) > 0.999);
  }
}

// Round and pointed ones, ribs one element thick, a cavity, bodies that touch along an edge.
TEST(Hexaedervernetzung, AlltaeglicheTeile) {
  for (const char* teil : {"zylinder", "kegel_auf_spitze", "kugelkappe", "lochplatte", "winkel", "gehaeuse", "rippenplatte",
                           "keil", "hohlkasten", "zwei_quader", "baugruppe"}) {
    SCOPED_TRACE(teil);
    teil_vernetzen(teil, 400);
    const Huelle h = huelle_lesen();
    Hexnetz netz;
    ASSERT_TRUE(viewer_hexaeder_erzeugen(h.kantenlaenge, netz));
    netz_pruefen(h, netz);
    EXPECT_GT(std::ranges::count(netz.zellen, 8, [](const Zelle& z) { return eckenzahl(z); }), 0);
  }
}

TEST(Hexaedervernetzung, OffeneHuelleBleibtLeer) {
  stlfelder_definieren(1);
  stlquadrate(3, 3, 3);
  // Drops the last square, 53 of 54 remain. This has to happen before the neighbours are
  // determined, so that they reflect the hole.
  stlelement_anzahl_anpassen(stlelement_anzahl() - 1);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  Hexnetz netz;
  EXPECT_FALSE(viewer_hexaeder_erzeugen(1, netz));
  EXPECT_TRUE(netz.zellen.empty());
}
