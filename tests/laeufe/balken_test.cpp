// Whole runs with beams against the formulas of the textbook.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "laeufe/lauf.h"

namespace {

// A bracket of two beams, along x and then along y, 500 mm each, of ten elements; node 1 is held, node 21 carries the load.
std::string winkel(const std::string& querschnitt, const std::string& schritt) {
  std::ostringstream deck;
  deck << "*NODE\n";
  for (int i = 0; i <= 20; ++i) deck << i + 1 << ", " << 50 * std::min(i, 10) << ", " << 50 * std::max(i - 10, 0) << ", 0.\n";
  deck << "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= 20; ++i) deck << i << ", " << i << ", " << i + 1 << "\n";
  deck << "*ELSET, ELSET=ALLE, GENERATE\n1, 20\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n"
       << querschnitt << "*STEP\n"
       << schritt << "*NODE FILE\nU, RF\n*EL FILE, POSITION=NODES\nS\n*END STEP\n";
  return deck.str();
}

constexpr double I = 7853.98164, G = 210000 / 2.6;

constexpr double pi = std::numbers::pi;

struct Ort {
  double x, y, z;
};

std::string knotenzeile(int nummer, const Ort& p) {
  std::ostringstream zeile;
  zeile.precision(9);
  zeile << nummer << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
  return zeile.str();
}

// A straight beam of n elements from the origin along e1, 100 mm long; node 1 is its beginning.
struct Stange {
  Ort e1, e2, e3;
  std::string querschnitt;
  double A, I11, I12, I22;

  std::string deck(int n, const std::string& schritt) const {
    std::ostringstream text;
    text << "*NODE\n";
    for (int i = 0; i <= n; ++i) text << knotenzeile(i + 1, {100 * e1.x * i / n, 100 * e1.y * i / n, 100 * e1.z * i / n});
    text << "*ELEMENT, TYPE=B31, ELSET=B\n";
    for (int i = 1; i <= n; ++i) text << i << ", " << i << ", " << i + 1 << "\n";
    text << "*ELSET, ELSET=ALLE, GENERATE\n1, " << n << "\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n"
         << "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=" << querschnitt << e2.x << ", " << e2.y << ", " << e2.z << "\n*STEP\n"
         << schritt << "*NODE FILE\nU, RF\n*EL FILE, POSITION=NODES\nS\n*END STEP\n";
    return text.str();
  }
};

const Stange gerade{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, "CIRC\n5.\n", pi * 25, pi / 4 * 625, 0, pi / 4 * 625},
    schraege{{2. / 3, 2. / 3, 1. / 3},
             {-2. / 3, 1. / 3, 2. / 3},
             {1. / 3, -2. / 3, 2. / 3},
             "GENERAL\n80., 500., 200., 300., 900.\n",
             80,
             500,
             200,
             300};
const std::string schwerkraft = "*DLOAD\nALLE, GRAV, 9810., 0., 0., -1.\n";

}  // namespace

// Exact with any number of elements: the way of the free end or of the middle, and what the first support carries.
TEST(Balken, EigenesGewicht) {
  const struct {
    const Stange& s;
    const char* lager;  // of the second end
    double weg, laengs, kraft, moment;
  } faelle[] = {{gerade, "", 1. / 8, 1. / 2, 1, 1. / 2},
                {gerade, ", 1, 6\n", 1. / 384, 1. / 8, 1. / 2, 1. / 12},
                {gerade, ", 1, 3\n", 1. / 192, 1. / 8, 5. / 8, 1. / 8},
                {schraege, "", 1. / 8, 1. / 2, 1, 1. / 2},
                {schraege, ", 1, 6\n", 1. / 384, 1. / 8, 1. / 2, 1. / 12}};
  for (const auto& f : faelle)
    for (const int n : {1, 4}) {
      SCOPED_TRACE(std::to_string(&f - faelle) + ", elements: " + std::to_string(n));
      const std::string ende = std::to_string(n + 1);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(f.s.deck(n, "*STATIC\n*BOUNDARY\n1, 1, 6\n" + (*f.lager ? ende + f.lager : "") + schwerkraft)), 0)
          << lauf.protokoll;
      constexpr double L = 100, E = 210000;
      const Stange& s = f.s;
      const double q = -7.85e-9 * 9810 * s.A, q1 = q * s.e1.z, q2 = q * s.e2.z, q3 = q * s.e3.z;  // along the beam's axes
      const double biegung = f.weg * L * L * L * L / (E * (s.I11 * s.I22 - s.I12 * s.I12)),
                   dehnung = f.laengs * L * L / (E * s.A);
      const double u1 = dehnung * q1, u2 = biegung * (s.I11 * q2 - s.I12 * q3), u3 = biegung * (s.I22 * q3 - s.I12 * q2);
      const double weg[] = {u1 * s.e1.x + u2 * s.e2.x + u3 * s.e3.x, u1 * s.e1.y + u2 * s.e2.y + u3 * s.e3.y,
                            u1 * s.e1.z + u2 * s.e2.z + u3 * s.e3.z};
      const double M = -f.moment * q * L * L, lager[] = {0, 0, -f.kraft * q * L, s.e1.y * M, -s.e1.x * M, 0};
      const int ort = *f.lager ? n / 2 + 1 : n + 1;
      for (std::size_t i = 0; i < 3 && ort > 1; ++i)
        EXPECT_NEAR(lauf.werte(231)[ort][i], weg[i], 1e-4 * std::hypot(weg[0], weg[1], weg[2])) << i;
      for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(lauf.werte(251)[1][i], lager[i], 1e-4 * std::abs(M)) << i;
      if (&s == &gerade) {
        EXPECT_NEAR(lauf.werte(599)[1][0], std::abs(M) * 5 / s.I11, 1e-4);
      }
    }
}

// Whatever falls is under no stress, and a pendulum swings as far as a rigid one, also when it turns.
TEST(Balken, FallenUndPendeln) {
  for (const char* verfahren : {"*DYNAMIC\n1e-4, 1e-3\n", "*MODAL DYNAMIC\n1e-4, 1e-3, 12\n"})
    for (const Stange* s : {&gerade, &schraege}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(s->deck(2, verfahren + schwerkraft)), 0) << lauf.protokoll;
      EXPECT_NEAR(lauf.werte(231, 9)[1][2], -9810 * 1e-6 / 2, 1e-7);
      for (const auto& [element, spannungen] : lauf.werte(599, 9))
        for (const double spannung : spannungen) EXPECT_NEAR(spannung, 0, 1e-5) << verfahren << element;
    }
  const double antrieb = 9810 * 50 / (1e4 / 3 + 25. / 4);  // about the end of a rod: L^2 / 3, and r^2 / 4 since it is thick
  double winkel = 0, geschwindigkeit = 0;
  constexpr double dt = 1e-5;
  for (int schritt = 0; schritt < 20000; ++schritt) {
    geschwindigkeit += dt * antrieb * std::cos(winkel);
    winkel += dt * geschwindigkeit;
  }
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(gerade.deck(1,
                                     "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n*DYNAMIC\n5e-4, 0.2\n"
                                     "*BOUNDARY\n1, 1, 4\n1, 6, 6\n" +
                                         schwerkraft)),
            0)
      << lauf.protokoll;
  const auto am_ende = lauf.werte(231, 399)[2];
  EXPECT_NEAR(am_ende[0], 100 * (std::cos(winkel) - 1), 0.03);
  EXPECT_NEAR(am_ende[2], -100 * std::sin(winkel), 0.03);
}

// A clamp turns far about a skew axis. It carries a heavy beam as that stands then, and the other end is free, with one element
// too.
TEST(Balken, GewichtAnGedrehterKlemme) {
  constexpr double drehung[] = {1, 0.7, -0.5}, betrag = 1.3190905958;
  std::string klemme = "*BOUNDARY\n1, 1, 3\n*BOUNDARY, AMPLITUDE=R\n";
  for (int i = 0; i < 3; ++i)
    klemme += "1, " + std::to_string(i + 4) + ", " + std::to_string(i + 4) + ", " + std::to_string(drehung[i]) + "\n";
  std::string deck = gerade.deck(
      1, "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n*STATIC\n0.1, 1.\n" + klemme + "*DLOAD\nALLE, GRAV, 3e6, 0., 0., -1.\n");
  deck.insert(deck.find("*STEP"), "*AMPLITUDE, NAME=R\n0., 0., 1., 1.\n");
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  const double c = std::cos(betrag), s = std::sin(betrag) / betrag, k = (1 - c) / (betrag * betrag);
  const double x = c + k * drehung[0] * drehung[0], y = s * drehung[2] + k * drehung[0] * drehung[1];  // where it points
  const double moment = 7.85e-9 * 3e6 * gerade.A * 100 * 50;
  const auto lager = lauf.werte(251, 9)[1];
  EXPECT_NEAR(lager[3], moment * y, 3e-3 * moment);
  EXPECT_NEAR(lager[4], -moment * x, 3e-3 * moment);
  EXPECT_NEAR(lager[5], 0, 3e-3 * moment);
  EXPECT_NEAR(lauf.werte(599, 9)[1][7], 0, 0.2);  // at the free end; 65 in the clamp
}

// The far arm bends, the near one bends and twists. Further iterations and steps change nothing.
TEST(Balken, WinkelUnterQuerlast) {
  const double biegung = 500. * 500 * 500 / (3 * 210000 * I), soll = 10 * (2 * biegung + 500. * 500 * 500 / (G * 2 * I));
  for (const std::string& schritt : {std::string("*STATIC\n"), std::string("*PARAMETER, ITERATION=5\n*STATIC\n0.5, 1.\n")}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(winkel("*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n10.\n0., 0., 1.\n",
                                  schritt + "*BOUNDARY\n1, 1, 6\n*CLOAD\n21, 3, 10.\n")),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(231)[21][2], soll, 1e-4 * soll);
    EXPECT_NEAR(lauf.werte(251)[1][2], -10, 0.01);
    EXPECT_NEAR(lauf.werte(599)[1][0], 5000 * 10 / I, 0.01);  // bending at the support; the far arm's weight twists it
    EXPECT_NEAR(lauf.werte(599)[1][3], 5000 * 10 / (2 * I), 0.01);
  }
}

// From moments of inertia alone nobody can tell the stress at the edge.
TEST(Balken, AllgemeinerQuerschnittWarntVorFehlenderBiegespannung) {
  const std::string schritt = "*STATIC\n*BOUNDARY\n1, 1, 6\n*CLOAD\n21, 3, 10.\n";
  Lauf kreis, allgemein;
  ASSERT_EQ(kreis.rechnen(winkel("*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n10.\n0., 0., 1.\n", schritt)), 0);
  ASSERT_EQ(allgemein.rechnen(winkel(
                "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=GENERAL\n314., 7854., 0., 7854., 15708.\n0., 0., 1.\n", schritt)),
            0);
  EXPECT_EQ(kreis.anzahl("SECTION=GENERAL"), 0);
  EXPECT_EQ(allgemein.anzahl("SECTION=GENERAL"), 1) << allgemein.protokoll;
}

// Under the end moment that belongs to half a circle, and under a force across: P L^2 / EI = 5 bends the end to 0.7138 L.
TEST(Balken, BiegtSichWeit) {
  constexpr double L = 10, EI = 1.2e6 * pi / 4 * 6.25e-6;
  std::string netz = "*NODE\n";
  for (int i = 0; i <= 20; ++i) netz += knotenzeile(i + 1, {L * i / 20, 0, 0});
  netz += "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= 20; ++i) netz += std::to_string(i) + ", " + std::to_string(i) + ", " + std::to_string(i + 1) + "\n";
  netz +=
      "*MATERIAL, NAME=M\n*ELASTIC\n1.2e6, 0.\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n0.05\n0., 1., 0.\n"
      "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n"
      "*BOUNDARY\n1, 1, 6\n*CLOAD, AMPLITUDE=A\n21, ";
  const struct {
    int freiheitsgrad;
    double last, dx, dz;
  } faelle[] = {{5, -pi * EI / L, -L, 2 * L / pi}, {3, 5 * EI / (L * L), -0.3876 * L, 0.7138 * L}};
  for (const auto& fall : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz + std::to_string(fall.freiheitsgrad) + ", " + std::to_string(fall.last) +
                           "\n*NODE FILE, FREQUENCY=10\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(231)[21][0], fall.dx, 0.002 * L);
    EXPECT_NEAR(lauf.werte(231)[21][2], fall.dz, 0.002 * L);
  }
}

// A round column on its foot, 1000 long: a force along it and one across at its free end, put on in one step.
TEST(Balken, WenigeElementeUnterPloetzlicherLast) {
  constexpr double L = 1000, EI = 210000 * pi / 4 * 625, druck = EI * pi * pi / (8 * L * L), quer = 10;  // half of what it bears
  const double k = std::sqrt(druck / EI);
  const struct {
    int elemente;
    double laengs, quer, dz, genau;
  } faelle[] = {{1, -druck, quer, quer / druck * (std::tan(k * L) / k - L), 0.01},
                {2, -druck, quer, quer / druck * (std::tan(k * L) / k - L), 0.01},
                {5, 0, -412, -670, 0.002},  // bends by more than a right angle in the first iteration
                {10, 0, -800, -781, 0.002}};
  for (const auto& f : faelle) {
    std::string deck = "*NODE\n";
    for (int i = 0; i <= f.elemente; ++i) deck += knotenzeile(i + 1, {L * i / f.elemente, 0, 0});
    deck += "*ELEMENT, TYPE=B31, ELSET=B\n";
    for (int i = 1; i <= f.elemente; ++i) deck += korvex::formatiert("%i, %i, %i\n", i, i, i + 1);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n"
                           "0., 0., 1.\n*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*STATIC\n*BOUNDARY\n1, 1, 6\n*CLOAD\n" +
                           korvex::formatiert("%i, 1, %.6f\n%i, 3, %.6f\n*NODE FILE\nU\n*EL FILE, POSITION=NODES\nS\n",
                                              f.elemente + 1, f.laengs, f.elemente + 1, f.quer)),
              0)
        << lauf.protokoll;
    if (f.laengs != 0) {  // what the clamp carries bends the beam there
      const double moment = quer * std::tan(k * L) / k, spannung = druck / (25 * pi) + moment * 4 / (pi * 125);
      EXPECT_NEAR(std::abs(lauf.werte(599)[1][0]), spannung, 0.01 * spannung) << f.elemente;
    }
    EXPECT_NEAR(lauf.werte(231)[f.elemente + 1][2], f.dz, f.genau * std::abs(f.dz)) << f.elemente;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
}

// A shallow arch, 200 long and 10 high, snaps through under a force in its middle: as sheets do. A straight wire sags under an
// even load as a string that doesn't bend.
TEST(Balken, SchlaegtDurchUndHaengtDurch) {
  constexpr double L = 200, steif = 64 * 210000 * pi * 0.2 * 0.2;
  const struct {
    bool bogen;
    double kraft, weg;
  } faelle[] = {{true, 500, -16.47},
                {true, 2500, -20.16},
                {false, 1, -std::cbrt(3 * L * L * L / steif)},
                {false, 10, -std::cbrt(3 * L * L * L * 10 / steif)},
                {false, 50, -std::cbrt(3 * L * L * L * 50 / steif)}};
  for (const auto& f : faelle)
    for (const int schritte : {1, 10, 100}) {
      SCOPED_TRACE(korvex::formatiert("%.0f N, %i", f.kraft, schritte));
      std::string deck = "*NODE\n", last;
      for (int i = -10; i <= 10; ++i) deck += knotenzeile(i + 11, {L * i / 20, 0, f.bogen ? 10 - 0.1 * i * i : 0});
      deck += "*ELEMENT, TYPE=B31, ELSET=B\n";
      for (int i = 1; i <= 20; ++i) deck += korvex::formatiert("%i, %i, %i\n", i, i, i + 1);
      for (int i = 2; i <= 20; ++i)
        if (!f.bogen || i == 11) last += korvex::formatiert("%i, 3, %.9f\n", i, f.bogen ? -f.kraft : -f.kraft / 20);
      deck += "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=";
      deck += f.bogen ? "GENERAL\n20., 6.66667, 0., 166.667, 25.\n0., 1., 0.\n" : "CIRC\n0.2\n0., 1., 0.\n";
      const char* const lager = f.bogen ? "1, 1, 6\n21, 1, 6\n" : "1, 1, 4\n1, 6, 6\n21, 1, 4\n21, 6, 6\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*PARAMETER, ITERATION=40, NONLINEAR STRAIN\n*STATIC\n" +
                             korvex::formatiert("%.2f, 1.\n", 1. / schritte) + "*BOUNDARY\n" + lager + "*CLOAD, AMPLITUDE=A\n" +
                             last + korvex::formatiert("*NODE FILE, FREQUENCY=%i\nU\n", schritte)),
                0)
          << lauf.protokoll;
      EXPECT_NEAR(lauf.werte(231)[11][2], f.weg, (f.bogen ? 0.001 : 0.01) * std::abs(f.weg));
      EXPECT_LT(std::abs(lauf.werte(231)[1][4]), 0.2);  // no whole turns
      EXPECT_EQ(lauf.anzahl("Das Bauteil knickt"), 0) << lauf.protokoll;
    }
}

// Newton's method comes to rest on a summit as well: beyond its buckling load a column stands straight, or leans against the
// push.
TEST(Balken, KnicktMitWarnung) {
  const char* const laeufe[] = {"*STATIC\n", "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STATIC\n0.05, 1.\n"};
  const struct {
    const char* schritte;
    double druck, quer;
    int warnungen;
  } faelle[] = {{laeufe[0], 400, 10, 1}, {laeufe[1], 400, 10, 0}, {laeufe[1], 400, 0, 1}, {laeufe[0], 240, 1, 0}};  // bears 254
  for (const auto& f : faelle) {
    const std::string amplitude = f.schritte == laeufe[1] ? ", AMPLITUDE=A" : "";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 250, 0, 0\n3, 500, 0, 0\n4, 750, 0, 0\n5, 1000, 0, 0\n"
                           "*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n2, 2, 3\n3, 3, 4\n4, 4, 5\n*MATERIAL, NAME=M\n*ELASTIC\n"
                           "210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 0., 1.\n"
                           "*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*BOUNDARY\n1, 1, 6\n" +
                           std::string(f.schritte) + "*CLOAD" + amplitude +
                           korvex::formatiert("\n5, 1, %.1f\n5, 3, %.1f\n*NODE FILE\nU\n", -f.druck, f.quer)),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Das Bauteil knickt"), f.warnungen) << f.druck << " " << f.quer;
  }
}

// A portal of beams with a truss as its brace, and a plate on top that carries a mast, is turned about the skew axis through its
// first foot; the other nodes follow.
TEST(Balken, GedrehterRahmenBleibtSpannungsfrei) {
  constexpr double s = 1 / std::numbers::sqrt3;
  const Ort orte[] = {{0, 0, 0}, {0, 0, 300}, {400, 0, 300}, {400, 0, 0}, {0, 0, 500}, {400, 0, 500}, {400, -200, 500}};
  std::string deck = "*NODE\n";
  for (int i = 0; i < 7; ++i) deck += knotenzeile(i + 1, orte[i]);
  deck +=
      "*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n2, 2, 3\n3, 3, 4\n6, 6, 7\n*ELEMENT, TYPE=T3D2, ELSET=S\n4, 1, 3\n"
      "*ELEMENT, TYPE=S4, ELSET=P\n5, 2, 3, 6, 5\n*SHELL SECTION, ELSET=P, MATERIAL=M\n5.\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=S, MATERIAL=M\n10.\n"
      "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n10.\n1., 1., 1.\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n"
      "*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n*BOUNDARY\n1, 1, 3\n*BOUNDARY, AMPLITUDE=A\n";
  for (int d = 4; d <= 6; ++d)
    deck += "1, " + std::to_string(d) + ", " + std::to_string(d) + ", " + std::to_string(2 * pi / 3 * s) + "\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck + "*NODE FILE, FREQUENCY=10\nU, RF\n*EL FILE, FREQUENCY=10\nS\n*END STEP\n"), 0) << lauf.protokoll;
  for (int i = 0; i < 7; ++i) {  // a third of a turn about (1, 1, 1) takes x to y, y to z and z to x
    const std::vector<double> u = lauf.werte(231)[i + 1];
    EXPECT_NEAR(u[0], orte[i].z - orte[i].x, 0.002);
    EXPECT_NEAR(u[1], orte[i].x - orte[i].y, 0.002);
    EXPECT_NEAR(u[2], orte[i].y - orte[i].z, 0.002);
  }
  for (const auto& [element, spannungen] : lauf.werte(599))
    for (const double spannung : spannungen) EXPECT_NEAR(spannung, 0, 0.1) << element;
  const std::vector<double> reaktion = lauf.werte(251)[1];
  for (const double kraft : reaktion) EXPECT_NEAR(kraft, 0, 1);
}

// Moments keep their axes while their node turns: the clamp carries them, and the forces times the arms of now.
TEST(Balken, LastenBehaltenIhreAchsen) {
  std::string netz = "*NODE\n";
  for (int i = 0; i <= 10; ++i) netz += knotenzeile(i + 1, {10. * i, 0, 0});
  netz += "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= 10; ++i) netz += std::to_string(i) + ", " + std::to_string(i) + ", " + std::to_string(i + 1) + "\n";
  for (const std::array<double, 6>& last : {std::array<double, 6>{0, 0, 0, 31886, 200, 0}, {20, 130, -50, 5000, 8000, -3000}}) {
    std::string lasten;
    for (std::size_t i = 0; i < 6; ++i) lasten += "11, " + std::to_string(i + 1) + ", " + std::to_string(last[i]) + "\n";
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(netz + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n" +
                     "2.\n0., 0., 1.\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=40, NONLINEAR STRAIN\n" +
                     "*STATIC\n0.1, 1.\n*BOUNDARY\n1, 1, 6\n*CLOAD, AMPLITUDE=A\n" + lasten +
                     "*NODE FILE, FREQUENCY=10\nU, RF\n*END STEP\n"),
        0)
        << lauf.protokoll;
    const std::vector<double> u = lauf.werte(231)[11], reaktion = lauf.werte(251)[1];
    const double x = 100 + u[0], y = u[1], z = u[2], *f = last.data();
    const double momente[] = {f[3] + y * f[2] - z * f[1], f[4] + z * f[0] - x * f[2], f[5] + x * f[1] - y * f[0]};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(reaktion[3 + i], -momente[i], 10) << i;
  }
}

// A rod is turned twice about its axis while a force bends it: nothing else moves, and its clamp holds the same all the time.
TEST(Balken, DrehtSichMehrmalsUm) {
  std::string deck = "*NODE\n";
  for (int i = 0; i <= 4; ++i) deck += knotenzeile(i + 1, {25. * i, 0, 0});
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(deck + "*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n2, 2, 3\n3, 3, 4\n4, 4, 5\n*MATERIAL, NAME=M\n*ELASTIC\n" +
                   "210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 0., 1.\n*AMPLITUDE, NAME=A\n" +
                   "0., 0., 2., 12.566371\n*STEP\n*PARAMETER, ITERATION=40, NONLINEAR STRAIN\n*STATIC\n0.08, 2.\n*BOUNDARY\n" +
                   "1, 1, 3\n1, 5, 6\n*BOUNDARY, AMPLITUDE=A\n1, 4, 4, 1.\n*CLOAD\n5, 3, -100.\n*NODE FILE\nU, RF\n*END STEP\n"),
      0)
      << lauf.protokoll;
  for (int schritt = 0; schritt < 25; ++schritt) {
    EXPECT_NEAR(lauf.werte(231, schritt)[5][2], -0.32337, 1e-4) << schritt;
    const std::vector<double> reaktion = lauf.werte(251, schritt)[1];
    EXPECT_NEAR(reaktion[4], -10000, 30) << schritt;
    EXPECT_NEAR(reaktion[5], 0, 30) << schritt;
  }
}

// An eighth of a circle with a radius of 100 is pulled out of its plane: its end bends, twists and comes nearer. Published
// solutions of this problem lie within 0.3 of each other.
TEST(Balken, BogenBiegtSichAusSeinerEbene) {
  constexpr int n = 16;
  std::string deck = "*NODE\n";
  for (int i = 0; i <= n; ++i)
    deck += knotenzeile(i + 1, {100 * (1 - std::cos(pi / 4 * i / n)), 100 * std::sin(pi / 4 * i / n), 0});
  deck += "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= n; ++i) deck += std::to_string(i) + ", " + std::to_string(i) + ", " + std::to_string(i + 1) + "\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck + "*MATERIAL, NAME=M\n*ELASTIC\n1e7, 0.\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=GENERAL\n"
                                "1., 0.0833333, 0., 0.0833333, 0.1406\n0., 0., 1.\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n"
                                "*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n*BOUNDARY\n1, 1, 6\n"
                                "*CLOAD, AMPLITUDE=A\n17, 3, 600.\n*NODE FILE, FREQUENCY=10\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  const std::vector<double> u = lauf.werte(231)[n + 1];
  EXPECT_NEAR(100 * (1 - std::cos(pi / 4)) + u[0], 15.7, 0.3);
  EXPECT_NEAR(100 * std::sin(pi / 4) + u[1], 47.0, 0.3);
  EXPECT_NEAR(u[2], 53.5, 0.3);
}

// A single beam can't bend out between two stiff nodes, however hard it is pressed. Between hinges it would bear 1017.
TEST(Balken, EinerJeStabWarntUeberDerKnicklast) {
  const struct {
    double druck;
    const char* schritt;
    int warnungen;
  } faelle[] = {
      {1000, ", NONLINEAR STRAIN", 0}, {1100, ", NONLINEAR STRAIN", 1}, {1100, "", 0}, {-1100, ", NONLINEAR STRAIN", 0}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 1000, 0, 0\n*ELEMENT, TYPE=B31, ELSET=B\n7, 1, 2\n*MATERIAL, NAME=M\n*ELASTIC\n"
                     "210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 0., 1.\n*PARAMETER, ITERATION=30" +
                     std::string(f.schritt) + "\n*BOUNDARY\n1, 1, 6\n2, 2, 6\n*STATIC\n*CLOAD\n" +
                     korvex::formatiert("2, 1, %.1f\n*NODE FILE\nU\n", -f.druck)),
        0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), f.warnungen) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("am Element > 7 <"), f.warnungen) << lauf.protokoll;
  }
}
