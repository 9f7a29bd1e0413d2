// The iterative solver beside the direct one, in whole runs.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"

namespace {

constexpr const char* ilu = "*PARAMETER, PRECONDITIONING=ILU\n";

// Of the first solve: what looks at a result may solve once more.
int iterationen(const Lauf& lauf) {
  const std::string vorher = "Anzahl der Iterationen: ";
  const std::size_t stelle = lauf.protokoll.find(vorher);
  return stelle == std::string::npos ? -1 : std::atoi(lauf.protokoll.c_str() + stelle + vorher.size());
}

using Werte = std::map<int, std::vector<double>>;

double groesste_verschiebung(const Werte& werte) {
  double groesste = 0;
  for (const auto& [knoten, u] : werte) groesste = std::max(groesste, std::hypot(u[0], u[1], u[2]));
  return groesste;
}

// Largest difference as a share of the largest displacement, with the second result multiplied by `faktor`.
double abweichung(const Werte& a, const Werte& b, double faktor = 1) {
  double groesste = a.size() == b.size() ? 0 : 1e30;
  for (const auto& [knoten, u] : a)
    for (int d = 0; d < 3; ++d) groesste = std::max(groesste, std::abs(u[d] - faktor * b.at(knoten)[d]));
  return groesste / groesste_verschiebung(a);
}

// Runs both and returns the iterations.
int wie_direkt(const Fall& fall, Lauf& iterativ) {
  Lauf direkt;
  EXPECT_EQ(direkt.rechnen(deck(fall, "")), 0) << direkt.protokoll;
  EXPECT_EQ(iterativ.rechnen(deck(fall, ilu), {"DEBUG"}), 0) << iterativ.protokoll;
  EXPECT_LT(abweichung(direkt.werte(231), iterativ.werte(231)), 1e-5);
  return iterationen(iterativ);
}

const Gitter platte{{60, 60, 3}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 0.3 * k}; }};
const Gitter stab{{12, 3, 3}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};

// So large that its factor costs more than iterating.
const Gitter wuerfel{{25, 25, 25}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};
const std::string wuerfellast = "*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, 1.\n";
constexpr const char *direkt = "*PARAMETER, PRECONDITIONING=DIRECT\n", *iteriert = "Beginn unvollstaendige LDLt-Zerlegung",
                     *zerlegt = "Beginn LDLt-Zerlegung", *geordnet = "METIS-Grafoptimierung";

}  // namespace

// Thin parts, whose free end is far from the support, and one whose halves lie close together without touching.
TEST(Iterativ, DuenneBauteile) {
  Lauf lauf;
  EXPECT_LT(wie_direkt({koerper(platte)}, lauf), 150);

  const Gitter falte{{200, 60, 0}, [](int i, int j, int) { return Ort{i <= 100 ? i : 201. - i, 1. * j, i <= 100 ? 0 : 0.5}; }};
  EXPECT_LT(wie_direkt({blech(falte, "0.5")}, lauf), 400);
  // Its normal is no global axis: one rotation of every node is held.
  const Gitter schraeg{{40, 40, 0}, [](int i, int j, int) { return Ort{0.6 * i + 0.48 * j, 0.36 * j - 0.8 * i, 0.8 * j}; }};
  EXPECT_LT(wie_direkt({blech(schraeg, "0.5")}, lauf), 200);
}

// Couplings tie nodes of distant parts, and mixed elements nodes of different width.
TEST(Iterativ, KopplungenUndGemischteElemente) {
  const std::string referenz = "*NODE\n9000, 14., 1.5, 1.5\n", am_ende = "*SURFACE, NAME=F, TYPE=NODE\n" + stab.seite(12, "1.");
  const std::string kopplung = "*COUPLING, CONSTRAINT NAME=C, REF NODE=9000, SURFACE=F\n";
  const std::string last = "*BOUNDARY\nFEST, 1, 3\n*CLOAD\n9000, 3, 10.\n9000, 4, 20.\n";
  const Gitter blatt{{20, 10, 0}, [](int i, int j, int) { return Ort{1. * i, 1. * j, 0}; }};
  const std::string balken = "*NODE\n9000, 30., 5., 0.\n*ELEMENT, TYPE=B31, ELSET=B\n9000, " +
                             std::to_string(blatt.nummer(20, 5, 0)) +
                             ", 9000\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n1.\n0., 0., 1.\n";
  const Fall faelle[] = {
      {koerper(stab) + referenz + am_ende + kopplung + "*KINEMATIC\n1, 6\n", last},
      {koerper(stab) + referenz + am_ende + kopplung + "*DISTRIBUTING\n1, 6\n", last},
      {blech(blatt, "0.5") + balken, "*BOUNDARY\nFEST, 1, 6\n*CLOAD\n9000, 3, 1.\n"},
  };
  for (const Fall& fall : faelle) {
    Lauf lauf;
    EXPECT_GT(wie_direkt(fall, lauf), 1);
  }
}

// When it ends must not depend on loads or units, nor on heat that passes a part with a small load.
TEST(Iterativ, EinheitenUndLasthoehe) {
  const auto wuerfel = [](double kante) {
    return Gitter{{12, 12, 12}, [kante](int i, int j, int k) { return Ort{kante * i, kante * j, kante * k}; }};
  };
  const auto last = [](const std::string& kraft) { return "*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, " + kraft + "\n"; };
  std::string leitend = koerper(wuerfel(1)) + "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nALLE\n";
  leitend.insert(leitend.find("*NODE"), "*CONDUCTIVITY\n50.\n");
  Lauf normal, leicht, meter, warm;
  ASSERT_EQ(normal.rechnen(deck({koerper(wuerfel(1)), last("1.")}, ilu)), 0) << normal.protokoll;
  ASSERT_EQ(leicht.rechnen(deck({koerper(wuerfel(1)), last("1e-6")}, ilu)), 0) << leicht.protokoll;
  ASSERT_EQ(meter.rechnen(deck({koerper(wuerfel(1e-3), "2.1e11"), last("1.")}, ilu)), 0) << meter.protokoll;
  ASSERT_EQ(warm.rechnen(deck({leitend, last("1e-6") + "*TEMPERATURE\nFEST, 0.\nLAST, 100.\n"}, ilu)), 0) << warm.protokoll;
  EXPECT_LT(abweichung(normal.werte(231), leicht.werte(231), 1e6), 1e-6);
  EXPECT_LT(abweichung(normal.werte(231), warm.werte(231), 1e6), 1e-6);
  EXPECT_LT(abweichung(normal.werte(231), meter.werte(231), 1e3), 1e-6);
}

// A tolerance of the deck is the length of the residual. However long that may be, the result is right; a short one costs steps.
TEST(Iterativ, JedeToleranzGibtEinErgebnis) {
  const Fall fall{koerper(stab), "*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, -40000.\n"};
  Lauf direkt;
  ASSERT_EQ(direkt.rechnen(deck(fall, "")), 0) << direkt.protokoll;
  int vorher = 2000;
  for (const char* toleranz : {"1e-30", "1e-6", "100.", "1e8"}) {
    Lauf lauf;
    const std::string wahl = std::string("*PARAMETER, PRECONDITIONING=ILU, CG-TOLERANCE=") + toleranz + "\n";
    ASSERT_EQ(lauf.rechnen(deck(fall, wahl), {"DEBUG"}), 0) << lauf.protokoll;
    EXPECT_LT(abweichung(direkt.werte(231), lauf.werte(231)), 0.01) << toleranz;
    EXPECT_EQ(lauf.anzahl("nur ungenau geloest"), 0) << toleranz;
    EXPECT_LT(iterationen(lauf), vorher + 1) << toleranz;
    vorher = iterationen(lauf) - 1;
  }
}

TEST(Iterativ, OhneLastEinSchritt) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck({koerper(stab), "*BOUNDARY\nFEST, 1, 3\n"}, ilu), {"DEBUG"}), 0) << lauf.protokoll;
  EXPECT_EQ(iterationen(lauf), 1);
  EXPECT_EQ(groesste_verschiebung(lauf.werte(231)), 0);
}

// What is not solved is no result; what is nearly solved is one with a warning.
TEST(Iterativ, OhneLoesungSchlaegtDerLaufFehl) {
  const std::string lager = "*BOUNDARY\nFEST, 1, 3\n", last = "*CLOAD\nLAST, 3, 1.\n";
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(deck({koerper(platte), lager + last}, std::string(ilu) + "*PARAMETER, CG-ITERATION=5\n")), 1);
  EXPECT_EQ(lauf.anzahl("nach 5 Iterationen nicht geloest"), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.rechnen(deck({koerper(stab), last}, ilu)), 1) << "nothing holds it";

  const std::string knapp = std::string(ilu) + "*PARAMETER, CG-ITERATION=15\n";
  EXPECT_EQ(lauf.rechnen(deck({koerper(stab), lager + last}, knapp)), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("nur ungenau geloest"), 1) << lauf.protokoll;
}

// Large solids are iterated without being told to. Where the factor is cheap, or serves many solves, it is better.
TEST(Iterativ, GrosseKoerperVonSelbst) {
  const Gitter groesser{{32, 32, 32}, wuerfel.ort};
  const Fall gross{koerper(groesser), wuerfellast};
  const Gitter scheibe{{125, 125, 1}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};
  Lauf lauf, vergleich;
  ASSERT_EQ(lauf.rechnen(deck(gross, ""), {"DEBUG"}), 0) << lauf.protokoll;
  ASSERT_EQ(vergleich.rechnen(deck(gross, direkt), {"DEBUG"}), 0) << vergleich.protokoll;
  EXPECT_EQ(lauf.anzahl(iteriert), 1);
  EXPECT_EQ(lauf.anzahl(zerlegt), 0);
  EXPECT_EQ(lauf.anzahl(geordnet), 0) << "the order for a factor that it never makes";
  EXPECT_EQ(vergleich.anzahl(iteriert), 0);
  EXPECT_LT(abweichung(vergleich.werte(231), lauf.werte(231)), 2e-6);

  const std::string zehn = koerper(wuerfel) + "*STEP\n*STATIC\n0.1, 1.\n" + wuerfellast + "*NODE FILE\nU\n*END STEP\n";
  for (const std::string& deck : {deck({koerper(scheibe), wuerfellast}, ""), zehn}) {
    ASSERT_EQ(lauf.rechnen(deck, {"DEBUG"}), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(iteriert), 0);
  }
}

// Heat falls evenly through a large block, and one that gets warm all over grows without stress.
TEST(Iterativ, WaermeVonSelbst) {
  constexpr double dehnung = 1.2e-5 * 100;
  const auto wuerfel = [](int n) { return Gitter{{n, n, n}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }}; };
  const auto rechnen = [](Lauf& lauf, const Gitter& g, const std::string& physik, const std::string& schritt) {
    const std::string waerme = "*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50.\n";
    ASSERT_EQ(lauf.rechnen(material() + waerme + g.netz() + "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n*SECTION PHYSICS, TYPE=" +
                               physik + "\nALLE\n*STEP\n*STATIC\n" + schritt + "*NODE FILE\nU, NT\n*END STEP\n",
                           {"DEBUG"}),
              0)
        << lauf.protokoll;
    EXPECT_GT(lauf.anzahl(iteriert), 0);
    EXPECT_EQ(lauf.anzahl(zerlegt), 0);
  };
  Lauf allein, waechst;
  const Gitter kalt = wuerfel(42), warm = wuerfel(32);
  rechnen(allein, kalt, "TEMPERATURE", "*TEMPERATURE\nFEST, 0.\nLAST, 100.\n");
  auto T = allein.werte(204);
  for (int i = 0; i <= 42; ++i) EXPECT_NEAR(T[kalt.nummer(i, 9, 18)][0], 100. * i / 42, 1e-3) << i;

  const std::string ecke = std::to_string(warm.nummer(0, 0, 0)), andere = std::to_string(warm.nummer(0, 32, 0));
  rechnen(waechst, warm, "STRUCTURE AND TEMPERATURE",
          "*PARAMETER, ITERATION=10\n*BOUNDARY\nFEST, 1, 1\n" + ecke + ", 2, 3\n" + andere +
              ", 3, 3\n*TEMPERATURE\nFEST, 100.\nLAST, 100.\n");
  const std::vector<double> u = waechst.werte(231)[warm.nummer(32, 32, 32)];
  for (int d = 0; d < 3; ++d) EXPECT_NEAR(u[d], 32 * dehnung, 1e-6) << d;
}

// What hardly changes its volume takes so many steps that the direct solver takes over.
TEST(Iterativ, GibtRechtzeitigAuf) {
  Fall fall{koerper(wuerfel), wuerfellast};
  fall.modell.replace(fall.modell.find("0.3"), 3, "0.4999");
  Lauf lauf, vier, vergleich;
  ASSERT_EQ(lauf.rechnen(deck(fall, ""), {"DEBUG"}), 0) << lauf.protokoll;
  ASSERT_EQ(vier.rechnen(deck(fall, ""), {"PROCESSES=4"}), 0) << vier.protokoll;
  ASSERT_EQ(vergleich.rechnen(deck(fall, direkt)), 0) << vergleich.protokoll;
  EXPECT_EQ(lauf.anzahl(iteriert), 1);
  EXPECT_EQ(lauf.anzahl(zerlegt), 1);
  EXPECT_EQ(lauf.anzahl(geordnet), 1);
  EXPECT_LT(abweichung(vergleich.werte(231), lauf.werte(231)), 1e-6);
  EXPECT_TRUE(vier.ergebnis_ohne_datum() == lauf.ergebnis_ohne_datum());
}

// A node that is coupled to a line turns about it. Who iterates would not notice as long as no load does it.
TEST(Iterativ, VerschweigtKeinGelenk) {
  std::string gelenk = "*NODE\n90000, 28., 12., 25.\n*SURFACE, NAME=F, TYPE=NODE\n";
  for (const int j : {5, 10, 15}) gelenk += std::to_string(wuerfel.nummer(25, j, 25)) + ", 1.\n";
  gelenk += "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=F\n*KINEMATIC\n1, 6\n";
  for (const bool gedreht : {false, true}) {
    Lauf lauf;
    const std::string last = gedreht ? "90000, 5, 1000.\n" : "LAST, 3, 1.\n";
    EXPECT_EQ(lauf.rechnen(deck({koerper(wuerfel) + gelenk, "*BOUNDARY\nFEST, 1, 3\n*CLOAD\n" + last}, "")), gedreht);
    EXPECT_EQ(lauf.anzahl(gedreht ? "ERROR" : "WARNING"), 1) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Knoten 90000, Freiheitsgrad 5 hat keine Steifigkeit"), 1) << lauf.protokoll;
  }
}
