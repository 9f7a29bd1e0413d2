// Rubber that is pressed to half of its height.
#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>
#include <string>
#include <tuple>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

// A block as wide as it is high. A plate without friction presses it, or one that it sticks to: then it has no way along y.
struct Gummi {
  bool geklebt;
  int teile, teile_in_y, schritte;
  std::string typ = "C3D8R";
  double nachgiebigkeit = 0.02;  // against a change of the volume
  double spalt = 0;              // below the plate

  static constexpr double kante = 20, weg = 10;

  Quader block() const {
    return {.typ = typ, .teile = {teile, teile_in_y, teile}, .laenge = {kante, kante * teile_in_y / teile, kante}, .erster = 11};
  }

  std::string deck() const {
    const Quader b = block();
    std::ostringstream text;
    text << b.netz("G") << "*NSET, NSET=FUSS\n"
         << b.ebene(2, 0) << "*NSET, NSET=KOPF\n"
         << b.ebene(2, 2 * teile) << "*NSET, NSET=X\n"
         << b.ebene(0, 0) << "*NSET, NSET=Y\n"
         << (geklebt ? b.alle() : b.ebene(1, 0)) << "*MATERIAL, NAME=R\n*HYPERELASTIC, NEO HOOKE\n0.5, " << nachgiebigkeit
         << "\n*SOLID SECTION, ELSET=G, MATERIAL=R\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n";
    const double z = kante + spalt;
    if (!geklebt)
      text << "*NODE\n1, -20., -20., " << z << "\n2, 60., -20., " << z << "\n3, 60., 60., " << z << "\n4, -20., 60., " << z
           << "\n*ELEMENT, TYPE=S4, ELSET=P\n1, 1, 2, 3, 4\n*NSET, NSET=PLATTE, GENERATE\n1, 4\n*MATERIAL, NAME=M\n*ELASTIC\n"
              "210000., 0.3\n*SHELL SECTION, ELSET=P, MATERIAL=M\n1.\n*CONTACT, NAME=K\nKOPF, PLATTE\n";
    text << "*STEP\n*PARAMETER, ITERATION=10, NONLINEAR STRAIN\n*STATIC\n"
         << 1. / schritte << ", 1.\n*BOUNDARY\nFUSS, 3, 3\nX, 1, 1\nY, 2, 2\n"
         << (geklebt ? "FUSS, 1, 1\nKOPF, 1, 1\n" : "PLATTE, 1, 2\nPLATTE, 4, 6\n") << "*BOUNDARY, AMPLITUDE=A\n"
         << (geklebt ? "KOPF" : "PLATTE") << ", 3, 3, " << -weg - spalt << "\n*NODE FILE\nRF\n*END STEP\n";
    return text.str();
  }

  double kraft(Lauf& lauf) const {
    EXPECT_EQ(lauf.rechnen(deck()), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
    double summe = 0;
    for (const auto& [k, f] : lauf.werte(korvex::EB_REAKTIONSKRAFT, schritte - 1))
      if (k > 10 && k < block().nummer({0, 0, 1})) summe += f[2];  // its foot
    return summe;
  }
};

}  // namespace

// The strain is the same everywhere, so any mesh is exact.
TEST(Gummi, UnterGlatterPlatte) {
  for (const Gummi& g : {Gummi{false, 1, 1, 20}, Gummi{false, 2, 1, 20}, Gummi{false, 3, 3, 20}, Gummi{false, 1, 1, 20, "C3D20"},
                         Gummi{false, 2, 2, 20, "C3D20"}, Gummi{false, 2, 2, 20, "C3D8R", 0.02, 1.}}) {
    SCOPED_TRACE(testing::Message() << g.typ << g.teile << g.teile_in_y << g.spalt);
    Lauf lauf;
    const double soll = 1396. * g.teile_in_y / g.teile;
    EXPECT_NEAR(g.kraft(lauf), soll, 0.005 * soll);
  }
}

// Ten iterations a step are enough, also for real rubber, which hardly changes its volume.
TEST(Gummi, ZwischenPlattenGeklebt) {
  Lauf lauf;
  const double soll = Gummi{true, 16, 1, 40}.kraft(lauf);
  EXPECT_NEAR((Gummi{true, 16, 1, 10}.kraft(lauf)), soll, 0.02 * soll);
  EXPECT_GT((Gummi{true, 8, 1, 40, "C3D8R", 0.001}.kraft(lauf)), 2 * soll);
}

// The law of *ELASTIC has a balance with the block upside down below its support. That is none, in any load case.
TEST(Gummi, UmgestuelptIstNichtImGleichgewicht) {
  const struct { const char *parameter, *dauer, *amplitude; } laeufe[] = {{"", "1.", ""}, {", LOADCASES", "2.", ", AMPLITUDE=A"}};
  for (const auto& [parameter, dauer, amplitude] : laeufe)
    for (const bool zuviel : {false, true}) {
      const Quader b{.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}};
      std::ostringstream text;
      text << b.netz("G") << "*NSET, NSET=FUSS\n"
           << b.ebene(2, 0) << "*NSET, NSET=X\n"
           << b.ebene(0, 0) << "*NSET, NSET=Y\n"
           << b.ebene(1, 0) << "*MATERIAL, NAME=R\n*ELASTIC\n5., 0.3\n*SOLID SECTION, ELSET=G, MATERIAL=R\n"
           << "*AMPLITUDE, NAME=A\n0., 0., 1., 0.1, 2., 1.\n*STEP\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30" << parameter
           << "\n*STATIC\n1., " << dauer << "\n*BOUNDARY\nFUSS, 3, 3\nX, 1, 1\nY, 2, 2\n*DLOAD" << amplitude << "\n1, P2, "
           << (zuviel ? 0.9 : 0.09) << "\n*NODE FILE\nU\n*END STEP\n";
      Lauf lauf;
      EXPECT_EQ(lauf.rechnen(text.str()), zuviel) << parameter << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("das Bauteil traegt"), zuviel) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("Gummi braucht *HYPERELASTIC"), zuviel) << lauf.protokoll;
      const std::string gesetz = "*ELASTIC\n5., 0.3";
      std::string gummi = text.str();
      gummi.replace(gummi.find(gesetz), gesetz.size(), "*HYPERELASTIC, NEO HOOKE\n0.9615, 0.48");
      EXPECT_EQ(lauf.rechnen(gummi), 0) << lauf.protokoll;
    }
}

// Slim tetrahedra turn inside out together, each by less than a flat one may alone.
TEST(Gummi, SchlankeTetraederStuelpenSichZusammenUm) {
  const Quader b{.typ = "C3D10", .teile = {3, 1, 1}, .laenge = {9, 19, 19}};
  const auto oben = std::ranges::count(b.ebene(2, 2), '\n');
  for (const double druck : {0.1, 2.}) {
    std::ostringstream text;
    text << b.netz("G") << "*NSET, NSET=FUSS\n"
         << b.ebene(2, 0) << "*NSET, NSET=KOPF\n"
         << b.ebene(2, 2) << "*NSET, NSET=X\n"
         << b.ebene(0, 0) << "*NSET, NSET=Y\n"
         << b.ebene(1, 0) << "*MATERIAL, NAME=R\n*ELASTIC\n5., 0.3\n*SOLID SECTION, ELSET=G, MATERIAL=R\n*STEP\n"
         << "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STATIC\n*BOUNDARY\nFUSS, 3, 3\nX, 1, 1\nY, 2, 2\n*CLOAD\nKOPF, 3, "
         << -druck * 9 * 19 / static_cast<double>(oben) << "\n*NODE FILE\nU\n*END STEP\n";
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(text.str()), druck > 1) << lauf.protokoll;
  }
}

// The tip of a tetrahedron goes through its foot. Where the middles of its edges stay behind, they hold the room.
TEST(Gummi, GebogeneKantenHaltenDenRaum) {
  const struct {
    const char* mitten;
    int status;
  } faelle[] = {{"8, 3, 3, -2.\n9, 1, 1, 4.\n9, 2, 2, -4.\n9, 3, 3, 4.\n10, 1, 1, -4.\n10, 2, 2, 4.\n10, 3, 3, 4.\n", 0},
                {"8, 3, 3, -6.1\n9, 3, 3, -6.1\n10, 3, 3, -6.1\n", 1}};
  for (const auto& [mitten, status] : faelle) {
    Lauf lauf;
    EXPECT_EQ(
        lauf.rechnen(std::string("*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 0., 10., 0.\n4, 0., 0., 10.\n5, 5., 0., 0.\n"
                                 "6, 5., 5., 0.\n7, 0., 5., 0.\n8, 0., 0., 5.\n9, 5., 0., 5.\n10, 0., 5., 5.\n"
                                 "*ELEMENT, TYPE=C3D10, ELSET=G\n1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10\n"
                                 "*NSET, NSET=FUSS\n1, 2, 3, 5, 6, 7\n*MATERIAL, NAME=R\n*HYPERELASTIC, NEO HOOKE\n0.5, 0.2\n"
                                 "*SOLID SECTION, ELSET=G, MATERIAL=R\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n"
                                 "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STATIC\n0.05, 1.\n*BOUNDARY\nFUSS, 1, 3\n"
                                 "*BOUNDARY, AMPLITUDE=A\n4, 3, 3, -12.2\n") +
                     mitten + "*NODE FILE\nU\n*END STEP\n"),
        status)
        << lauf.protokoll;
  }
}

// A long bar of steel bends far in one step: its load has to grow, and no other law is needed.
TEST(Gummi, StahlBrauchtKeinGummigesetz) {
  const Quader b{.typ = "C3D8R", .teile = {40, 1, 2}, .laenge = {200, 2, 2}};
  for (const auto& [schritte, amplitude, status] : {std::tuple{"1., 1.", "", 1}, {"0.05, 1.", ", AMPLITUDE=A", 0}}) {
    std::ostringstream text;
    text << b.netz("G") << "*NSET, NSET=FEST\n"
         << b.ebene(0, 0) << "*NSET, NSET=ENDE\n"
         << b.ebene(0, 80) << "*MATERIAL, NAME=S\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=G, MATERIAL=S\n"
         << "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STATIC\n"
         << schritte << "\n*BOUNDARY\nFEST, 1, 3\n*CLOAD" << amplitude << "\nENDE, 3, 50.\n*NODE FILE\nU\n*END STEP\n";
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(text.str()), status) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Lasten ohne *AMPLITUDE"), status) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("*HYPERELASTIC"), 0) << lauf.protokoll;
  }
}

// In a coarse mesh the stabilisation carries most of it, and goes by the start of the step.
TEST(Gummi, ZuLangeZeitschritte) {
  Lauf lauf;
  const double soll = Gummi{true, 2, 1, 100}.kraft(lauf);
  EXPECT_EQ(lauf.anzahl("Kuerzere Zeitschritte"), 0) << lauf.protokoll;
  EXPECT_LT((Gummi{true, 2, 1, 4}.kraft(lauf)), 0.95 * soll);
  EXPECT_EQ(lauf.anzahl("Kuerzere Zeitschritte"), 1) << lauf.protokoll;
}
