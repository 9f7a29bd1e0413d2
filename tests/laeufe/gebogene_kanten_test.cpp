// Coarse round parts whose edges are bent, as an automatic mesher makes them: somewhere an element is pressed flat, or folded.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "laeufe/lauf.h"

using korvex::EB_ELEMENTSPANNUNG, korvex::EB_KNOTENSPANNUNG;

namespace {

// The string is built first so that the pieces can be joined with +; `name` comes without folder
// or ending.
std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/gebogen/" + name + ".inp");
}

// Von Mises stress from the six components, the three normal ones first: a pure pull of s[0] = 100
// gives sqrt((100² + 0 + 100²) / 2) = 100. The shears enter only as squares, so neither their sign
// nor their order matters. Without any results it returns 0, which no expected value below
// tolerates.
double groesste_misesspannung(const Lauf& lauf, int schluessel) {
  double groesste = 0;
  for (const auto& [nummer, s] : lauf.werte(schluessel))
    groesste = std::max(groesste, std::sqrt((std::pow(s[0] - s[1], 2) + std::pow(s[1] - s[2], 2) + std::pow(s[2] - s[0], 2)) / 2 +
                                            3 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5])));
  return groesste;
}

}  // namespace

// Another solver has the same.
TEST(GebogeneKanten, GroessteSpannung) {
  const struct {
    const char* deck;
    int schluessel;
    double soll;
  } faelle[] = {{"lochplatte_mitte", EB_ELEMENTSPANNUNG, 275}, {"lochplatte_mitte", EB_KNOTENSPANNUNG, 349},
                {"haken_c3d20", EB_KNOTENSPANNUNG, 2971},      {"welle_c3d20", EB_KNOTENSPANNUNG, 106.6},
                {"stange_c3d20r", EB_KNOTENSPANNUNG, 32.3},    {"stange_c3d15", EB_KNOTENSPANNUNG, 32.5}};
  for (const auto& f : faelle) {
    Lauf lauf;
    // A failed run ends the whole test here, so the rows after it are not tried.
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    // Five percent either way: 275 passes from 261.25 to 288.75.
    EXPECT_NEAR(groesste_misesspannung(lauf, f.schluessel), f.soll, 0.05 * f.soll) << f.deck << " " << f.schluessel;
  }
}

// The middle of an edge may fold an element, or a corner that has none, or nodes in the order of another program.
TEST(GebogeneKanten, RatNurWoSieFalten) {
  // First, node 5 belongs at 4.5, 0, 0 between corners 1 and 2 but is pushed into the body.
  // Second, all middles are straight, but 9 and 10 are swapped, so each sits on the other's edge.
  // Third, corner 3 at 2, 2 lies inside the diagonal from 2 to 4, where x + y = 9.
  const struct {
    std::string typ, knoten, element;
    // How often the log gives the advice: only a bent edge earns it, since a finer mesh cures
    // neither a wrong order nor a bad corner.
    int rat;
  } faelle[] = {{"C3D10",
                 "1, 0, 0, 0\n2, 9, 0, 0\n3, 0, 9, 0\n4, 0, 0, 9\n5, 4.5, 4, 2\n6, 4.5, 4.5, 0\n7, 0, 4.5, 0\n8, 0, 0, 4.5\n"
                 "9, 4.5, 0, 4.5\n10, 0, 4.5, 4.5\n",
                 "1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10", 1},
                {"C3D10",
                 "1, 0, 0, 0\n2, 9, 0, 0\n3, 0, 9, 0\n4, 0, 0, 9\n5, 4.5, 0, 0\n6, 4.5, 4.5, 0\n7, 0, 4.5, 0\n8, 0, 0, 4.5\n"
                 "9, 4.5, 0, 4.5\n10, 0, 4.5, 4.5\n",
                 "1, 1, 2, 3, 4, 5, 6, 7, 8, 10, 9", 0},
                {"C3D8", "1, 0, 0, 0\n2, 9, 0, 0\n3, 2, 2, 0\n4, 0, 9, 0\n5, 0, 0, 9\n6, 9, 0, 9\n7, 2, 2, 9\n8, 0, 9, 9\n",
                 "1, 1, 2, 3, 4, 5, 6, 7, 8", 0}};
  for (const auto& f : faelle) {
    Lauf lauf;
    EXPECT_NE(lauf.rechnen("*NODE\n" + f.knoten + "*ELEMENT, ELSET=V, TYPE=" + f.typ + "\n" + f.element +
                           "\n*MATERIAL, NAME=M\n*ELASTIC\n210000, 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*STEP\n*STATIC\n"
                           "*BOUNDARY\n1, 1, 3\n2, 1, 3\n4, 1, 3\n*CLOAD\n3, 3, 1\n*NODE FILE\nU\n*END STEP\n"),
              0);
    // The complaint itself must come exactly once in all three cases, with or without the advice.
    EXPECT_EQ(lauf.anzahl("seine Form ist entartet"), 1) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Ein feineres Netz an der Rundung hilft, oder Elemente mit geraden Kanten"), f.rat) << lauf.protokoll;
  }
}
