// Whole runs of bodies that yield, loaded and unloaded in several steps.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

std::string metall(const std::string& verfestigung, double einheit, const std::string& zweite_zeile) {
  std::ostringstream deck;
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n"
       << 210000 * einheit << ", 0.3\n*PLASTIC, HARDENING=" << verfestigung << "\n"
       << 200 * einheit << ", 0.\n";
  if (!zweite_zeile.empty()) deck << 400 * einheit << ", " << zweite_zeile << "\n";
  return deck.str();
}

// A notched block, three sides on rollers: nodes RECHTS at its far end, the last of them 9.
constexpr int nx = 8, ny = 4, ende = nx + 1;
std::string kerbblock(double laenge = 1, double einheit = 1) {
  std::ostringstream netz, links, rechts, unten, hinten;
  netz << metall("ISOTROPIC", einheit, "0.1") << "*NODE\n";
  const auto nummer = [](int i, int j, int k) { return 1 + i + (nx + 1) * (j + (ny + 1) * k); };
  for (int k = 0; k < 2; ++k)
    for (int j = 0; j <= ny; ++j)
      for (int i = 0; i <= nx; ++i) {
        const double x = 10 * std::pow(i / static_cast<double>(nx), 1.5), hoehe = 3 - 1.2 * std::exp(-x * x / 2.25);
        const int n = nummer(i, j, k);
        netz << n << ", " << laenge * x << ", " << laenge * hoehe * j / ny << ", " << laenge * k << "\n";
        if (i == 0) links << n << "\n";
        if (i == nx) rechts << n << "\n";
        if (j == 0) unten << n << "\n";
        if (k == 0) hinten << n << "\n";
      }
  netz << "*ELEMENT, TYPE=C3D8, ELSET=V\n";
  for (int j = 0; j < ny; ++j)
    for (int i = 0; i < nx; ++i) {
      netz << 1 + i + nx * j;
      for (int k = 0; k < 2; ++k)
        netz << ", " << nummer(i, j, k) << ", " << nummer(i + 1, j, k) << ", " << nummer(i + 1, j + 1, k) << ", "
             << nummer(i, j + 1, k);
      netz << "\n";
    }
  netz << "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=LINKS\n"
       << links.str() << "*NSET, NSET=RECHTS\n"
       << rechts.str() << "*NSET, NSET=UNTEN\n"
       << unten.str() << "*NSET, NSET=HINTEN\n"
       << hinten.str();
  return netz.str();
}
const std::string lager = "*BOUNDARY\nLINKS, 1, 1\nUNTEN, 2, 2\nHINTEN, 3, 3\n";

}  // namespace

// A truss, two kinds of cube and a shell with free sides are pulled to 0.5 % and pushed back to their first length.
TEST(Plastizitaet, StabWuerfelUndSchaleAufUndAb) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n"
      "11, 0., 0., 0.\n12, 1., 0., 0.\n13, 1., 1., 0.\n14, 0., 1., 0.\n15, 0., 0., 1.\n16, 1., 0., 1.\n17, 1., 1., 1.\n18, 0., 1., 1.\n"
      "21, 0., 0., 0.\n22, 1., 0., 0.\n23, 1., 1., 0.\n24, 0., 1., 0.\n25, 0., 0., 1.\n26, 1., 0., 1.\n27, 1., 1., 1.\n28, 0., 1., 1.\n"
      "31, 0., 0., 0.\n32, 1., 0., 0.\n33, 1., 1., 0.\n34, 0., 1., 0.\n"
      "*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*ELEMENT, TYPE=C3D8, ELSET=V\n2, 11, 12, 13, 14, 15, 16, 17, 18\n"
      "*ELEMENT, TYPE=C3D8R, ELSET=V\n3, 21, 22, 23, 24, 25, 26, 27, 28\n"
      "*ELEMENT, TYPE=S4, ELSET=F\n4, 31, 32, 33, 34\n*SHELL SECTION, ELSET=F, MATERIAL=M\n1., 3\n"
      "*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
      "*NSET, NSET=LINKS\n1, 11, 14, 15, 18, 21, 24, 25, 28, 31, 34\n*NSET, NSET=RECHTS\n2, 32, 33, 12, 13, 16, 17, 22, 23, 26, 27\n"
      "*NSET, NSET=VORN\n1, 2, 31, 32, 11, 12, 15, 16, 21, 22, 25, 26\n*NSET, NSET=UNTEN\n1, 2, 11, 12, 13, 14, 21, 22, 23, 24\n*NSET, NSET=FLACH\n31, 32, 33, 34\n"
      "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0.\n"
      "*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n0.5, 2.\n*BOUNDARY\nLINKS, 1, 1\nVORN, 2, 2\nUNTEN, 3, 3\nFLACH, 3, 6\n"
      "*BOUNDARY, AMPLITUDE=A\nRECHTS, 1, 1, 0.005\n*EL FILE, FREQUENCY=1\nS\n*END STEP\n";
  const struct {
    std::string verfestigung;
    double einheit;
    std::string zweite_zeile;
    double gezogen, zurueck;
  } faelle[] = {{"ISOTROPIC", 1, "0.1", 208.019, -214.00},
                {"KINEMATIC", 1, "0.1", 208.019, -198.11},
                {"ISOTROPIC", 1e6, "0.1", 208.019, -214.00},
                {"ISOTROPIC", 1, "", 200, -200}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(metall(f.verfestigung, f.einheit, f.zweite_zeile) + netz), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
    auto gezogen = lauf.werte(599, 2), zurueck = lauf.werte(599, 6);  // two blocks per step: the shell has two faces
    ASSERT_EQ(gezogen.size() + zurueck.size(), 8u);
    for (const int element : {1, 2, 3, 4}) {
      EXPECT_NEAR(gezogen[element][0] / f.einheit, f.gezogen, 0.02) << f.verfestigung << f.einheit << " " << element;
      EXPECT_NEAR(zurueck[element][0] / f.einheit, f.zurueck, 0.02) << f.verfestigung << f.einheit << " " << element;
    }
  }
}

// A sheet that hardly hardens is drawn out by 2 %: its force is what the yield curve says for the cross-section that is left.
TEST(Plastizitaet, BlechDasKaumVerfestigt) {
  constexpr double H = 100;
  std::string netz = "*NODE\n";
  for (int i = 0; i <= 4; ++i)
    for (int j = 0; j < 2; ++j) netz += korvex::formatiert("%i, %i, %i, 0\n", 2 * i + j + 1, 25 * i, 10 * j);
  for (const std::string typ : {"S4", "S4R"}) {
    std::string elemente = "*ELEMENT, TYPE=" + typ + ", ELSET=F\n";
    for (int i = 0; i < 4; ++i)
      elemente += korvex::formatiert("%i, %i, %i, %i, %i\n", i + 1, 2 * i + 1, 2 * i + 3, 2 * i + 4, 2 * i + 2);
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*PLASTIC\n240., 0.\n340., 1.\n" + netz + elemente +
                     "*SHELL SECTION, ELSET=F, MATERIAL=M\n2.\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n" +
                     "*PARAMETER, ITERATION=50, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n*BOUNDARY\n1, 1, 6\n2, 1, 1\n2, 3, 6\n" +
                     "*BOUNDARY, AMPLITUDE=A\n9, 1, 1, 2.\n10, 1, 1, 2.\n*NODE FILE, FREQUENCY=10\nU, RF\n*END STEP\n"),
        0)
        << lauf.protokoll;
    const double dehnung = std::log(1.02), spannung = 240 + H * (dehnung - 240 / 210000.);
    EXPECT_NEAR(lauf.werte(251)[9][0] + lauf.werte(251)[10][0], 20 * spannung / 1.02, 5) << typ;
  }
}

// Bent beyond what its section bears, a strip sinks by 21.6 as eight-node shells have it. What holds the others has to give way
// too. In large steps it is thrown out of all bounds, and its material isn't to blame.
TEST(Plastizitaet, StreifenUeberSeinerTraglast) {
  const Gitter streifen{{10, 2, 0}, [](int i, int j, int) { return Ort{10. * i, 10. * j, 0}; }};
  const int ende = streifen.nummer(10, 1, 0);
  std::string deck = blech(streifen, "6.");
  deck.insert(deck.find("*DENSITY"), "*PLASTIC\n240., 0.\n250., 0.1\n");
  const auto rechnen = [&](Lauf& lauf, const char* schritt, int kraft) {
    return lauf.rechnen(
        deck + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=40, NONLINEAR STRAIN\n*STATIC\n" + schritt +
        ", 1.\n*BOUNDARY\nFEST, 1, 6\n*CLOAD, AMPLITUDE=A\n" +
        korvex::formatiert("LAST, 3, %i\n%i, 3, %i", kraft / 4, ende, kraft / 4) + "\n*NODE FILE, FREQUENCY=50\nU\n*END STEP\n");
  };
  Lauf lauf;
  ASSERT_EQ(rechnen(lauf, "0.02", 500), 0) << lauf.protokoll;
  const double weg = lauf.werte(231)[ende][2];
  EXPECT_GT(weg, 15);
  EXPECT_LT(weg, 22);
  EXPECT_EQ(rechnen(lauf, "0.2", 1000), 1);
  EXPECT_EQ(lauf.anzahl("Es sind mehr Zeitschritte noetig"), 1) << lauf.protokoll;
}

// Under a force it gives the same in one step as in five, keeps a part of its length when the force is taken away, and yields
// no further when the force comes back.
TEST(Plastizitaet, GekerbterBlockUnterKraft) {
  std::ostringstream kraft;
  for (int j = 0; j <= 2 * ny + 1; ++j)
    kraft << ende * (j + 1) << ", 1, " << 500. / (2 * ny) * (j % (ny + 1) % ny ? 1 : 0.5) << "\n";
  const auto rechnen = [&](Lauf& lauf, const std::string& schritte) {
    ASSERT_EQ(lauf.rechnen(kerbblock() +
                           "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0., 3., 1.\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n" +
                           schritte + lager + "*CLOAD, AMPLITUDE=A\n" + kraft.str() + "*NODE FILE, FREQUENCY=1\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0);
  };
  Lauf grob, fein;
  rechnen(grob, "1., 3.\n");
  rechnen(fein, "0.2, 3.\n");
  const auto weg = [](const Lauf& lauf, int ausgabe) { return lauf.werte(231, ausgabe)[ende][0]; };
  const double elastisch = weg(fein, 0) * 5;
  EXPECT_GT(weg(grob, 0), 1.5 * elastisch);
  EXPECT_NEAR(weg(grob, 0), weg(fein, 4), 0.005 * weg(fein, 4));
  for (const auto& [lauf, einmal, entlastet, wieder] : {std::tuple{&grob, 0, 1, 2}, {&fein, 4, 9, 14}}) {
    EXPECT_NEAR(weg(*lauf, einmal) - weg(*lauf, entlastet), elastisch, 0.01 * elastisch);
    EXPECT_NEAR(weg(*lauf, wieder), weg(*lauf, einmal), 1e-3 * elastisch);
  }
}

// A block 2 mm long gives way by the same share as one of 0.02 mm in metres.
TEST(Plastizitaet, KleinesTeilInMetern) {
  double weg[2];
  for (const bool meter : {false, true}) {
    const double laenge = meter ? 2e-6 : 0.2, einheit = meter ? 1e6 : 1;
    std::ostringstream kraft;
    for (int j = 0; j <= 2 * ny + 1; ++j)
      kraft << ende * (j + 1) << ", 1, " << laenge * laenge * einheit * 500 / (2 * ny) * (j % (ny + 1) % ny ? 1 : 0.5) << "\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(kerbblock(laenge, einheit) + "*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n" + lager + "*CLOAD\n" +
                           kraft.str() + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    weg[meter] = lauf.werte(231)[ende][0] / laenge;
  }
  EXPECT_NEAR(weg[1], weg[0], 1e-5 * weg[0]);
}

// Drawn out by 1 %, all of that comes from the notch: beside it the block is unloaded again by every increment that Newton's
// method has led too far. The force does not depend on the number of steps; another solver finds 604.74 N.
TEST(Plastizitaet, GekerbterBlockUnterZwang) {
  double kraft[2];
  for (const int schritte : {1, 10}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(kerbblock() + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=12\n*STATIC\n" +
                           std::to_string(1. / schritte) + ", 1.\n" + lager +
                           "*BOUNDARY, AMPLITUDE=A\nRECHTS, 1, 1, 0.1\n*NODE FILE, NSET=LINKS\nRF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << schritte;
    kraft[schritte > 1] = -lauf.summe(251, 0, schritte - 1);
  }
  EXPECT_NEAR(kraft[0], 604.7, 1);
  EXPECT_NEAR(kraft[1], kraft[0], 0.002 * kraft[0]);
}

// A square metre of plate or cube is drawn out by half, with and without a yield curve that rises by 1000 over a strain of 1.
// Whatever it is made of, force by the cross-section that is left is its stress, and that one stands in the curve at ln 1.5.
TEST(Plastizitaet, WahreSpannungNachGrosserDehnung) {
  const std::string platte = "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n",
                    mitten = "5, 0.5, 0., 0.\n6, 1., 0.5, 0.\n7, 0.5, 1., 0.\n8, 0., 0.5, 0.\n",
                    deckel = "5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n";
  const struct {
    std::string typ, knoten, elemente, section;
    std::vector<int> links, rechts;
    const char* gehalten;  // beside the pull
  } formen[] = {
      {"C3D8",
       platte + deckel,
       "1, 1, 2, 3, 4, 5, 6, 7, 8",
       "*SOLID SECTION, ELSET=V, MATERIAL=M\n",
       {1, 4, 5, 8},
       {2, 3, 6, 7},
       "1, 2, 2\n5, 2, 2\n1, 3, 3\n2, 3, 3\n3, 3, 3\n4, 3, 3\n"},
      {"C3D8",
       platte + deckel,
       "1, 1, 2, 3, 4, 5, 6, 7, 8",
       "*SOLID SECTION, ELSET=V, MATERIAL=M, INTERNAL SHELL\n",
       {1, 4, 5, 8},
       {2, 3, 6, 7},
       "1, 2, 2\n5, 2, 2\n1, 3, 3\n2, 3, 3\n3, 3, 3\n4, 3, 3\n"},
      {"S4", platte, "1, 1, 2, 3, 4", "*SHELL SECTION, ELSET=V, MATERIAL=M\n1.\n", {1, 4}, {2, 3}, "1, 2, 2\nALLE, 3, 6\n"},
      {"S8R",
       platte + mitten,
       "1, 1, 2, 3, 4, 5, 6, 7, 8",
       "*SHELL SECTION, ELSET=V, MATERIAL=M\n1.\n",
       {1, 4, 8},
       {2, 3, 6},
       "1, 2, 2\nALLE, 3, 6\n"},
      {"S3",
       platte,
       "1, 1, 2, 3\n2, 1, 3, 4",
       "*SHELL SECTION, ELSET=V, MATERIAL=M\n1.\n",
       {1, 4},
       {2, 3},
       "1, 2, 2\nALLE, 3, 6\n"},
  };
  for (const bool fliesst : {false, true})
    for (const auto& form : formen) {
      std::ostringstream deck;
      deck << form.knoten << "*NSET, NSET=ALLE, GENERATE\n1, " << (form.knoten.size() > platte.size() ? 8 : 4)
           << "\n*ELEMENT, TYPE=" << form.typ << ", ELSET=V\n"
           << form.elemente << "\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
           << (fliesst ? "*PLASTIC\n200., 0.\n1200., 1.\n" : "") << form.section
           << "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.2, 1.\n"
           << "*BOUNDARY, AMPLITUDE=A\n"
           << form.gehalten;
      for (const int k : form.links) deck << k << ", 1, 1\n";
      for (const int k : form.rechts) deck << k << ", 1, 1, 0.5\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck.str() + "*NODE FILE, FREQUENCY=5\nRF\n*EL FILE, FREQUENCY=5\nS\n*END STEP\n"), 0)
          << lauf.protokoll;
      double kraft = 0;
      for (const int k : form.rechts) kraft += lauf.werte(251)[k][0];
      const double spannung = lauf.werte(599)[1][0];
      // Green-Lagrange strain 0.625, of which 0.3 comes off across. A body that yields keeps its volume but for the elastic part.
      const double querschnitt = fliesst ? (1 + 0.4 * spannung / 210000) / 1.5 : 1 - 2 * 0.3 * 0.625;
      EXPECT_NEAR(spannung, fliesst ? 602 : 315000, 1e-3 * spannung) << form.typ << form.section;
      EXPECT_NEAR(spannung * querschnitt, kraft, 1e-4 * kraft) << form.typ << form.section;
    }
}

// A tensile test with its necking gives a curve that ends falling. Behind its last row the last value counts, not a line that
// leads below zero.
TEST(Plastizitaet, FallendeFliesskurveEndetMitIhremLetztenWert) {
  const std::string kurve = "400., 0.\n420., 0.12\n";
  const struct {
    std::string ende;
    double zug, soll;
  } faelle[] = {{"300., 0.2", 1.5, 377.5}, {"300., 0.2", 3.5, 300}, {"300., 0.2", 5, 300}, {"1., 0.1201", 3.5, 1}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 10., 10., 0.\n4, 0., 10., 0.\n5, 0., 0., 10.\n"
                           "6, 10., 0., 10.\n7, 10., 10., 10.\n8, 0., 10., 10.\n*ELEMENT, TYPE=C3D8, ELSET=V\n"
                           "1, 1, 2, 3, 4, 5, 6, 7, 8\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n"
                           "210000., 0.3\n*PLASTIC\n" +
                           kurve + f.ende + "\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\n1, 1, 3\n4, 1, 1\n4, 3, 3\n" +
                           "5, 1, 2\n8, 1, 1\n2, 2, 3\n3, 3, 3\n6, 2, 2\n*BOUNDARY\n2, 1, 1, " + std::to_string(f.zug) +
                           "\n3, 1, 1, " + std::to_string(f.zug) + "\n6, 1, 1, " + std::to_string(f.zug) + "\n7, 1, 1, " +
                           std::to_string(f.zug) + "\n*EL FILE\nS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(599)[1][0], f.soll, 0.005 * f.soll) << f.ende << ", " << f.zug;
  }
}

// Held along x at 1500 degrees: the true stress lies on the yield curve, whatever the heat has made of the volume.
TEST(Plastizitaet, WahreSpannungInDerHitze) {
  constexpr double waerme = 0.018, E = 210000, soll = (800 + 8000 * waerme) / (1 + 8000 / E);
  const std::string eben = "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n",
                    raum = eben + "5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n";
  for (const std::string& form :
       {raum + "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
               "*BOUNDARY\n1, 3, 3\n2, 3, 3\n3, 3, 3\n4, 3, 3\n5, 2, 2\n6, 2, 2\n",
        eben + "*ELEMENT, TYPE=S4, ELSET=V\n1, 1, 2, 3, 4\n*SHELL SECTION, ELSET=V, MATERIAL=M\n1.\n*BOUNDARY\nALLE, 3, 6\n"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*NSET, NSET=ALLE, GENERATE\n1, " + std::string(form.starts_with(raum) ? "8" : "4") + "\n" + form +
                           "1, 2, 2\n2, 2, 2\nALLE, 1, 1\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n"
                           "*PLASTIC\n800., 0.\n1600., 0.1\n*STEP\n*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*STATIC\n"
                           "*TEMPERATURE\nALLE, 1500.\n*EL FILE\nS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(599)[1][0], -soll, 0.003 * soll) << form;
  }
}

// A cube that yields at 200 and hardens by 1000 is pulled with few iterations. It may end short of the last digits, but not
// short of the load; and what it reports is the stress of the state that it has reached.
TEST(Plastizitaet, EndeFernVomGleichgewichtIstEinFehler) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n"
      "*NSET, NSET=OBEN, GENERATE\n5, 8\n*NSET, NSET=ALLE, GENERATE\n1, 8\n*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n";
  const std::string lager = "*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 3, 3\n4, 1, 1\n4, 3, 3\n5, 1, 2\n6, 2, 2\n8, 1, 1\n";
  const std::string fliesst = "*PLASTIC\n200., 0.\n1200., 1.\n";
  const auto zug = [](double spannung) { return "*CLOAD\nOBEN, 3, " + std::to_string(spannung / 4) + "\n"; };
  const struct {
    std::string gesetz, parameter, last;
    double spannung;
    const char* abhilfe;  // null: in balance
  } faelle[] = {
      {fliesst, "ITERATION=1", zug(160), 160, nullptr},
      {fliesst, "ITERATION=1", zug(240), 240, "braucht mehr als eine Iteration: *PARAMETER, ITERATION=20"},
      {fliesst, "ITERATION=2", zug(204), 204, nullptr},
      {"", "ITERATION=2, NONLINEAR STRAIN", zug(200), 200, nullptr},
      {"", "ITERATION=2, NONLINEAR STRAIN", zug(80000), 80000, "Lasten ohne *AMPLITUDE wirken ganz ab dem ersten Zeitschritt"},
      {"*EXPANSION\n1.2e-5\n", "ITERATION=1, NONLINEAR STRAIN", "*TEMPERATURE\nALLE, 100.\n", 0, nullptr},  // no force at all
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    const int status = lauf.rechnen(netz + f.gesetz + "*STEP\n*PARAMETER, " + f.parameter + "\n*STATIC\n" + lager + f.last +
                                    "*EL FILE\nS\n*END STEP\n");
    EXPECT_EQ(status, f.abhilfe ? 1 : 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("endet nicht im Gleichgewicht"), f.abhilfe ? 1 : 0) << f.parameter << f.last;
    if (f.abhilfe) {
      EXPECT_EQ(lauf.anzahl(f.abhilfe), 1) << lauf.protokoll;
    } else {
      EXPECT_NEAR(lauf.werte(599)[1][2], f.spannung, 0.003 * f.spannung + 2) << f.parameter;
    }
  }
}

// Clamped strips of 120 x 20 that yield at 240 are bent in a single iteration. Below its yield stress that is
// exact, however small the load is beside what rounded displacements make. After a state that has yielded it isn't, though half
// the load makes nothing yield.
TEST(Plastizitaet, EineIterationReichtWoNichtsFliesst) {
  constexpr int teile = 16;
  std::string netz = "*NODE\n", elemente = "*ELEMENT, TYPE=S8R, ELSET=V\n";
  for (int i = 0; i <= 2 * teile; ++i)
    for (int j = 1; j <= 3; ++j)
      if (i % 2 == 0 || j != 2) netz += korvex::formatiert("%i, %f, %i, 0.\n", 3 * i + j, 120. * i / (2 * teile), 10 * (j - 1));
  for (int e = 0; e < teile; ++e) {
    const int k = 6 * e;
    elemente +=
        korvex::formatiert("%i, %i, %i, %i, %i, %i, %i, %i, %i\n", e + 1, k + 1, k + 7, k + 9, k + 3, k + 4, k + 8, k + 6, k + 2);
  }
  constexpr int ende = 6 * teile + 2;
  const auto deck = [&](double dicke, double spannung, const std::string& schritt) {
    return metall("ISOTROPIC", 1, "") + netz + elemente + "*SHELL SECTION, ELSET=V, MATERIAL=M\n" + std::to_string(dicke) +
           "\n*STEP\n" + schritt + "*STATIC\n*BOUNDARY\n1, 1, 6\n2, 1, 6\n3, 1, 6\n*CLOAD\n" +
           korvex::formatiert("%i, 3, %f\n*NODE FILE\nU\n*END STEP\n", ende, spannung * 20 * dicke * dicke / 6 / 120);
  };
  for (const double spannung : {3., 150.}) {
    constexpr double dicke = 1;
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(deck(dicke, spannung, "")), 0) << lauf.protokoll;
    const double weg = 2 * spannung * 120 * 120 / (3 * 210000 * dicke);
    EXPECT_NEAR(lauf.werte(231)[ende][2], weg, 0.02 * weg);
  }
  Lauf vorher, lauf;
  ASSERT_EQ(vorher.rechnen(deck(6, 240, "*PARAMETER, ITERATION=30\n")), 0) << vorher.protokoll;
  std::filesystem::copy(vorher.ordner / "teil.bof", lauf.ordner / "vorher.bof");
  EXPECT_EQ(lauf.rechnen(deck(6, 120, "*RESTART, FILE=vorher.bof\n")), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("braucht mehr als eine Iteration: *PARAMETER, ITERATION=20"), 1) << lauf.protokoll;
}

// A strip of one layer of elements whose one point lies in its middle, where nothing yields when it is bent.
TEST(Plastizitaet, EineLageFliesstAnIhrenRaendern) {
  constexpr int teile = 20;
  std::string netz = "*NODE\n", elemente = "*ELEMENT, TYPE=C3D8R, ELSET=V\n";
  for (int i = 0; i <= teile; ++i)
    for (int j = 0; j < 4; ++j)
      netz += korvex::formatiert("%i, %i, %i, %i\n", 4 * i + j + 1, 100 * i / teile, j == 1 || j == 2 ? 20 : 0, j < 2 ? 0 : 6);
  for (int e = 0; e < teile; ++e) {
    const int k = 4 * e;
    elemente +=
        korvex::formatiert("%i, %i, %i, %i, %i, %i, %i, %i, %i\n", e + 1, k + 1, k + 5, k + 6, k + 2, k + 4, k + 8, k + 7, k + 3);
  }
  for (const auto& [spannung, status] : {std::pair{200., 0}, {400., 1}}) {
    std::string last = "*CLOAD\n";
    for (int j = 1; j <= 4; ++j) last += korvex::formatiert("%i, 3, %f\n", 4 * teile + j, spannung * 20 * 6 * 6 / 6 / 100 / 4);
    Lauf lauf;
    EXPECT_EQ(
        lauf.rechnen(metall("ISOTROPIC", 1, "") + netz + elemente + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*STEP\n*STATIC\n" +
                     "*BOUNDARY\n1, 1, 3\n2, 1, 3\n3, 1, 3\n4, 1, 3\n" + last + "*NODE FILE\nU\n*END STEP\n"),
        status)
        << spannung << lauf.protokoll;
  }
}

// Ideally plastic and pulled beyond its strength: not its supports are missing.
TEST(Plastizitaet, UeberlastetesBauteil) {
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(metall("ISOTROPIC", 1, "") +
                         "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n"
                         "*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n"
                         "*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 300.\n*NODE FILE\nU\n*END STEP\n"),
            1);
  EXPECT_EQ(lauf.anzahl("das Bauteil traegt die Last nicht"), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("nicht gehalten"), 0);
}

// Behind its last row a yield curve goes on as it rose before: a table up to 10 % tells nothing of a part at 20 %.
TEST(Plastizitaet, DehnungHinterDemEndeDerFliesskurve) {
  const std::string
      stab = "*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n",
      schale =
          "*ELEMENT, TYPE=S4, ELSET=S\n1, 1, 2, 3, 4\n*SHELL SECTION, ELSET=S, COMPOSITE\n1., 3, N, 0.\n1., 3, M, 0.\n"
          "*MATERIAL, NAME=N\n*ELASTIC\n210000., 0.3\n*PLASTIC\n200., 0.\n400., 0.5\n";
  const struct {
    std::string elemente, verfestigung;
    const char *zweite_zeile, *weg;
    int warnungen;
  } faelle[] = {
      {stab, "ISOTROPIC", "0.1", "0.09", 0}, {stab, "ISOTROPIC", "0.1", "0.2", 1},   {stab, "KINEMATIC", "0.1", "0.2", 0},
      {stab, "ISOTROPIC", "", "0.2", 0},     {schale, "ISOTROPIC", "0.1", "0.2", 1},
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(
                  metall(f.verfestigung, 1, f.zweite_zeile) +
                  "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n" + f.elemente +
                  "*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\n1, 1, 6\n4, 1, 1\n4, 3, 6\n2, 2, 6\n3, 3, 6\n2, 1, 1, " +
                  f.weg + "\n3, 1, 1, " + f.weg + "\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" > M < fliesst bis zur plastischen Dehnung"), f.warnungen) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(" > N < fliesst"), 0) << lauf.protokoll;
  }
}

// A strip of 10 x 10 under M times the moment at which its edge begins to yield. It bends by 1 / sqrt(3 - 2 M) of what it did
// then, to one side and to the other, also with a single layer of elements that have one point in their middle. Two or three
// layers begin too late, and the run says so. At the faces stands the yield stress.
TEST(Plastizitaet, StreifenFliesstInBiegung) {
  constexpr double E = 252000, grenze = 240, kraft = grenze * 10 * 10 / 6;
  const struct {
    int lagen;
    double moment;
    int warnungen;
  } faelle[] = {{1, 1.1, 0}, {1, 1.4, 0}, {2, 1.4, 1}, {3, 1.4, 1}, {4, 1.4, 0}};
  for (const auto& f : faelle) {
    const Quader streifen = {.typ = "C3D8R", .teile = {20, 1, f.lagen}, .laenge = {100, 10, 10}};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(metall("ISOTROPIC", 1.2, "") + streifen.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NODE\n" +
                           "9999, 100, 5, 5\n*NSET, NSET=FUSS\n" + streifen.ebene(0, 0) +
                           "*COUPLING, CONSTRAINT NAME=C, REF NODE=9999, SURFACE=ENDE\n*KINEMATIC\n1, 6\n" +
                           "*SURFACE, NAME=ENDE, TYPE=NODE\n" + streifen.ebene(0, 40) +
                           "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 3., -1.\n*STEP\n*PARAMETER, ITERATION=40\n*STATIC\n0.25, 3.\n" +
                           "*BOUNDARY\nFUSS, 1, 3\n*CLOAD, AMPLITUDE=A\n9999, 5, " + std::to_string(f.moment * kraft * 10) +
                           "\n*NODE FILE\nU, NS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Ein Material fliesst nicht"), f.warnungen) << f.lagen << " " << f.moment;
    if (f.warnungen) continue;
    const double weg = grenze / E / 5 / std::sqrt(3 - 2 * f.moment) * 100 * 100 / 2;
    EXPECT_NEAR(lauf.werte(231, 3)[9999][2], -weg, 0.07 * weg) << f.lagen << " " << f.moment;
    EXPECT_NEAR(lauf.werte(231, 11)[9999][2], weg, 0.07 * weg) << f.lagen << " " << f.moment;
    const double oben = lauf.werte(619, 3)[streifen.nummer({20, 0, 2 * f.lagen})][0];
    EXPECT_NEAR(std::abs(oben), grenze, 0.1 * grenze) << f.lagen << " " << f.moment;
  }
}

// A quarter of a plate with a hole is pulled beyond its limit load. Beside elements that yield, one that doesn't yet is no reason
// to worry.
TEST(Plastizitaet, LochblechFliesstGanz) {
  const Quader blech = {.typ = "C3D8R", .teile = {8, 12, 1}, .form = [](const Stelle& s) {
                          const double winkel = M_PI / 2 * s[1] / 24, c = std::cos(winkel), q = std::sin(winkel), t = s[0] / 16.;
                          const double r = 10 + t * t * (50 / std::max(c, q) - 10);
                          return std::array{r * c, r * q, 5. * s[2] / 2};
                        }};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(metall("ISOTROPIC", 1.2, "") + blech.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=Y\n" +
                         blech.ebene(1, 0) + "*NSET, NSET=X\n" + blech.ebene(1, 24) + "*NSET, NSET=Z\n" + blech.ebene(2, 0) +
                         "*NSET, NSET=ZUG\n" + blech.knoten([](const Stelle& s) { return s[0] == 16 && s[1] <= 12; }) +
                         "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=40\n*STATIC\n0.1, 1.\n*BOUNDARY\n"
                         "X, 1, 1\nY, 2, 2\nZ, 3, 3\n*BOUNDARY, AMPLITUDE=A\nZUG, 1, 1, 0.15\n*NODE FILE\nU, RF\n*END STEP\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("Ein Material fliesst nicht"), 0) << lauf.protokoll;
}

// The same as a sheet in its own plane.
TEST(Plastizitaet, HochkantesBlechFliesstNicht) {
  std::string netz = "*NODE\n", elemente;
  for (int i = 0; i <= 20; ++i) netz += korvex::formatiert("%i, %i, 0, 0\n%i, %i, 10, 0\n", 2 * i + 1, 5 * i, 2 * i + 2, 5 * i);
  for (int i = 1; i <= 20; ++i) elemente += korvex::formatiert("%i, %i, %i, %i, %i\n", i, 2 * i - 1, 2 * i + 1, 2 * i + 2, 2 * i);
  const struct {
    const char *typ, *parameter;
    int last, warnungen;
  } faelle[] = {{"S4R", "", 450, 0}, {"S4R", "", 550, 1}, {"S4R", "", 750, 1}, {"S4", ", NONLINEAR STRAIN", 750, 1}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(metall("ISOTROPIC", 1.2, "") + netz + "*ELEMENT, ELSET=V, TYPE=" + f.typ + "\n" + elemente +
                           "*SHELL SECTION, ELSET=V, MATERIAL=M\n10.\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n" +
                           "*PARAMETER, ITERATION=40" + f.parameter + "\n*STATIC\n0.1, 1.\n*BOUNDARY\n1, 1, 6\n2, 1, 6\n" +
                           korvex::formatiert("*CLOAD, AMPLITUDE=A\n41, 2, %i\n42, 2, %i\n*NODE FILE\nU\n*END STEP\n", f.last / 2,
                                              f.last / 2)),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Ein Material fliesst nicht"), f.warnungen) << f.typ << f.last;
  }
}
