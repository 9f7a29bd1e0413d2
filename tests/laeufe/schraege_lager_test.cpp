// Supports that are equations: inclined ones, and cylindrical bearings. They carry what an ordinary one carries.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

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
