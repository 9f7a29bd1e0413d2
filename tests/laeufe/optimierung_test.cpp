// Material moves to where it bears the load.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

// Elements along x and y, with edges of 1; there is one layer of them in z.
constexpr std::size_t spalten = 24, zeilen = 8;
// The node at z = 0; the one behind it at z = 1 has the next number. nummer(0, 0) is 1, nummer(1,
// 0) is 19, and the last node, nummer(24, 8) + 1, is 450 = 2 * 25 * 9.
int nummer(std::size_t x, std::size_t y) { return static_cast<int>(2 * (x * (zeilen + 1) + y) + 1); }

// Half of a beam on two supports, loaded in the middle at x = 0; every time step moves the material once.
std::string mbb_balken(const std::string& optimierung) {
  // Tests below change this deck by searching for pieces of its text, such as the elastic data,
  // *STATIC with its times or *CLOAD with its line end. Whoever rewords one of these has to follow
  // up there.
  std::ostringstream deck;
  deck << "*NODE\n";
  for (std::size_t x = 0; x <= spalten; ++x)
    for (std::size_t y = 0; y <= zeilen; ++y)
      for (int z = 0; z < 2; ++z) deck << nummer(x, y) + z << ", " << x << ", " << y << ", " << z << "\n";
  deck << "*ELEMENT, TYPE=C3D8, ELSET=V\n";
  // Numbers run up a column first: e = 8 * x + y + 1. SpannungenTragenDieLast finds the elements
  // of a column by this.
  for (std::size_t x = 0, e = 0; x < spalten; ++x)
    for (std::size_t y = 0; y < zeilen; ++y) {
      deck << ++e;
      for (int z = 0; z < 2; ++z)
        deck << ", " << nummer(x, y) + z << ", " << nummer(x + 1, y) + z << ", " << nummer(x + 1, y + 1) + z << ", "
             << nummer(x, y + 1) + z;
      deck << "\n";
    }
  // ECKE is the last element, 192, in the upper corner above the support. MITTE is the plane of
  // symmetry, which is kept from moving along x.
  deck << "*ELSET, ELSET=ECKE\n" << spalten * zeilen << "\n*NSET, NSET=MITTE\n";
  for (std::size_t y = 0; y <= zeilen; ++y) deck << nummer(0, y) << ", " << nummer(0, y) + 1 << "\n";
  deck << "*NSET, NSET=ALLE\n";
  for (int k = 1; k <= nummer(spalten, zeilen) + 1; ++k) deck << k << "\n";
  // Steps of 1 up to the time 20 give 20 results, with indices 0 to 19. ALLE is held in z, so the
  // beam behaves as a flat problem. The two forces of 50 make 100 in all.
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*STEP\n*STATIC\n1., 20.\n"
       << "*TOPOLOGY OPTIMIZATION, SECTION=V, ITERATION=1, " << optimierung << "\n*BOUNDARY\nMITTE, 1, 1\nALLE, 3, 3\n"
       << nummer(spalten, 0) << ", 2, 2\n"
       << nummer(spalten, 0) + 1 << ", 2, 2\n*CLOAD\n"
       << nummer(0, zeilen) << ", 2, -50.\n"
       << nummer(0, zeilen) + 1 << ", 2, -50.\n*NODE FILE\nU, OP\n*END STEP\n";
  return deck.str();
}

// How much less there is between two places of material of a column than at both.
double hohlraum(const std::map<int, std::vector<double>>& dichte) {
  double summe = 0;
  for (std::size_t x = 0; x <= spalten; ++x)
    for (std::size_t y = 0; y <= zeilen; ++y) {
      // `unten` becomes the highest density from the bottom up to and including y, `oben` the
      // highest above it. In the top row `oben` stays 0, so nothing is added there.
      double unten = 0, oben = 0;
      for (std::size_t i = 0; i <= zeilen; ++i) {
        double& seite = i <= y ? unten : oben;
        seite = std::max(seite, dichte.at(nummer(x, i))[0]);
      }
      // Densities of 1, 0.2 and 0.9 up a column give 0.9 - 0.2 = 0.7 for the middle one. A column
      // that only rises, only falls or has a single peak gives 0.
      summe += std::max(0., std::min(unten, oben) - dichte.at(nummer(x, y))[0]);
    }
  return summe;
}

}  // namespace

TEST(Optimierung, TopologieEinesBalkens) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(mbb_balken("FILLING=0.4")), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  std::map<int, double> vorher;
  for (int schritt = 0; schritt < 20; ++schritt) {
    const auto dichte = lauf.werte(korvex::EB_OPTIMIERUNGSDICHTE, schritt);
    // Densities belong to nodes, not to elements, so there are 450 of them.
    ASSERT_EQ(dichte.size(), 2 * (spalten + 1) * (zeilen + 1)) << schritt;
    double volumen = 0;
    for (std::size_t x = 0; x <= spalten; ++x)
      for (std::size_t y = 0; y <= zeilen; ++y)
        for (int z = 0; z < 2; ++z) {
          const int k = nummer(x, y) + z;
          // The first step has no predecessor and is measured against an even spread of the
          // filling asked for.
          const double d = dichte.at(k)[0], zuvor = schritt ? vorher[k] : 0.4;
          EXPECT_TRUE(d >= 0 && d <= 1) << d;
          // A density may change by 0.2 in one step; the rest is room for rounding.
          EXPECT_LE(std::abs(d - zuvor), 0.2 + 1e-6);
          // The volume that belongs to the node: 1 / 2 for an inner one, half of that on a rim, a
          // quarter of it in a corner. Over both layers these add up to 24 * 8 = 192, so dividing
          // by that gives the mean density.
          volumen += d * (x % spalten ? 1 : 0.5) * (y % zeilen ? 1 : 0.5) / 2;
          vorher[k] = d;
        }
    EXPECT_NEAR(volumen / (spalten * zeilen), 0.4, 1e-3) << schritt;
  }
  const int last = nummer(0, zeilen);
  Lauf voll;
  // Filled completely, the material has nowhere to move, and this is the solid beam.
  ASSERT_EQ(voll.rechnen(mbb_balken("FILLING=1.")), 0) << voll.protokoll;
  // The deflection of a beam evenly filled to 0.4, without a run of its own. A density d counts
  // with a stiffness of d + (1 - d) / 100, so 0.4 keeps 0.406 of the full one, and the deflection
  // grows by 1 / 0.406.
  const double gleichmaessig = voll.werte(korvex::EB_VERSCHIEBUNG).at(last)[1] / (0.4 + 0.6 / 100);
  const double optimiert = lauf.werte(korvex::EB_VERSCHIEBUNG, 19).at(last)[1];
  EXPECT_LT(gleichmaessig, 0);
  EXPECT_LT(std::abs(optimiert), 0.8 * std::abs(gleichmaessig));

  Lauf gegossen;
  ASSERT_EQ(gegossen.rechnen(mbb_balken("FILLING=0.4, CASTING DIRECTION=0. 1. 0.")), 0) << gegossen.protokoll;
  const double hohl = hohlraum(lauf.werte(korvex::EB_OPTIMIERUNGSDICHTE, 19));
  // The free shape must have hollows worth the name, or the comparison with the cast one would say
  // nothing.
  EXPECT_GT(hohl, 10);
  EXPECT_LT(hohlraum(gegossen.werte(korvex::EB_OPTIMIERUNGSDICHTE, 19)), 0.05 * hohl);

  // Nothing bears in the upper corner at the support, unless the deck wants it to stay.
  Lauf fest;
  ASSERT_EQ(fest.rechnen(mbb_balken("FILLING=0.4, CASTING DIRECTION=0. 0. 1., FIXED=ECKE")), 0) << fest.protokoll;
  // This node belongs to element 192 alone, the one in ECKE.
  const int ecke = nummer(spalten, zeilen);
  EXPECT_LT(lauf.werte(korvex::EB_OPTIMIERUNGSDICHTE, 19).at(ecke)[0], 0.01);
  EXPECT_GT(fest.werte(korvex::EB_OPTIMIERUNGSDICHTE, 19).at(ecke)[0], 0.99);

  // What has to stay, and the way out of the mould, may cost more than the new shape gains.
  Lauf schwer;
  ASSERT_EQ(schwer.rechnen(mbb_balken("FILLING=0.4, CASTING DIRECTION=0. 1. 0., FIXED=ECKE")), 0) << schwer.protokoll;
  for (const Lauf* l : {&lauf, &gegossen, &fest, &schwer}) {
    // Both deflections point down, so their ratio is positive: 0.02 means 2 % softer than the even
    // spread. The log has to say so once above 0.01 and not at all otherwise, in each of the four
    // runs.
    const double mehr = l->werte(korvex::EB_VERSCHIEBUNG, 19).at(last)[1] / gleichmaessig - 1;
    EXPECT_EQ(l->anzahl("weicher als eines"), mehr > 0.01) << mehr;
  }
}

// Whatever the element, the same part comes out: it sinks less than with its material spread evenly.
TEST(Optimierung, ElementeMitKantenmitten) {
  constexpr int laenge = 12, hoehe = 4;
  double eben = 0;  // of elements without them
  // The loaded edge has 2 nodes without middles and 3 with them, so 2 * 3 and 3 * 2 both make a
  // load of 6. C3D8R has to come first, since its deflection becomes the yardstick.
  for (const auto& [typ, je_knoten] : {std::pair("C3D8R", "-3.\n"), {"C3D10", "-2.\n"}, {"C3D20", "-2.\n"}}) {
    const Quader balken{.typ = typ, .teile = {laenge, hoehe, 1}, .laenge = {laenge, hoehe, 1}};
    // Places count in half elements, so that nodes between corners have one too; the far end is
    // therefore 2 * laenge and the top 2 * hoehe. z is left open, which takes the whole edge
    // across the beam.
    const auto kante = [&](int x, int y) { return balken.knoten([=](const Stelle& s) { return s[0] == x && s[1] == y; }); };
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(balken.netz("V") + "*NSET, NSET=MITTE\n" + balken.ebene(0, 0) + "*NSET, NSET=ALLE\n" + balken.alle() +
                           "*NSET, NSET=LAGER\n" + kante(2 * laenge, 0) + "*NSET, NSET=LAST\n" + kante(0, 2 * hoehe) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n1., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*STEP\n*STATIC\n"
                           "*TOPOLOGY OPTIMIZATION, SECTION=V, FILLING=0.5, ITERATION=60\n*BOUNDARY\nMITTE, 1, 1\nLAGER, 2, 2\n"
                           "ALLE, 3, 3\n*CLOAD\nLAST, 2, " +
                           je_knoten + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    const double senkung = lauf.werte(korvex::EB_VERSCHIEBUNG).at(balken.nummer({0, 2 * hoehe, 0}))[1];
    // Still 0 only in the first round, which then compares with itself.
    if (eben == 0) eben = senkung;
    EXPECT_NEAR(senkung / eben, 1, 0.1) << typ;
  }
}

// A sheet that is pulled and bent has other stresses at each face, and none in its middle when it is bent alone. Its shape
// follows all of them, whatever it is made of, and whichever face is the lower one.
TEST(Optimierung, BlechBiegtSich) {
  // 17 nodes in a row and 17 * 9 = 153 in a layer. Solids have a second layer, with numbers higher
  // by `seite`.
  constexpr int laenge = 16, breite = 8, reihe = laenge + 1, seite = reihe * (breite + 1);
  // The first two are pulled and bent and differ only in where the normal points. The other three
  // are bent alone and differ in element or section.
  const struct {
    const char *typ, *section;
    bool gewendet, gezogen;
  } bleche[] = {
      {"S4", "*SHELL SECTION, ELSET=V, MATERIAL=M\n1., 5\n", false, true},
      {"S4", "*SHELL SECTION, ELSET=V, MATERIAL=M\n1., 5\n", true, true},
      {"S4", "*SHELL SECTION, ELSET=V, MATERIAL=M\n1., 5\n", false, false},
      {"C3D8R", "*SOLID SECTION, ELSET=V, MATERIAL=M\n", false, false},
      {"C3D8R", "*SOLID SECTION, ELSET=V, MATERIAL=M, INTERNAL SHELL\n", false, false},
  };
  std::map<bool, double> senkung;  // pulled or not
  for (const auto& b : bleche) {
    const int seiten = b.typ[0] == 'C' ? 2 : 1;
    std::ostringstream deck, einspannung, last;
    deck << "*NODE\n";
    // For example k = 200 gives x = 200 % 17 = 13, y = 47 / 17 = 2 and z = 1.
    for (int k = 0; k < seiten * seite; ++k) {
      const int x = k % reihe, y = k % seite / reihe;
      deck << k + 1 << ", " << x << ", " << y << ", " << k / seite << "\n";
      if (x == 0) einspannung << k + 1 << ", 1, 6\n";
      if (x == laenge && b.gezogen) last << k + 1 << ", 1, 100.\n";
      // Three places, y = 3, 4 and 5, bend the free end. Solids have them in both layers, so half
      // the force at each node keeps the sum at 3.
      if (x == laenge && std::abs(y - breite / 2) < 2) last << k + 1 << ", 3, " << 1. / seiten << "\n";
    }
    deck << "*ELEMENT, TYPE=" << b.typ << ", ELSET=V\n";
    for (int e = 0; e < laenge * breite; ++e) {
      // Steps from the first node of an element, once round it. Swapping the second and fourth
      // reverses the walk and with it the normal, while the nodes stay the same.
      int ecken[] = {0, 1, reihe + 1, reihe};
      if (b.gewendet) std::swap(ecken[1], ecken[3]);
      // A row has one node more than it has elements, hence e / 16 * 17: e = 16 starts at node 18,
      // the first of the second row.
      deck << e + 1;
      for (int s = 0; s < seiten; ++s)
        for (const int ecke : ecken) deck << ", " << e / laenge * reihe + e % laenge + 1 + ecke + s * seite;
      deck << "\n";
    }
    deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
         << b.section << "*STEP\n*STATIC\n*TOPOLOGY OPTIMIZATION, SECTION=V, FILLING=0.4, ITERATION=20\n*BOUNDARY\n"
         << einspannung.str() << "*CLOAD\n"
         << last.str() << "*NODE FILE\nU\n*END STEP\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
    // Node 4 * 17 + 17 = 85 is the middle of the loaded end at z = 0, and its third component is
    // the deflection across the sheet.
    const double weg = lauf.werte(korvex::EB_VERSCHIEBUNG).at(breite / 2 * reihe + reihe)[2];
    // Keeps only the first sheet of each kind of load; those after it are measured against that
    // one.
    const auto [erster, neu] = senkung.try_emplace(b.gezogen, weg);
    // Turned over, a sheet is still the same model, hence 1e-3. Shells and solids describe bending
    // differently, so they get 3 %.
    EXPECT_NEAR(weg / erster->second, 1, b.gezogen ? 1e-3 : 0.03) << b.typ << b.section;
  }
}

// What is written together belongs together: in each column the shear stresses of the shape at hand carry the whole load.
TEST(Optimierung, SpannungenTragenDieLast) {
  std::string deck = mbb_balken("FILLING=0.4");
  // The first C3D8 in the deck is the element type. With reduced integration an element has a
  // single point for its stresses, so one value stands for its whole section.
  deck.replace(deck.find("C3D8"), 4, "C3D8R");
  deck.replace(deck.find("*END STEP"), 0, "*EL FILE\nS\n");
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  for (const int schritt : {0, 3, 19}) {
    const auto spannung = lauf.werte(korvex::EB_ELEMENTSPANNUNG, schritt);
    for (std::size_t x = 0; x < spalten; ++x) {
      double querkraft = 0;
      // A section of 1 x 1 makes the shear stress a force as well. The fourth component is the one
      // between x and y, and over the 8 elements of a column it has to add up to the load of 2 *
      // 50.
      for (std::size_t y = 0; y < zeilen; ++y) querkraft += spannung.at(static_cast<int>(x * zeilen + y) + 1)[3];
      EXPECT_NEAR(std::abs(querkraft), 100, 0.1) << schritt << " " << x;
    }
  }
}

// An optimisation is linear, whatever else the deck says of its material and its strains; and the log says so.
TEST(Optimierung, RechnetLinearUndSagtWasFehlt) {
  // `faelle` keeps only a pointer into `waerme`, so the string has to live as long as the table.
  const std::string elastisch = "210000., 0.3\n", waerme = "*TEMPERATURE\nALLE, 100.\n";
  // The first three go in behind the elastic data, before *CLOAD and before *STATIC. An empty one
  // leaves the deck as it is.
  const struct {
    const char *nach_elastisch, *vor_last, *vor_schritt, *hinweis;
  } faelle[] = {
      {"*PLASTIC\n1., 0.\n2., 0.1\n", "", "", "wird linear und elastisch gerechnet"},
      {"", "", "*PARAMETER, NONLINEAR STRAIN\n", "wird linear und elastisch gerechnet"},
      {"*EXPANSION\n1e-3\n", waerme.c_str(), "", "dehnen sich Volumenelemente nicht durch Waerme"},
  };
  const int last = nummer(0, zeilen);
  Lauf linear;
  ASSERT_EQ(linear.rechnen(mbb_balken("FILLING=0.4")), 0) << linear.protokoll;
  const double senkung = linear.werte(korvex::EB_VERSCHIEBUNG, 19).at(last)[1];
  for (const auto& fall : faelle) {
    std::string deck = mbb_balken("FILLING=0.4");
    deck.replace(deck.find("*CLOAD"), 0, fall.vor_last);
    deck.replace(deck.find("*STATIC"), 0, fall.vor_schritt);
    deck.replace(deck.find(elastisch) + elastisch.size(), 0, fall.nach_elastisch);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(fall.hinweis), 1) << lauf.protokoll;
    // A yield stress of 1, or a thermal strain of 1e-3 * 100 = 0.1, would move this by far more
    // than 1e-5 if the run took it into account.
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG, 19).at(last)[1], senkung, 1e-5 * std::abs(senkung)) << fall.hinweis;
  }
}

// Loads that grow alike ask for one shape, others for another one in each time step.
TEST(Optimierung, DieFormFolgtDerLetztenLast) {
  // A rises from 0 to 1 over the 20 steps, B falls from 1 to 0. The load at x = 0 follows A. If
  // the second one does so too, their ratio stays and one shape suits them all; with B the ratio
  // is another one in each step.
  for (const auto& [kurve, warnungen] : {std::pair("A", 0), {"B", 1}}) {
    std::string deck = mbb_balken("FILLING=0.4");
    // The 7 characters are the card with its line end. The new text ends in a *CLOAD card again,
    // so the old load lines now stand below that one and follow A.
    deck.replace(deck.find("*CLOAD\n"), 7,
                 "*AMPLITUDE, NAME=A\n0., 0., 20., 1.\n*AMPLITUDE, NAME=B\n0., 1., 20., 0.\n*CLOAD, AMPLITUDE=" +
                     std::string(kurve) + "\n" + std::to_string(nummer(12, 0)) + ", 2, -50.\n*CLOAD, AMPLITUDE=A\n");
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("fuer die des letzten geformt"), warnungen) << lauf.protokoll;
  }
}

// What swings would be formed for the load of a moment, and swing with forces of its own.
TEST(Optimierung, UeberDieZeit) {
  // `modell` ends behind *STEP, and `rest` begins with a comma because it goes on with the
  // optimisation card. Hence the order in the call: model, kind of analysis, card, rest.
  const std::string
      modell =
          "*NODE\n1, 0., 0., 0.\n2, 100., 0., 0.\n*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
          "*DENSITY\n7.85e-9\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 0., 1.\n*STEP\n",
      rest = ", SECTION=B, ITERATION=2\n*BOUNDARY\n1, 1, 6\n*CLOAD\n2, 2, 1.\n*NODE FILE\nU\n*END STEP\n";
  for (const char* art : {"*RADIUS OPTIMIZATION", "*TOPOLOGY OPTIMIZATION, FILLING=0.5"})
    for (const auto& [schritt, warnungen] : {std::pair("*STATIC\n", 0), {"*DYNAMIC\n1e-4, 2e-4\n", 1}}) {
      Lauf lauf;
      // The dynamic run gets a warning but is not refused.
      ASSERT_EQ(lauf.rechnen(modell + schritt + art + rest), 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("Bauteile werden in Ruhe geformt, mit *STATIC"), warnungen) << art << lauf.protokoll;
    }
}

// A filling in percent is not converted: the run ends with 1 and says what the limit is.
TEST(Optimierung, FuellgradInProzent) {
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(mbb_balken("FILLING=40.")), 1);
  EXPECT_EQ(lauf.anzahl("darf hoechstens 1 sein"), 1) << lauf.protokoll;
}

// Half as stiff everywhere, the material moves to the same places.
TEST(Optimierung, TopologieEinesWarmenBalkens) {
  std::string deck = mbb_balken("FILLING=0.4");
  Lauf kalt, warm;
  ASSERT_EQ(kalt.rechnen(deck), 0) << kalt.protokoll;
  const std::string elastisch = "210000., 0.3\n";
  // The table gives 210000 at 0 and 105000 at 100, and all nodes are set to 100. The material has
  // no expansion, so the heat does nothing but halve the stiffness, and the same shape sinks twice
  // as far.
  deck.replace(deck.find(elastisch), elastisch.size(), "210000., 0.3, 0.\n105000., 0.3, 100.\n");
  deck.replace(deck.find("*CLOAD"), 0, "*TEMPERATURE\nALLE, 100.\n");
  ASSERT_EQ(warm.rechnen(deck), 0) << warm.protokoll;
  const auto senkung = [](const Lauf& lauf) { return lauf.werte(korvex::EB_VERSCHIEBUNG, 19).at(nummer(0, zeilen))[1]; };
  EXPECT_NEAR(senkung(warm) / senkung(kalt), 2, 1e-3);
}

// The densities of a run before this one.
TEST(Optimierung, EigenfrequenzDesOptimiertenBalkens) {
  Lauf lauf;
  std::string deck = mbb_balken("FILLING=0.4");
  deck.replace(deck.find("*ELASTIC"), 0, "*DENSITY\n7.85e-9\n");
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  // The next run in this folder writes teil.bof again, so the densities have to be moved out of
  // its way.
  std::filesystem::rename(lauf.ordner / "teil.bof", lauf.ordner / "optimiert.bof");
  const std::string statisch = "*STATIC\n1., 20.\n";
  deck.replace(deck.find(statisch), statisch.size(), "*FREQUENCY\n1\n");
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  // Without *RESTART the material is spread evenly. In a frequency run the time of a block holds
  // the frequency.
  const float gleichmaessig = lauf.bloecke.front().zeit;
  std::string voll = deck;
  // Cuts from the optimisation card up to the next card, which leaves the solid beam.
  voll.erase(voll.find("*TOPOLOGY"), voll.find("*BOUNDARY") - voll.find("*TOPOLOGY"));
  ASSERT_EQ(lauf.rechnen(voll), 0) << lauf.protokoll;
  // A frequency goes with the root of stiffness over mass. The stiffness is 0.406 of the full one
  // and the mass is not reduced, so the ratio is about 0.637.
  EXPECT_NEAR(gleichmaessig / lauf.bloecke.front().zeit, std::sqrt(0.4 + 0.6 / 100), 1e-4);  // with the whole mass
  deck.replace(deck.find("*FREQUENCY"), 0, "*RESTART, FILE=" + (lauf.ordner / "optimiert.bof").string() + "\n");
  // From here on the results hold displacements alone, which the last run of this test relies on.
  deck.replace(deck.find("U, OP"), 5, "U");
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  // The filling is the same, but now the material lies where it makes the beam stiff.
  EXPECT_GT(lauf.bloecke.front().zeit, 1.1f * gleichmaessig);
  EXPECT_EQ(lauf.anzahl("hat keine Dichten einer Topologieoptimierung"), 0) << lauf.protokoll;
  // This replaces the file that *RESTART names, so the deck can stay as it is.
  std::filesystem::rename(lauf.ordner / "teil.bof", lauf.ordner / "optimiert.bof");  // its modes, without densities
  ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("hat keine Dichten einer Topologieoptimierung"), 1) << lauf.protokoll;
}

// Each element bears the same for its volume, whatever its length.
TEST(Optimierung, ZugstabBleibtGleichmaessig) {
  std::ostringstream deck;
  deck << "*NODE\n";
  constexpr int n = 6;
  // Faces stand at x = 1, 2, 4 and so on up to 64, so the elements are 1, 2, 4, ..., 32 long, with
  // a section of 1 x 1.
  for (int i = 0; i <= n; ++i)
    for (int e = 0; e < 4; ++e) deck << 4 * i + e + 1 << ", " << (1 << i) << ", " << (e == 1 || e == 2) << ", " << e / 2 << "\n";
  deck << "*ELEMENT, TYPE=C3D8, ELSET=S\n";
  for (int i = 0; i < n; ++i) {
    deck << i + 1;
    // The four nodes of face i and those of the next one follow each other, both in the same order
    // round the square.
    for (int e = 1; e <= 8; ++e) deck << ", " << 4 * i + e;
    deck << "\n";
  }
  // The four nodes at the start are held along x, but sideways only as far as it takes to stop
  // shifting and turning. The bar can become thinner freely, so the stress is the same throughout.
  deck
      << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=S, MATERIAL=M\n*STEP\n*STATIC\n"
         "*TOPOLOGY OPTIMIZATION, SECTION=S, ITERATION=10, FILLING=0.5\n*BOUNDARY\n1, 1, 3\n2, 1, 1\n2, 3, 3\n3, 1, 1\n4, 1, 2\n*CLOAD\n";
  // 4 * 25 = 100 pull at the last face, in equal parts at its corners.
  for (int k = 4 * n + 1; k <= 4 * n + 4; ++k) deck << k << ", 1, 25.\n";
  deck << "*NODE FILE\nU, OP\n*END STEP\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
  const auto dichte = lauf.werte(korvex::EB_OPTIMIERUNGSDICHTE);
  ASSERT_EQ(dichte.size(), 4 * (n + 1));
  for (const auto& [k, d] : dichte) EXPECT_NEAR(d[0], 0.5, 1e-3) << k;
}

// Heat that stretches a beam freely is no work. A thinner beam weighs less.
TEST(Optimierung, RadienUnterWaermeUndEigengewicht) {
  constexpr int n = 8;
  // With one radius all elements go into B1, and that section is optimised. With several, each
  // element gets a set and a section of its own and nothing is optimised, which serves to check a
  // finished shape.
  const auto rechnen = [](Lauf& lauf, const std::string& last, const std::vector<double>& radien) {
    std::ostringstream d;
    d << "*NODE\n";
    for (int i = 0; i <= n; ++i) d << i + 1 << ", " << 100 * i << ", 0., 0.\n";
    d << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n*DENSITY\n7.85e-9\n";
    for (int i = 1; i <= n; ++i) {
      const int set = radien.size() > 1 ? i : 1;
      d << "*ELEMENT, TYPE=B31, ELSET=B" << set << "\n" << i << ", " << i << ", " << i + 1 << "\n";
      // With a single radius only i = 1 gets here, so the one set gets one section.
      if (set == i) d << "*BEAM SECTION, ELSET=B" << i << ", MATERIAL=M, SECTION=CIRC\n" << radien[i - 1] << "\n0., 0., 1.\n";
    }
    d << "*ELSET, ELSET=ALLE, GENERATE\n1, " << n << ", 1\n*STEP\n*STATIC\n"
      << (radien.size() > 1 ? "" : "*RADIUS OPTIMIZATION, SECTION=B1, ITERATION=30\n") << "*BOUNDARY\n1, 1, 6\n"
      << last << "*NODE FILE\nU\n*EL FILE\n"
      << (radien.size() > 1 ? "S" : "RA") << "\n*END STEP\n";
    // On failure ASSERT_EQ returns without a value, so the lambda must stay void.
    ASSERT_EQ(lauf.rechnen(d.str()), 0) << lauf.protokoll;
  };
  const std::string kraft = "*CLOAD\n9, 2, 100.\n";
  Lauf kalt, warm, schwer, nachgerechnet;
  rechnen(kalt, kraft, {10});
  // Nodes 6 to 9 are the free end. Nothing holds it back, so the warmth lengthens the beam without
  // stress, and the radii have to come out as in the cold run.
  rechnen(warm, kraft + "*TEMPERATURE\n6, 60.\n7, 60.\n8, 60.\n9, 60.\n", {10});
  for (const auto& [i, r] : kalt.werte(korvex::EB_BALKENRADIUS))
    EXPECT_NEAR(warm.werte(korvex::EB_BALKENRADIUS).at(i)[0], r[0], 1e-3 * r[0]) << i;

  const std::string gewicht = "*DLOAD\nALLE, GRAV, 0., -9810., 0.\n";
  rechnen(schwer, gewicht, {10});
  std::vector<double> radien;
  // The map goes through the elements in ascending order, so radien[i - 1] belongs to element i.
  for (const auto& [i, r] : schwer.werte(korvex::EB_BALKENRADIUS)) radien.push_back(r[0]);
  // Calculates the finished beam once more, with the weight its radii really have. The deflections
  // agree only if the optimisation, too, put the weight of this shape on it and not that of the
  // one it started from.
  rechnen(nachgerechnet, gewicht, radien);
  const double senkung = nachgerechnet.werte(korvex::EB_VERSCHIEBUNG).at(n + 1)[1];
  EXPECT_NEAR(schwer.werte(korvex::EB_VERSCHIEBUNG).at(n + 1)[1], senkung, 1e-3 * std::abs(senkung));
}

// A cantilever with a force at its tip can be worked out by hand: at the optimum each element
// stores the same energy for its volume, while the total volume stays as the deck gives it.
TEST(Optimierung, RadienEinesKragarms) {
  constexpr int n = 10;
  constexpr double F = 100, L = 100;  // of each element
  const auto deck = [](const std::string& querschnitt) {
    std::ostringstream d;
    d << "*NODE\n";
    for (int i = 0; i <= n; ++i) d << i + 1 << ", " << L * i << ", 0., 0.\n";
    d << "*ELEMENT, TYPE=B31, ELSET=B\n";
    for (int i = 1; i <= n; ++i) d << i << ", " << i << ", " << i + 1 << "\n";
    // `querschnitt` brings the name of the profile and, behind a line break, its data line.
    d << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=" << querschnitt
      << "\n0., 0., 1.\n*STEP\n*STATIC\n*RADIUS OPTIMIZATION, SECTION=B, ITERATION=15\n*BOUNDARY\n1, 1, 6\n*CLOAD\n"
      << n + 1 << ", 2, " << F << "\n*NODE FILE\nU\n*EL FILE\nS, RA\n*EL PRINT\nS, RA\n*END STEP\n";
    return d.str();
  };
  Lauf kreis;
  ASSERT_EQ(kreis.rechnen(deck("CIRC\n10.")), 0) << kreis.protokoll;
  // Finds the first block with this key. As both iterators point into the same list, comparing
  // them compares the order of the blocks.
  const auto block = [&kreis](int key) { return std::ranges::find(kreis.bloecke, key, &korvex::Bofblock::schluessel); };
  EXPECT_LT(block(korvex::EB_ELEMENTSPANNUNG), block(korvex::EB_BALKENRADIUS)) << "in the order of the deck";
  EXPECT_LT(kreis.protokoll.find("Spannungsergebnisse"), kreis.protokoll.find(" Balkenradius"));
  // Goes one beyond the 15 iterations allowed. No number may be logged twice, but the run may stop
  // earlier.
  for (int i = 1; i <= 16; ++i) EXPECT_LE(kreis.anzahl(korvex::formatiert(" Iteration: %i,", i)), 1) << kreis.protokoll;
  const auto radius = kreis.werte(korvex::EB_BALKENRADIUS), spannung = kreis.werte(korvex::EB_ELEMENTSPANNUNG);
  ASSERT_EQ(radius.size(), n);
  // An element reaches from a - 1 to a lengths away from the force, and the moment grows linearly
  // with this distance. For a = 10 the root of the mean square is sqrt((100 + 90 + 81) / 3) =
  // 9.50, for a = 1 it is 0.577.
  const auto moment = [](double a) { return std::sqrt((a * a + a * (a - 1) + (a - 1) * (a - 1)) / 3); };  // mean square
  double volumen = 0;
  for (int i = 1; i <= n; ++i) {
    const double r = radius.at(i)[0], a = n + 1 - i;
    volumen += r * r;
    // Energy for the volume goes with the moment squared over r^6: r^4 comes from the bending
    // stiffness, r^2 from the area. If it is the same in all elements, r follows the cube root of
    // the moment, so the last one gets cbrt(0.577 / 9.50) = 0.39 of the first.
    EXPECT_NEAR(r / radius.at(1)[0], std::cbrt(moment(a) / moment(n)), 1e-3) << i;
    // Bending stress at the surface of a round bar, 4 M / (pi r^3), with the moment F L (a - 0.5)
    // in the middle of the element.
    const double soll = 4 * F * L * (a - 0.5) / (std::numbers::pi * r * r * r);
    EXPECT_NEAR(std::abs(spannung.at(i)[0]), soll, 5e-3 * soll) << i;
  }
  // All elements are equally long, so the sum of r^2 stands for the volume: ten times 10^2, as in
  // the deck.
  EXPECT_NEAR(volumen, n * 100, 0.1);

  Lauf rohr;
  ASSERT_EQ(rohr.rechnen(deck("PIPE\n10., 2.")), 0) << rohr.protokoll;
  // `zuvor` starts far above the first radius, so the comparison matters from the second element
  // on.
  double flaeche = 0, zuvor = 100;
  for (const auto& [i, r] : rohr.werte(korvex::EB_BALKENRADIUS)) {
    EXPECT_LT(r[0], zuvor) << i;
    // The wall stays 2 thick, so below this radius there would be no room for it.
    EXPECT_GE(r[0], 2) << i;
    zuvor = r[0];
    // Area between the outer and the inner circle, without pi. The pipe in the deck has 10^2 - 8^2
    // = 36 for each element.
    flaeche += r[0] * r[0] - (r[0] - 2) * (r[0] - 2);
  }
  EXPECT_NEAR(flaeche, n * 36, 0.1);

  // A section given by its area and moments of inertia has no radius to change. The run ends with
  // 1 and names the two profiles that have one.
  Lauf allgemein;
  EXPECT_EQ(allgemein.rechnen(deck("GENERAL\n314., 7854., 0., 7854., 15708.")), 1);
  EXPECT_EQ(allgemein.anzahl("SECTION=CIRC oder SECTION=PIPE"), 1) << allgemein.protokoll;
}
