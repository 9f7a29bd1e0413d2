#include "geometry/stlvernetzung.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <map>
#include <set>

#include "geometry/stldatei.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlkoerper.h"
#include "geometry/stlpflege.h"
#include "orte.h"

using namespace korvex;

namespace {

struct Netzmass {
  int vierecke = 0, dreiecke = 0, offene = 0, umgeklappte = 0;
  double stumpfe = 0;  // share of the angles above 150 degrees
  double volumen = 0, flaeche = 0;
};

Netzmass messen() {
  Netzmass mass;
  int winkel = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const auto& [ecken, nachbarn, gruppe, volumen, bauteil] = stlelement(i);
    const int n = eckenzahl(ecken);
    const Vektor normale = stlnormale(i);
    ++(n == 4 ? mass.vierecke : mass.dreiecke);
    mass.flaeche += laenge(normale) / 2;
    mass.offene += static_cast<int>(std::count(nachbarn.begin(), nachbarn.begin() + n, 0));
    for (int k = 0; k < n; ++k, ++winkel) {
      const Vektor p = stlknoten(ecken[k]), a = stlknoten(ecken[(k + 1) % n]) - p, b = stlknoten(ecken[(k + n - 1) % n]) - p;
      mass.umgeklappte += punktprodukt(kreuzprodukt(a, b), normale) <= 0;
      mass.stumpfe += punktprodukt(a, b) < std::cos(150 * M_PI / 180) * laenge(a) * laenge(b);
    }
  }
  mass.stumpfe /= winkel;
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  for (const Stlteil& t : stlteile_bestimmen()) mass.volumen += t.volumen;
  return mass;
}

// What stands in the store, in units of the element size. The first value tells how it was before.
std::pair<Netzmass, Netzmass> neu_vernetzen() {
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  const Netzmass vorher = messen();
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  EXPECT_EQ(viewer_stldatei_flaechen_vernetzen(), 0);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_nach_kleine_elementekanten_loeschen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  return {vorher, messen()};
}

}  // namespace

TEST(Stlvernetzung, WuerfelWirdZuQuadraten) {
  struct Fall {
    double kante;  // in element sizes
    int quadrate;
  };
  for (const Fall& fall : {Fall{10, 600}, {10 / 3., 54}, {1, 6}, {1.5, 6}, {1.51, 24}}) {
    stlfelder_definieren(1);
    stlquader({0, 0, 0}, {fall.kante, fall.kante, fall.kante});
    const Netzmass mass = neu_vernetzen().second;
    EXPECT_EQ(mass.vierecke, fall.quadrate) << fall.kante;
    EXPECT_EQ(mass.dreiecke, 0);
    EXPECT_EQ(mass.offene, 0);
    EXPECT_EQ(stlknoten_anzahl(), fall.quadrate + 2);  // Euler: nothing is there twice
    EXPECT_NEAR(mass.volumen, std::pow(fall.kante, 3), 1e-4 * mass.volumen);
  }
}

// From elements far larger than the details of a part to fine ones: closed, nothing turned over, the shape kept.
TEST(Stlvernetzung, AlltaeglicheTeile) {
  std::ifstream liste(std::string(KORVEX_TEILE) + "/werte.tsv");
  std::string zeile;
  std::getline(liste, zeile);
  std::map<int, double> vierecke, stumpfe;
  int teile = 0;
  for (; std::getline(liste, zeile); ++teile) {
    const std::string teil = zeile.substr(0, zeile.find('\t')), datei = std::string(KORVEX_TEILE) + "/" + teil + ".stl";
    for (const int elemente : {60, 400}) {
      SCOPED_TRACE(teil + " " + std::to_string(elemente));
      stlfelder_definieren(1);
      ASSERT_GT(viewer_stldatei_einlesen(datei, 1), 0);
      const double groesse = std::sqrt(messen().flaeche / elemente);
      stlfelder_definieren(1);
      viewer_stldatei_einlesen(datei, 1 / groesse);
      const auto [vorher, nachher] = neu_vernetzen();
      EXPECT_EQ(nachher.offene > 0, vorher.offene > 0);
      EXPECT_EQ(nachher.umgeklappte, 0);
      EXPECT_NEAR(nachher.volumen / vorher.volumen, 1, 0.015);
      vierecke[elemente] += static_cast<double>(nachher.vierecke) / (nachher.vierecke + nachher.dreiecke);
      stumpfe[elemente] += nachher.stumpfe;
    }
  }
  ASSERT_EQ(teile, 28);
  for (const auto& [elemente, anteil] : vierecke) EXPECT_GT(anteil / teile, 0.6) << elemente;
  for (const auto& [elemente, anteil] : stumpfe) EXPECT_LT(anteil / teile, 0.01) << elemente;
}

// A flat ramp of two turns lies upon itself when it is laid into a plane; a box stands beside it.
TEST(Stlvernetzung, WasSichNichtEbnenLaesstBehaeltSeineFacetten) {
  for (const double weiter : {0., 0.4}) {
    stlfelder_definieren(1);
    constexpr int schritte = 48;
    for (int i = 0; i <= schritte; ++i) {
      const double w = 4 * M_PI * i / schritte;
      for (const double r : {5 + weiter * w, 10 + weiter * w}) stlknoten_schreiben({r * std::cos(w), r * std::sin(w), 0.3 * w});
    }
    for (int i = 0; i < schritte; ++i) {
      stlelement_schreiben({2 * i + 1, 2 * i + 2, 2 * i + 4, 0}, 0);
      stlelement_schreiben({2 * i + 4, 2 * i + 3, 2 * i + 1, 0}, 0);
    }
    stlquader({20, 0, 0}, {24, 4, 4});
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    const Netzmass vorher = messen();
    viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
    EXPECT_EQ(viewer_stldatei_flaechen_vernetzen(), 1);
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    const Netzmass nachher = messen();
    EXPECT_EQ(nachher.vierecke, 6 * 16);
    EXPECT_NEAR(nachher.flaeche, vorher.flaeche, 1e-3 * vorher.flaeche);
    EXPECT_GT(nachher.offene, vorher.offene);  // the long edges around the ramp are divided
    EXPECT_EQ(nachher.umgeklappte, 0);
  }
}

TEST(Stlvernetzung, LangeKantenDerFacetten) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {3, 3, 1});
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  viewer_stldatei_grosse_elementekanten_zerlegen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  const Netzmass mass = messen();
  EXPECT_EQ(stlknoten_anzahl(), 8 + 8 * 2);
  EXPECT_EQ(mass.dreiecke, 2 * stlknoten_anzahl() - 4);
  EXPECT_EQ(mass.offene, 0);
  EXPECT_NEAR(mass.volumen, 9, 1e-9);
}

// Facets of a twentieth of the size on flat sides leave only what holds the shape.
TEST(Stlvernetzung, WinzigeFacettenVorab) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {0.4, 0.4, 0.4}, false, 8);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_vorab_kleine_elementekanten_loeschen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  const Netzmass mass = messen();
  EXPECT_LT(mass.dreiecke, 12 * 64 / 3);
  EXPECT_EQ(mass.offene, 0);
  EXPECT_NEAR(mass.volumen, 0.064, 1e-12);
}

// A wall of paper: both sides of a plate share no node, though they are far nearer than one element.
TEST(Stlvernetzung, DuenneWandBleibt) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {8, 5, 0.01});
  const auto [vorher, nachher] = neu_vernetzen();
  EXPECT_EQ(nachher.offene, 0);
  EXPECT_NEAR(nachher.volumen, 0.4, 1e-4);
}

// A node on the edge between two triangles makes a third one between them, whose corners lie on one line.
TEST(Stlvernetzung, FlacheDreieckeUndDichteKnotenVerschwinden) {
  for (const double ort : {0.5, 0.002}) {  // along the edge
    SCOPED_TRACE(ort);
    stlfelder_definieren(1);
    stlquader({0, 0, 0}, {4, 4, 4}, false, 4);
    const int anzahl = stlelement_anzahl();
    const auto [a, b, c, d] = stlelement(1).ecken;
    const int m = stlknoten_schreiben(stlknoten(a) + ort * (stlknoten(b) - stlknoten(a)));
    stlelement(1).ecken = {a, m, c, 0};
    stlelement_schreiben({m, b, c, 0}, 0);
    stlelement_schreiben({a, b, m, 0}, 0);
    for (int i = 1; i <= stlelement_anzahl(); ++i) stlelement(i).bauteil = 7;
    stlkantenmitte_schreiben(m, c, {-0.1, 0, 0});
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    stloberflaeche_putzen();
    EXPECT_EQ(stlelement_anzahl(), ort < 0.01 ? anzahl : anzahl + 2);
    for (int i = 1; i <= stlelement_anzahl(); ++i) {
      EXPECT_GT(laenge(stlnormale(i)), 0.4);
      EXPECT_EQ(stlelement(i).bauteil, 7);
    }
    EXPECT_NE(stlkantenmitte(ort < 0.01 ? a : m, c), nullptr);
    const Netzmass mass = messen();
    EXPECT_EQ(mass.offene, 0);
    EXPECT_NEAR(mass.volumen, 64, 1e-9);
  }
}
