// Whole runs of a bar of unit cubes along x: E = 210000, nu = 0, A = 1. Every figure is read twice, from the result file
// and from the run log.
#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>

#include "laeufe/lauf.h"

using namespace korvex;

namespace {

struct Balkenlauf : Lauf {
  // Elements of length `laenge`; nodes 10 x + 1 to 10 x + 4 at each end of a cube; sets LINKS, RECHTS, KNOTEN, KOERPER.
  int rechnen(int elemente, double laenge, const std::string& schritt) {
    std::ostringstream deck;
    deck << "*NODE\n";
    for (int x = 0; x <= elemente; ++x)
      for (int i = 0; i < 4; ++i)
        deck << 10 * x + i + 1 << ", " << laenge * x << ", " << (i == 1 || i == 2) << ", " << (i > 1) << "\n";
    deck << "*ELEMENT, TYPE=C3D8, ELSET=ALLE\n";
    for (int e = 0; e < elemente; ++e) {
      deck << e + 1;
      for (int i = 0; i < 8; ++i) deck << ", " << 10 * (e + i / 4) + i % 4 + 1;
      deck << "\n";
    }
    const auto ecken = [&](int x) {
      for (int i = 1; i <= 4; ++i) deck << 10 * x + i << (i < 4 ? ", " : "\n");
    };
    deck << "*NSET, NSET=LINKS\n";
    ecken(0);
    deck << "*NSET, NSET=RECHTS\n";
    ecken(elemente);
    deck << "*NSET, NSET=KNOTEN\n";
    for (int x = 0; x <= elemente; ++x) ecken(x);
    deck << "*ELSET, ELSET=KOERPER\n";
    for (int e = 1; e <= elemente; ++e) deck << e << "\n";
    deck << "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n"
         << "*SOLID SECTION, ELSET=ALLE, MATERIAL=STAHL\n"
         << schritt << "*END STEP\n";
    return Lauf::rechnen(deck.str());
  }

  // First figure of every line of the log that begins so.
  std::vector<double> protokollwerte(const std::string& anfang) const {
    std::vector<double> werte;
    for (std::size_t i = protokoll.find(anfang); i != std::string::npos; i = protokoll.find(anfang, i + 1))
      werte.push_back(std::atof(protokoll.c_str() + i + anfang.size()));
    return werte;
  }
};

const std::string statisch = "*STEP\n*STATIC\n";
const std::string einspannung = "*BOUNDARY\nLINKS, 1, 3\n", zug = "*CLOAD\nRECHTS, 1, 25.\n";

}  // namespace

TEST(Ergebnisse, ZugstabStimmtInAllenGroessen) {
  Balkenlauf lauf;
  const std::string ausgabe =
      "*NODE FILE\nNS, U, RF\n*NODE FILE, NSET=LINKS\nRF\n*NODE PRINT\nRF\n"
      "*EL FILE, POSITION=CENTROIDAL\nS\n*EL FILE, POSITION=NODES\nS\n*EL FILE, POSITION=INTEGRATION POINTS\nS\n";
  ASSERT_EQ(lauf.rechnen(10, 1, statisch + einspannung + zug + ausgabe), 0) << lauf.protokoll;
  const auto u = lauf.zeilen(231);
  ASSERT_EQ(u.size(), 44u);
  EXPECT_NEAR(u.back().werte[0], 100. * 10 / 210000, 1e-8);
  for (int n = 0; n < 3; ++n) {
    const auto spannungen = lauf.zeilen(599, n);
    EXPECT_EQ(spannungen.size(), n == 0 ? 10u : 80u);
    for (const auto& s : spannungen) EXPECT_NEAR(s.werte[0], 100, 0.02);
  }
  for (const auto& s : lauf.zeilen(619)) EXPECT_NEAR(s.werte[0], 100, 0.02);
  EXPECT_NEAR(lauf.summe(251, 0, 0), -100, 1e-3);
  EXPECT_NEAR(lauf.summe(251, 0, 1), -100, 1e-3);
  EXPECT_EQ(lauf.zeilen(251, 0).front().werte, lauf.zeilen(251, 1).front().werte);
  EXPECT_EQ(lauf.protokollwerte("      Summe"), std::vector<double>{-100});
}

// Loads that act on the support itself count, and no step shows the reactions of the one before.
TEST(Ergebnisse, ReaktionenStehenInJedemSchrittImGleichgewicht) {
  const double gewicht = 7.85e-9 * 9810 * 10;
  struct {
    const char* name;
    int elemente;
    double laenge;
    std::string schritt;
    std::vector<double> summen;
    std::string set = "";
  } faelle[] = {
      {"own weight", 1, 10, statisch + einspannung + "*DLOAD\nKOERPER, GRAV, 9810., 0., 0.\n", {-gewicht}},
      {"ramp",
       3,
       1,
       "*AMPLITUDE, NAME=RAMPE\n0., 0., 1., 1.\n" + statisch + "0.25, 1.\n" + einspannung +
           "*CLOAD, AMPLITUDE=RAMPE\nRECHTS, 1, 25.\n",
       {-25, -50, -75, -100}},
      {"pulled by its support", 2, 1, statisch + einspannung + "*BOUNDARY\nRECHTS, 1, 1, 0.001\n", {-105}, ", NSET=LINKS"},
      {"iterations", 2, 1, "*STEP\n*PARAMETER, ITERATION=5\n*STATIC\n" + einspannung + zug, {-100}},
  };
  for (const auto& f : faelle) {
    Balkenlauf lauf;
    const std::string ausgabe = "*NODE FILE" + f.set + "\nRF\n*NODE PRINT" + f.set + "\nRF\n";
    ASSERT_EQ(lauf.rechnen(f.elemente, f.laenge, f.schritt + ausgabe), 0) << f.name << lauf.protokoll;
    const std::vector<double> protokoll = lauf.protokollwerte("      Summe");
    ASSERT_EQ(protokoll.size(), f.summen.size()) << f.name;
    for (std::size_t i = 0; i < f.summen.size(); ++i) {
      EXPECT_NEAR(lauf.summe(251, 0, static_cast<int>(i)) / f.summen[i], 1, 1e-5) << f.name;
      EXPECT_NEAR(protokoll[i] / f.summen[i], 1, 6e-3) << f.name;
    }
  }
}

// 5 N across the end of a bar of 40. The line below the sum tells by which moment it is clamped, about the middle of the clamped
// face; under large displacements with the lever of now. Nodes that carry nothing have no part in it.
TEST(Ergebnisse, ReaktionenHabenEinMoment) {
  const std::string schritt = einspannung + "*CLOAD\nRECHTS, 2, 1.25\n*NODE FILE\nU\n*NODE PRINT";
  const struct {
    std::string parameter, set;
    bool gross;
  } faelle[] = {{"", ", NSET=LINKS", false}, {"", "", false}, {"*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n", "", true}};
  for (const auto& f : faelle) {
    Balkenlauf lauf;
    ASSERT_EQ(lauf.rechnen(40, 1, "*STEP\n" + f.parameter + "*STATIC\n" + schritt + f.set + "\nRF\n"), 0) << lauf.protokoll;
    const std::vector<double> ende = lauf.werte(EB_VERSCHIEBUNG).at(401);
    const std::size_t zeile = lauf.protokoll.find("     Moment ");
    ASSERT_NE(zeile, std::string::npos) << lauf.protokoll;
    double moment[3] = {};
    char ort[40] = {};
    std::sscanf(lauf.protokoll.c_str() + zeile, " Moment %lf %lf %lf um (%39[^)]", moment, moment + 1, moment + 2, ort);
    EXPECT_NEAR(moment[2], -5 * (40 + (f.gross ? ende[0] : 0)), 0.6) << f.parameter << f.set;
    EXPECT_STREQ(ort, "0.0, 0.5, 0.5");
  }
  Balkenlauf ein_knoten;
  ASSERT_EQ(ein_knoten.rechnen(1, 1, statisch + einspannung + zug + "*NSET, NSET=EINER\n1\n*NODE PRINT, NSET=EINER\nRF\n"), 0);
  EXPECT_EQ(ein_knoten.anzahl("Summe"), 1);
  EXPECT_EQ(ein_knoten.anzahl("     Moment "), 0);
}

TEST(Ergebnisse, GehinderteWaermedehnungDruecktAufBeideEnden) {
  Balkenlauf lauf;
  ASSERT_EQ(lauf.rechnen(3, 1,
                         statisch + einspannung +
                             "*BOUNDARY\nRECHTS, 1, 3\n*TEMPERATURE\nKNOTEN, 100.\n"
                             "*NODE FILE, NSET=LINKS\nRF\n*NODE FILE, NSET=RECHTS\nRF\n"),
            0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.summe(251, 0, 0), 252, 1e-2);
  EXPECT_NEAR(lauf.summe(251, 0, 1), -252, 1e-2);
}

TEST(Ergebnisse, OhnePlatzFuerDieErgebnisdateiScheitertDerLauf) {
  Balkenlauf lauf;
  std::filesystem::create_directories(lauf.ordner / "teil.bof");  // a folder stands where the file should go
  EXPECT_NE(lauf.rechnen(1, 1, statisch + einspannung + zug + "*NODE FILE\nU\n"), 0);
  EXPECT_NE(lauf.protokoll.find("kann nicht geschrieben werden"), std::string::npos) << lauf.protokoll;
  EXPECT_EQ(lauf.protokoll.find("erfolgreich"), std::string::npos);
}
