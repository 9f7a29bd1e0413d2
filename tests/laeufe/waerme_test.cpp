// Heat conduction, compared with the exact solutions of a bar.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "laeufe/lauf.h"

namespace {

constexpr double pi = std::numbers::pi;

// A bar of n elements along x. Its nodes are in layers of equal x, whose first node is number layer * eckpunkte + 1.
struct Stange {
  std::string typ;
  int eckpunkte;  // nodes of a layer: 1 line, 2 surface, 4 solid
  double laenge;
  int n;

  std::string netz() const {
    static constexpr int folge[3][8] = {{0, 1}, {0, 2, 3, 1}, {0, 4, 5, 1, 2, 6, 7, 3}};
    const double h = laenge / n;
    std::string text = "*NODE\n";
    for (int i = 0; i <= n; ++i)
      for (int k = 0; k < eckpunkte; ++k)
        text += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", i * eckpunkte + k + 1, i * h, k % 2 * h, k / 2 * h);
    for (int i = 0; i < n; ++i) {
      text += "*ELEMENT, TYPE=" + typ + (2 * i < n ? ", ELSET=A\n" : ", ELSET=B\n") + std::to_string(i + 1);
      for (int k = 0; k < 2 * eckpunkte; ++k) text += ", " + std::to_string(i * eckpunkte + folge[eckpunkte / 2][k] + 1);
      text += "\n";
    }
    return text + mengen();
  }
  std::string mengen() const {
    return korvex::formatiert("*NSET, NSET=LINKS, GENERATE\n1, %i, 1\n*NSET, NSET=RECHTS, GENERATE\n%i, %i, 1\n", eckpunkte,
                              n * eckpunkte + 1, (n + 1) * eckpunkte);
  }
  std::string querschnitte(const std::string& physik, const std::string& a = "M", const std::string& b = "M") const {
    const std::string art = eckpunkte == 2 ? "*SHELL" : "*SOLID", wert = eckpunkte == 4 ? "" : "0.5\n";
    return art + " SECTION, ELSET=A, MATERIAL=" + a + "\n" + wert + art + " SECTION, ELSET=B, MATERIAL=" + b + "\n" + wert +
           "*SECTION PHYSICS, TYPE=" + physik + "\nA, B\n";
  }
};

// One more element that shares no node with the bar: from x on, 10 long.
std::string klotz(double x, double dicke) {
  std::string text = "*NODE\n";
  for (int k = 0; k < 8; ++k)
    text += korvex::formatiert("%i, %.1f, %.1f, %.1f\n", 101 + k, k % 4 % 3 ? x + 10 : x, k % 4 / 2 * dicke, k / 4 * dicke);
  return text + "*ELEMENT, TYPE=C3D8, ELSET=Z\n101, 101, 102, 103, 104, 105, 106, 107, 108\n";
}

const std::string stahl = "*MATERIAL, NAME=M\n*CONDUCTIVITY\n35.\n*SPECIFIC HEAT\n440.5\n*DENSITY\n7200.\n";
const std::string ausgabe = "*NODE FILE, FREQUENCY=100000\nNT\n*END STEP\n";

}  // namespace

TEST(Waerme, GeradesProfil) {
  for (const Stange& s : {Stange{"T3D2", 1, 10, 10}, Stange{"S4", 2, 10, 10}, Stange{"C3D8", 4, 10, 10}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(s.netz() + "*MATERIAL, NAME=M\n*CONDUCTIVITY\n50.\n" + s.querschnitte("TEMPERATURE") +
                           "*STEP\n*STATIC\n*TEMPERATURE\nLINKS, 0.\nRECHTS, 100.\n" + ausgabe),
              0)
        << s.typ << lauf.protokoll;
    const auto T = lauf.werte(korvex::EB_TEMPERATUR);
    ASSERT_EQ(T.size(), static_cast<std::size_t>(11 * s.eckpunkte)) << s.typ;
    for (const auto& [knoten, werte] : T) EXPECT_NEAR(werte[0], (knoten - 1) / s.eckpunkte * 10, 1e-4) << s.typ << knoten;
  }
}

// There is no history of a temperature: who asks for one is told so, and a node that also moves has its displacements.
TEST(Waerme, BeobachteterKnoten) {
  const Stange s{"C3D8", 4, 10, 2};
  for (const bool bewegt : {false, true}) {
    Lauf lauf;
    const std::string lager = bewegt ? "*BOUNDARY\nLINKS, 1, 3, 0.\n" : "";
    ASSERT_EQ(lauf.rechnen(s.netz() + "*MATERIAL, NAME=M\n*CONDUCTIVITY\n50.\n*ELASTIC\n210000., 0.3\n" +
                           s.querschnitte(bewegt ? "STRUCTURE AND TEMPERATURE" : "TEMPERATURE") + "*STEP\n*STATIC\n" + lager +
                           "*TEMPERATURE\nLINKS, 0.\nRECHTS, 100.\n*OBSERVATION, NODE=5, TYPE=DISP\n" + ausgabe),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Der Knoten > 5 < leitet nur Waerme"), bewegt ? 0 : 1) << lauf.protokoll;
    EXPECT_EQ(std::filesystem::exists(lauf.ordner / "OBSERVATION_NODE5_Verschiebung.dat"), bewegt);
  }
}

// The bar is free to grow: u = alpha * integral of T, and no stress.
TEST(Waerme, FreieWaermedehnung) {
  const Stange s{"C3D8", 4, 10, 10};
  const std::string deck =
      s.netz() + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50.\n" +
      s.querschnitte("STRUCTURE AND TEMPERATURE") +
      "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 1, 1\n2, 3, 3\n3, 1, 1\n*TEMPERATURE\nLINKS, 0.\nRECHTS, 100.\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=5\n" + deck + "*NODE FILE\nNT, U, NS\n*END STEP\n"), 0) << lauf.protokoll;
  const auto T = lauf.werte(korvex::EB_TEMPERATUR), u = lauf.werte(korvex::EB_VERSCHIEBUNG);
  for (int i = 0; i <= 10; ++i) EXPECT_NEAR(T.at(4 * i + 1)[0], 10 * i, 1e-4);
  const double mitte = (u.at(41)[0] + u.at(42)[0] + u.at(43)[0] + u.at(44)[0]) / 4;
  EXPECT_NEAR(mitte, 1.2e-5 * 50 * 10, 1e-3 * 1.2e-5 * 50 * 10);
  EXPECT_EQ(lauf.anzahl("WARNUNG"), 0) << lauf.protokoll;
  ASSERT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("Waermedehnung"), 2) << lauf.protokoll;
}

// Rubber grows like steel, and presses against a wall. Between two, what heat stretches by b is left with the stretch 1 / b and
// has b^2 of its cross-section. Almost all of its volume stays: 2 C10 (1 / b - b^2) by area.
TEST(Waerme, GummiDehntSichAus) {
  const double b = 1 + 2e-4 * 100, druck = b * b * 2 * 0.5 * (1 / b - b * b);
  for (const Stange& s : {Stange{"T3D2", 1, 10, 4}, Stange{"C3D8", 4, 10, 4}, Stange{"C3D8R", 4, 10, 4}})
    for (const bool wand : {false, true}) {
      const double flaeche = s.eckpunkte == 1 ? 0.5 : 2.5 * 2.5;
      const std::string seitlich = s.eckpunkte == 1 ? "ALLE, 2, 3\n" : "1, 2, 3\n2, 3, 3\n";
      Lauf lauf;
      ASSERT_EQ(
          lauf.rechnen("*PARAMETER, ITERATION=20\n" + s.netz() + "*NSET, NSET=ALLE, GENERATE\n1, " +
                       std::to_string(5 * s.eckpunkte) + ", 1\n*MATERIAL, NAME=M\n*HYPERELASTIC, NEO HOOKE\n0.5, 1e-4\n" +
                       "*EXPANSION\n2e-4\n" + s.querschnitte("STRUCTURE") + "*STEP\n*STATIC\n*BOUNDARY\nLINKS, 1, 1\n" +
                       seitlich + (wand ? "RECHTS, 1, 1\n" : "") + "*TEMPERATURE\nALLE, 100.\n*NODE FILE\nU, RF\n*END STEP\n"),
          0)
          << lauf.protokoll;
      double kraft = 0;
      for (int k = 1; k <= s.eckpunkte; ++k) kraft += lauf.werte(korvex::EB_REAKTIONSKRAFT)[k][0];
      EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG)[5 * s.eckpunkte][0], wand ? 0 : 0.2, 1e-4) << s.typ;
      EXPECT_NEAR(kraft / flaeche, wand ? -druck : 0, 1e-3 * std::abs(druck)) << s.typ;
    }
}

// Its end is suddenly hot, and the bar grows with the heat that comes in: without swinging about it, and free of stress.
TEST(Waerme, WaechstMitDerWaerme) {
  const Stange s{"C3D8", 4, 0.1, 10};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=10\n" + s.netz() + stahl + "*ELASTIC\n2e11, 0.\n*EXPANSION\n1.2e-5\n" +
                         s.querschnitte("STRUCTURE AND TEMPERATURE") +
                         "*STEP\n*DYNAMIC\n1., 5.\n*BOUNDARY\nLINKS, 1, 3\n*TEMPERATURE\nLINKS, 100.\n*NODE FILE\nNT, U\n"
                         "*END STEP\n"),
            0)
      << lauf.protokoll;
  for (int schritt = 0; schritt < 5; ++schritt) {
    const auto T = lauf.werte(korvex::EB_TEMPERATUR, schritt), u = lauf.werte(korvex::EB_VERSCHIEBUNG, schritt);
    double laenger = 0;
    for (int i = 0; i < s.n; ++i) laenger += 1.2e-5 * (T.at(4 * i + 1)[0] + T.at(4 * i + 5)[0]) / 2 * s.laenge / s.n;
    EXPECT_NEAR(u.at(4 * s.n + 1)[0], laenger, 0.01 * laenger) << schritt;
  }
}

// Heat flows through both with the same strength: 50 (T - 100) = 200 (0 - T) per half.
TEST(Waerme, StahlUndAluminium) {
  for (const Stange& s : {Stange{"T3D2", 1, 10, 10}, Stange{"C3D8", 4, 10, 10}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(s.netz() + "*MATERIAL, NAME=STAHL\n*CONDUCTIVITY\n50.\n*MATERIAL, NAME=ALU\n*CONDUCTIVITY\n200.\n" +
                           s.querschnitte("TEMPERATURE", "STAHL", "ALU") +
                           "*STEP\n*STATIC\n*TEMPERATURE\nLINKS, 100.\nRECHTS, 0.\n" + ausgabe),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_TEMPERATUR)[5 * s.eckpunkte + 1][0], 20, 1e-4) << s.typ;
  }
}

// k = 10 + 0.4 T between 0 and 100 degrees: 65.14 in the middle, where a single iteration knows only the k of the start.
TEST(Waerme, LeitetWarmBesser) {
  const Stange s{"C3D8", 4, 10, 10};
  const std::string deck = s.netz() + "*MATERIAL, NAME=M\n*CONDUCTIVITY\n10., 0.\n50., 100.\n" + s.querschnitte("TEMPERATURE") +
                           "*STEP\n*STATIC\n*TEMPERATURE\nLINKS, 0.\nRECHTS, 100.\n" + ausgabe;
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=20\n" + deck), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(korvex::EB_TEMPERATUR)[21][0], 65.14, 0.01);
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("haengt von der Temperatur ab"), 2) << lauf.protokoll;
}

// Fibres at 30 degrees to a plate's edge lead the heat askew, whether it is a shell or a solid.
TEST(Waerme, LaengsDerFaser) {
  constexpr int n = 6;
  std::map<int, std::vector<double>> schale;
  for (const int schichten : {1, 2}) {  // of nodes
    std::string knoten = "*NODE\n", elemente = "*ELEMENT, ELSET=A, TYPE=", rand = "*TEMPERATURE\n";
    elemente += schichten == 1 ? "S4\n" : "C3D8\n";
    const auto nummer = [](int i, int j, int k) { return 1 + i + (n + 1) * (j + (n + 1) * k); };
    for (int k = 0; k < schichten; ++k)
      for (int j = 0; j <= n; ++j)
        for (int i = 0; i <= n; ++i) {
          knoten += korvex::formatiert("%i, %i., %i., %i.\n", nummer(i, j, k), i, j, k);
          if (i % n == 0) rand += korvex::formatiert("%i, %i.\n", nummer(i, j, k), i ? 100 : 0);
        }
    for (int j = 0; j < n; ++j)
      for (int i = 0; i < n; ++i) {
        elemente += std::to_string(nummer(i, j, 0));
        for (int k = 0; k < schichten; ++k)
          for (const auto& [a, b] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
            elemente += ", " + std::to_string(nummer(i + a, j + b, k));
        elemente += "\n";
      }
    const std::string art = schichten == 1 ? "*SHELL" : "*SOLID";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(knoten + elemente +
                           "*ORIENTATION, NAME=FASER\n0.866025404, 0.5, 0., -0.5, 0.866025404, 0.\n*MATERIAL, NAME=M\n"
                           "*CONDUCTIVITY, TYPE=ORTHO\n50., 5., 1.\n" +
                           art + " SECTION, ELSET=A, MATERIAL=M, ORIENTATION=FASER\n" + (schichten == 1 ? "1.\n" : "") +
                           "*SECTION PHYSICS, TYPE=TEMPERATURE\nA\n*STEP\n*STATIC\n" + rand + ausgabe),
              0)
        << lauf.protokoll;
    const auto T = lauf.werte(korvex::EB_TEMPERATUR);
    if (schichten == 1) schale = T;
    for (const auto& [k, werte] : schale) EXPECT_NEAR(T.at(k)[0], werte[0], 1e-3) << k;
  }
  EXPECT_GT(std::abs(schale[1 + n / 2][0] - 50), 10) << "in the middle of an edge, where it would be 50 without fibres";
}

// One end at 0, the other at 100 sin(pi t / 40): 36.60 at x = 0.08 and t = 32.
TEST(Waerme, SchwingendesEnde) {
  const Stange s{"T3D2", 1, 0.1, 80};
  const auto temperatur = [&](double dt) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen("*PARAMETER, BDF2\n" + s.netz() + stahl + s.querschnitte("TEMPERATURE") +
                           "*AMPLITUDE, NAME=SINUS, DEFINITION=PERIODIC\n1, 0.0785398163, 0., 0.\n0., 1.\n*STEP\n*DYNAMIC\n" +
                           korvex::formatiert("%.4f", dt) +
                           ", 32.\n*TEMPERATURE\nLINKS, 0.\n*TEMPERATURE, AMPLITUDE=SINUS\nRECHTS, 100.\n" + ausgabe),
              0)
        << lauf.protokoll;
    return lauf.werte(korvex::EB_TEMPERATUR)[65][0];
  };
  for (const double dt : {1., 0.4, 0.1}) EXPECT_NEAR(temperatur(dt), 36.60, 0.1) << dt;
}

// A sine decays as exp(-a pi^2 t / L^2); the error halves with the step. The start comes from the file of another run.
TEST(Waerme, AbklingenderSinus) {
  const Stange s{"T3D2", 1, 0.1, 160};
  const std::string modell = s.netz() + stahl + s.querschnitte("TEMPERATURE");
  std::string profil;
  for (int i = 0; i <= s.n; ++i) profil += korvex::formatiert("%i, %.6f\n", i + 1, 100 * std::sin(pi * i / s.n));
  Lauf start;
  ASSERT_EQ(start.rechnen(modell + "*STEP\n*STATIC\n*TEMPERATURE\n" + profil + ausgabe), 0) << start.protokoll;
  const double exakt = 100 * std::exp(-35 / (440.5 * 7200) * pi * pi / 0.01 * 40);
  double fehler[3];
  for (int i = 0; i < 3; ++i) {
    Lauf lauf;
    std::filesystem::copy(start.ordner / "teil.bof", lauf.ordner / "vorher.bof");
    ASSERT_EQ(lauf.rechnen(modell + "*STEP\n*RESTART, FILE=vorher.bof\n*DYNAMIC\n" + korvex::formatiert("%.4f", 2. / (1 << i)) +
                           ", 40.\n*TEMPERATURE\nLINKS, 0.\nRECHTS, 0.\n" + ausgabe),
              0)
        << lauf.protokoll;
    fehler[i] = lauf.werte(korvex::EB_TEMPERATUR)[81][0] - exakt;
  }
  EXPECT_LT(std::abs(fehler[2]), 0.02 * exakt);
  for (int i = 0; i < 2; ++i) EXPECT_NEAR(fehler[i] / fehler[i + 1], 2, 0.1);
}

// Two halves that only a tie joins, one with twice as many elements across: the profile has no step. Held by nothing but the
// other end, a rigid coupling does the same.
TEST(Waerme, UeberNaehte) {
  const auto halb = [](double x0, int n, int erster) {
    std::string knoten = "*NODE\n", elemente;
    const auto nummer = [=](int i, int j, int k) { return erster + i + 5 * (j + (n + 1) * k); };
    for (int k = 0; k <= n; ++k)
      for (int j = 0; j <= n; ++j)
        for (int i = 0; i <= 4; ++i) {
          knoten += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", nummer(i, j, k), x0 + i, 2. * j / n, 2. * k / n);
          if (i == 4 || j == n || k == n) continue;
          elemente += std::to_string(nummer(i, j, k));
          for (const auto& [a, b, c] :
               {std::array{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}})
            elemente += ", " + std::to_string(nummer(i + a, j + b, k + c));
          elemente += "\n";
        }
    return knoten + "*ELEMENT, TYPE=C3D8, ELSET=" + (x0 == 0 ? "A\n" : "B\n") + elemente;
  };
  const auto ende = [](const char* name, int n, int erster, int i) {
    std::string set = std::string("*NSET, NSET=") + name + "\n";
    for (int k = 0; k < (n + 1) * (n + 1); ++k) set += std::to_string(erster + i + 5 * k) + ",\n";
    return set;
  };
  const std::string modell = halb(0, 1, 1) + halb(4, 2, 101) + ende("LINKS", 1, 1, 0) + ende("SL", 2, 101, 0) +
                             ende("RECHTS", 2, 101, 4) + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*CONDUCTIVITY\n50.\n" +
                             "*SOLID SECTION, ELSET=A, MATERIAL=M\n*SOLID SECTION, ELSET=B, MATERIAL=M\n";
  const std::string naht =
      "*ELSET, ELSET=E\n4\n*SURFACE, NAME=FM\nE, S4\n*SURFACE, NAME=FS, TYPE=NODE\nSL\n*TIE, NAME=T\nFS, FM\n";
  const std::string fest = ende("SM", 1, 1, 4) + "*CONTACT, NAME=K, FIXED\nSL, SM\n";
  const std::string starr =
      "*SURFACE, NAME=FS, TYPE=NODE\n101\n106\n111\n116\n121\n126\n131\n136\n141\n"
      "*COUPLING, CONSTRAINT NAME=C, REF NODE=5, SURFACE=FS\n*KINEMATIC\n1, 3\n";
  for (const std::string physik : {"TEMPERATURE", "STRUCTURE AND TEMPERATURE"})
    for (const std::string& verbindung : {naht, fest, starr}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(modell + "*SECTION PHYSICS, TYPE=" + physik + "\nA, B\n" + verbindung +
                             "*STEP\n*STATIC\n*BOUNDARY\nLINKS, 1, 3\n*TEMPERATURE\nLINKS, 0.\n" +
                             (verbindung != starr ? "RECHTS, 80.\n" : "") + ausgabe),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("gelangt keine Waerme"), 0) << lauf.protokoll;
      const auto T = lauf.werte(korvex::EB_TEMPERATUR);
      for (const auto& [k, t] : T) {
        const int i = (k > 100 ? k - 101 : k - 1) % 5 + (k > 100 ? 4 : 0);
        EXPECT_NEAR(t[0], verbindung != starr ? 10 * i : 0, 1e-3) << physik << k;
      }
    }
}

// Copper behind foam, and held beside that alone: it gets as warm, though it has 150 nodes that could keep it cold. What doesn't
// conduct at all leaves it as it was.
TEST(Waerme, HinterSchaum) {
  const Stange s{"T3D2", 1, 30, 300};
  const std::string kupfer = "*MATERIAL, NAME=CU\n*CONDUCTIVITY\n400.\n*MATERIAL, NAME=SCHAUM\n*CONDUCTIVITY\n";
  for (const bool dicht : {false, true})
    for (const char* loeser : {"DIRECT", "ILU"}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(s.netz() + kupfer + (dicht ? "0.\n" : "0.03\n") + s.querschnitte("TEMPERATURE", "SCHAUM", "CU") +
                             "*PARAMETER, CG-ITERATION=5000, PRECONDITIONING=" + loeser +
                             "\n*STEP\n*STATIC\n*TEMPERATURE\nLINKS, 100.\n" + ausgabe),
                0)
          << lauf.protokoll;
      EXPECT_NEAR(lauf.werte(korvex::EB_TEMPERATUR).at(301)[0], dicht ? 0 : 100, 0.01) << loeser;
      EXPECT_EQ(lauf.anzahl("gelangt keine Waerme"), dicht) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), dicht) << lauf.protokoll;
    }
}

// A run has its own order of nodes: what holds the cold block may not hold the warm bar, which would leave the block loose.
TEST(Waerme, NebenEinemKaltenTeil) {
  const Stange s{"C3D8", 4, 20, 20};
  Lauf lauf;
  EXPECT_EQ(
      lauf.rechnen(s.netz() + klotz(30, 5) + stahl + "*SOLID SECTION, ELSET=Z, MATERIAL=M\n" + s.querschnitte("TEMPERATURE") +
                   "*SECTION PHYSICS, TYPE=TEMPERATURE\nZ\n*STEP\n*STATIC\n*TEMPERATURE\nLINKS, 100.\n" + ausgabe),
      0);
  EXPECT_NEAR(lauf.werte(korvex::EB_TEMPERATUR).at(84)[0], 100, 1e-3);
  EXPECT_EQ(lauf.anzahl("gelangt keine Waerme, er behaelt die Temperatur 0:\n zuerst am Knoten > 101 <"), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("kann sich frei bewegen"), 0) << lauf.protokoll;
}

// Heat that goes along layers alone: one of them is told its temperature, nobody asks for the others.
TEST(Waerme, NurEntlangDerLagen) {
  const Stange s{"C3D8", 4, 10, 4};
  for (const char* loeser : {"DIRECT", "ILU"}) {
    Lauf lauf;
    EXPECT_EQ(
        lauf.rechnen(s.netz() + "*MATERIAL, NAME=M\n*CONDUCTIVITY, TYPE=ORTHO\n50., 50., 0.\n" + s.querschnitte("TEMPERATURE") +
                     "*PARAMETER, PRECONDITIONING=" + loeser + "\n*STEP\n*STATIC\n*TEMPERATURE\n1, 80.\n2, 80.\n" + ausgabe),
        0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_TEMPERATUR).at(17)[0], 80, 0.01) << loeser;
  }
}

// Two bars in a row that share no node: the second one is as warm as what it is joined to, or has to be told.
TEST(Waerme, KalterTeil) {
  const Stange s{"C3D8", 4, 10, 4};
  const std::string zweite = klotz(20, 1) + "*SOLID SECTION, ELSET=Z, MATERIAL=M\n*SECTION PHYSICS, TYPE=TEMPERATURE\nZ\n";
  const struct {
    const char *verbindung, *schritt;
    int warnungen;
  } faelle[] = {
      {"", "*STATIC\n*TEMPERATURE\n1, 80.\n", 1},
      {"", "*STATIC\n*TEMPERATURE\n1, 80.\n107, 0.\n", 0},
      {"*EQUATION\n2\n101, 1, 1., 1, 1, -1.\n", "*STATIC\n*TEMPERATURE\n1, 80.\n", 0},
      {"", "*DYNAMIC\n1., 1.\n*TEMPERATURE\n1, 80.\n", 1},
      {"", "*RESTART, FILE=vorher.bof\n*DYNAMIC\n1., 1.\n*TEMPERATURE\n1, 80.\n", 0},  // it goes on with what it had
  };
  Lauf lauf;
  for (const auto& fall : faelle) {
    EXPECT_EQ(lauf.rechnen(s.netz() + "*MATERIAL, NAME=M\n*CONDUCTIVITY\n50.\n*SPECIFIC HEAT\n5e8\n*DENSITY\n8e-9\n" +
                           s.querschnitte("TEMPERATURE") + zweite + fall.verbindung + "*STEP\n" + fall.schritt + ausgabe),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("gelangt keine Waerme, er behaelt die Temperatur 0:\n zuerst am Knoten > 101 <"), fall.warnungen)
        << lauf.protokoll;
    std::filesystem::rename(lauf.ordner / "teil.bof", lauf.ordner / "vorher.bof");
  }
}

// A part that stretches and has no temperature stays at 0. Where heat is computed, that is an oversight, glued or not. Where
// temperatures are given, one bolt may be warm on purpose.
TEST(Waerme, VergesseneTeile) {
  const Stange s{"C3D8", 4, 10, 4};
  const std::string zweite = klotz(10, 2.5) + "*NSET, NSET=ANFANG\n101, 104, 105, 108\n*SOLID SECTION, ELSET=Z, MATERIAL=M\n";
  const struct {
    const char *physik, *klebung, *temperatur;
    int warnungen;
  } faelle[] = {
      {"STRUCTURE AND TEMPERATURE", "*CONTACT, NAME=J, FIXED\nRECHTS, ANFANG\n", "LINKS, 80.\n", 1},
      {"STRUCTURE AND TEMPERATURE", "", "LINKS, 80.\n", 1},
      {"STRUCTURE AND TEMPERATURE", "", "LINKS, 80.\nZ, 0.\n", 0},
      {"STRUCTURE", "*CONTACT, NAME=J, FIXED\nRECHTS, ANFANG\n", "AB, 80.\n", 0},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(s.netz() + "*NSET, NSET=AB, GENERATE\n1, 20, 1\n*NSET, NSET=Z, GENERATE\n101, 108, 1\n" + stahl +
                           "*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n" + s.querschnitte(fall.physik) + zweite + fall.klebung +
                           "*BOUNDARY\nAB, 1, 3, 0.\nZ, 1, 3, 0.\n*PARAMETER, ITERATION=3\n*STEP\n*STATIC\n*TEMPERATURE\n" +
                           fall.temperatur + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("sie zaehlen mit 0\n (101 ist der erste von 8)"), fall.warnungen) << lauf.protokoll;
  }
}

TEST(Waerme, StationaerOhneTemperatur) {
  const Stange s{"C3D8", 4, 10, 10};
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(s.netz() + "*MATERIAL, NAME=M\n*CONDUCTIVITY\n50.\n" + s.querschnitte("TEMPERATURE") +
                         "*STEP\n*STATIC\n" + ausgabe),
            1);
  EXPECT_EQ(lauf.anzahl("braucht mindestens eine vorgegebene Temperatur"), 1) << lauf.protokoll;
}

// Elements whose strain is the same everywhere follow the mean temperature freely: no corner of theirs is under stress.
TEST(Waerme, FreiesElementMitEinemWarmenKnoten) {
  const struct {
    const char *element, *lager;
  } faelle[] = {
      {"C3D4, ELSET=V\n1, 1, 2, 3, 4\n*SOLID SECTION, ELSET=V, MATERIAL=M\n", "1, 1, 3\n2, 2, 3\n3, 3, 3\n"},
      {"S3, ELSET=V\n1, 1, 2, 3\n*SHELL SECTION, ELSET=V, MATERIAL=M\n0.1\n", "1, 1, 6\n2, 2, 3\n"},
  };
  for (const auto& [element, stuetzen] : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(
                  std::string("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1e-5\n*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n"
                              "3, 0., 1., 0.\n4, 0., 0., 1.\n*ELEMENT, TYPE=") +
                  element + "*STEP\n*STATIC\n*BOUNDARY\n" + stuetzen + "*TEMPERATURE\n2, 100.\n*NODE FILE\nU, NS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_GT(lauf.werte(korvex::EB_VERSCHIEBUNG).at(2)[0], 2e-4);
    for (const auto& [knoten, spannung] : lauf.werte(korvex::EB_KNOTENSPANNUNG))
      for (const double s : spannung) EXPECT_NEAR(s, 0, 0.01) << element << knoten;
  }
}
