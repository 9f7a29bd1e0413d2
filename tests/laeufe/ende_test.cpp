// A run ends with results that balance, or with the reason why it can't have any.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

// Ends inside the material M, so a test that adds *PLASTIC, *EXPANSION or similar must append it
// directly behind this text, before nodes or a section begin.
const std::string stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n";
// One unit cube, nodes 1 to 4 at z=0 and 5 to 8 at z=1. Edge and face are 1, so a total force on
// OBEN is also the stress. The section refers to M, so stahl has to come first.
const std::string wuerfel =
    "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n"
    "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
    "*NSET, NSET=UNTEN, GENERATE\n1, 4\n*NSET, NSET=OBEN, GENERATE\n5, 8\n";

}  // namespace

// Each mechanism, and the same part with what it lacks, or with a load that does not drive it.
TEST(Ende, EineLastOhneSteifigkeitIstEinFehler) {
  // Two bars in line along x resist nothing across them, so node 2 gives way to the load in
  // direction 3 until strebe props it from below. In mast the beam stands on node 5 of a solid,
  // which holds no rotation: a force along x tips it over, one along z runs down its axis. mast
  // stops after *CLOAD so that each case adds its own load line.
  const std::string staebe = stahl +
                             "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 2., 0., 0.\n"
                             "*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n2, 2, 3\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n",
                    strebe = "*NODE\n4, 1., 0., -1.\n*BOUNDARY\n4, 1, 3\n*ELEMENT, TYPE=T3D2, ELSET=S\n3, 2, 4\n",
                    quer = "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n3, 1, 3\n*CLOAD\n2, 3, 10.\n",
                    mast = stahl + wuerfel +
                           "*NODE\n9, 0., 0., 2.\n*ELEMENT, TYPE=B31, ELSET=B\n2, 5, 9\n"
                           "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n0.1\n1., 0., 0.\n"
                           "*STEP\n*PARAMETER, ITERATION=5\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n";
  const struct {
    std::string deck;
    int fehler, warnungen;
    // The blank after the 3 keeps a longer number from matching; the mast cases leave the
    // direction open.
    const char* ort;
  } faelle[] = {
      {staebe + quer, 1, 0, "Knoten 2, Freiheitsgrad 3 "},
      {staebe + strebe + quer, 0, 0, ""},
      {mast + "9, 1, 1.\n", 1, 1, "Knoten 5, Freiheitsgrad "},
      {mast + "9, 3, 1.\n", 0, 2, "Knoten 5, Freiheitsgrad "},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(fall.deck + "*NODE FILE\nU, RF\n*END STEP\n"), fall.fehler) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(">>> ERROR <<<"), fall.fehler) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(">>> WARNING <<<"), fall.warnungen) << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(fall.ort), std::string::npos) << lauf.protokoll;
    if (fall.fehler == 0) {
      // The sum has to cancel the applied load. Of the cases that get this far, only the mast has
      // warnings, so the warnings pick its load of 1 over the 10 on the bars.
      EXPECT_NEAR(lauf.summe(251, 2), fall.warnungen ? -1 : -10, 1e-4);
    }
  }
}

// A cube that yields at 100 and doesn't harden.
TEST(Ende, UeberDerTraglastGibtEsKeinErgebnis) {
  for (const double spannung : {95., 110.}) {
    Lauf lauf;
    // Four nodes share the load: 95 gives 23.75 each and 110 gives 27.5. Only the bottom is held
    // along z, and nodes 1 and 2 merely stop sliding and turning, so the cube can contract
    // sideways and the stress stays uniaxial.
    const int status = lauf.rechnen(stahl + "*PLASTIC\n100., 0.\n100., 1.\n" + wuerfel +
                                    "*AMPLITUDE, NAME=R\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=60\n*STATIC\n0.1, 1.\n"
                                    "*BOUNDARY\nUNTEN, 3, 3\n1, 1, 2\n2, 2, 2\n*CLOAD, AMPLITUDE=R\nOBEN, 3, " +
                                    std::to_string(spannung / 4) + "\n*NODE FILE, FREQUENCY=10\nU\n*END STEP\n");
    EXPECT_EQ(status, spannung > 100) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("das Bauteil traegt die Last nicht"), status) << lauf.protokoll;
    if (status == 0) {
      // Still elastic, with height 1, so displacement equals strain: 95 / 210000 is about 4.52e-4.
      EXPECT_NEAR(lauf.werte(231)[7][2], spannung / 210000, 1e-7);
    }
  }
}

// The advice of an error leads to a result.
TEST(Ende, EineIterationIstZuWenig) {
  for (const std::string rat : {"", ", ITERATION=20"}) {
    Lauf lauf;
    const int status =
        lauf.rechnen(stahl +
                     "*NODE\n1, 0., 0., 0.\n2, 500., 0., 0.\n3, 1000., 0., 0.\n*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n"
                     "2, 2, 3\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 0., 1.\n*PARAMETER, NONLINEAR "
                     "STRAIN" +
                     rat + "\n*STATIC\n*BOUNDARY\n1, 1, 6\n*CLOAD\n3, 3, 50.\n*NODE FILE\nU\n");
    EXPECT_EQ(status, rat.empty()) << lauf.protokoll;
    // The deck of the second pass contains this very text, so the count of 0 also relies on the
    // log not repeating the input.
    EXPECT_EQ(lauf.anzahl("*PARAMETER, ITERATION=20"), rat.empty()) << lauf.protokoll;
  }
}

// Nothing is left of a load that has gone: what remains is rounding, and no reason to doubt the results.
TEST(Ende, EntlastetesBauteilIstImGleichgewicht) {
  const double c = std::cos(0.6), s = std::sin(0.6);
  // The grid is turned by 0.6 in its plane and then tilted by 0.6 about x, so no edge lies along
  // an axis while the spacing stays 10. For i=1, j=0 the point is about (8.25, 4.66, 3.19).
  const Gitter g{{8, 1, 0}, [=](int i, int j, int) {
                   return Ort{10 * (c * i - s * j), 10 * c * (s * i + c * j), 10 * s * (s * i + c * j)};
                 }};
  // The factor climbs to 1 at time 1 and is back at 0 at time 2, where the step ends, so the last
  // state has no applied force to measure a residual against.
  const std::string kurve = "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0.\n", fliessen = "*PLASTIC\n240., 0.\n400., 0.1\n",
                    last = "*CLOAD, AMPLITUDE=A\nLAST, 3, 1.\n";
  std::string modell = blech(g, "1.") + kurve, balken = material() + "*NODE\n";
  for (int i = 0; i <= 8; ++i)
    balken += std::to_string(i + 1) + ", " + std::to_string(7. * i) + ", " + std::to_string(5. * i) + ", 0.\n";
  balken += "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int i = 1; i <= 8; ++i) balken += std::to_string(i) + ", " + std::to_string(i) + ", " + std::to_string(i + 1) + "\n";
  // The beam defines FEST and LAST itself, because the step text below is shared with the sheet.
  balken +=
      "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n1.\n0., 0., 1.\n*NSET, NSET=FEST\n1\n*NSET, NSET=LAST\n9\n" + kurve;
  std::string plastisch = modell;
  // Plasticity has to land inside the material, hence in front of its *DENSITY. If that card
  // vanished from the sheet's text, insert would throw std::out_of_range.
  plastisch.insert(plastisch.find("*DENSITY"), fliessen);
  // The first entry names std::pair because the element type can't be deduced from the braced
  // ones.
  for (const auto& [teil, parameter] :
       {std::pair(modell, ", NONLINEAR STRAIN"), {balken, ", NONLINEAR STRAIN"}, {plastisch, ""}}) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(teil + "*STEP\n*PARAMETER, ITERATION=30" + parameter + "\n*STATIC\n0.25, 2.\n*BOUNDARY\nFEST, 1, 6\n" +
                           last + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
  }
}

// What is left of the changes is rounding: of a part that was hot and is cold again, and of a column near its buckling load,
// which two iterations push to and fro.
TEST(Ende, RundungIstRuhe) {
  // Planes are counted in half elements: the far end is 4 for two elements here, 20 for ten, and
  // 80 for the forty of the wire further down.
  const Quader stab{.typ = "C3D8R", .teile = {2, 1, 1}, .laenge = {100, 10, 10}},
      saeule{.typ = "C3D20", .teile = {10, 1, 1}, .laenge = {500, 20, 10}};
  // The bar is held lengthwise at both ends, heated until time 1, cold again at 2 and unchanged
  // until 3. The column's load acts on node 9001, 150 beyond its end face and tied to it by the
  // coupling.
  const std::string faelle[] = {
      stahl + "*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50.\n" + stab.netz("V") +
          "*SOLID SECTION, ELSET=V, MATERIAL=M\n*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nV\n*NSET, NSET=HEISS\n" +
          stab.ebene(0, 0) + "*NSET, NSET=KALT\n" + stab.ebene(0, 4) +
          "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0., 3., 0.\n*PARAMETER, ITERATION=5\n*STATIC\n0.5, 3.\n*BOUNDARY\nHEISS, 1, 3\n"
          "KALT, 1, 1\n*TEMPERATURE, AMPLITUDE=A\nHEISS, 100.\n",
      stahl + saeule.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NODE\n9001, 650., 10., 5.\n*NSET, NSET=FUSS\n" +
          saeule.ebene(0, 0) + "*SURFACE, NAME=F, TYPE=NODE\n" + saeule.ebene(0, 20) +
          "*COUPLING, CONSTRAINT NAME=C, REF NODE=9001, SURFACE=F\n*KINEMATIC\n1, 6\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n"
          "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STATIC\n0.1, 1.\n*BOUNDARY\nFUSS, 1, 3\n*CLOAD, AMPLITUDE=A\n"
          "9001, 1, -173.\n9001, 3, 20.\n"};
  for (const std::string& deck : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck + "*NODE FILE\nU\n"), 0) << lauf.protokoll;
    // Searches for the bare word, so a warning in any layout counts.
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
}

// A wire between two walls buckles when it gets warm, not when it gets cold.
TEST(Ende, WasGezogenWirdKnicktNicht) {
  // Held at both ends, a 1 by 1 wire of length 1000 buckles at a strain of about 4 * pi^2 / 12 /
  // 1000^2 = 3.3e-6. Forty degrees give 1.2e-5 * 40 = 4.8e-4, far beyond that, so only the sign of
  // the temperature decides.
  const Quader draht{.typ = "C3D8R", .teile = {40, 1, 1}, .laenge = {1000, 1, 1}};
  for (const double temperatur : {-40., 40.}) {
    Lauf lauf;
    // Both runs must succeed: buckling is reported in the log and doesn't make the run fail.
    ASSERT_EQ(
        lauf.rechnen(stahl + "*EXPANSION\n1.2e-5\n" + draht.netz("V") +
                     "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=WAND\n" + draht.ebene(0, 0) + draht.ebene(0, 80) +
                     "*NSET, NSET=ALLE\n" + draht.alle() + "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n*STATIC\n*BOUNDARY\n" +
                     "WAND, 1, 3\n*TEMPERATURE\nALLE, " + std::to_string(temperatur) + "\n*NODE FILE\nU\n"),
        0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Das Bauteil knickt"), temperatur > 0) << temperatur;
  }
}
