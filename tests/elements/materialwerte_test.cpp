/*
 * Checks how material data are looked up: densities and flow curves over the temperature, the two
 * constants that stand in for an elastic law, the temperature at a point and the weakening by an
 * optimised density. Materials are written as short rows of floats into the global model and read
 * back through the functions under test. Since that model is shared, it is begun afresh before
 * materials are written. The optimisation tests also depend on order: the condition is written,
 * the optimised sections are determined, the nodal densities are sized, and only then set.
 */
#include "elements/materialwerte.h"

#include <gtest/gtest.h>

#include "elements/plastizitaet.h"
#include "model/element.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "modell.h"

namespace korvex {
namespace {

TEST(Materialwerte, TabelleUeberDerTemperatur) {
  modell_beginnen();
  // After the kind come pairs of value and temperature. Between 7.8 at 0 and 7 at 100 the density
  // at 50 is 7.4; outside the table the nearest end holds.
  const int zwei = material({{MATERIAL_DICHTE, {1, 7.8f, 0, 7, 100}}}), eine = material({{MATERIAL_DICHTE, {1, 5, 20}}});
  const int drei = material({{MATERIAL_DICHTE, {1, 1, 0, 4, 100, 2, 200}}});
  // Two rows at one temperature make a jump: 3 at 50 itself, 9 above it. Interpolating between
  // them would divide by zero.
  const int doppelt = material({{MATERIAL_DICHTE, {1, 3, 50, 9, 50}}});
  // A row without a temperature counts as 0 when a warmer one follows, so 100 lies halfway to 200
  // and gives 7. Before a row at -50 it cannot stand at 0: the result is 8 at -300, but 6 at -50
  // and at 20.
  const int ohne_und_warm = material({{MATERIAL_DICHTE, {1, 8, keine_temperatur, 6, 200}}}),
            ohne_und_kalt = material({{MATERIAL_DICHTE, {1, 8, keine_temperatur, 6, -50}}});
  // A table of another kind gives the density 0, as a missing one does.
  const int ohne = material({}), fremd = material({{MATERIAL_DICHTE, {2, 7, 0}}});
  struct {
    int material;
    double temperatur, dichte;
  } const faelle[] = {{zwei, -10, 7.8},
                      {zwei, 0, 7.8},
                      {zwei, 50, 7.4},
                      {zwei, 100, 7},
                      {zwei, 150, 7},
                      {eine, -300, 5},
                      {eine, 99, 5},
                      {drei, 100, 4},
                      {drei, 250, 2},
                      {drei, 150, 3},
                      {doppelt, 50, 3},
                      {doppelt, 51, 9},
                      {ohne, 0, 0},
                      {fremd, 0, 0},
                      {ohne_und_warm, -50, 8},
                      {ohne_und_warm, 0, 8},
                      {ohne_und_warm, 100, 7},
                      {ohne_und_warm, 300, 6},
                      {ohne_und_kalt, -300, 8},
                      {ohne_und_kalt, -50, 6},
                      {ohne_und_kalt, 20, 6}};
  for (const auto& f : faelle) {
    // Expected densities include 0, so the start value must differ from it to show that the result
    // is written.
    double dichte = -1;
    strukturdichte(f.material, f.temperatur, &dichte);
    EXPECT_NEAR(dichte, f.dichte, 1e-6) << f.material << " bei " << f.temperatur;
  }
}

// Curves stand in any order. That without a temperature holds at 0, unless a cold one follows behind it.
TEST(Materialwerte, FliesskurveOhneTemperatur) {
  constexpr float ohne = keine_temperatur;
  // Rows are yield stress, plastic strain and temperature. At 100 the second case lies halfway
  // between 240 at 0 and 100 at 200, hence 170. In the last one the curve at -50 follows the one
  // without a temperature, so at 0 it is 300 that holds.
  const struct {
    std::vector<float> kurven;
    double temperatur, fliessspannung;
  } faelle[] = {
      {{1, 240, 0, ohne, 340, 0.1f, ohne, 100, 0, 200, 150, 0.1f, 200}, 0, 240},
      {{1, 240, 0, ohne, 340, 0.1f, ohne, 100, 0, 200, 150, 0.1f, 200}, 100, 170},
      {{1, 400, 0, -50, 190, 0, ohne, 340, 0.1f, ohne, 400, 0, 200}, 0, 190},
      {{1, 100, 0, 200, 240, 0, ohne}, 0, 240},
      {{1, 240, 0, ohne, 300, 0, -50}, 0, 300},
  };
  const double zug[6] = {100};
  for (const auto& f : faelle) {
    modell_beginnen();
    const int m = material({{MATERIAL_PLASTIZITAET, f.kurven}});
    // The ratio is stress to yield stress, 100 / 240 in the first case, so dividing 100 by it
    // gives the yield stress back.
    EXPECT_NEAR(100 / fliessanteil(m, f.temperatur, zug), f.fliessspannung, 1e-3) << f.kurven[1] << " bei " << f.temperatur;
  }
}

TEST(Materialwerte, ViskositaetIstKeinePlastizitaet) {
  modell_beginnen();
  EXPECT_TRUE(plastisch(material({{MATERIAL_PLASTIZITAET, {2, 200, 0, -275}}})));
  EXPECT_FALSE(plastisch(material({{MATERIAL_PLASTIZITAET, {101, 0.001f, -275}}})));
  EXPECT_FALSE(plastisch(material({})));
}

TEST(Materialwerte, ZweiKonstantenFuerJedesGesetz) {
  modell_beginnen();
  const auto ersatz = [](std::vector<float> werte) { return isotroper_ersatz(material({{MATERIAL_ELASTIZITAET, werte}})); };
  // Of several temperatures the first row counts. Orthotropic laws give their first modulus and
  // first ratio, with 0.8 cut to 0.49; they are exact only if the constants fit an isotropic
  // material, as 80769 = 210000 / 2.6 does. For the last case G = 2 * 1.5 = 3 and K = 2 / 0.1 =
  // 20, so E = 9 K G / (3 K + G) = 540 / 63 = 8.571429.
  const struct {
    std::vector<float> werte;
    double e, nu;
    bool genau;
  } faelle[] = {
      {{ISOTROP, 210000, 0.3f, 20, 150000, 0.3f, 500}, 210000, 0.3, true},
      {{INGENIEURKONSTANTEN, 11000, 900, 500, 0.4f, 0.4f, 0.3f, 700, 650, 60, 0}, 11000, 0.4, false},
      {{INGENIEURKONSTANTEN, 11000, 900, 500, 0.8f, 0.4f, 0.3f, 700, 650, 60, 0}, 11000, 0.49, false},
      {{INGENIEURKONSTANTEN, 2.1e5f, 2.1e5f, 2.1e5f, 0.3f, 0.3f, 0.3f, 80769, 80769, 80769, 0}, 210000, 0.3, true},
      {{LAMINA, 130000, 9000, 0.28f, 5000, 5000, 3500, 0}, 130000, 0.28, false},
      {{NEO_HOOKE, 1.5f, 0.1f, 0}, 8.571429, 0.428571, false},
  };
  for (const auto& f : faelle) {
    const Isotroper_ersatz i = ersatz(f.werte);
    EXPECT_NEAR(i.e, f.e, 1e-5 * f.e);
    EXPECT_NEAR(i.nu, f.nu, 1e-6);
    EXPECT_EQ(i.genau, f.genau) << f.e;
  }
  EXPECT_TRUE(isotroper_ersatz(material({})).genau);
}

TEST(Materialwerte, TemperaturAmPunkt) {
  modell_beginnen();
  // The nodes may lie on one line, because the temperature is interpolated in local coordinates.
  for (int k = 0; k < 4; ++k) knoten(k, 0, 0);
  const int tetraeder[] = {4, 1, 2, 3, 4};
  EXPECT_EQ(stuetzstellentemperatur(3, tetraeder, 0.25, 0.25, 0.25), 0);  // no temperatures in the model
  temperaturen_setzen(20);
  *knotentemperatur(4) = 100;
  // Node 4 has the weight zeta = 0.5 and the others share the rest: 20 + 0.5 * 80 = 60.
  EXPECT_NEAR(stuetzstellentemperatur(3, tetraeder, 0.2, 0.1, 0.5), 60, 1e-12);
}

TEST(Materialwerte, OptimierteDichteSchwaechtDasMaterial) {
  modell_beginnen();
  const int m = material({}), frei = section(PROPERTY_SOLID, m), optimiert = section(PROPERTY_SOLID, m);
  // A braced list is evaluated from left to right, so the nodes get the numbers 1 to 4 that the
  // elements below use.
  const int liste[] = {4, knoten(0, 0, 0), knoten(1, 0, 0), knoten(0, 1, 0), knoten(0, 0, 1)};
  const int fest = element(106, frei, {1, 2, 3, 4}), weich = element(106, optimiert, {1, 2, 3, 4});
  const int bedingung[] = {4, R_TOPOLOGIEOPTIMIERUNG, 0, 0, optimiert};
  randbedingungen_schreiben(bedingung);
  optimierte_properties_bestimmen();
  optimierung_dimensionieren(4);

  struct {
    int element;
    float dichte;
    // The factor is 0.01 + 0.99 * density, 0.505 at one half. An empty element keeps a hundredth
    // of its stiffness, and one whose section is not optimised ignores the density.
    double anteil;
  } const faelle[] = {{fest, 0, 1}, {weich, 0, 0.01}, {weich, 0.5f, 0.505}, {weich, 1, 1}};
  for (const auto& [element, dichte, anteil] : faelle) {
    for (int k = 1; k <= 4; ++k) *knotenoptimierung(k) = dichte;
    double D[36];
    std::fill_n(D, 36, 100.);
    materialmatrix_bei_topologie_optimierung(3, element, liste, 0.2, 0.3, 0.1, D);
    EXPECT_NEAR(D[0], 100 * anteil, 1e-9);
    EXPECT_NEAR(D[35], 100 * anteil, 1e-9);
    std::fill_n(D, 36, 100.);
    const int dreieck[] = {3, 1, 2, 3};
    materialmatrix_bei_topologie_optimierung(2, element, dreieck, 0.2, 0.3, 0, D);
    // The last of the 25 values is scaled, and the one behind it must stay untouched.
    EXPECT_NEAR(D[24], 100 * anteil, 1e-9);
    EXPECT_EQ(D[25], 100);  // a shell has 5 x 5 values
  }
}

// Quadratic functions would make less than nothing of full corners and empty middles.
TEST(Materialwerte, DichteMitKantenmitten) {
  modell_beginnen();
  const int optimiert = section(PROPERTY_SOLID, material({}));
  const int bedingung[] = {4, R_TOPOLOGIEOPTIMIERUNG, 0, 0, optimiert};
  randbedingungen_schreiben(bedingung);
  optimierte_properties_bestimmen();
  optimierung_dimensionieren(20);
  std::vector<int> liste;
  for (int k = 0; k < 20; ++k) liste.push_back(knoten(k, 0, 0));
  for (const int typ : {E_DREIECK6, E_VIERECK8, E_TETRAEDER10, E_KEIL15, E_HEXAEDER20}) {
    const Elementgestalt& gestalt = elementgestalt(typ);
    const int e = element(typ, optimiert, {liste.begin(), liste.begin() + gestalt.knoten});
    for (int k = 1; k <= 20; ++k) *knotenoptimierung(k) = k <= gestalt.ecken;
    for (const double ort : {0., 0.1, 0.3}) {
      double D[36] = {100};
      materialmatrix_bei_topologie_optimierung(gestalt.dimension, e, elementknoten_lesen(e), ort, ort, ort, D);
      // The corners have density 1 and the middles 0. The expected value is the plain mean over
      // the nodes, the same at all three places: 4 of 10 in the tetrahedron give 1 + 99 * 0.4 =
      // 40.6.
      EXPECT_NEAR(D[0], 1 + 99. * gestalt.ecken / gestalt.knoten, 1e-6) << typ;
    }
  }
}

}  // namespace
}  // namespace korvex
