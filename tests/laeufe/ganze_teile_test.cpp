// Contacts whose sets hold the whole parts: these touch where the touching faces alone do.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

struct Bau {
  const char* name;
  std::vector<Quader> teile;
  std::vector<std::pair<std::vector<int>, std::vector<int>>> fugen;  // upper and lower parts, by their place in `teile`
  int getragene = 1;                                                 // the first part that nothing holds from below

  // Whole parts, or the planes where they touch.
  std::string deck(bool ganz) const {
    std::string text, kontakte, lager, last;
    const auto menge = [&](const std::string& set, const std::vector<int>& wer, bool unterseite) {
      text += "*NSET, NSET=" + set + "\n";
      for (const int t : wer) text += ganz ? teile[t].alle() : teile[t].ebene(2, unterseite ? 0 : 2 * teile[t].teile[2]);
    };
    for (const Quader& t : teile) text += t.netz("E");
    for (std::size_t f = 0; f < fugen.size(); ++f) {
      const std::string nummer = std::to_string(f);
      menge("O" + nummer, fugen[f].first, true);
      menge("U" + nummer, fugen[f].second, false);
      kontakte += "*CONTACT, NAME=K" + nummer + "\nO" + nummer + ", U" + nummer + "\n";
    }
    text += "*NSET, NSET=BODEN\n";
    for (int t = 0; t < getragene; ++t) text += teile[t].ebene(2, 0);
    text += "*NSET, NSET=SEITE\n";
    for (std::size_t t = getragene; t < teile.size(); ++t) text += teile[t].ebene(0, 0);
    for (const int t : fugen.back().first) last += teile[t].druck_von_oben(5);
    return text + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n" + kontakte +
           "*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nSEITE, 1, 2\n*DLOAD\n" + last +
           "*NODE FILE\nU, RF\n*END STEP\n";
  }
};

double weitester_weg(const Lauf& lauf) {
  double weg = 0;
  for (const auto& [k, u] : lauf.werte(korvex::EB_VERSCHIEBUNG)) weg = std::max(weg, std::hypot(u[0], u[1], u[2]));
  return weg;
}

}  // namespace

TEST(GanzeTeile, BeruehrenWieIhreFlaechen) {
  const Bau faelle[] = {
      // The far side of a thin plate is nearer to many nodes than a face's diagonal.
      {"thin plates",
       {{.typ = "C3D8R", .teile = {7, 4, 1}, .laenge = {60, 30, 2}},
        {.typ = "C3D10", .teile = {4, 2, 1}, .laenge = {60, 30, 1}, .ecke = {0, 0, 2}, .erster = 10001},
        {.typ = "C3D8R", .teile = {5, 3, 1}, .laenge = {54, 27, 2}, .ecke = {3, 1, 3}, .erster = 20001}},
       {{{1}, {0}}, {{2}, {1}}}},
      // Those of the second pair lie on each other with a corner alone: no face is above the middle of the other one.
      {"two feet in one set",
       {{.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}},
        {.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {30, 0, 0}, .erster = 10001},
        {.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {0, 0, 10}, .erster = 20001},
        {.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {36, 6, 10}, .erster = 30001}},
       {{{2, 3}, {0, 1}}},
       2},
  };
  for (const Bau& bau : faelle) {
    SCOPED_TRACE(bau.name);
    Lauf ganz, flaechen;
    ASSERT_EQ(flaechen.rechnen(bau.deck(false)), 0) << flaechen.protokoll;
    ASSERT_EQ(ganz.rechnen(bau.deck(true)), 0) << ganz.protokoll;
    const double weg = weitester_weg(flaechen);
    EXPECT_LT(weg, 0.01);
    EXPECT_NEAR(weitester_weg(ganz), weg, 0.02 * weg);
  }
}

// It starts over the floor, where it doesn't see the wall, and is pressed against that on its way down.
//
//   ███ ↓
//          →  ▓▓▓
//   ▓▓▓▓▓▓▓▓▓▓▓▓▓
TEST(GanzeTeile, BlockKommtNebenDieWand) {
  const Quader boden{.typ = "C3D8R", .teile = {6, 2, 1}, .laenge = {30, 10, 5}, .ecke = {-30, 0, -5}},
      wand{.typ = "C3D8R", .teile = {1, 2, 6}, .laenge = {5, 10, 15}, .erster = 5001},
      block{.typ = "C3D8R", .teile = {4, 4, 4}, .laenge = {20, 10, 6}, .ecke = {-22, 0, 20}, .erster = 10001};
  double kraft[2] = {};
  for (const bool ganz : {false, true}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(boden.netz("E") + wand.netz("E") + block.netz("E") + "*NSET, NSET=W\n" +
                           (ganz ? boden.alle() + wand.alle() : wand.ebene(0, 0)) + "*NSET, NSET=B\n" +
                           (ganz ? block.alle() : block.ebene(0, 8)) + "*NSET, NSET=FEST\n" + boden.ebene(2, 0) +
                           wand.ebene(0, 2) + "*NSET, NSET=HAND\n" + block.ebene(0, 0) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                           "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*CONTACT, NAME=K\nB, W\n*STEP\n*PARAMETER, ITERATION=30\n"
                           "*STATIC\n0.1, 1.\n*BOUNDARY\nFEST, 1, 3\nHAND, 2, 2\n*BOUNDARY, AMPLITUDE=A\nHAND, 1, 1, 2.05\n"
                           "HAND, 3, 3, -19.5\n*NODE FILE\nU, RF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    const auto reaktionen = lauf.werte(korvex::EB_REAKTIONSKRAFT, 9);
    for (const auto& [k, r] : reaktionen)
      if (k > block.erster) kraft[ganz] += r[0];
  }
  EXPECT_GT(kraft[0], 10000);
  EXPECT_NEAR(kraft[1], kraft[0], 0.02 * kraft[0]);
}

// A bearing goes on beyond the chords of a coarse collar, whose side leans out a little. The nodes there touch the shoulder,
// which is as near as the side: that pushed them aside, and the collar moved five times as far.
//
//    collar ▓▓▓▓▓▓/
//           ▓▓▓▓▓▓|
//           ░░░░░░░o░░░ bearing
TEST(GanzeTeile, BundBeruehrtMitSeinerSchulter) {
  const auto rund = [](double radius, double winkel, double hoehe) {
    return std::array<double, 3>{radius * std::cos(winkel), radius * std::sin(winkel), hoehe};
  };
  const auto lagerform = [&](const Stelle& s) {
    return rund(s[0] < 2 ? 8 + 0.9 * s[0] : 3.6 + 3.1 * s[0], M_PI * s[1] / 10, 3 * s[2] - 6);
  };
  const auto bundform = [&](const Stelle& s) {  // its triangles are slanted
    return rund(8 + s[0] * (1 + s[2] / 16.), M_PI * s[1] / 6 - 0.05 * s[0], 1.5 * s[2]);
  };
  const Quader lager{.typ = "C3D10", .teile = {2, 10, 1}, .form = lagerform, .ring = true},
      bund{.typ = "C3D10", .teile = {1, 6, 1}, .erster = 10001, .form = bundform, .ring = true};
  double weg[2] = {};
  for (const bool ganz : {false, true}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(lager.netz("E") + bund.netz("E") + "*NSET, NSET=B\n" + (ganz ? bund.alle() : bund.ebene(2, 0)) +
                           "*NSET, NSET=L\n" + (ganz ? lager.alle() : lager.ebene(2, 2)) + "*NSET, NSET=FEST\n" +
                           lager.ebene(2, 0) + "*NSET, NSET=OBEN\n" + bund.ebene(2, 2) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                           "B, L\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nFEST, 1, 3\nOBEN, 1, 2\n*DLOAD\n" +
                           bund.druck_von_oben(20) + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    weg[ganz] = weitester_weg(lauf);
    EXPECT_EQ(lauf.anzahl("eckig vernetzt") + lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
  }
  EXPECT_NEAR(weg[1], weg[0], 0.02 * weg[0]);
}

// A node touches with each of its own surfaces: a sheet stands on its edge, flush with the floor's side or beside a wall, and a
// block in the corner touches both.
//
//    wall ▓│ sheet      ▓██ block      │ flush
//         ▓│            ▓██            │
//         ▓▓▓▓▓▓        ▓▓▓▓▓▓         ▓▓▓▓▓▓
struct Oberteil {
  const char* name;
  std::string netz, alle, unten, zur_wand, oben;  // the last ones are nodes
  bool mit_wand;
};

Oberteil block_in_der_ecke() {
  const Quader q{.typ = "C3D8R", .teile = {2, 4, 3}, .laenge = {10, 20, 15}, .ecke = {0, 5, 0}, .erster = 10001};
  return {"a block in the corner", q.netz("E"), q.alle(), q.ebene(2, 0), q.ebene(0, 0), q.ebene(2, 6), true};
}

Oberteil stehendes_blech(const char* name, double x, bool mit_wand) {
  constexpr int n = 4;
  Oberteil b = {name, "*NODE\n", "", "", "", "", mit_wand};
  for (int i = 0; i <= n; ++i)
    for (int j = 0; j <= n; ++j) {
      const std::string nummer = std::to_string(10001 + (n + 1) * i + j);
      b.netz += nummer + ", " + std::to_string(x) + ", " + std::to_string(5 + 5 * j) + ", " + std::to_string(5 * i) + "\n";
      for (std::string* menge : {&b.alle, &b.zur_wand, i == 0 ? &b.unten : nullptr, i == n ? &b.oben : nullptr})
        if (menge) *menge += nummer + ",\n";
    }
  b.netz += "*ELEMENT, TYPE=S4, ELSET=S\n";
  for (int i = 0; i < n; ++i)
    for (int j = 0; j < n; ++j) {
      b.netz += std::to_string(10001 + n * i + j);
      for (const int k : {0, 1, n + 2, n + 1}) b.netz += ", " + std::to_string(10001 + (n + 1) * i + j + k);
      b.netz += "\n";
    }
  b.netz += "*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n";
  return b;
}

TEST(GanzeTeile, BeruehrenMitJederIhrerFlaechen) {
  const Quader boden{.typ = "C3D8R", .teile = {4, 3, 1}, .laenge = {40, 30, 10}, .ecke = {0, 0, -10}},
      wand{.typ = "C3D8R", .teile = {1, 3, 2}, .laenge = {10, 30, 40}, .ecke = {-10, 0, -10}, .erster = 5001};
  for (const Oberteil& f :
       {stehendes_blech("a sheet beside the wall", 0, true), stehendes_blech("flush with the side of the floor", 0, false),
        stehendes_blech("in the middle of it", 12, false), block_in_der_ecke()}) {
    SCOPED_TRACE(f.name);
    double wege[2][2] = {};
    for (const bool ganz : {false, true}) {
      std::string kontakte = "*NSET, NSET=A\n" + (ganz ? f.alle : f.unten) + "*NSET, NSET=B\n" +
                             (ganz ? boden.alle() + (f.mit_wand ? wand.alle() : "") : boden.ebene(2, 2)) +
                             "*CONTACT, NAME=K\nA, B\n";
      if (!ganz && f.mit_wand)
        kontakte += "*NSET, NSET=C\n" + f.zur_wand + "*NSET, NSET=D\n" + wand.ebene(0, 2) + "*CONTACT, NAME=L\nC, D\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(boden.netz("E") + wand.netz("E") + f.netz + kontakte + "*NSET, NSET=FEST\n" + boden.ebene(2, 0) +
                             wand.ebene(0, 0) + "*NSET, NSET=OBEN\n" + f.oben +
                             "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                             "*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nFEST, 1, 3\nOBEN, 2, 2\n" +
                             (f.mit_wand ? "*CLOAD\nOBEN, 1, -20.\n" : "OBEN, 1, 1\n*CLOAD\n") +
                             "OBEN, 3, -200.\n*NODE FILE\nU\n*END STEP\n"),
                0)
          << lauf.protokoll;
      for (const auto& [k, u] : lauf.werte(korvex::EB_VERSCHIEBUNG))
        for (const int i : {0, 1})
          if (k > 10000) wege[ganz][i] = std::min(wege[ganz][i], static_cast<double>(u[2 * i]));
    }
    EXPECT_LT(wege[0][1], 0);
    EXPECT_GT(wege[0][1], -0.02);
    for (const int i : {0, 1}) EXPECT_NEAR(wege[1][i], wege[0][i], 0.05 * std::abs(wege[0][1]));
  }
}

// A tongue is thinner than the play in its slot, and is pushed up: its upper side touches the upper wall, which is farther away
// than the lower one.
TEST(GanzeTeile, FederInIhrerNut) {
  const Quader unten{.typ = "C3D8R", .teile = {3, 2, 1}, .laenge = {30, 20, 5}, .ecke = {0, 0, -5}},
      oben{.typ = "C3D8R", .teile = {3, 2, 1}, .laenge = {30, 20, 5}, .ecke = {0, 0, 5}, .erster = 5001},
      feder{.typ = "C3D8R", .teile = {8, 6, 1}, .laenge = {24, 16, 1}, .ecke = {3, 2, 0}, .erster = 10001};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + feder.netz("E") + "*NSET, NSET=NUT\n" + unten.alle() + oben.alle() +
                         "*NSET, NSET=FEDER\n" + feder.alle() + "*NSET, NSET=FEST\n" + unten.ebene(2, 0) + oben.ebene(2, 2) +
                         "*NSET, NSET=SEITE\n" + feder.ebene(0, 0) +
                         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                         "FEDER, NUT\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nFEST, 1, 3\nSEITE, 1, 2\n*CLOAD\n"
                         "FEDER, 3, 10.\n*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  for (const auto& [k, u] : lauf.werte(korvex::EB_VERSCHIEBUNG))
    if (k > feder.erster) {
      EXPECT_NEAR(u[2], 4, 0.01) << k;
    }
}

// The contact names the bottom of the lower block: the upper one must not sink to it in silence.
TEST(GanzeTeile, FalscheSeiteTraegtNicht) {
  const Quader unten{.typ = "C3D8", .teile = {3, 3, 2}, .laenge = {10, 10, 5}},
      oben{.typ = "C3D8", .teile = {4, 4, 2}, .laenge = {10, 10, 5}, .ecke = {0, 0, 5}, .erster = 10001};
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + "*NSET, NSET=BODEN\n" + unten.ebene(2, 0) + "*NSET, NSET=OBEN\n" +
                         oben.ebene(2, 0) + "*NSET, NSET=DECKEL\n" + oben.ebene(2, 4) +
                         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                         "OBEN, BODEN\n*STEP\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nDECKEL, 1, 2\n*DLOAD\n" +
                         oben.druck_von_oben(5) + "*NODE FILE\nU\n*END STEP\n"),
            1);
  EXPECT_GT(lauf.anzahl("nicht ausreichend gelagert"), 0) << lauf.protokoll;
}
