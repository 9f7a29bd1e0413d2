// What a load does that goes into a part through a distributing coupling.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <sstream>
#include <string>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

using namespace korvex;

namespace {

std::string abschnitt(const Quader& q, const std::string& referenz) {
  return "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n" + q.netz("E") + "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NODE\n9999, " +
         referenz + "\n";
}

std::string kopplung(const std::string& knoten) {
  return "*COUPLING, CONSTRAINT NAME=C, REF NODE=9999, SURFACE=S\n*DISTRIBUTING\n*SURFACE, NAME=S, TYPE=NODE\n" + knoten;
}

std::string zeilen(const std::string& knoten, const std::string& dahinter) {
  std::istringstream strom(knoten);
  std::string text;
  for (std::string zeile; std::getline(strom, zeile);) text += zeile + dahinter + "\n";
  return text;
}

}  // namespace

// One element over the end of a bar. Its node turns by what the same moment does as a pressure that grows linearly, whose forces
// at corners and middles are known.
//
//   o--o--o   1 : 4 : 1        of an eight-node face
//   |     |
//   o     o   0
//   |     |
//   o--o--o
TEST(Lastverteilung, MomentWirktWieEinLinearerDruck) {
  constexpr double moment = 1000;
  constexpr double viereck4[3][3] = {{-1. / 3, 0, 1. / 3}, {0, 0, 0}, {-1. / 3, 0, 1. / 3}},
                   viereck8[3][3] = {{-1. / 9, 0, 1. / 9}, {-4. / 9, 0, 4. / 9}, {-1. / 9, 0, 1. / 9}},
                   dreiecke6[3][3] = {{-3. / 15, 2. / 15, 1. / 15}, {-6. / 15, 0, 6. / 15}, {-1. / 15, -2. / 15, 3. / 15}};
  const struct {
    const char* typ;
    const double (&kraefte)[3][3];  // in the direction of the bar, their moment is 4 / 3 for a height of 2
    double breite = 12, hoehe = 8;
  } faelle[] = {{"C3D8", viereck4},   {"C3D20", viereck8},        {"C3D15", dreiecke6},
                {"C3D10", dreiecke6}, {"C3D8", viereck4, 700, 1}, {"C3D20", viereck8, 700, 1}};  // a thin face is no line
  for (const auto& fall : faelle) {
    SCOPED_TRACE(testing::Message() << fall.typ << " " << fall.breite);
    const Quader q{.typ = fall.typ, .teile = {1, 1, 5}, .laenge = {fall.breite, fall.hoehe, 60}};
    const std::string mitte = std::to_string(fall.breite / 2) + ", " + std::to_string(fall.hoehe / 2) + ", 60.";
    const std::string lager = "*STEP\n*STATIC\n*BOUNDARY\n" + zeilen(q.ebene(2, 0), "1, 3") + "*CLOAD\n",
                      ende = "*NODE FILE\nU\n*END STEP\n";
    std::ostringstream kraefte;
    kraefte.precision(9);
    const auto kraft = [&](int i, int j) { return fall.kraefte[i][j] * moment / (4. / 3 * fall.hoehe / 2); };
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j)
        if (kraft(i, j) != 0) kraefte << q.nummer({i, j, 10}) << ", 3, " << kraft(i, j) << "\n";
    Lauf verteilt, gekoppelt;
    ASSERT_EQ(verteilt.rechnen(abschnitt(q, mitte) + lager + kraefte.str() + ende), 0) << verteilt.protokoll;
    ASSERT_EQ(gekoppelt.rechnen(abschnitt(q, mitte) + kopplung(q.ebene(2, 10)) + lager + "9999, 4, 1000.\n" + ende), 0)
        << gekoppelt.protokoll;
    double arbeit = 0;
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j)
        if (kraft(i, j) != 0) arbeit += kraft(i, j) * verteilt.werte(EB_VERSCHIEBUNG)[q.nummer({i, j, 10})][2];
    EXPECT_NEAR(moment * gekoppelt.werte(EB_VERSCHIEBUNG)[9999][3] / arbeit, 1, 1e-3);
  }
}

// A hub that is held outside and pushed beside its middle: the same forces of a linear pressure move it as far. Whoever gives the
// nodes weights gets what he asked for.
TEST(Lastverteilung, NabeNebenDerMitteGedrueckt) {
  const struct {
    int laengs;
    const char* gewicht;
    double weg;
  } faelle[] = {{2, "", 0.00314}, {1, "1.", 0.002362}};
  for (const auto& fall : faelle) {
    SCOPED_TRACE(fall.gewicht);
    Quader q{.typ = "C3D8R", .teile = {1, 16, fall.laengs}, .ring = true};
    q.form = [&](const Stelle& s) {
      const double r = 10 + 4 * s[0], phi = std::numbers::pi * s[1] / 16;
      return std::array{r * std::cos(phi), r * std::sin(phi), 7.5 * s[2] / fall.laengs};
    };
    const auto wand = [&](int halbe) { return q.knoten([=](const Stelle& s) { return s[0] == halbe; }); };
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(abschnitt(q, "0., 0., 67.5") + kopplung(zeilen(wand(0), fall.gewicht)) + "*STEP\n*STATIC\n*BOUNDARY\n" +
                     zeilen(wand(2), "1, 3") + "*CLOAD\n9999, 1, 1000.\n*NODE FILE\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG)[9999][0], fall.weg, 0.005 * fall.weg);
  }
}
