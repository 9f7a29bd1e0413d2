// Faces with eight nodes that touch along an edge or at a corner alone.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

const std::string stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n";

// The lowest layer of a grid of bricks, as sheets.
std::string schalennetz(const Quader& q) {
  std::ostringstream knoten, elemente;
  std::set<Stelle> stellen;
  int nummer = q.erster;
  for (const std::vector<Stelle>& e : q.elemente()) {
    elemente << nummer++;
    for (const int i : {0, 1, 2, 3, 8, 9, 10, 11}) elemente << ", " << q.nummer(e[i]), stellen.insert(e[i]);
    elemente << "\n";
  }
  for (const Stelle& s : stellen)
    knoten << q.nummer(s) << ", " << q.laenge[0] * s[0] / (2 * q.teile[0]) << ", " << q.laenge[1] * s[1] / (2 * q.teile[1])
           << ", 0\n";
  return "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=S8R, ELSET=B\n" + elemente.str();
}

}  // namespace

// A strip lies on a block, clamped at one end, and bends down over the block's edge. Before the edge it lifts off:
//
//   ▒▔▔▔▔▔▔▔▔▔▔╲___           u = F a² (a / 3 + l / 4) / (E I)
//   ▒██████████    ╲__ ↓ F
//        l         a
//
TEST(Kantenkontakt, StreifenUeberKante) {
  constexpr double l = 40, a = 40, breite = 20, dicke = 2, F = 20;
  constexpr double soll = -F * a * a * (a / 3 + l / 4) / (210000 * breite * dicke * dicke * dicke / 12);
  const Quader block{.typ = "C3D8", .teile = {4, 3, 2}, .laenge = {l, 30, 20}, .ecke = {0, -5, -20}, .erster = 10001},
      streifen{.typ = "C3D20", .teile = {8, 2, 1}, .laenge = {l + a, breite, dicke}};
  for (const bool schale : {false, true}) {
    const auto unten = [&](int x) { return streifen.knoten([=](const Stelle& s) { return s[2] == 0 && (x < 0 || s[0] == x); }); };
    const std::string netz = schale ? schalennetz(streifen) + "*SHELL SECTION, ELSET=B, MATERIAL=M\n2.\n"
                                    : streifen.netz("B") + "*SOLID SECTION, ELSET=B, MATERIAL=M\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(stahl + netz + block.netz("E") + "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NSET, NSET=FEST\n" +
                           (schale ? unten(0) : streifen.ebene(0, 0)) + "*NSET, NSET=ENDE\n" + unten(16) + "*NSET, NSET=SOHLE\n" +
                           unten(-1) + "*NSET, NSET=OBEN\n" + block.ebene(2, 4) + "*NSET, NSET=BODEN\n" + block.ebene(2, 0) +
                           "*CONTACT, NAME=K\nSOHLE, OBEN\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nFEST, 1, " +
                           (schale ? "6" : "3") + "\nBODEN, 1, 3\n*CLOAD\nENDE, 3, " + std::to_string(-F / 5) +
                           "\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(streifen.nummer({16, 2, 0}))[2], soll, 0.02 * -soll) << schale;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
  }
}

// Half of a thin strip that is pushed down in its middle, between two edges. It glides inwards over them, and must not be caught
// with its nodes:
//
//   ↓ F        ___---          40.3 is the way of an elastic line whose reaction stands on it
//   ▕____---██ ← 95
//
TEST(Kantenkontakt, StreifenGleitetUeberKante) {
  const Quader block{.typ = "C3D8R", .teile = {2, 2, 1}, .laenge = {10, 30, 10}, .ecke = {95, -5, -10}, .erster = 10001},
      streifen{.typ = "C3D20", .teile = {20, 2, 1}, .laenge = {110, 20, 0.5}};
  const auto knoten = [&](bool alle) {
    return streifen.knoten([=](const Stelle& s) { return s[2] == 0 && (alle || s[0] == 0); });
  };
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(stahl + schalennetz(streifen) + "*SHELL SECTION, ELSET=B, MATERIAL=M\n0.5\n" + block.netz("E") +
                         "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NSET, NSET=MITTE\n" + knoten(false) + "*NSET, NSET=STREIFEN\n" +
                         knoten(true) + "*NSET, NSET=OBEN\n" + block.ebene(2, 2) + "*NSET, NSET=BODEN\n" + block.ebene(2, 0) +
                         "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*CONTACT, NAME=K\nSTREIFEN, OBEN\n*STEP\n"
                         "*PARAMETER, NONLINEAR STRAIN, ITERATION=60\n*STATIC\n0.1, 1.\n*BOUNDARY\nBODEN, 1, 3\nMITTE, 1, 2\n"
                         "MITTE, 4, 6\n*CLOAD, AMPLITUDE=A\nMITTE, 3, -0.8\n*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG, 9).at(streifen.nummer({0, 2, 0}))[2], -40.3, 1);
}

// A block of one element on another one, pressed beside its middle: it stands as long as the load is above its face, at last
// on its edge or corner alone.
TEST(Kantenkontakt, BlockWirdAnDerSeiteGedrueckt) {
  struct Fall {
    double x, y;  // of the load, from the middle; 1 is the edge
    bool steht;
  };
  for (const Fall& f : std::vector<Fall>{{0, 0, true}, {0.5, 0, true}, {0.9, 0, true}, {0.8, 0.8, true}, {1.2, 0, false}}) {
    SCOPED_TRACE(testing::Message() << f.x << " " << f.y);
    const Quader unten{.typ = "C3D20", .teile = {2, 2, 1}, .laenge = {4, 4, 2}, .ecke = {-2, -2, -2}, .erster = 1001},
        oben{.typ = "C3D20", .teile = {1, 1, 1}, .laenge = {2, 2, 2}, .ecke = {-1, -1, 0}};
    std::ostringstream last;
    for (const int x : {0, 2})
      for (const int y : {0, 2})
        last << oben.nummer({x, y, 2}) << ", 3, " << -100 * (1 + (x - 1) * f.x) * (1 + (y - 1) * f.y) << "\n";
    Lauf lauf;
    const int status =
        lauf.rechnen(stahl + unten.netz("E") + oben.netz("E") + "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NSET, NSET=SOHLE\n" +
                     oben.ebene(2, 0) + "*NSET, NSET=OBEN\n" + unten.ebene(2, 2) + "*NSET, NSET=BODEN\n" + unten.ebene(2, 0) +
                     "*CONTACT, NAME=K\nSOHLE, OBEN\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nSOHLE, 1, 2\n"
                     "BODEN, 1, 3\n*CLOAD\n" +
                     last.str() + "*NODE FILE\nRF\n*END STEP\n");
    EXPECT_EQ(status == 0, f.steht) << lauf.protokoll;
    if (f.steht) {
      EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), 400, 0.1);
    }
  }
}

// A roller of ten elements around touches its plate with the middle of one, whose corners are 0.5 above it.
TEST(Kantenkontakt, WalzeBeruehrtMittenImElement) {
  constexpr int teile = 10;
  const Quader platte{.typ = "C3D20", .teile = {4, 1, 2}, .laenge = {24, 10, 8}, .ecke = {-12, 0, -8}, .erster = 10001},
      walze{.typ = "C3D20",
            .teile = {2, teile, 1},
            .form =
                [](const Stelle&s) {
                  const double r = 4 + 1.5 * s[0], winkel = M_PI * (s[1] + 1) / teile;
                  return std::array{-r * std::sin(winkel), 5. * s[2], 10 - r * std::cos(winkel)};
                },
            .ring = true};
  for (const char* paar : {"W, P", "P, W"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(stahl + platte.netz("E") + walze.netz("E") + "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NSET, NSET=P\n" +
                           platte.alle() + "*NSET, NSET=W\n" + walze.alle() + "*NSET, NSET=BODEN\n" + platte.ebene(2, 0) +
                           "*NSET, NSET=INNEN\n" + walze.ebene(0, 0) + "*CONTACT, NAME=K\n" + paar +
                           "\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nINNEN, 1, 2\n*CLOAD\n"
                           "INNEN, 3, -20.\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(walze.nummer({0, 19, 0}))[2], -0.003, 0.001) << paar;
  }
}

// Two plates lie flush on each other, held at the same end. Turned in space, rounding gives held nodes tiny shares of free ones.
TEST(Kantenkontakt, GehalteneKnotenDrueckenNicht) {
  for (const double winkel : {0.3, 0.7, 1.1, 2.}) {
    const auto platte = [=](const std::string& typ, std::array<int, 3> teile, int lage) {
      return Quader{.typ = typ, .teile = teile, .erster = 1 + 1000 * lage, .form = [=](const Stelle& s) {
                      const double x = 30. * s[0] / teile[0], y = 15. * s[1] / teile[1], z = 4. * s[2] + 8 * lage;
                      const double c = std::cos(winkel), q = std::sin(winkel);
                      return std::array{c * x - q * y, c * (q * x + c * y) - q * z, q * (q * x + c * y) + c * z};
                    }};
    };
    const Quader unten = platte("C3D8R", {5, 2, 1}, 0), oben = platte("C3D10", {4, 3, 1}, 1);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(stahl + unten.netz("E") + oben.netz("E") + "*SOLID SECTION, ELSET=E, MATERIAL=M\n*NSET, NSET=FEST\n" +
                           unten.ebene(0, 0) + oben.ebene(0, 0) + "*NSET, NSET=U\n" + unten.ebene(2, 2) + "*NSET, NSET=O\n" +
                           oben.ebene(2, 0) +
                           "*CONTACT, NAME=K\nO, U\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n"
                           "*BOUNDARY\nFEST, 1, 3\n*DLOAD\n" +
                           oben.druck_von_oben(5) + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << winkel << lauf.protokoll;
  }
}
