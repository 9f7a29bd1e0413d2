/*
 * Compares beam and rod elements with closed formulas: displacements, frequencies, stresses,
 * thermal effects and inner forces. Kragarm builds a clamped beam in the one global model, loads
 * its end and returns the movement there in the beam's own axes; the stress functions then read
 * the results from that model. A new Kragarm therefore replaces the model of the one before, and
 * results needed later must be copied out first.
 */
#include "elements/balken.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "elements/materialwerte.h"
#include "elements/stab.h"
#include "model/vektor.h"
#include "rechnung.h"

// LAPACK's solver for K x = w M x with symmetric matrices. It takes everything by pointer,
// overwrites both matrices and returns the eigenvalues in ascending order.
extern "C" void dsygv_(const int* art, const char* jobz, const char* uplo, const int* n, double* A, const int* lda, double* B,
                       const int* ldb, double* w, double* arbeit, const int* platz, int* info);

namespace korvex {
namespace {

using Achsen = std::array<Vektor, 3>;
const Achsen global = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
// Three unit vectors at right angles, right-handed, so results along these axes must equal those
// along the global ones.
const Achsen schraeg = {{{2. / 3, 2. / 3, 1. / 3}, {-2. / 3, 1. / 3, 2. / 3}, {1. / 3, -2. / 3, 2. / 3}}};

// The first number is the kind of section. The circle has radius 10; the tube has outer radius 10
// and wall 4, so inner radius 6. The last one gives area 1, moments of inertia 2 and 1 with the
// mixed one 0.5 between them, and 1.5 for torsion.
const std::vector<float> kreis = {2, 10}, rohr = {3, 10, 4}, unsymmetrisch = {1, 1, 2, 0.5f, 1, 1.5f};

// A cantilever along e1 whose orientation vector leans from e2 towards e1, which must not matter.
struct Kragarm {
  // Members are initialised in this order, and aufbauen reads e and elemente, so r must stay
  // behind them.
  Achsen e;
  int elemente;
  Rechnung r;

  Kragarm(const Achsen& e, const std::vector<float>& querschnitt, double E, double L, int elemente)
      : e(e), elemente(elemente), r(aufbauen(querschnitt, E, L)) {
    for (int d = 0; d < 6; ++d) r.vorgeben(1, d, 0);
  }

  // The section comes by value because the orientation vector is appended to it.
  Rechnung aufbauen(std::vector<float> querschnitt, double E, double L) const {
    modell_beginnen();
    const Vektor richtung = e[1] + 0.3 * e[0];
    for (const double x : {richtung.x, richtung.y, richtung.z}) querschnitt.push_back(static_cast<float>(x));
    const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, static_cast<float>(E), 0.3f, -275}},
                            {MATERIAL_AUSDEHNUNG, {1, 1e-5f, -275}},
                            {MATERIAL_DICHTE, {1, 7.85e-9f, -275}}});
    const int p = section(PROPERTY_BALKEN, m, querschnitt);
    // the kind of the section is an int word
    propertywerte_lesen(p)[1] = static_cast<int>(querschnitt[0]);
    for (int i = 0; i <= elemente; ++i) {
      const Vektor x = L * i / elemente * e[0];
      knoten(x.x, x.y, x.z);
    }
    for (int i = 1; i <= elemente; ++i) element(102, p, {i, i + 1});
    knotenwerte_anlegen(6);
    return Rechnung(6);
  }

  // Forces and moments at the end along the axes e; the displacements there.
  std::array<double, 6> belasten(const std::array<double, 6>& last, int iterationen = 1) {
    const int ende = elemente + 1;
    // i % 3 is the axis, i / 3 * 3 the first degree of freedom of the forces or of the moments: i
    // = 4 is the moment about the second axis, on 3 to 5. With slanted axes several loads meet in
    // one degree of freedom, so r.last has to add them up.
    for (int i = 0; i < 6; ++i) {
      const double* richtung = &e[i % 3].x;
      for (int d = 0; d < 3; ++d) r.last(ende, i / 3 * 3 + d, last[i] * richtung[d]);
    }
    r.iterieren(iterationen);
    std::array<double, 6> u;
    for (int i = 0; i < 6; ++i) u[i] = punktprodukt(vektor(knotenberechnungsgroessen(ende) + i / 3 * 3), e[i % 3]);
    return u;
  }
};

// Against the formulas of the textbook, along the global axes and across them; more iterations change nothing.
TEST(Balken, KragarmNachTheorie) {
  // f is the share of the full circle's inertia that the tube keeps, 1 - 0.6^4 = 0.8704. G follows
  // from E and the ratio 0.3 as E / 2.6. The 202.10 below is P L^3 / (3 E I), bending without
  // shear.
  const double I = std::numbers::pi / 4 * 1e4, A = std::numbers::pi * 100, f = (1e4 - 6 * 6 * 6 * 6) / 1e4, G = 210000 / 2.6;
  struct {
    const std::vector<float>& querschnitt;
    double E, L;
    std::array<double, 6> last, weg;
  } const faelle[] = {
      {kreis, 210000, 1000, {0, 1000, 0, 0, 0, 0}, {0, 202.10, 0, 0, 0, 0.303151}},
      {kreis, 210000, 1000, {0, 0, 1000, 0, 0, 0}, {0, 0, 202.10, 0, -0.303151, 0}},
      {kreis, 210000, 1000, {1e5, 0, 0, 1e5, 0, 0}, {1e8 / (210000 * A), 0, 0, 0.07882, 0, 0}},
      {rohr,
       210000,
       1000,
       {0, 0, 0, 1e5, 0, 1e5},
       {0, 1e11 / (2 * 210000 * I * f), 0, 1e8 / (2 * G * I * f), 0, 1e8 / (210000 * I * f)}},
      {unsymmetrisch, 1, 1, {0, 1, 0, 0, 0, 0}, {0, 0.380952, -0.095238, 0, 0.142857, 0.571429}},
      {unsymmetrisch, 1, 1, {0, 0, 0, 0, -1, 0}, {0, -0.142857, 0.285714, 0, -0.571429, -0.285714}},
  };
  for (const auto& fall : faelle)
    for (const Achsen& e : {global, schraeg})
      for (const int iterationen : {1, 5}) {
        Kragarm k(e, fall.querschnitt, fall.E, fall.L, 4);
        const auto u = k.belasten(fall.last, iterationen);
        // The tolerance is relative but has a floor for components that should be 0: with L = 1000
        // it is 3e-4.
        for (int i = 0; i < 6; ++i)
          EXPECT_NEAR(u[i], fall.weg[i], 3e-5 * std::max(std::abs(fall.weg[i]), fall.L * 1e-2)) << &fall - faelle << " " << i;
      }
}

// The first two frequencies belong to the two equal bending directions.
TEST(Balken, Eigenfrequenz) {
  Kragarm k(schraeg, kreis, 210000, 1000, 16);
  // The six degrees of freedom of the clamped node are left out, which leaves 16 * 6 = 96.
  const int n = k.r.n - 6, eins = 1, platz = 40 * n;
  std::vector<double> voll, K(n * n), M(n * n), w(n), arbeit(platz);
  k.r.aufbauen(&voll);
  for (int i = 0; i < n; ++i)
    for (int j = 0; j < n; ++j) K[n * i + j] = voll[k.r.n * (i + 6) + j + 6];
  double masse = 0;
  for (int e = 1; e <= 16; ++e) {
    double m[144];
    struktur_massenmatrix_erzeugen(e, m);
    for (int i = 0; i < 12; ++i)
      for (int j = 0; j < 12; ++j) {
        // Moving the whole beam along x takes the entries between the x directions of both ends,
        // so their sum is the total mass. It is taken before the clamped node is dropped.
        if (i % 6 == 0 && j % 6 == 0) masse += m[12 * i + j];
        // Element e joins nodes e and e + 1. Without node 1 its first place is 6 * (e - 2), which
        // is negative for the clamped end of element 1.
        const int r = 6 * (e - 2) + i, s = 6 * (e - 2) + j;
        if (r >= 0 && s >= 0) M[n * r + s] += m[12 * i + j];
      }
  }
  EXPECT_NEAR(masse, 7.85e-9 * std::numbers::pi * 1e5, 1e-9);
  int info;
  // Both matrices are symmetric, so it doesn't matter that they are filled by rows while LAPACK
  // reads columns.
  dsygv_(&eins, "N", "U", &n, K.data(), &n, M.data(), &n, w.data(), arbeit.data(), &platz, &info);
  ASSERT_EQ(info, 0);
  for (int i = 0; i < 2; ++i) EXPECT_NEAR(std::sqrt(w[i]) / (2 * std::numbers::pi), 14.47, 0.05);
}

TEST(Balken, SpannungenAmRand) {
  const double W = std::numbers::pi / 4 * 1000, A = std::numbers::pi * 100;
  for (const auto& [zug, vorzeichen] : {std::pair{0., 1.}, {1e4, 1.}, {-1e4, -1.}}) {
    Kragarm k(schraeg, kreis, 210000, 100, 1);
    k.belasten({zug, 300, 400, 2e4, 0, 0});
    // hebel is the distance from the loaded end: the middle, the two ends, and the two Gauss
    // points at 50 * (1 ± 1 / sqrt 3). The forces 300 and 400 act together as 500. Under
    // compression the largest stress is negative, so bending counts with the sign of the axial
    // force.
    for (const auto& [art, nummer, hebel] : {std::tuple{1, 1, 50.}, {2, 1, 100.}, {2, 2, 0.}, {3, 1, 78.8675}, {3, 2, 21.1325}}) {
      float werte[6];
      balken_elementergebnisse(art, nummer, 1, werte);
      EXPECT_NEAR(werte[0], zug / A + vorzeichen * 500 * hebel / W, 0.01) << art << nummer;
      EXPECT_NEAR(werte[3], 2e4 / (2 * W), 0.01);
    }
  }
  // This section has no outline from which an edge distance could follow, so only the axial stress
  // 0.5 / 1 is expected despite the bending.
  Kragarm k(global, unsymmetrisch, 1, 1, 1);
  k.belasten({0.5, 1, 0, 0, 0, 0});
  float werte[6];
  balken_elementergebnisse(2, 1, 1, werte);
  EXPECT_NEAR(werte[0], 0.5, 1e-6);
}

// The second load acts a quarter of a swing after the first. Each field shows the same share of the largest stress at the edge.
TEST(Balken, SpannungEinerUmlaufendenBiegung) {
  // With the fields a quarter apart, a load c cos t + s sin t has to be searched for its peak.
  // Equal loads across each other turn with constant size. In the third case the peak is the
  // larger singular value of the matrix with rows 1 1 and 0 1, the golden ratio.
  const double biegung = 300 * 100 / (std::numbers::pi / 4 * 1000), zug = 1e4 / (std::numbers::pi * 100);
  struct {
    std::array<double, 6> frueh, spaet;
    double soll;
  } const faelle[] = {{{0, 300}, {0, 0, 300}, biegung},
                      {{0, 300}, {0, 0, 100}, biegung},
                      {{0, 300}, {0, 300, 300}, biegung * std::numbers::phi},
                      {{-1e4, 300}, {0, 0, 300}, zug + biegung},
                      {{0, 300, 0, 3e4}, {1e4, 0, 0, 4e4}, std::hypot(zug, biegung)}};
  for (const auto& fall : faelle) {
    std::array<float, 12> felder;
    for (const bool spaet : {false, true}) {
      Kragarm k(schraeg, kreis, 210000, 100, 1);
      k.belasten(spaet ? fall.spaet : fall.frueh);
      // Copied at once, because the next Kragarm begins the model anew. The first six values are
      // the early field, the last six the late one.
      std::copy_n(knotenberechnungsgroessen(2), 6, &felder[spaet ? 6 : 0]);
    }
    berechnungsgroessen_dimensionieren(2, 12);
    std::ranges::copy(felder, knotenberechnungsgroessen(2));
    parameter_schreiben(P_BERECHNUNGSART, BERECHNUNG_RANDOM_RESPONSE);
    float werte[6];
    balken_elementergebnisse(2, 1, 1, werte);
    // The result is an effective value; times sqrt 2 it is the peak of a swing.
    EXPECT_NEAR(werte[0] * std::numbers::sqrt2, fall.soll, 1e-3 * fall.soll);
    const double torsion = std::hypot(fall.frueh[3], fall.spaet[3]) / (std::numbers::pi / 2 * 1000);
    EXPECT_NEAR(werte[3] * std::numbers::sqrt2, torsion, 1e-3 * torsion + 1e-3);
  }
}

// A warm beam grows when it may and presses when it may not.
TEST(Balken, Waerme) {
  Kragarm k(schraeg, kreis, 210000, 100, 2);
  temperaturen_setzen(50);
  // 1e-5 * 50 * 100 = 0.05 of free growth. Held at both ends, the same strain gives -210000 * 1e-5
  // * 50 = -105.
  EXPECT_NEAR(k.belasten({}, 3)[0], 0.05, 1e-6);
  float werte[6];
  balken_elementergebnisse(1, 1, 2, werte);
  EXPECT_NEAR(werte[0], 0, 0.05);
  for (int d = 0; d < 6; ++d) k.r.vorgeben(3, d, 0);
  k.r.iterieren(2);
  balken_elementergebnisse(1, 1, 2, werte);
  EXPECT_NEAR(werte[0], -105, 0.05);
}

// What the ends move by, and the forces that follow.
TEST(Balken, InnereKraefte) {
  Kragarm k(global, unsymmetrisch, 1, 2, 1);
  const double u[12] = {0, 0, 0, 0, 0, 0, 0.1, 0.2, 0.4, 0.3, -0.1, 0.5};
  const double ruhe[12] = {};
  float F[12];
  balken_innere_kraefte(1, 0, u, ruhe, F);
  // Qa and Qb are not shear forces but the factors of s^2 in the deflection, where s runs from 0
  // to 1 along the beam: 3 w - L w' with L = 2. The moments follow from the second derivative at
  // both ends, with E I / L^2 = 2 / 4 here and 1 / 4 for Mb.
  const double Qa = 3 * 0.4 - 2 * 0.1, Ma[] = {-2 * Qa / 2, -(6 * (-0.8 + 0.2) + 2 * Qa) / 2};  // as if I12 were 0
  const double Qb = 3 * 0.2 - 2 * 0.5, Mb[] = {2 * Qb / 4, (2 * Qb + 6 * (-0.4 + 1)) / 4};
  // Brings in the mixed inertia 0.5, divided by the inertia already contained in the other moment:
  // 0.5 / 1 and 0.5 / 2. Thus M[0] = -1 + 0.1 = -0.9.
  const double M[] = {Ma[0] - 0.5 * Mb[0], Ma[1] - 0.5 * Mb[1], Mb[0] - 0.25 * Ma[0], Mb[1] - 0.25 * Ma[1]};
  // clang-format off
  const double soll[] = {0.05, 0.05, (M[2] - M[3]) / 2, (M[2] - M[3]) / 2, (M[1] - M[0]) / 2, (M[1] - M[0]) / 2,
                         0.3 * 1.5 / 2.6 / 2, 0.3 * 1.5 / 2.6 / 2, M[0], M[1], M[2], M[3]};
  // clang-format on
  for (int i = 0; i < 12; ++i) EXPECT_NEAR(F[i], soll[i], 1e-6) << i;
}

TEST(Balken, InnereKraefteImStab) {
  for (const int physik : {0, static_cast<int>(PHYSIK_NUR_DRUCK)})
    for (const double weg : {0.01, -0.01}) {
      modell_beginnen();
      const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 1000, 0.3f, -275}}, {MATERIAL_AUSDEHNUNG, {1, 1e-5f, -275}}});
      element(101, section(PROPERTY_STAB, m, {3}, physik), {knoten(0, 0, 0), knoten(0, 2, 0)});
      // The rod lies along y, so only weg stretches it; the 0.5 sideways must leave no force.
      const double u[12] = {0, 0, 0, 0, 0, 0, 0.5, weg};
      float F[12];
      zugstab_innere_kraefte(1, 0, u, F);
      // E A / L = 1000 * 3 / 2 = 1500, so 0.01 gives 15. A rod for compression only carries
      // nothing when stretched.
      EXPECT_NEAR(F[0], physik && weg > 0 ? 0 : 1500 * weg, 1e-4);
      EXPECT_EQ(F[1], F[0]);
      EXPECT_EQ(F[2], 0);
      zugstab_innere_kraefte(1, 100, u, F);
      // Warming by 100 takes off E A * 1e-5 * 100 = 3. The stretched rod would still have 15 - 3 =
      // 12 of tension, so the one for compression only stays at 0.
      EXPECT_NEAR(F[0], physik && weg > 0 ? 0 : 1500 * weg - 3, 1e-4);
    }
}

}  // namespace
}  // namespace korvex
