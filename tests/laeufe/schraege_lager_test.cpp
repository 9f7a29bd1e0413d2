// Supports that are equations: inclined ones, and cylindrical bearings. They carry what an ordinary one carries.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "laeufe/ansicht.h"
#include "laeufe/gitter.h"

using namespace korvex;

namespace {

// A beam of bricks, clamped at one end, its other end on a slope. The model turned by the angle of the slope has an ordinary
// support in its place. `fuss`: the two nodes at the end hang on a third one, which stands on the slope.
std::string auf_der_schraege(double winkel, bool fuss, const std::string& schritt) {
  const Gitter balken{{8, 1, 1}, [=](int i, int j, int k) { return um_y_drehen({5. * i, 5. * j, 5. * k}, winkel); }};
  const int ecken[] = {balken.nummer(8, 0, 0), balken.nummer(8, 1, 0)};
  std::ostringstream text;
  text.precision(12);
  const auto last = [&](int knoten, const Ort& kraft) {
    const Ort f = um_y_drehen(kraft, winkel);
    for (std::size_t i = 0; i < 3; ++i) text << knoten << ", " << i + 1 << ", " << f[i] << "\n";
  };
  text << koerper(balken);
  if (fuss) {
    const Ort p = um_y_drehen({40, 2.5, -5}, winkel);
    text << "*NODE\n500, " << p[0] << ", " << p[1] << ", " << p[2] << "\n";
    for (const int k : ecken)
      for (int i = 1; i <= 3; ++i) text << "*EQUATION\n2\n" << k << ", " << i << ", 1., 500, " << i << ", -1.\n";
  }
  const Ort n = um_y_drehen({0, 0, 1}, winkel);
  std::string lager;
  for (const int k : fuss ? std::vector<int>{500} : std::vector<int>(ecken, ecken + 2)) {
    if (winkel == 0)
      lager += std::to_string(k) + ", 3, 3\n";
    else
      text << "*EQUATION\n2\n" << k << ", 3, " << n[2] << ", " << k << ", 1, " << n[0] << "\n";
  }
  text << "*STEP\n" << schritt << "*BOUNDARY\n" << lager;
  for (int j = 0; j < 2; ++j)
    for (int k = 0; k < 2; ++k) {
      const Ort v = um_y_drehen({0, 0, 0.01}, winkel);
      for (std::size_t i = 0; i < 3; ++i)
        text << balken.nummer(0, j, k) << ", " << i + 1 << ", " << i + 1 << ", " << v[i] << "\n";
    }
  text << "*CLOAD\n";
  for (const int k : {balken.nummer(4, 0, 1), balken.nummer(4, 1, 1), ecken[0]}) last(k, {30, 7, -100});
  text << "*NODE FILE\nU, RF\n*END STEP\n";
  return text.str();
}

}  // namespace

TEST(SchraegeLager, TragenWieEinGerades) {
  constexpr double winkel = 0.5236;
  const std::string grosse_wege = "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n";
  const std::string schritte[] = {"*STATIC\n0.25, 1.\n", grosse_wege + "*STATIC\n", "*DYNAMIC\n1.e-5, 2.e-4\n",
                                  grosse_wege + "*DYNAMIC\n1.e-5, 2.e-4\n", "*MODAL DYNAMIC\n1.e-5, 2.e-4, 10\n"};
  for (const std::string& schritt : schritte)
    for (const bool fuss : {false, true}) {
      Lauf gerade, schraeg;
      ASSERT_EQ(gerade.rechnen(auf_der_schraege(0, fuss, schritt)), 0) << gerade.protokoll;
      ASSERT_EQ(schraeg.rechnen(auf_der_schraege(winkel, fuss, schritt)), 0) << schraeg.protokoll;
      const int letzter = static_cast<int>(std::ranges::count(gerade.bloecke, 251, &Bofblock::schluessel)) - 1;
      auto reaktionen = schraeg.werte(251, letzter);
      for (const auto& [knoten, r] : gerade.werte(251, letzter)) {
        const Ort soll = um_y_drehen({r[0], r[1], r[2]}, winkel);
        for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(reaktionen[knoten][i], soll[i], 0.5) << schritt << fuss << " " << knoten;
      }
    }
}

// In a cylindrical bearing, and in metres and meganewtons.
TEST(SchraegeLager, ReaktionenTragenDieLast) {
  struct Summe {
    const char* deck;
    std::array<double, 3> soll;
  };
  for (const Summe& f : {Summe{"ring_im_lager", {-5000, -5000, 0}}, {"meganewton", {3e-6, 0, 0}}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(lauf.summe(251, i), f.soll[i], 1e-3 * std::abs(f.soll[0])) << f.deck;
  }
}

namespace {

// A disc with a hole of 5 in a bearing about the axis z, or a ring of two with a sleeve glued between them.
std::string scheibe(const std::string& schritt) {
  constexpr int n = 12;
  const double r[] = {5, 12, 20};
  std::ostringstream text;
  text.precision(9);
  const auto nummer = [](int i, int j, int k) { return 1 + i % n + n * j + 3 * n * k; };
  text << "*NODE\n";
  for (int k = 0; k < 2; ++k)
    for (int j = 0; j < 3; ++j)
      for (int i = 0; i < n; ++i)
        text << nummer(i, j, k) << ", " << 3 + r[j] * std::cos(0.1 + i * 2 * std::numbers::pi / n) << ", "
             << -2 + r[j] * std::sin(0.1 + i * 2 * std::numbers::pi / n) << ", " << 4 * k << "\n";
  text << "*ELEMENT, TYPE=C3D8R, ELSET=E\n";
  for (int j = 0, e = 0; j < 2; ++j)
    for (int i = 0; i < n; ++i) {
      text << ++e;
      for (int k = 0; k < 2; ++k)
        text << ", " << nummer(i, j, k) << ", " << nummer(i, j + 1, k) << ", " << nummer(i + 1, j + 1, k) << ", "
             << nummer(i + 1, j, k);
      text << "\n";
    }
  text << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
       << "*NSET, NSET=ALLE, GENERATE\n1, 72\n*NSET, NSET=LOCH, GENERATE\n1, 12\n37, 48\n"
       << "*BOUNDARY, TYPE=ROTATION\nLOCH, 3, 3., -2., 0.\n*BOUNDARY\nALLE, 3, 3\n"
       << schritt << "*NODE FILE, FREQUENCY=12\nU, RF\n*EL FILE, FREQUENCY=12\nS\n";
  return text.str();
}

}  // namespace

// A node at the rim is led round, by half a turn in twelve steps: the disc goes with it, and nothing strains it.
TEST(SchraegeLager, ScheibeDrehtSichImZylinderlager) {
  std::ostringstream x, y;
  for (int i = 0; i <= 12; ++i) {
    const double winkel = 0.1 + i * std::numbers::pi / 12;
    x << i / 12. << ", " << 20 * (std::cos(winkel) - std::cos(0.1)) << "\n";
    y << i / 12. << ", " << 20 * (std::sin(winkel) - std::sin(0.1)) << "\n";
  }
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(scheibe("*AMPLITUDE, NAME=X\n" + x.str() + "*AMPLITUDE, NAME=Y\n" + y.str() +
                                 "*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*STATIC\n0.0833333333, 1.\n"
                                 "*BOUNDARY, AMPLITUDE=X\n25, 1, 1, 1.\n*BOUNDARY, AMPLITUDE=Y\n25, 2, 2, 1.\n")),
            0)
      << lauf.protokoll;
  const auto u = lauf.werte(EB_VERSCHIEBUNG);
  EXPECT_NEAR(u.at(31)[0], 40 * std::cos(0.1), 0.01);  // opposite
  EXPECT_NEAR(u.at(1)[1], -10 * std::sin(0.1), 0.01);
  for (const auto& [element, spannungen] : lauf.werte(599))
    for (const double s : spannungen) EXPECT_NEAR(s, 0, 0.5) << element;
}
