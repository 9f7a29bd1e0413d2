/*
 * Checks the force, stiffness, mass and output of a single bar against values worked out by hand.
 * Each test begins a new model, builds the bar with stab, sets its elongation with dehnen and
 * reads the element system, from which zugkraft takes the axial force. The displacements live in
 * the model, not in the helpers, so whatever is read belongs to the latest elongation. The helpers
 * rely on the bar's nodes being 1 and 2, so nothing else may create nodes before it.
 */
#include "elements/stab.h"

#include <gtest/gtest.h>

#include <cmath>

#include "elements/materialwerte.h"
#include "rechnung.h"

namespace korvex {
namespace {

// A truss of the given length along (0.6, 0, 0.8), its first node held, the second free along the axis.
int stab(int material, const std::vector<float>& flaeche, double laenge, int physik = PHYSIK_STRUKTUR) {
  const int anfang = knoten(1, 1, 1), ende = knoten(1 + 0.6 * laenge, 1, 1 + 0.8 * laenge);
  const int e = element(101, section(PROPERTY_STAB, material, flaeche, physik), {anfang, ende});
  // Three values per node: the second node's x, y and z are entries 3, 4 and 5 of the element's
  // force.
  knotenwerte_anlegen(3);
  return e;
}

// Sets the elongation from the unloaded length and does not add to an earlier one.
void dehnen(double verlaengerung) {
  knotenberechnungsgroessen(2)[0] = static_cast<float>(0.6 * verlaengerung);
  knotenberechnungsgroessen(2)[2] = static_cast<float>(0.8 * verlaengerung);
}

// The element's force is the negative of what the bar carries: pulled with 10000, it has f[3] =
// -6000 and f[5] = -8000, and 0.6 * 6000 + 0.8 * 8000 = 10000.
double zugkraft(const Elementsystem& s) { return -(0.6 * s.f[3] + 0.8 * s.f[5]); }

std::vector<float> ergebnisse(int e) {
  // Filled with -1, so that a zero in the output must have been written.
  std::vector<float> werte(6, -1);
  zugstab_elementergebnisse(1, 1, e, werte.data());
  return werte;
}

TEST(Stab, ElastischMitTemperatur) {
  modell_beginnen();
  const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 200000, 0.3f, 0, 100000, 0.3f, 100}},
                          {MATERIAL_AUSDEHNUNG, {1, 1e-5f, -275}},
                          {MATERIAL_DICHTE, {1, 8e-9f, -275}}});
  const int e = stab(m, {50}, 1000);
  dehnen(1);
  Elementsystem s = elementsystem(e);
  EXPECT_NEAR(s.K[0], 200000. * 50 / 1000 * 0.36, 1e-6);  // k nx nx
  EXPECT_NEAR(s.K[5], -200000. * 50 / 1000 * 0.48, 1e-6);
  EXPECT_NEAR(zugkraft(s), 10000, 0.01);
  EXPECT_NEAR(s.f[0], 6000, 0.01);
  temperaturen_setzen(25);  // E = 175000, thermal strain 0.00025
  s = elementsystem(e);
  EXPECT_NEAR(zugkraft(s), 50 * 175000 * (0.001 - 0.00025), 0.01);
  EXPECT_NEAR(ergebnisse(e)[0], 175000 * 0.00075, 0.001);
  EXPECT_EQ(ergebnisse(e)[1], 0);

  parameter_schreiben(105, 0);
  double M[36];
  struktur_massenmatrix_erzeugen(e, M);
  // Every seventh entry is on the diagonal. Each direction of each node gets half of the bar's
  // mass, 2e-4.
  for (int i = 0; i < 36; ++i) EXPECT_NEAR(M[i], i % 7 == 0 ? 8e-9 * 50 * 1000 / 2 : 0, 1e-10);
}

TEST(Stab, OhneFlaecheGiltEins) {
  modell_beginnen();
  const int e = stab(material({{MATERIAL_ELASTIZITAET, {ISOTROP, 200000, 0.3f, -275}}}), {}, 10);
  dehnen(0.01);
  EXPECT_NEAR(zugkraft(elementsystem(e)), 200, 0.001);
}

// Nearly incompressible rubber, pulled: P = 2 C10 (l - 1/l^2). The compressible one has E = 2.951 at rest. The bar's
// stiffness is the derivative of its force. The output is the true stress: the first bar, one with its volume kept, has 1 / l of
// its cross-section left.
TEST(Stab, NeoHooke) {
  // Comparisons with NaN are false, so the EXPECT_FALSE checks below skip a value given as
  // beliebig; EXPECT_NEAR would fail on it.
  const double beliebig = std::nan("");
  struct {
    float c10, d1;
    double stretch, spannung, modul;
  } const faelle[] = {{0.5f, 1e-6f, 1.3, 0.70828, beliebig}, {0.5f, 0.1f, 1, 0, 2.951}, {0.5f, 0.1f, 0.8, beliebig, beliebig}};
  for (const auto& f : faelle) {
    modell_beginnen();
    const int e = stab(material({{MATERIAL_ELASTIZITAET, {NEO_HOOKE, f.c10, f.d1, -275}}}), {2}, 10);
    const auto kraft = [&](double l) {
      dehnen(10 * (l - 1));
      return zugkraft(elementsystem(e));
    };
    // P must come first: kraft sets the stretch at which the stiffness is then read. Length 10
    // over area 2 turns that stiffness into a modulus.
    const double P = kraft(f.stretch), modul = elementsystem(e).K[0] / 0.36 * 10 / 2;
    EXPECT_FALSE(std::abs(P / 2 - f.spannung) > 1e-5) << P / 2;
    EXPECT_FALSE(std::abs(modul - f.modul) > 0.001) << modul;
    if (f.d1 < 1e-3f) {
      EXPECT_NEAR(ergebnisse(e)[0], f.stretch * P / 2, 1e-5);
    }
    EXPECT_NEAR((kraft(f.stretch + 0.01) - kraft(f.stretch - 0.01)) / 0.02 / 2, modul, 2e-3 * modul);
  }
}

TEST(Stab, NurDruck) {
  modell_beginnen();
  const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 1000, 0.3f, -275}}});
  const int e = stab(m, {1}, 10, PHYSIK_STRUKTUR | PHYSIK_NUR_DRUCK);
  parameter_schreiben(401, 1);
  parameter_schreiben(403, 1);
  // The full stiffness is 1000 * 1 / 10 = 100, so this is the fraction in effect. Each call forms
  // the element again and may move that fraction by a step of 0.2, so the number of calls matters:
  // 0.5, 0.7, 0.9, then 1, where it stays.
  const auto steifigkeit = [&] { return elementsystem(e).K[0] / 0.36 / 100; };
  EXPECT_NEAR(steifigkeit(), 0.5, 1e-9);
  dehnen(-0.1);
  for (const double anteil : {0.7, 0.9, 1., 1.}) EXPECT_NEAR(steifigkeit(), anteil, 1e-9);
  EXPECT_NEAR(ergebnisse(e)[0], -10, 1e-4);
  dehnen(0.1);
  for (const double anteil : {0.8, 0.6, 0.4, 0.2, 0., 0.}) EXPECT_NEAR(steifigkeit(), anteil, 1e-9);
  EXPECT_EQ(zugkraft(elementsystem(e)), 0);
  EXPECT_EQ(ergebnisse(e)[0], 0);
}

}  // namespace
}  // namespace korvex
