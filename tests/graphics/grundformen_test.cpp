/*
 * Draws basic shapes, markings and couplings into the global drawing list and checks the corners
 * found there, without making a picture. Arrows are measured against their axis, element frames
 * are counted by edges and texts. Numbers of nodes or elements that do not exist must leave the
 * list empty. List and pen are shared by all drawing functions, so the fixture resets both before
 * each test.
 */
#include "graphics/grundformen.h"

#include <gtest/gtest.h>

#include <random>

#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"

namespace korvex {
namespace {

struct Grundformen : testing::Test {
  Pruefnetz netz;
  Grundformen() {
    zeichenliste_leeren();
    stift({});
  }
  // Sums corners, not pieces: a line counts 2, a triangle 3.
  static int anzahl(Stueckart art) {
    int summe = 0;
    for (const Stueck& s : zeichenliste().stuecke) summe += s.art == art ? s.anzahl : 0;
    return summe;
  }
};

TEST_F(Grundformen, PfeileInJedeRichtung) {
  std::mt19937 zufall(3);
  std::normal_distribution<double> zahl;
  // Directions with equal or nearly equal components and one along an axis come first; the others
  // are random.
  std::vector<Vektor> richtungen = {{1, 1, 1}, {-1, -1, -1}, {1, 1, 1 + 1e-9}, {1 - 1e-4, 1, 1}, {0, 0, 1}};
  while (richtungen.size() < 200) richtungen.push_back({zahl(zufall), zahl(zufall), zahl(zufall)});
  for (const Vektor& r : richtungen) {
    const Vektor fuss{3, 4, 5};
    const double l = laenge(r);
    zeichenliste_leeren();
    pfeil_zeichnen(fuss, fuss + r);
    ASSERT_EQ(anzahl(LINIEN), 2);
    ASSERT_EQ(anzahl(DREIECKE), 48);
    // Corners 0 and 1 are the shaft, the next 48 are 16 triangles of the head, each with the tip
    // as its first corner. The other corners lie at 0.8 of the length and 0.1 of it beside the
    // axis: for length 5, at 4 and 0.5.
    for (std::size_t i = 2; i < 50; ++i) {
      const Vektor p = vektor(zeichenliste().ecken[i].ort) - fuss;
      const double laengs = punktprodukt(p, r) / l, quer = laenge(kreuzprodukt(p, r)) / l;
      const bool spitze = i % 3 == 2;
      ASSERT_NEAR(laengs, spitze ? l : 0.8 * l, 1e-5);
      ASSERT_NEAR(quer, spitze ? 0 : 0.1 * l, 1e-5);
    }
  }
}

// Seen from the tip of its axis the circular arrow runs counter-clockwise, from the +y side over the -x side.
TEST_F(Grundformen, KreispfeilDrehtRechtsUmSeineAchse) {
  // The radius is the length of the axis, 2. 15 lines of 11.25 degrees each: corner 16 begins the
  // ninth line, after 8 * 11.25 = 90 degrees. The head takes the last step, and its tip, corner
  // 30, ends the half circle. Afterwards the pen must be black again.
  kreispfeil_zeichnen({0, 0, 0}, {0, 0, 2}, 3);
  ASSERT_EQ(anzahl(LINIEN), 30);
  ASSERT_EQ(anzahl(DREIECKE), 48);
  const auto& e = zeichenliste().ecken;
  EXPECT_NEAR(e[0].ort[1], 2, 1e-5);
  EXPECT_NEAR(e[16].ort[0], -2, 1e-5);
  EXPECT_NEAR(e[30].ort[1], -2, 1e-5);
  EXPECT_EQ(e[0].farbe, schwarz);
  EXPECT_EQ(e[30].farbe, blau);
  EXPECT_EQ(stift().farbe, schwarz);
}

TEST_F(Grundformen, RahmenNachElementtyp) {
  struct Fall {
    int typ, kanten;
  };
  for (const Fall& f : {Fall{E_BALKEN, 1},
                        {E_DREIECK6, 3},
                        {E_VIERECK8, 4},
                        {E_TETRAEDER10, 6},
                        {E_PYRAMIDE13, 8},
                        {E_KEIL15, 9},
                        {E_HEXAEDER20, 12}}) {
    // A line has two corners, hence twice the edges. There is one text for each node and one more.
    const int e = netz.element(f.typ, einzelecken(f.typ));
    elementtyp_aendern(e, -1);  // switched off it looks the same
    zeichenliste_leeren();
    viewer_info_element(e, 3);
    EXPECT_EQ(anzahl(LINIEN), 2 * f.kanten) << f.typ;
    EXPECT_EQ(anzahl(SCHRIFTEN), elementgestalt(f.typ).knoten + 1) << f.typ;
  }
}

TEST_F(Grundformen, WasEsNichtGibtWirdNichtGezeichnet) {
  netz.element(E_STAB, zelle(0, 0, 0));
  for (const int i : {0, -1, 99}) {
    // One valid end is not enough: the line to a missing node is left out as well.
    linie(ort(1), ort(i));
    info_knoten(i);
    viewer_info_knoten(i, 1);
    viewer_info_element(i, 3);
    viewer_info_elementseite(i, 1, 1);
    info_mpc(i);
    info_erster_knoten_markieren(i);
    punkt(info_elementmittelpunkt(i));
  }
  EXPECT_TRUE(zeichenliste().stuecke.empty());
}

TEST_F(Grundformen, VerformtNurWennDasErgebnisEsIst) {
  const int k = netz.ecke(1, 0);
  knotenprepostverformung(k)[0] = 7;
  struct Fall {
    int gezeigt, key;
    double x;
  };
  // The node stands at x = 1 and its deformed position is 7. The deformed one counts only while a
  // result is shown, and not for the last four keys.
  for (const Fall& f : {Fall{0, 231, 1}, {3, 231, 7}, {3, 711, 1}, {3, 721, 1}, {3, 741, 1}, {3, 751, 1}}) {
    Ergebnis_schreiben(f.gezeigt);
    Ergebniskey_schreiben(f.key);
    EXPECT_EQ(ort(k).x, f.x) << f.key;
  }
}

// The arc keeps the height of the reference node; a point on the axis has no arc.
TEST_F(Grundformen, DrehkopplungLaeuftUmDieAchse) {
  const int a = netz.ecke(2, 0, 1), b = netz.ecke(0, 2, 3), mitte = netz.ecke(0, 0, 5);
  // The first word counts those that follow; then come pairs of a node and a factor as a float
  // pattern.
  const int paare[] = {4, a, 0, b, float2integer(1)};
  const std::vector<Vektor> bogen = kopplungslinie(MPC_ROTATION, 3, paare);
  ASSERT_EQ(bogen.size(), 21u);
  for (const Vektor& p : bogen) {
    EXPECT_NEAR(std::hypot(p.x, p.y), 2, 1e-9);
    EXPECT_EQ(p.z, 1);
  }
  // A quarter turn of radius 2 in 20 steps. It ends at height 1 above the second node's x and y,
  // although that node itself lies at height 3.
  EXPECT_NEAR(laenge(bogen.back() - Vektor{0, 2, 1}), 0, 1e-9);
  const int auf_der_achse[] = {4, a, 0, mitte, float2integer(1)};
  EXPECT_EQ(kopplungslinie(MPC_ROTATION, 3, auf_der_achse).size(), 2u);
}

}  // namespace
}  // namespace korvex
