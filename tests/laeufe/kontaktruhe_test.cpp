// Soft layers between plates, tables that tilt, and straps that turn on their pins: what leans or turns a little must not feed on
// its own contact forces, and what leans for certain pushes aside.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <sstream>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

constexpr int weg = 231, kraft = 251;

std::string werkstoff(const std::string& name, double modul, double nu) {
  std::ostringstream text;
  text << "*MATERIAL, NAME=" << name << "\n*ELASTIC\n" << modul << ", " << nu << "\n";
  return text.str();
}
std::string teil(const Quader& q, const std::string& name, const std::string& material) {
  return q.netz(name) + "*SOLID SECTION, ELSET=" + name + ", MATERIAL=" + material + "\n";
}
std::string kontakt(const std::string& name, const std::string& a, const std::string& b) {
  return "*NSET, NSET=" + name + "A\n" + a + "*NSET, NSET=" + name + "B\n" + b + "*CONTACT, NAME=" + name + "\n" + name + "A, " +
         name + "B\n";
}

// From a node to one that is held, 10 away along this axis.
std::string feder(int nummer, int knoten, std::array<double, 3> ort, double steifigkeit, int achse = 0) {
  std::ostringstream text;
  const std::string name = "F" + std::to_string(nummer);
  ort[achse] += 10;
  text << "*NODE\n"
       << nummer << ", " << ort[0] << ", " << ort[1] << ", " << ort[2] << "\n"
       << werkstoff(name, 10 * steifigkeit, 0) << "*ELEMENT, TYPE=T3D2, ELSET=" << name << "\n"
       << nummer << ", " << knoten << ", " << nummer << "\n*SOLID SECTION, ELSET=" << name << ", MATERIAL=" << name << "\n1.\n";
  return text.str();
}

// 60 x 20 x 2 of rubber, E = 50, below a steel plate.
struct Matte {
  double schief = 0;  // more pressure on one half
  bool gross = false;
  bool gefuehrt = false;  // the plate can't tilt

  std::string deck() const {
    const Quader unten{.typ = "C3D8", .teile = {6, 3, 1}, .laenge = {70, 30, 10}, .ecke = {-5, -5, -10}},
        matte{.typ = "C3D20", .teile = {9, 4, 1}, .laenge = {60, 20, 2}, .erster = 10001},
        oben{.typ = "C3D20", .teile = {6, 3, 1}, .laenge = {60, 20, 10}, .ecke = {0, 0, 2}, .erster = 20001};
    const auto zwei_ecken = [](const Quader& q) {
      return std::to_string(q.nummer({0, 0, 0})) + ", 1, 2\n" + std::to_string(q.nummer({2 * q.teile[0], 0, 0})) + ", 2, 2\n";
    };
    std::ostringstream druck;
    for (int i = 0; i < 18; ++i) druck << oben.erster + i << ", P2, " << 4 * (i % 6 < 3 ? 1 + schief : 1) << "\n";
    return werkstoff("STAHL", 210000, 0) + werkstoff("GUMMI", 50, 0) + teil(unten, "U", "STAHL") + teil(matte, "M", "GUMMI") +
           teil(oben, "O", "STAHL") + kontakt("KO", oben.ebene(2, 0), matte.ebene(2, 2)) +
           kontakt("KU", matte.ebene(2, 0), unten.ebene(2, 2)) + "*NSET, NSET=FEST\n" + unten.ebene(2, 0) +
           "*NSET, NSET=PLATTE\n" + oben.alle() + "*STATIC\n*BOUNDARY\nFEST, 1, 3\n" + zwei_ecken(matte) +
           (gefuehrt ? "PLATTE, 1, 2\n" : zwei_ecken(oben)) + "*DLOAD\n" + druck.str() +
           "*NODE FILE\nU\n*PARAMETER, ITERATION=30" + (gross ? ", NONLINEAR STRAIN\n" : "\n");
  }
  static int mitte() { return Quader{.typ = "C3D20", .teile = {6, 3, 1}, .erster = 20001}.nummer({6, 2, 2}); }
};

// A table on springs tilts by three degrees, and soft springs hold the block of 1000 N on it.
struct Tisch {
  static constexpr int erster = 30001;
  static constexpr double neigung = 0.05, gewicht = 1000, y = 100;
  double steif = 20, quer = 20;  // the springs below the table, and those of the block
  Quader tisch{.typ = "C3D8R", .teile = {20, 2, 1}, .laenge = {200, 20, 6}, .ecke = {-100, y, 0}, .erster = erster},
      klotz{.typ = "C3D20", .teile = {4, 2, 2}, .laenge = {40, 16, 20}, .ecke = {-20, y + 2, 6}, .erster = erster + 5000};

  int mitte(int j) const { return tisch.nummer({20, j, 0}); }  // is held
  std::string modell() const {
    std::ostringstream text;
    text << werkstoff("BLECH", 210000, 0.3) << teil(tisch, "T", "BLECH") << teil(klotz, "K", "BLECH")
         << kontakt("C", tisch.ebene(2, 2), klotz.ebene(2, 0));
    std::string halt, last;
    for (const int j : {0, 4}) {
      const int ecke = tisch.nummer({40, j, 0}), seite = klotz.nummer({0, j, 2}), boden = erster + 9000 + j, wand = boden + 1;
      text << feder(boden, ecke, {100, y + 5 * j, 0}, steif, 2) << feder(wand, seite, {-20, y + 2 + 4 * j, 16}, quer / 2);
      for (const int k : {boden, wand, mitte(j)}) halt += std::to_string(k) + ", 1, 3\n";
      halt += std::to_string(klotz.nummer({2 * j, 0, 4})) + ", 2, 2\n";
      last += std::to_string(ecke) + ", 3, " + std::to_string(-steif * neigung * 100) + "\n";
    }
    for (const int j : {1, 3})
      for (const int i : {1, 3, 5, 7})
        for (const int k : {klotz.nummer({i, j - 1, 4}), klotz.nummer({i, j + 1, 4})})
          last += std::to_string(k) + ", 3, " + std::to_string(-gewicht / 16) + "\n";
    return text.str() + "*BOUNDARY\n" + halt + "*CLOAD\n" + last;
  }
  double federkraft(const Lauf& lauf) const {
    const auto wege = lauf.werte(weg);
    return quer / 2 * (wege.at(klotz.nummer({0, 0, 2}))[0] + wege.at(klotz.nummer({0, 4, 2}))[0]);
  }
  double hangabtrieb(const Lauf& lauf) const {
    const auto wege = lauf.werte(weg);
    return gewicht * (wege.at(tisch.nummer({0, 0, 0}))[2] - wege.at(tisch.nummer({40, 0, 0}))[2]) / 200;
  }
};

// A part of a tube about the z axis, of which so many parts make a whole circle.
auto rohr(double innen, double aussen, double unten, double hoch, double von, double teile, int lagen = 1) {
  return [=](const Stelle& s) {
    const double r = innen + (aussen - innen) * s[0] / 2, w = von + std::numbers::pi * s[1] / teile;
    return std::array<double, 3>{r * std::cos(w), r * std::sin(w), unten + hoch * s[2] / (2 * lagen)};
  };
}

// A ring hangs on a pin of radius 10, pulled by 2000 N below and by 100 N aside. There a spring holds it.
struct Lasche {
  double spiel = 0, steifigkeit = 20;
  int offen = 0;  // so many of 24 parts are missing on its left side

  std::string deck() const {
    const double anfang = std::numbers::pi * (offen / 24. - 1);
    const Quader ring{
        .typ = "C3D20", .teile = {1, 24 - offen, 1}, .form = rohr(10 + spiel, 20, 0, 8, anfang, 24), .ring = offen == 0},
        stift{.typ = "C3D20", .teile = {1, 16, 1}, .erster = 10001, .form = rohr(4, 10, -2, 12, 0, 16), .ring = true};
    std::ostringstream text;
    text << werkstoff("STAHL", 210000, 0.3) << teil(ring, "R", "STAHL") << teil(stift, "S", "STAHL")
         << kontakt("K", ring.ebene(0, 0), stift.ebene(0, 2));
    std::string last, halt;
    for (const int k : {0, 2}) {
      const int unten = ring.nummer({2, 12 - offen, k});
      text << feder(20001 + k, unten, {0, -20, 4. * k}, steifigkeit / 2);
      const std::string knoten = std::to_string(unten);
      last += knoten + ", 1, -50.\n" + knoten + ", 2, -1000.\n";
      halt += knoten + ", 3, 3\n" + std::to_string(20001 + k) + ", 1, 3\n";
    }
    text << "*NSET, NSET=FEST\n"
         << stift.ebene(0, 0) << "*STATIC\n*BOUNDARY\nFEST, 1, 3\n"
         << halt << "*CLOAD\n"
         << last << "*NODE FILE\nU\n*PARAMETER, ITERATION=30\n";
    return text.str();
  }
  double federkraft(const Lauf& lauf) const {
    const Quader ring{.typ = "C3D20", .teile = {1, 24 - offen, 1}, .ring = offen == 0};
    const auto wege = lauf.werte(weg);
    return -steifigkeit / 2 * (wege.at(ring.nummer({2, 12 - offen, 0}))[0] + wege.at(ring.nummer({2, 12 - offen, 2}))[0]);
  }
};

// A shaft of radius 10 that nothing but its hub holds about its axis.
struct Welle {
  std::string typ = "C3D10";
  double ueberstand = 0.02, drehmoment = 0, seitenlast = 0;

  std::string deck() const {
    constexpr int teile = 12;
    const Quader welle{.typ = typ, .teile = {1, teile, 3}, .form = rohr(4, 10, -5, 30, 0, teile, 3), .ring = true},
        nabe{.typ = typ,
             .teile = {1, 15, 2},
             .erster = 10001,
             .form = rohr(10 - ueberstand, 18, 0, 20, 0.13, 15, 2),
             .ring = true};
    std::ostringstream text;
    text << werkstoff("STAHL", 210000, 0.3) << teil(welle, "W", "STAHL") << teil(nabe, "N", "STAHL")
         << kontakt("K", welle.ebene(0, 2), nabe.ebene(0, 0)) << "*NSET, NSET=FEST\n"
         << nabe.ebene(0, 2) << "*NSET, NSET=ENDE\n"
         << welle.ebene(2, 0) << "*STATIC\n*BOUNDARY\nFEST, 1, 3\nENDE, 3, 3\n*CLOAD\n";
    for (int j = 0; j < 2 * teile; j += 2)
      for (const int k : {0, 6}) {
        const double w = std::numbers::pi * j / teile, tangential = drehmoment / 10 / (2 * teile);
        const std::string knoten = std::to_string(welle.nummer({2, j, k}));
        text << knoten << ", 1, " << seitenlast / (2 * teile) - tangential * std::sin(w) << "\n"
             << knoten << ", 2, " << tangential * std::cos(w) << "\n";
      }
    text << "*NODE FILE\nU\n*PARAMETER, ITERATION=30\n";
    return text.str();
  }
};

}  // namespace

TEST(Kontaktruhe, MatteSinktUmIhreStauchung) {
  const struct {
    Matte matte;
    double soll;
  } faelle[] = {
      {{}, 0.16},                                 // pressure / modulus x thickness. It wandered aside, and never came to rest
      {{.schief = 0.3}, 0.184},                   // refused
      {{.gross = true, .gefuehrt = true}, 0.185}  // refused on some meshes
  };
  for (const auto& [matte, soll] : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(matte.deck()), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(weg).at(Matte::mitte())[2], -soll, 0.02 * soll);
    EXPECT_EQ(lauf.anzahl("Zeitschritte endeten ohne Konvergenz"), 0) << lauf.protokoll;
  }
}

// The pin's force passes through the axis, however far the strap has turned: the spring holds what pulls aside. It carried up to
// twelve times as much.
TEST(Kontaktruhe, FederTraegtDenSeitenzugEinerLasche) {
  const Lasche faelle[] = {
      {},
      {.steifigkeit = 5},  // turns by a whole radius
      {.spiel = 0.3},
      {.offen = 6},  // a hook, which its load bends open
  };
  for (const Lasche& lasche : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(lasche.deck()), 0) << lauf.protokoll;
    EXPECT_NEAR(lasche.federkraft(lauf), 100, 0.1) << lasche.spiel << " " << lasche.steifigkeit << " " << lasche.offen;
    EXPECT_EQ(lauf.anzahl("Zeitschritte endeten ohne Konvergenz"), 0) << lauf.protokoll;
  }
}

// A coarse pin is pressed into its hub. Single nodes of it turn to and fro between two faces of the bore, and the iterations
// swing until they are shortened. The hub carries the whole load all the same.
TEST(Kontaktruhe, PresssitzSchwingtNicht) {
  const auto rund = [](double radius, double winkel, double hoehe) {
    return std::array<double, 3>{radius * std::cos(winkel), radius * std::sin(winkel), hoehe};
  };
  const auto nabenform = [&](const Stelle& s) { return rund(9.98 + 5 * s[0], M_PI * s[1] / 10, 4 * s[2]); };
  const auto stiftform = [&](const Stelle& s) { return rund(4 + 3 * s[0], 0.57 + M_PI * s[1] / 16 + 0.1 * s[2], 6 * s[2] - 2); };
  const Quader nabe{.typ = "C3D8", .teile = {1, 10, 1}, .form = nabenform, .ring = true},
      stift{.typ = "C3D8", .teile = {1, 16, 1}, .erster = 10001, .form = stiftform, .ring = true};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(werkstoff("STAHL", 210000, 0.3) + teil(nabe, "N", "STAHL") + teil(stift, "S", "STAHL") +
                         kontakt("K", stift.ebene(0, 2), nabe.ebene(0, 0)) + "*NSET, NSET=FEST\n" + nabe.ebene(0, 2) +
                         "*NSET, NSET=INNEN\n" + stift.ebene(0, 0) + "*STATIC\n*BOUNDARY\nFEST, 1, 3\nINNEN, 3, 3\n" +
                         std::to_string(stift.erster) + ", 2, 2\n*CLOAD\nINNEN, 1, 100.\n*NODE FILE\nU, RF\n" +
                         "*PARAMETER, ITERATION=30\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("Zeitschritte endeten ohne Konvergenz"), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 0), -3200, 1);
}

// What leans for certain pushes aside: a block of 100 N on a table that tilts by 4 degrees, and boxes on a seesaw.
TEST(Kontaktruhe, SchraegesSchiebtZurSeite) {
  constexpr int reaktion = 251;
  const struct {
    const char* deck;
    std::vector<int> halter;
    double soll;
  } faelle[] = {{"tisch_kippt", {200, 201}, 7.0}, {"wippe", {83, 116, 164, 197}, -56.8}};
  for (const auto& [deck, halter, soll] : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/einzelregeln/" + deck + ".inp")), 0)
        << lauf.protokoll;
    const auto kraefte = lauf.werte(reaktion);
    double summe = 0;
    for (const int k : halter) summe += kraefte.at(k)[0];
    EXPECT_NEAR(summe, soll, 0.05 * std::abs(soll)) << deck;
  }
}

// The block slides to and fro before it rests. These iterations hardly get shorter, or short ones and long ones take turns, but
// they don't feed on the lean: it is all that the springs carry. They carried nothing where a mat lay beside it whose contact
// does feed on its leans.
TEST(Kontaktruhe, WeicheFedernHaltenDenKlotzAufEinemTisch) {
  const Tisch tisch, weicher{.steif = 50, .quer = 10};
  const Matte matte{.schief = 0.3};
  const std::string allein = "*STATIC\n*NODE FILE\nU\n*PARAMETER, ITERATION=30\n",
                    strebe = "*ELEMENT, TYPE=T3D2, ELSET=STREBE\n50001, 1, " + std::to_string(tisch.mitte(0)) +
                             "\n*SOLID SECTION, ELSET=STREBE, MATERIAL=STAHL\n1.\n";
  const struct {
    Tisch tisch;
    std::string daneben;
  } faelle[] = {
      {tisch, allein}, {weicher, allein}, {tisch, matte.deck()}, {tisch, matte.deck() + strebe},  // both stand on one frame
  };
  for (const auto& [klotz, daneben] : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(klotz.modell() + daneben), 0) << lauf.protokoll;
    EXPECT_NEAR(klotz.federkraft(lauf), klotz.hangabtrieb(lauf), 0.02 * klotz.hangabtrieb(lauf));
    if (daneben != allein) {
      EXPECT_NEAR(lauf.werte(weg).at(Matte::mitte())[2], -0.184, 0.004);
    }
  }
}

// Its faces stand for round ones, and push a little beside the axis. That turned it on in each iteration, and a torque by 8 rad.
TEST(Kontaktruhe, FreieWelleBleibtWoSieIst) {
  for (const Welle& welle : {Welle{}, Welle{.typ = "C3D4"}, Welle{.seitenlast = 2000}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(welle.deck()), 0) << lauf.protokoll;
    double weit = 0;
    for (const auto& [_, u] : lauf.werte(weg)) weit = std::max(weit, std::hypot(u[0], u[1], u[2]));
    EXPECT_LT(weit, 0.03) << welle.typ;
    EXPECT_EQ(lauf.anzahl("Zeitschritte endeten ohne Konvergenz"), 0) << lauf.protokoll;
  }
  Lauf lauf;
  EXPECT_NE(lauf.rechnen(Welle{.ueberstand = 0, .drehmoment = 2000, .seitenlast = 2000}.deck()), 0);
  EXPECT_EQ(lauf.anzahl("es gleitet am Knoten"), 1) << lauf.protokoll;
}

// A rod with play between its stops: it gets warm until it presses, and cold again. What is left then is rounding, and no load
// that would drive it away.
TEST(Kontaktruhe, StabWirdWiederKalt) {
  const Quader unten{.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}},
      stab{.typ = "C3D8R", .teile = {1, 1, 2}, .laenge = {10, 10, 10}, .ecke = {0, 0, 10}, .erster = 101},
      oben{.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {0, 0, 20.01}, .erster = 201};
  std::string deck = werkstoff("M", 210000, 0.3) + "*EXPANSION\n1.2e-5\n" + teil(unten, "U", "M") + teil(stab, "S", "M") +
                     teil(oben, "O", "M") + kontakt("KU", unten.ebene(2, 2), stab.ebene(2, 0)) +
                     kontakt("KO", stab.ebene(2, 4), oben.ebene(2, 0)) + "*NSET, NSET=X\n";
  for (const Quader& q : {unten, stab, oben}) deck += q.ebene(0, 0);
  deck += "*NSET, NSET=Y\n";
  for (const Quader& q : {unten, stab, oben}) deck += q.ebene(1, 0);
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck + "*NSET, NSET=Z\n" + unten.ebene(2, 0) + oben.ebene(2, 2) + "*NSET, NSET=WARM\n" + stab.alle() +
                         "*AMPLITUDE, NAME=A\n0., 0., 4., 1., 8., 0.\n*STATIC\n1., 8.\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nZ, 3, 3\n"
                         "*TEMPERATURE, AMPLITUDE=A\nWARM, 100.\n*PARAMETER, ITERATION=20\n*NODE FILE\nRF\n"),
            0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(kraft, 3).at(oben.nummer({2, 2, 2}))[2], -350, 3.5);
  EXPECT_NEAR(lauf.werte(kraft, 7).at(oben.nummer({2, 2, 2}))[2], 0, 1e-3);
}

// Ten newtons at one node lift a finely meshed block off. A support that moves far elsewhere takes forces beside which these are
// nothing.
TEST(Kontaktruhe, AbgehobenesIstNichtGehalten) {
  const Quader tisch{.typ = "C3D8R", .teile = {2, 2, 1}, .laenge = {20, 20, 10}, .ecke = {-5, -5, -10}},
      klotz{.typ = "C3D8R", .teile = {16, 16, 1}, .laenge = {10, 10, 10}, .erster = 101},
      anderes{.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {50, 0, 0}, .erster = 10001};
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(werkstoff("M", 210000, 0.3) + teil(tisch, "T", "M") + teil(klotz, "K", "M") + teil(anderes, "A", "M") +
                         kontakt("KT", klotz.ebene(2, 0), tisch.ebene(2, 2)) + "*NSET, NSET=FEST\n" + tisch.ebene(2, 0) +
                         anderes.ebene(2, 0) + "*NSET, NSET=GEZOGEN\n" + anderes.ebene(2, 2) + "*NSET, NSET=X\n" +
                         klotz.ebene(0, 0) + "*NSET, NSET=Y\n" + klotz.ebene(1, 0) +
                         "*STATIC\n*BOUNDARY\nFEST, 1, 3\nX, 1, 1\nY, 2, 2\nGEZOGEN, 3, 3, 8.\n*CLOAD\n" +
                         std::to_string(klotz.nummer({16, 16, 2})) +
                         ", 3, 10.\n"
                         "*PARAMETER, ITERATION=20\n*NODE FILE\nU\n"),
            1);
  EXPECT_EQ(lauf.anzahl("weder durch Lager noch durch seinen Kontakt gehalten"), 1) << lauf.protokoll;
}
