// Natural frequencies of parts whose modes are known.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <memory>
#include <numbers>

#include "formats/ergebnisverzeichnis.h"
#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/parameter.h"

namespace {

std::string stahl(double E = 210000, double rho = 7.85e-9) {
  std::ostringstream text;
  text << "*MATERIAL, NAME=M\n*ELASTIC\n" << E << ", 0.3\n*DENSITY\n" << rho << "\n";
  return text.str();
}

// A round beam, r = L / 100.
std::string rundbalken(double L, const std::string& schritt, int n = 40) {
  std::ostringstream deck;
  deck << "*NODE\n";
  for (int i = 0; i <= n; ++i) deck << i + 1 << ", " << L * i / n << ", 0., 0.\n";
  deck << "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= n; ++i) deck << i << ", " << i << ", " << i + 1 << "\n";
  deck << stahl() << "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n" << L / 100 << "\n0., 0., 1.\n";
  return deck.str() + "*STEP\n" + schritt + "*NODE FILE\nU\n*END STEP\n";
}

// Bars of nx x 1 x 1 bricks with edges of 10 mm side by side, not connected; their ends at x = 0 are the set FEST.
std::string staebe(int anzahl, int nx, const std::string& dazu, const std::string& schritt) {
  std::ostringstream knoten, elemente, fest;
  for (int s = 0, k = 0, e = 0; s < anzahl; ++s)
    for (int i = 0; i <= nx; ++i) {
      for (const auto& [y, z] : std::array<std::array<int, 2>, 4>{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}) {
        knoten << ++k << ", " << 10 * i << ", " << 10 * y + 30 * s << ", " << 10 * z << "\n";
        if (i == 0) fest << k << ",\n";
      }
      if (i == 0) continue;
      elemente << ++e;
      for (const int ecke : {-7, -6, -5, -4, -3, -2, -1, 0}) elemente << ", " << k + ecke;
      elemente << "\n";
    }
  return "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D8, ELSET=S\n" + elemente.str() + "*NSET, NSET=FEST\n" + fest.str() +
         stahl() + "*SOLID SECTION, ELSET=S, MATERIAL=M\n" + dazu + "*STEP\n" + schritt + "*NODE FILE\nU\n*END STEP\n";
}

std::vector<double> frequenzen(const Lauf& lauf) {
  std::vector<double> f;
  for (const korvex::Bofblock& b : lauf.bloecke) f.push_back(static_cast<double>(b.zeit));
  return f;
}

// Numbers of the log's last line that begins with this.
std::vector<double> zahlen(const Lauf& lauf, const std::string& anfang) {
  std::istringstream text(lauf.protokoll.substr(lauf.protokoll.rfind(anfang) + anfang.size()));
  std::vector<double> alle;
  for (double x; text >> x; text.ignore(1)) alle.push_back(x);
  return alle;
}

}  // namespace

// Each bending mode of a round beam comes twice, and any number of modes begins with the same ones.
TEST(Eigenwerte, Rundbalken) {
  const std::string klemmung = "*BOUNDARY\n1, 1, 6\n", hundert_hertz = "394784.18";
  const std::vector<double> geklemmt = {14.47, 14.47, 90.69, 90.69, 253.9, 253.9},
                            frei = {0, 0, 0, 0, 0, 0, 92.09, 92.09, 253.8, 253.8};
  struct Fall {
    double laenge;
    std::string verlangt, lager;
    std::vector<double> hertz;
  };
  for (const Fall& f : std::vector<Fall>{{1000, "1", klemmung, {14.47}},
                                         {1000, "3", klemmung, {14.47, 14.47, 90.69}},
                                         {1000, "6", klemmung, geklemmt},
                                         {10, "6", klemmung, geklemmt},
                                         {1000, "6, " + hundert_hertz, klemmung, geklemmt},
                                         {1000, "10", "", frei},
                                         {10, "10", "", frei},
                                         {1000, "10, 1.", "", frei}}) {
    SCOPED_TRACE(std::to_string(f.laenge) + " mm: " + f.verlangt + (f.lager.empty() ? " frei" : ""));
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(rundbalken(f.laenge, "*FREQUENCY\n" + f.verlangt + "\n" + f.lager)), 0) << lauf.protokoll;
    const std::vector<double> ist = frequenzen(lauf);
    ASSERT_EQ(ist.size(), f.hertz.size());
    for (std::size_t i = 0; i < ist.size(); ++i) EXPECT_NEAR(ist[i] * f.laenge / 1000, f.hertz[i], 0.005 * f.hertz[i]) << i;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
}

// The mass moves along the curve that bends the beam: a few elements have the frequencies of many.
TEST(Eigenwerte, WenigeBalken) {
  const double soll = std::numbers::pi / 4 * std::sqrt(210000 / 7.85e-9) * 10 / 1e6;
  for (const auto& [n, genau] : {std::pair(2, 0.005), {4, 0.001}}) {
    Lauf lauf;
    const std::string gelenke = "*BOUNDARY\n1, 1, 4\n" + std::to_string(n + 1) + ", 2, 3\n";
    ASSERT_EQ(lauf.rechnen(rundbalken(1000, "*FREQUENCY\n4\n" + gelenke, n)), 0) << lauf.protokoll;
    EXPECT_NEAR(frequenzen(lauf)[0] / soll, 1, genau) << n;
    if (n == 4) {
      EXPECT_NEAR(frequenzen(lauf)[2] / (4 * soll), 1, 0.005);
    }
  }
}

// Twelve bars have each mode of one at least twelve times; those that bend sideways, 24 times.
TEST(Eigenwerte, GleicheTeile) {
  Lauf einer, alle;
  ASSERT_EQ(einer.rechnen(staebe(1, 6, "", "*FREQUENCY\n5\n*BOUNDARY\nFEST, 1, 3\n")), 0) << einer.protokoll;
  ASSERT_EQ(alle.rechnen(staebe(12, 6, "", "*FREQUENCY\n60\n*BOUNDARY\nFEST, 1, 3\n")), 0) << alle.protokoll;
  const std::vector<double> soll = frequenzen(einer), ist = frequenzen(alle);
  ASSERT_EQ(ist.size(), 60);
  for (std::size_t i = 0; i < ist.size(); ++i) EXPECT_NEAR(ist[i], soll[i / 12], 1e-5 * ist[i]) << i;
}

// With all its modes a part follows its support with the whole mass that is free to: of the first of two elements a third.
// A rigid end leaves fewer modes and the same mass; it still turns with a point mass at its reference node.
TEST(Eigenwerte, EffektiveMassen) {
  const double element = 1000 * 7.85e-9, frei = element * 4 / 3;
  const std::string starr =
      "*NODE\n99, 20., 5., 5.\n*SURFACE, NAME=ENDE, TYPE=NODE\n9\n10\n11\n12\n"
      "*COUPLING, CONSTRAINT NAME=C, REF NODE=99, SURFACE=ENDE\n*KINEMATIC\n1, 6\n";
  const std::string punktmasse = "*ELEMENT, TYPE=MASS, ELSET=P\n99, 99\n*MASS, ELSET=P\n1e-5\n";
  struct Fall {
    std::string dazu;
    int moden;
    double masse;
  };
  for (const Fall& f : {Fall{"", 24, frei}, Fall{starr, 18, frei}, Fall{starr + punktmasse, 18, frei + 1e-5}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(staebe(1, 2, f.dazu, "*FREQUENCY\n30\n*BOUNDARY\nFEST, 1, 3\n")), 0) << lauf.protokoll;
    EXPECT_EQ(frequenzen(lauf).size(), f.moden);
    EXPECT_EQ(lauf.anzahl(" Verlangt sind 30 Eigenwerte, das Modell hat nur " + std::to_string(f.moden)), 1);
    const std::vector<double> summe = zahlen(lauf, "Summe: ");
    ASSERT_EQ(summe.size(), 6);
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(summe[i], f.masse, 1e-4 * f.masse) << i;
  }
}

// Three equal bars hold a mass in three directions: one frequency three times, however many are asked for. Bars that bear only
// pressure do so in any mode, since nothing else would hold the mass.
TEST(Eigenwerte, MasseAnDreiFedern) {
  for (const char* art : {"", ", COMPRESSION"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 100, 0, 0\n3, 0, 100, 0\n4, 0, 0, 100\n"
                           "*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n2, 1, 3\n3, 1, 4\n*ELEMENT, TYPE=MASS, ELSET=P\n4, 1\n" +
                           stahl(210000, 1e-15) + "*SOLID SECTION, ELSET=S, MATERIAL=M" + art +
                           "\n1.\n*MASS, ELSET=P\n0.001\n"
                           "*STEP\n*FREQUENCY\n5\n*BOUNDARY\n2, 1, 3\n3, 1, 3\n4, 1, 3\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    const double soll = std::sqrt(2100 / 0.001) / (2 * std::numbers::pi);
    ASSERT_EQ(frequenzen(lauf).size(), 3);
    for (const double f : frequenzen(lauf)) EXPECT_NEAR(f, soll, 1e-5 * soll) << art;
  }
}

// A node that a rigid arm lets swing around the end of a beam has no frequency as long as it has no mass: the modes would show it
// anywhere.
TEST(Eigenwerte, PendelOhneMasse) {
  const std::string arm =
                        "*NODE\n99, 110., 10., 0.\n*COUPLING, CONSTRAINT NAME=C, REF NODE=99, SURFACE=F\n*KINEMATIC\n1, 3\n"
                        "*SURFACE, NAME=F, TYPE=NODE\n41, 1.\n*FREQUENCY\n3\n*BOUNDARY\n1, 1, 6\n",
                    masse = "*ELEMENT, TYPE=MASS, ELSET=P\n99, 99\n*MASS, ELSET=P\n1e-6\n";
  Lauf ohne, mit;
  EXPECT_EQ(ohne.rechnen(rundbalken(100, arm)), 1);
  EXPECT_EQ(ohne.anzahl("Knoten 99, Freiheitsgrad"), 1) << ohne.protokoll;
  EXPECT_EQ(mit.rechnen(rundbalken(100, arm + "99, 4, 6\n" + masse)), 0) << mit.protokoll;
}

// With all its modes a part moves as it does without them: pushed, shaken at its foot, or shaken by a rigid plate.
TEST(Modalanalyse, WieDirekteDynamik) {
  const std::string platte =
      "*NODE\n99, 20., 5., 5.\n*SURFACE, NAME=ENDE, TYPE=NODE\n9\n10\n11\n12\n"
      "*COUPLING, CONSTRAINT NAME=C, REF NODE=99, SURFACE=ENDE\n*KINEMATIC\n1, 6\n";
  const std::string rampe = "*AMPLITUDE, NAME=A\n0., 0., 2e-5, 1., 1e-4, 0.5\n";
  const std::string daempfung = "*PARAMETER, MASS RAYLEIGH DAMPING=1e4, STIFFNESS RAYLEIGH DAMPING=1e-6\n";
  struct Fall {
    const char* name;
    std::string dazu, lasten;
  };
  for (const Fall& f :
       {Fall{"Kraft", rampe, "*BOUNDARY\nFEST, 1, 3\n*CLOAD, AMPLITUDE=A\n9, 3, 100.\n"},
        Fall{"Schlag", "", "*BOUNDARY\nFEST, 1, 3\n*CLOAD\n9, 3, 100.\n" + daempfung},
        Fall{"Fuss", rampe, "*BOUNDARY\nFEST, 1, 2\n*BOUNDARY, AMPLITUDE=A\nFEST, 3, 3, 1e-4\n" + daempfung},
        Fall{"Platte", rampe + platte, "*BOUNDARY\nFEST, 1, 3\n99, 1, 2\n99, 4, 6\n*BOUNDARY, AMPLITUDE=A\n99, 3, 3, 1e-4\n"}}) {
    SCOPED_TRACE(f.name);
    const std::string ausgabe = f.lasten + "*NODE FILE, FREQUENCY=1\nU, V, A\n";
    Lauf direkt, modal;
    ASSERT_EQ(direkt.rechnen(staebe(1, 2, f.dazu, "*DYNAMIC\n2e-6, 5e-5\n" + ausgabe)), 0) << direkt.protokoll;
    ASSERT_EQ(modal.rechnen(staebe(1, 2, f.dazu, "*MODAL DYNAMIC\n2e-6, 5e-5, 24\n" + ausgabe)), 0) << modal.protokoll;
    for (const int block : {korvex::EB_VERSCHIEBUNG, korvex::EB_GESCHWINDIGKEIT, korvex::EB_BESCHLEUNIGUNG})
      for (const int schritt : {0, 10, 24}) {
        const auto soll = direkt.werte(block, schritt), ist = modal.werte(block, schritt);
        double groesster = 0;
        for (const auto& [k, w] : soll)
          for (const double x : w) groesster = std::max(groesster, std::abs(x));
        ASSERT_GT(groesster, 0);
        for (const auto& [k, w] : soll)
          for (std::size_t i = 0; i < w.size(); ++i)
            EXPECT_NEAR(ist.at(k)[i], w[i], 1e-4 * groesster) << block << " " << schritt << " " << k;
      }
  }
}

// Two blocks with unlike meshes, tied together askew in space: their nodes lie beside each other by a float's last digit.
TEST(Eigenwerte, VerbundeneTeileFliegenFrei) {
  const auto block = [](int n, int unten, int erster) {
    const auto schraeg = [=](const Stelle& s) {
      const double x = 50. * s[0] / n, y = 50. * s[1] / n, c = std::cos(0.4), d = std::sin(0.4);
      return std::array<double, 3>{c * x - d * y, d * x + c * y, unten + 5. * s[2]};
    };
    return Quader{.typ = "C3D8", .teile = {n, n, 2}, .erster = erster, .form = schraeg};
  };
  const Quader unten = block(6, 0, 1), oben = block(9, 20, 10001);
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(unten.netz("V") + oben.netz("V") + stahl() +
                   "*SOLID SECTION, ELSET=V, MATERIAL=M\n*ELSET, ELSET=DECKEL, GENERATE\n37, 72\n*SURFACE, NAME=A\nDECKEL, S2\n"
                   "*NSET, NSET=SOHLE\n" +
                   oben.ebene(2, 0) +
                   "*SURFACE, NAME=B, TYPE=NODE\nSOHLE\n*TIE, NAME=T\nB, A\n*STEP\n*FREQUENCY\n7\n*NODE FILE\nU\n*END STEP\n"),
      0)
      << lauf.protokoll;
  const std::vector<double> f = frequenzen(lauf);
  ASSERT_EQ(f.size(), 7);
  for (std::size_t i = 0; i < 6; ++i) EXPECT_EQ(f[i], 0) << i;
  EXPECT_GT(f[6], 1000);
}

// A few grams on a lever at the end of a sheet: they swing, however much stiffer the lever is than the sheet.
TEST(Eigenwerte, SteiferHebel) {
  const Gitter netz{{12, 4, 0}, [](int i, int j, int) { return Ort{25. * i, 12.5 * j, 0}; }};
  for (const char* modul : {"2.1e5", "2.1e8", "2.1e10"}) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(blech(netz, "1.") + "*NODE\n999, 300., 25., 20.\n*ELEMENT, TYPE=B31, ELSET=HEBEL\n900, " +
                     std::to_string(netz.nummer(12, 2, 0)) + ", 999\n*ELEMENT, TYPE=MASS, ELSET=P\n901, 999\n*MASS, ELSET=P\n" +
                     "2e-5\n*MATERIAL, NAME=STEIF\n*ELASTIC\n" + modul +
                     ", 0.3\n*DENSITY\n1e-15\n*BEAM SECTION, ELSET=HEBEL, MATERIAL=STEIF, SECTION=CIRC\n20.\n1., 0., 0.\n"
                     "*STEP\n*FREQUENCY\n4\n*BOUNDARY\nFEST, 1, 6\n*NODE FILE\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    EXPECT_NEAR(frequenzen(lauf).at(0), 7.22, 0.03) << modul;
  }
}

// Seen from 1e7, the slowest two of eight modes are the farthest. Who adds up the others is told what they lack.
TEST(Modalanalyse, LangsameFormenFehlen) {
  const struct {
    const char* eigenwerte;
    int warnungen;
    double weg;
  } faelle[] = {{"6, 1e7", 1, -0.5}, {"8, 1e7", 0, -20.2}, {"6", 0, -20.2}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(rundbalken(1000, std::string("*PARAMETER, MODAL DAMPING=0.7\n*MODAL DYNAMIC\n0.01, 0.3, ") +
                                                f.eigenwerte + "\n*BOUNDARY\n1, 1, 6\n*CLOAD\n41, 3, -100.\n")),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" Unter dem Shiftparameter fehlen langsame Eigenformen:\n ihre Anzahl ist > 2 <"), f.warnungen);
    EXPECT_NEAR(lauf.werte(231, 29)[41][2], f.weg, 0.3) << lauf.protokoll;
  }
}

// A few modes are enough for a part whose foot moves as slowly as it swings itself, along two axes at their own times.
TEST(Modalanalyse, BewegterFussMitWenigenModen) {
  constexpr double dauer = 2e-3;
  std::ostringstream wege;
  for (const double beginn : {0., 0.25}) {
    wege << "*AMPLITUDE, NAME=" << (beginn > 0 ? "B" : "A") << "\n";
    for (int i = 0; i <= 50; ++i)
      wege << dauer * i / 50 << ", " << (1 - std::cos(2 * std::numbers::pi * std::max(0., i / 50. - beginn))) / 2 << "\n";
  }
  const std::string daempfung = "*PARAMETER, MASS RAYLEIGH DAMPING=500., STIFFNESS RAYLEIGH DAMPING=1e-6\n";
  for (const std::string& dazu : {std::string(), daempfung}) {
    const std::string ausgabe = dazu +
                                "*BOUNDARY\nFEST, 1, 1\n*BOUNDARY, AMPLITUDE=A\nFEST, 3, 3, 0.1\n"
                                "*BOUNDARY, AMPLITUDE=B\nFEST, 2, 2, 0.05\n*NODE FILE, FREQUENCY=20\nU\n";
    Lauf direkt;
    ASSERT_EQ(direkt.rechnen(staebe(1, 10, wege.str(), "*DYNAMIC\n1e-5, 2e-3\n" + ausgabe)), 0) << direkt.protokoll;
    for (const char* moden : {"6", "40"}) {
      Lauf modal;
      ASSERT_EQ(modal.rechnen(staebe(1, 10, wege.str(), std::string("*MODAL DYNAMIC\n1e-5, 2e-3, ") + moden + "\n" + ausgabe)), 0)
          << modal.protokoll;
      for (const int schritt : {1, 4, 9}) {
        const auto soll = direkt.werte(korvex::EB_VERSCHIEBUNG, schritt), ist = modal.werte(korvex::EB_VERSCHIEBUNG, schritt);
        ASSERT_EQ(soll.size(), 44);
        for (const auto& [k, u] : soll)
          for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(ist.at(k)[i], u[i], 5e-4) << moden << " " << schritt << " " << k;
      }
    }
  }
}

// The foot of a beam moves smoothly, lengthwise or aside. Of the two modes one bends with it, and none is stretched: the inertia
// of all others pulls at the foot just so.
TEST(Modalanalyse, TraegheitAmBewegtenFuss) {
  constexpr double dauer = 0.03;
  std::ostringstream weg;
  weg << "*AMPLITUDE, NAME=A\n";
  for (int i = 0; i <= 300; ++i) {
    const double t = i / 300.;
    weg << dauer * t << ", " << t - std::sin(2 * std::numbers::pi * t) / (2 * std::numbers::pi) << "\n";
  }
  const std::string rand = weg.str() +
                           "*PARAMETER, MASS RAYLEIGH DAMPING=20., STIFFNESS RAYLEIGH DAMPING=1e-5\n*BOUNDARY\n1, 1, 6\n"
                           "*BOUNDARY, AMPLITUDE=A\n1, %i, %i, 5.\n*NODE FILE, FREQUENCY=50\nRF\n";
  for (const int richtung : {1, 3}) {
    const std::string bewegt = korvex::formatiert(rand, richtung, richtung);
    Lauf direkt, modal;
    ASSERT_EQ(direkt.rechnen(rundbalken(600, "*DYNAMIC\n1e-4, 0.03\n" + bewegt, 6)), 0) << direkt.protokoll;
    ASSERT_EQ(modal.rechnen(rundbalken(600, "*MODAL DYNAMIC\n1e-4, 0.03, 2\n" + bewegt, 6)), 0) << modal.protokoll;
    std::array<double, 6> groesste{}, fehler{};
    for (int schritt = 0; schritt < 6; ++schritt) {
      const auto soll = direkt.werte(korvex::EB_REAKTIONSKRAFT, schritt), ist = modal.werte(korvex::EB_REAKTIONSKRAFT, schritt);
      for (std::size_t i = 0; i < 6; ++i) {
        groesste[i] = std::max(groesste[i], std::abs(soll.at(1)[i]));
        fehler[i] = std::max(fehler[i], std::abs(soll.at(1)[i] - ist.at(1)[i]));
      }
    }
    for (std::size_t i = 0; i < 6; ++i) EXPECT_LT(fehler[i], 0.08 * groesste[i] + 0.01) << richtung << " " << i;
  }
}

// A foot that sets off with a speed. What the known modes lack is faster than the steps: no step has more stress or a larger
// force at the foot than the direct one, and with most of the modes it has the same stress.
TEST(Modalanalyse, FussMitRuck) {
  for (const char* weg : {"*AMPLITUDE, NAME=A, DEFINITION=PERIODIC\n1, 62.8318531, 0., 0.\n0., 1.\n",
                          "*AMPLITUDE, NAME=A\n0., 0., 0.02, 1., 1., 1.\n"}) {
    const auto rechnen = [&](Lauf& lauf, const std::string& art, const std::string& moden) {
      ASSERT_EQ(lauf.rechnen(rundbalken(1000,
                                        weg + art + "\n0.002, 0.06" + moden +
                                            "\n*BOUNDARY\n1, 1, 6\n*BOUNDARY, AMPLITUDE=A\n1, 3, 3, 5.\n*NODE FILE\nNS, RF\n",
                                        10)),
                0)
          << lauf.protokoll;
    };
    const auto groesste = [](const Lauf& lauf, int block, std::size_t i) {
      std::vector<double> je_schritt;
      for (int schritt = 0; schritt < 30; ++schritt) {
        double& wert = je_schritt.emplace_back();
        for (const auto& [k, w] : lauf.werte(block, schritt)) wert = std::max(wert, std::abs(w[i]));
      }
      return je_schritt;
    };
    Lauf direkt;
    rechnen(direkt, "*DYNAMIC", "");
    const std::vector<double> soll = groesste(direkt, korvex::EB_KNOTENSPANNUNG, 0);
    const double kraft = std::ranges::max(groesste(direkt, korvex::EB_REAKTIONSKRAFT, 2));
    for (const char* moden : {", 10", ", 20", ", 40"}) {
      SCOPED_TRACE(std::string(weg) + moden);
      Lauf modal;
      rechnen(modal, "*MODAL DYNAMIC", moden);
      const std::vector<double> ist = groesste(modal, korvex::EB_KNOTENSPANNUNG, 0);
      EXPECT_LT(ist[0], 1.03 * soll[0]);
      EXPECT_LT(std::ranges::max(groesste(modal, korvex::EB_REAKTIONSKRAFT, 2)), 1.05 * kraft);
      for (std::size_t i = 0; i < soll.size() && moden == std::string(", 40"); ++i)
        EXPECT_NEAR(ist[i], soll[i], 0.03 * std::ranges::max(soll)) << i;
    }
  }
}

// Slow loads are carried in full, with a few modes too: what these lack follows at once. So it is with a rigid end, and with a
// part that flies, as long as all its rigid motions are among the modes.
TEST(Modalanalyse, LangsameLastenMitWenigenModen) {
  const std::string dazu =
      "*ELSET, ELSET=ALLE, GENERATE\n1, 10\n*AMPLITUDE, NAME=A\n0., 0., 0.01, 1.\n*AMPLITUDE, NAME=B\n0., 0., 0.005, 1., 0.01, 0.5\n"
      "*NODE\n99, 120., 5., 5.\n*SURFACE, NAME=ENDE, TYPE=NODE\n41\n42\n43\n44\n"
      "*COUPLING, CONSTRAINT NAME=C, REF NODE=99, SURFACE=ENDE\n*KINEMATIC\n1, 6\n";
  const std::string fest = "*BOUNDARY\nFEST, 1, 3\n", ziehen = "*CLOAD, AMPLITUDE=A\n99, 1, 100.\n",
                    biegen = "*CLOAD, AMPLITUDE=B\n9, 3, 10.\n*DLOAD, AMPLITUDE=A\nALLE, GRAV, 9810., 0., 0., -1.\n1, P2, 1.\n";
  const struct {
    std::string lasten, zeit;
    std::vector<int> moden;
  } faelle[] = {{fest + ziehen, "1e-4, 1e-2", {3, 10, 40}},
                {fest + ziehen + biegen, "1e-4, 1e-2", {3, 10}},
                {ziehen + biegen, "1e-5, 1e-3", {6, 12}}};
  for (const auto& f : faelle) {
    const std::string ausgabe = f.lasten + "*NODE FILE, FREQUENCY=100\nRF, NS\n";
    Lauf direkt;
    ASSERT_EQ(direkt.rechnen(staebe(1, 10, dazu, "*DYNAMIC\n" + f.zeit + "\n" + ausgabe)), 0) << direkt.protokoll;
    for (const int moden : f.moden) {
      Lauf modal;
      ASSERT_EQ(modal.rechnen(staebe(1, 10, dazu, "*MODAL DYNAMIC\n" + f.zeit + ", " + std::to_string(moden) + "\n" + ausgabe)),
                0)
          << modal.protokoll;
      EXPECT_EQ(modal.anzahl("WARNING"), direkt.anzahl("WARNING")) << modal.protokoll;
      for (const int block : {korvex::EB_VERSCHIEBUNG, korvex::EB_REAKTIONSKRAFT, korvex::EB_KNOTENSPANNUNG}) {
        const int letzter = block == korvex::EB_VERSCHIEBUNG ? 99 : 0;  // which are written in every step
        const auto soll = direkt.werte(block, letzter), ist = modal.werte(block, letzter);
        double groesster = 0;
        for (const auto& [k, w] : soll)
          for (const double x : w) groesster = std::max(groesster, std::abs(x));
        for (const auto& [k, w] : soll)
          for (std::size_t i = 0; i < w.size(); ++i)
            EXPECT_NEAR(ist.at(k)[i], w[i], 0.01 * groesster) << &f - faelle << " " << moden << " " << block << " " << k;
      }
    }
  }
  Lauf fliegt;
  ASSERT_EQ(fliegt.rechnen(staebe(1, 10, dazu, "*MODAL DYNAMIC\n1e-5, 1e-3, 3\n" + ziehen)), 0);
  EXPECT_EQ(fliegt.anzahl("langsamen Eigenformen, die hier fehlen"), 1) << fliegt.protokoll;
}

// At rest a random response is the answer to the load, however few modes there are.
TEST(Modalanalyse, FrequenzgangBeginntInRuhe) {
  const std::string lasten = "*BOUNDARY\nFEST, 1, 3\n*CLOAD\n41, 1, 100.\n9, 3, 10.\n*NODE FILE\nU\n";
  Lauf ruhe, zufall;
  ASSERT_EQ(ruhe.rechnen(staebe(1, 10, "", "*STATIC\n" + lasten)), 0) << ruhe.protokoll;
  ASSERT_EQ(zufall.rechnen(staebe(1, 10, "", "*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n0., 1., 5, 1\n" + lasten)), 0)
      << zufall.protokoll;
  const auto u = ruhe.werte(korvex::EB_VERSCHIEBUNG).at(41), quadrat = zufall.werte(korvex::EB_VERSCHIEBUNG).at(41);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(std::sqrt(quadrat[i]), std::abs(u[i]), 0.005 * std::abs(u[i])) << i;
}

// One mass on one spring: at its own frequency it swings F / (2 zeta k) far, at rest F / k; squares are written. The steps in
// the middle of an interval are twice as long as those at its ends.
TEST(Modalanalyse, Frequenzgang) {
  Lauf lauf;
  const double k = 2100, m = 0.001, zeta = 0.02, F = 3, eigen = std::sqrt(k / m) / (2 * std::numbers::pi);
  ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 100, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n"
                         "*ELEMENT, TYPE=MASS, ELSET=P\n2, 1\n" +
                         stahl(210000, 1e-15) +
                         "*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*MASS, ELSET=P\n0.001\n"
                         "*STEP\n*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n0., 500., 1, 4, 2.\n"
                         "*BOUNDARY\n2, 1, 3\n1, 2, 3\n*CLOAD\n1, 1, 3.\n*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  const std::vector<double> f = frequenzen(lauf);
  ASSERT_EQ(f.size(), 9);
  for (std::size_t i = 0; i < f.size(); ++i) {
    constexpr double anteil[] = {0, 1 / 6., 3 / 6., 5 / 6.};
    const double soll = i < 4 ? eigen * anteil[i] : i < 8 ? eigen + (500 - eigen) * anteil[i - 4] : 500;
    EXPECT_NEAR(f[i], soll, 1e-3) << i;
    const double r = soll / eigen, u = F / k / std::hypot(2 * zeta * r, 1 - r * r);
    EXPECT_NEAR(lauf.werte(231, static_cast<int>(i))[1][0], u * u, 1e-4 * u * u) << i;
  }
}

// Each mode in the range has its peak there. The rod has eleven up to 1000 Hz, and four up to 100.
TEST(Modalanalyse, FormenImFrequenzbereich) {
  for (const auto& [bereich, warnungen] :
       {std::pair("10., 100., 4, 1", 0), {"100., 1000., 4, 1", 1}, {"100., 1000., 12, 1", 0}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(rundbalken(1000,
                                      std::string("*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n") + bereich +
                                          "\n*BOUNDARY\n1, 1, 6\n*CLOAD\n11, 3, 1.\n",
                                      10)),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("hat das Bauteil > 11 <, berechnet sind > 4 <"), warnungen) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), warnungen) << lauf.protokoll;
  }
}

// A small device on a frame of the same frequency: between their two modes the one swings with the load and the other against it.
TEST(Modalanalyse, FrequenzgangZweierMassen) {
  const double k1 = 2100, k2 = 21, m1 = 1e-3, m2 = 1e-5, zeta = 0.02;
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 100, 0, 0\n3, 200, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=R\n1, 1, 2\n"
                         "*ELEMENT, TYPE=T3D2, ELSET=F\n2, 2, 3\n*ELEMENT, TYPE=MASS, ELSET=G\n3, 2\n"
                         "*ELEMENT, TYPE=MASS, ELSET=P\n4, 3\n*MASS, ELSET=G\n1e-3\n*MASS, ELSET=P\n1e-5\n" +
                         stahl(210000, 1e-15) +
                         "*SOLID SECTION, ELSET=R, MATERIAL=M\n1.\n*SOLID SECTION, ELSET=F, MATERIAL=M\n0.01\n"
                         "*STEP\n*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n50., 500., 2, 300\n"
                         "*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 2, 3\n*CLOAD\n2, 1, 1.\n*NODE FILE\nU, V, A\n*END STEP\n"),
            0)
      << lauf.protokoll;
  const double mitte = ((k1 + k2) / m1 + k2 / m2) / 2, abstand = std::sqrt(mitte * mitte - k1 * k2 / (m1 * m2));
  double summe = 0, letzte_f = 0, letztes_u = 0;
  for (std::size_t i = 0; i < lauf.bloecke.size(); i += 3) {
    const double f = static_cast<double>(lauf.bloecke[i].zeit), omega = 2 * std::numbers::pi * f;
    std::complex<double> u;  // of the device; it swings with k2 / (k2 - λ m2) times the way of the frame
    for (const double eigenwert : {mitte - abstand, mitte + abstand}) {
      const double form = k2 / (k2 - eigenwert * m2);
      u += form / (m1 + m2 * form * form) /
           std::complex<double>(eigenwert - omega * omega, 2 * zeta * std::sqrt(eigenwert) * omega);
    }
    const int n = static_cast<int>(i / 3);
    for (const auto& [art, faktor] : {std::pair{korvex::EB_VERSCHIEBUNG, 1.},
                                      {korvex::EB_GESCHWINDIGKEIT, omega},
                                      {korvex::EB_BESCHLEUNIGUNG, omega * omega}}) {
      const double soll = std::norm(faktor * u);
      ASSERT_NEAR(lauf.werte(art, n)[3][0], soll, 1e-3 * soll) << art << " " << f;
    }
    if (i > 0) summe += (f - letzte_f) * (std::norm(u) + letztes_u) / 2;
    letzte_f = f, letztes_u = std::norm(u);
  }
  EXPECT_NEAR(std::sqrt(summe), 0.299, 0.001);
}

// A bar of 10 x 11 mm is shaken askew, between its two first frequencies and beside them. *DYNAMIC has the same with a sine.
TEST(Modalanalyse, FrequenzgangEinesStabes) {
  const Gitter stab{{20, 1, 1}, [](int i, int j, int k) { return Ort{15. * i, 10. * j, 11. * k}; }};
  std::string netz = stab.netz();
  netz.replace(netz.find("C3D8"), 4, "C3D8R");
  const int unten = stab.nummer(0, 0, 0), oben = stab.nummer(0, 0, 1), ende = stab.nummer(20, 1, 1);
  const std::string beobachtet = "*OBSERVATION, NODE=" + std::to_string(oben);
  const std::string fuss = beobachtet + ", TYPE=STRESS\n" + beobachtet + ", TYPE=PRINCIPAL\n";
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(netz + stahl() +
                   "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n*ELSET, ELSET=STAB, GENERATE\n1, 20\n*STEP\n*BOUNDARY\nFEST, 1, 3\n"
                   "*PARAMETER, MASS RAYLEIGH DAMPING=20., STIFFNESS RAYLEIGH DAMPING=3.e-5\n"
                   "*DLOAD\nSTAB, GRAV, 0., 1000., 1000.\n*RANDOM RESPONSE\n97., 102., 12, 1\n"
                   "*NODE FILE\nU, A, RF, NS\n*EL FILE, POSITION=NODES\nS\n*NODE PRINT, NSET=FEST\nRF\n" +
                   fuss + "*END STEP\n"),
      0)
      << lauf.protokoll;
  const struct {
    int bei;
    double weg[2], beschleunigung[2], spannung[2];  // along y and z; at both nodes of the foot
    double zug[2];
  } faelle[] = {{0, {0.0448, 0.0339}, {16700, 12600}, {1.51, 2.73}, {15.0, 27.2}},
                {1, {0.0219, 0.0749}, {9010, 30700}, {3.34, 3.10}, {33.3, 30.9}}};
  const auto nahe = [](double ist, double soll) { EXPECT_NEAR(ist, soll, 0.005 * soll); };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.bei);
    auto spannungen = lauf.werte(korvex::EB_KNOTENSPANNUNG, f.bei);
    const auto im_element = lauf.werte(korvex::EB_ELEMENTSPANNUNG, f.bei).at(1);
    for (std::size_t i : {0, 1}) {
      nahe(std::sqrt(lauf.werte(korvex::EB_VERSCHIEBUNG, f.bei)[ende][i + 1]), f.weg[i]);
      nahe(std::sqrt(lauf.werte(korvex::EB_BESCHLEUNIGUNG, f.bei)[ende][i + 1]), f.beschleunigung[i]);
      nahe(std::sqrt(spannungen[i ? oben : unten][0]), f.spannung[i]);
      nahe(std::sqrt(im_element[i ? 4 * 7 : 0]), f.spannung[i]);
      nahe(lauf.werte(korvex::EB_REAKTIONSKRAFT, f.bei)[i ? oben : unten][0], f.zug[i]);
    }
  }
  const auto letzte_zeile = [&](const char* datei) {
    const std::string text = dateiinhalt(lauf.ordner / ("OBSERVATION_NODE" + std::to_string(oben) + datei));
    std::array<double, 4> werte{};
    std::sscanf(text.c_str() + text.rfind('\n', text.size() - 2), "%lf, %lf, %lf, %lf", &werte[0], &werte[1], &werte[2],
                &werte[3]);
    return werte;
  };
  nahe(letzte_zeile("_Spannungen.dat")[1], 3.10 * 3.10);
  // Whichever way the foot is bent at that moment: the first principal stress is the largest.
  const auto haupt = letzte_zeile("_Hauptspannung.dat");
  EXPECT_GE(haupt[1], 3.09 * 3.09);
  EXPECT_LT(haupt[2] + haupt[3], 0.1 * haupt[1]);
  // Along x the foot has a moment to bear and no force, whatever its nodes pull with.
  EXPECT_LT(zahlen(lauf, "Summe")[0], 0.01);
}

// Two springs hold the same node. The one swings with its load, the other, at its own frequency, a quarter later: the node shows
// the larger stress and not one of each.
TEST(Modalanalyse, EinAbschnittFuerBeideFelder) {
  Lauf lauf;
  const std::string frequenz = "230.647";  // of a mass of 0.001 on a spring of 2100
  ASSERT_EQ(
      lauf.rechnen(
          "*NODE\n1, 0, 0, 0\n2, 100, 0, 0\n3, 0, 100, 0\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n2, 1, 3\n"
          "*ELEMENT, TYPE=MASS, ELSET=G\n3, 2\n*ELEMENT, TYPE=MASS, ELSET=P\n4, 3\n"
          "*MASS, ELSET=G\n1e-3\n*MASS, ELSET=P\n1e-7\n" +
          stahl(210000, 1e-15) +
          "*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*STEP\n*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n" + frequenz + ", " +
          frequenz +
          ", 2, 1\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 1, 1\n3, 3, 3\n*CLOAD\n2, 1, 0.12\n3, 2, 2.\n*NODE FILE\nNS\n*END STEP\n"),
      0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(korvex::EB_KNOTENSPANNUNG)[1][0], 9, 0.01);
}

// At 0 Hz the load does what it does at rest. The window shows that, of either run: the one stores squares, the other a sign.
TEST(Modalanalyse, AmplitudenImFenster) {
  const std::string
      modell = "*NODE\n1, 0, 0, 0\n2, 100, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*ELEMENT, TYPE=MASS, ELSET=P\n2, 1\n" +
               stahl(210000, 1e-15) + "*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*MASS, ELSET=P\n0.001\n*STEP\n",
      last = "*BOUNDARY\n2, 1, 3\n1, 2, 3\n*CLOAD\n1, 1, 3.\n*NODE FILE\nU, NS\n*END STEP\n";
  for (const bool ruhend : {true, false}) {
    Lauf lauf;
    const std::string schritt = ruhend ? "*STATIC\n" : "*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n0., 500., 1, 4, 2.\n";
    ASSERT_EQ(lauf.rechnen(modell + schritt + last), 0) << lauf.protokoll;
    korvex::parameter_schreiben(korvex::P_BERECHNUNGSART, korvex::BERECHNUNG_RANDOM_RESPONSE);
    const std::string pfad = lauf.ordner / "teil.bof";
    float weg[1], spannung[1];
    ASSERT_TRUE(korvex::ergebniskopf_einlesen(pfad));
    ASSERT_TRUE(korvex::knotenergebnisse_lesen(1, korvex::ergebnisanfang(1), pfad, weg));
    ASSERT_TRUE(korvex::knotenergebnisse_lesen(1, korvex::ergebnisanfang(2), pfad, spannung));
    EXPECT_NEAR(weg[0], 3. / 2100, 1e-6);
    EXPECT_NEAR(spannung[0], ruhend ? -3 : 3, 1e-3);
  }
}

// Squares of the stress that the load alone would give, as the frequency is low: F / A = 3.
TEST(Modalanalyse, BeobachteteSpannungenDesFrequenzgangs) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 1, 0, 0\n3, 1, 1, 0\n4, 0, 1, 0\n5, 0, 0, 1\n6, 1, 0, 1\n7, 1, 1, 1\n8, 0, 1, 1\n"
                         "*ELEMENT, TYPE=C3D8, ELSET=S\n1, 1, 2, 3, 4, 5, 6, 7, 8\n" +
                         stahl() +
                         "*SOLID SECTION, ELSET=S, MATERIAL=M\n*STEP\n*PARAMETER, MODAL DAMPING=0.02\n"
                         "*RANDOM RESPONSE\n0., 1., 16, 1\n*BOUNDARY\n1, 1, 3\n4, 1, 1\n4, 3, 3\n5, 1, 2\n8, 1, 1\n"
                         "*CLOAD\n2, 1, -0.75\n3, 1, -0.75\n6, 1, -0.75\n7, 1, -0.75\n*NODE FILE\nU, NS\n"
                         "*OBSERVATION, NODE=2, TYPE=MISES\n*OBSERVATION, NODE=2, TYPE=STRESS\n*END STEP\n"),
            0)
      << lauf.protokoll;
  for (const char* datei : {"OBSERVATION_NODE2_Misesspannung.dat", "OBSERVATION_NODE2_Spannungen.dat"}) {
    const std::string text = dateiinhalt(lauf.ordner / datei);
    const std::size_t zeile = text.rfind('\n', text.size() - 2);
    EXPECT_NEAR(std::stod(text.substr(text.find(',', zeile) + 1)), 9, 0.01) << text;
  }
}

// A clamped string that is stretched by one percent, by a run before this one.
TEST(Eigenwerte, GespannteSaite) {
  constexpr double L = 100, dehnung = 0.01, E = 210000, rho = 7.85e-9;
  Lauf lauf;
  const std::string gross = "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n", fest = "*BOUNDARY\n1, 1, 6\n41, 1, 6\n";
  ASSERT_EQ(lauf.rechnen(rundbalken(L, "*STATIC\n1., 1.\n" + gross + "*BOUNDARY\n1, 1, 6\n41, 1, 1, 1.\n41, 2, 6, 0.\n")), 0);
  std::filesystem::rename(lauf.ordner / "teil.bof", lauf.ordner / "gespannt.bof");
  const std::string von_dort = gross + "*RESTART, FILE=" + (lauf.ordner / "gespannt.bof").string() + "\n" + fest;

  ASSERT_EQ(lauf.rechnen(rundbalken(L, "*FREQUENCY\n2\n" + von_dort)), 0) << lauf.protokoll;
  const double biegung = std::pow(L / 100, 2) / 4 / (dehnung * L * L);  // stiffness of the beam to that of the tension
  const double pi = std::numbers::pi, einspannung = 1 + 2 * std::sqrt(biegung) + (4 + pi * pi / 2) * biegung;
  EXPECT_NEAR(frequenzen(lauf)[0] / (std::sqrt(E * dehnung / rho) / (2 * L) * einspannung), 1, 0.01);

  // It swings about the stretched state, and its displacements count from there.
  const std::string last = "*CLOAD\n21, 3, 1.\n";
  ASSERT_EQ(lauf.rechnen(rundbalken(L, "*MODAL DYNAMIC\n1e-5, 1.7e-4, 8\n" + von_dort + last)), 0) << lauf.protokoll;
  const auto am_ende = lauf.werte(korvex::EB_VERSCHIEBUNG, 16).at(21);
  const double zugkraft = E * dehnung * pi * std::pow(L / 100, 2), ruhelage = L / (4 * zugkraft) * (1 - 4 * std::sqrt(biegung));
  EXPECT_NEAR(am_ende[2], 2 * ruhelage, 0.1 * ruhelage);  // half a period behind a sudden load
  EXPECT_NEAR(am_ende[0], 0, 1e-3 * ruhelage);
}

// A rod that a force bends by a sixth of its length and more swings as a straight one does: to the side of the force, and across
// it. What that strains is measured on the bent shape.
TEST(Eigenwerte, SpannungenEinesGebogenenStabes) {
  constexpr double L = 100, steil = 3.516 / (L * L);  // curvature at the clamp for an amplitude of 1
  Lauf lauf;
  const std::string gross = "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*BOUNDARY\n1, 1, 6\n";
  for (const double kraft : {0.01, 10.}) {
    const std::string last = "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*CLOAD, AMPLITUDE=A\n41, 3, " + std::to_string(kraft) + "\n";
    ASSERT_EQ(lauf.rechnen(rundbalken(L, "*STATIC\n0.2, 1.\n" + gross + last)), 0) << lauf.protokoll;
    std::filesystem::rename(lauf.ordner / "teil.bof", lauf.ordner / "gebogen.bof");
    const std::string von_dort = "*RESTART, FILE=" + (lauf.ordner / "gebogen.bof").string() + "\n";
    ASSERT_EQ(lauf.rechnen(rundbalken(L, "*FREQUENCY\n2\n" + gross + von_dort + "*NODE FILE\nNS\n")), 0) << lauf.protokoll;
    for (const int form : {0, 1})
      EXPECT_NEAR(std::abs(lauf.werte(korvex::EB_KNOTENSPANNUNG, form)[1][0]), 210000 * steil, 0.1 * 210000 * steil) << kraft;
  }
}

// Heat that a part conducts has no modes, and needs no temperature to have them.
TEST(Eigenwerte, WaermeleitungAendertNichts) {
  const std::string dichte = "*DENSITY\n", schritt = "*FREQUENCY\n3\n*BOUNDARY\nFEST, 1, 3\n";
  std::string warmes = staebe(1, 8, "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nS\n", schritt);
  warmes.replace(warmes.find(dichte), 0, "*CONDUCTIVITY\n50.\n");
  Lauf kalt, warm;
  ASSERT_EQ(kalt.rechnen(staebe(1, 8, "", schritt)), 0) << kalt.protokoll;
  ASSERT_EQ(warm.rechnen(warmes), 0) << warm.protokoll;
  EXPECT_EQ(frequenzen(warm), frequenzen(kalt));
}

// A cantilever that gets hot grows and swings as before. Its modes have an amplitude of 1, whatever the unit: their stresses are
// those of small motions, and what the heat has stretched isn't in them.
TEST(Eigenwerte, HitzeUndNichtlineareDehnungAendernNichts) {
  const std::string moden = "*BOUNDARY\nFEST, 1, 3\n*EL FILE\nS\n", gross = "*PARAMETER, NONLINEAR STRAIN, ITERATION=9\n",
                    hitze = "*TEMPERATURE\nALLE, 400.\n";
  const auto rechnen = [&](const std::string& schritt) {
    auto lauf = std::make_unique<Lauf>();
    std::string deck = staebe(1, 8, "*NSET, NSET=ALLE, GENERATE\n1, 36\n", schritt + moden);
    deck.insert(deck.find("*DENSITY"), "*EXPANSION\n1.2e-5\n");
    EXPECT_EQ(lauf->rechnen(deck), 0) << lauf->protokoll;
    return lauf;
  };
  const auto kalt = rechnen("*FREQUENCY\n2\n");
  for (const std::string& dazu : {hitze, gross, gross + hitze}) {
    const auto lauf = rechnen("*FREQUENCY\n2\n" + dazu);
    EXPECT_EQ(frequenzen(*lauf), frequenzen(*kalt)) << dazu;
    EXPECT_EQ(lauf->werte(korvex::EB_ELEMENTSPANNUNG), kalt->werte(korvex::EB_ELEMENTSPANNUNG)) << dazu;
    EXPECT_EQ(lauf->anzahl("schwingt um seinen Zustand ohne Lasten und Temperaturen"), dazu == gross + hitze) << lauf->protokoll;
  }
}

// 2 is 200 %, not 2 %.
TEST(Modalanalyse, ZuVielDaempfung) {
  const struct {
    const char *daempfung, *kurve;
    int warnungen;
  } faelle[] = {{"2.", "", 1}, {"K", "*AMPLITUDE, NAME=K\n0., 2., 10., 2.\n", 1}, {"0.7", "", 0}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(f.kurve +
                           rundbalken(1000, std::string("*PARAMETER, MODAL DAMPING=") + f.daempfung +
                                                "\n*MODAL DYNAMIC\n0.01, 0.1, 4\n*BOUNDARY\n1, 1, 6\n*CLOAD\n41, 3, -100.\n")),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Keine Eigenform schwingt"), f.warnungen) << f.daempfung << lauf.protokoll;
  }
}
