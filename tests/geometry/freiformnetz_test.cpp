/*
 * Reads a table of everyday parts, meshes the surfaces of each at three finenesses and measures
 * whether the mesh is closed, rich in quadrilaterals, nearly without flat corners and true to the
 * volume. netzguete takes its figures in one pass from the global facet fields, which hold the
 * bodies of one part together, so it must run before stlfelder_definieren(0).
 */
#include "geometry/freiformnetz.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <map>

#include "formats/deck.h"
#include "geometry/stepimport.h"
#include "geometry/stlnetz.h"
#include "orte.h"

using namespace korvex;

namespace {

struct Netzguete {
  int elemente = 0, vierecke = 0, offene_kanten = 0, winkel = 0, stumpfe_winkel = 0;
  double volumen = 0;
};

double eckenwinkel(const Vektor& a, const Vektor& b, const Vektor& c) {
  // With atan2 the angle stays accurate near 0 and 180 degrees, where an arc cosine loses digits.
  return std::atan2(laenge(kreuzprodukt(a - b, c - b)), punktprodukt(a - b, c - b)) * 57.29577951308232;
}

Netzguete netzguete(double groesse) {
  Netzguete g;
  std::map<std::pair<int, int>, std::pair<int, int>> kanten;  // how often each is run up and down
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    const int n = eckenzahl(e);
    ++g.elemente, g.vierecke += n == 4;
    for (int k = 0; k < n; ++k) {
      const int a = e[k], b = e[(k + 1) % n];
      ++(a < b ? kanten[{a, b}].first : kanten[{b, a}].second);
      ++g.winkel, g.stumpfe_winkel += eckenwinkel(stlknoten(a), stlknoten(b), stlknoten(e[(k + 2) % n])) > 150;
    }
    // Adds signed tetrahedra from the origin to a fan of triangles. On a closed surface the parts
    // outside the body cancel.
    for (int k = 2; k < n; ++k) g.volumen += spatprodukt(stlknoten(e[0]), stlknoten(e[k - 1]), stlknoten(e[k])) / 6;
  }
  // One run each way means two elements with matching orientation. A hole, a third element or a
  // turned one breaks the pair.
  for (const auto& [kante, laeufe] : kanten) g.offene_kanten += laeufe != std::pair(1, 1);
  // The nodes are measured in units of the element size, so its cube brings back the true volume.
  g.volumen *= groesse * groesse * groesse;
  return g;
}

}  // namespace

TEST(Freiformnetz, AlltagsteileWerdenGeschlosseneGuteNetze) {
  std::ifstream werte(std::string(KORVEX_TEILE) + "/werte.tsv");
  std::string name;
  std::getline(werte, name);
  int teile = 0;
  for (double koerper, flaechen, volumen, inhalt; werte >> name >> koerper >> flaechen >> volumen >> inhalt; ++teile) {
    const Testdeck deck(IMPORT);
    const std::string pfad = std::string(KORVEX_TEILE) + "/" + name, ohne_naht = pfad + "_ohne_naht.step";
    EXPECT_STREQ(stepdatei_einlesen(std::ifstream(ohne_naht) ? ohne_naht : pfad + ".step").meldung, nullptr);
    for (const int n : {60, 1500, 5000}) {
      SCOPED_TRACE(name + ", " + std::to_string(n) + " Elemente");
      const double groesse = std::sqrt(inhalt / n);
      stlfelder_definieren(1);
      for (int k = 1; k <= koerper; ++k)
        EXPECT_TRUE(freiformflaechen_vernetzen(bauteilflaechen(k), groesse, bauteillage(k)).empty());
      const Netzguete g = netzguete(groesse);
      EXPECT_EQ(g.offene_kanten, 0);
      stlfelder_definieren(0);
      // The coarsest mesh only has to be closed; 60 elements are too few to judge shape and
      // volume.
      if (n < 1500) continue;
      EXPECT_GE(g.vierecke, 0.7 * g.elemente);
      EXPECT_LT(g.stumpfe_winkel, 0.001 * g.winkel);
      EXPECT_NEAR(g.volumen, volumen, (n < 5000 ? 0.02 : 0.01) * volumen);
    }
  }
  // Without the table the loop would not run at all, and nothing above would fail.
  EXPECT_EQ(teile, 28);
}
