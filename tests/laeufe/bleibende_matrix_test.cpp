// A linear run over time keeps its matrix. A temperature that nothing answers to makes a structure build the matrix anew in each
// step, as a conductivity with a table does to heat: both ways have the same result.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "formats/ergebnisgroessen.h"
#include "laeufe/gitter.h"
#include "laeufe/lauf.h"

namespace {

// The lines along x climb by 0.05 per step, so at i = 8 the bar's end lies 0.4 higher and the
// elements are skewed instead of being boxes.
const Gitter stab{{8, 2, 2}, [](int i, int j, int k) { return Ort{1. * i, 1. * j + 0.05 * i, 1. * k}; }};
// The surface is curved, z = 0.1 i², and rises to 6.4 at i = 8, so bending and stretching of the
// shells are coupled.
const Gitter blatt{{8, 3, 0}, [](int i, int j, int) { return Ort{1. * i, 1. * j, 0.1 * i * i}; }};

// The count proves which way a run took. Without it, two runs that both built the matrix anew
// would agree and test nothing.
int aus_der_matrix(const Lauf& lauf) { return lauf.anzahl("Vektor aus der bleibenden Matrix erzeugen"); }

// The largest difference over all nodes and components is divided by the largest value of b, not
// by each value itself. Components near zero, which hold little but rounding, therefore can't
// spoil the result: a difference of 1e-6 beside a largest value of 2 counts as 5e-7.
double groesste_abweichung(const Lauf& a, const Lauf& b, int schluessel, int block) {
  double abweichung = 0, groesster = 0;
  const auto werte = a.werte(schluessel, block);
  for (const auto& [nummer, zeile] : b.werte(schluessel, block))
    for (std::size_t i = 0; i < zeile.size(); ++i) {
      // A node that is in b but not in a makes `at` throw, while one that is only in a goes
      // unnoticed.
      abweichung = std::max(abweichung, std::abs(zeile[i] - werte.at(nummer)[i]));
      groesster = std::max(groesster, std::abs(zeile[i]));
    }
  // If b is empty or all zero, the answer is 1, which is above each bound used below. A block
  // without values thus fails instead of passing as perfect agreement.
  return groesster > 0 ? abweichung / groesster : 1;
}

}  // namespace

TEST(BleibendeMatrix, ErgebnisseWieMitNeuer) {
  // The amplitude turns at 1e-5 and 2e-5, which are the ends of steps 10 and 20, and then stays at
  // -0.5 beyond the end of the run. Supports and loads that follow it therefore change their
  // course while the matrix is kept.
  const std::string amplitude = "*AMPLITUDE, NAME=A\n0., 0., 1e-5, 1., 2e-5, -0.5, 1., -0.5\n",
                    daempfung = "*PARAMETER, MASS RAYLEIGH DAMPING=2e4, STIFFNESS RAYLEIGH DAMPING=1e-6\n",
                    kraft = "*CLOAD\nLAST, 3, 5.\n", fest = "*BOUNDARY\nFEST, 1, 3\n", eingespannt = "*BOUNDARY\nFEST, 1, 6\n",
                    bezug = "*NODE\n9000, 10., 1., 1.\n*SURFACE, NAME=F, TYPE=NODE\n" + stab.seite(8, "1.") +
                            "*COUPLING, CONSTRAINT NAME=C, REF NODE=9000, SURFACE=F\n",
                    punktmasse = "*ELEMENT, TYPE=MASS, ELSET=P\n900, 9000\n*MASS, ELSET=P\n1e-7\n",
                    am_bezug = "*CLOAD\n9000, 2, 9.\n",
                    balken = material() +
                             "*NODE\n1, 0., 0., 0.\n2, 10., 1., 0.\n3, 20., 0., 3.\n9000, 30., 0., 0.\n"
                             "*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n2, 2, 3\n3, 3, 9000\n"
                             "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n1.\n0., 0., 1.\n*NSET, NSET=FEST\n1\n";
  const struct {
    const char* was;
    std::string modell, parameter, lasten;
  } faelle[] = {
      {"solids under pressure and gravity", koerper(stab) + "*ELSET, ELSET=OBEN, GENERATE\n17, 32\n", "",
       fest + "*DLOAD\nOBEN, P2, 1.\n*DLOAD\nOBEN, GRAV, 1e9, 0., 0., -1.\n"},
      {"damping, several iterations", koerper(stab), "*PARAMETER, ITERATION=3\n" + daempfung, fest + kraft},
      {"incomplete factor", koerper(stab), "*PARAMETER, PRECONDITIONING=ILU\n", fest + kraft},
      {"moved support", koerper(stab), daempfung,
       "*BOUNDARY\nFEST, 2, 3\n*BOUNDARY, AMPLITUDE=A\nFEST, 1, 1, 0.1\n*CLOAD, AMPLITUDE=A\nLAST, 3, 5.\n"},
      {"rigid end with a mass", koerper(stab) + bezug + "*KINEMATIC\n1, 6\n" + punktmasse, "", fest + am_bezug},
      {"distributing coupling", koerper(stab) + bezug + "*DISTRIBUTING\n1, 6\n" + punktmasse, daempfung, fest + am_bezug},
      {"shells", blech(blatt, "0.2"), daempfung, eingespannt + "*CLOAD, AMPLITUDE=A\nLAST, 3, 0.1\n"},
      {"beams with a mass", balken + punktmasse, daempfung, eingespannt + am_bezug},
      {"a body that flies", koerper(stab), "", kraft},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    // 4.05e-5 in steps of 1e-6 makes 40 whole steps and one of half the length. With a frequency
    // of 20, results come after steps 20 and 40 and at the end, which are the blocks 0 to 2
    // compared below.
    const std::string anfang = f.modell + amplitude + "*STEP\n" + f.parameter + "*DYNAMIC\n1e-6, 4.05e-5\n" + f.lasten,
                      ende = "*NODE FILE, FREQUENCY=20\nU, V, A, RF\n*EL FILE, FREQUENCY=20\nS\n*END STEP\n";
    Lauf bleibt, neu;
    ASSERT_EQ(bleibt.rechnen(anfang + ende, {"DEBUG"}), 0) << bleibt.protokoll;
    ASSERT_EQ(neu.rechnen(anfang + "*TEMPERATURE\n1, 0.\n" + ende, {"DEBUG"}), 0) << neu.protokoll;
    EXPECT_GE(aus_der_matrix(bleibt), 39);  // all steps but the first and the last, which is shorter
    EXPECT_EQ(aus_der_matrix(neu), 0);
    // Displacements are floats. One in which the last digit tips changes the accelerations of a stiff part by far more.
    for (const auto& [schluessel, genau] :
         {std::pair(korvex::EB_VERSCHIEBUNG, 1e-6), {korvex::EB_GESCHWINDIGKEIT, 2e-4}, {korvex::EB_BESCHLEUNIGUNG, 1e-2}})
      for (int block = 0; block < 3; ++block)
        EXPECT_LT(groesste_abweichung(bleibt, neu, schluessel, block), genau) << schluessel << " " << block;
  }
}

TEST(BleibendeMatrix, WaermeWieMitNeuer) {
  // The amplitude rises to 1 at time 1, falls to -0.5 at 3 and then stays, so the heated nodes are
  // warmed and cooled within the 4.05 of the run. `waerme` ends in an open conductivity card, to
  // which `tabelle` adds a second row. It has to come last before the step, and its material N
  // must belong to no element, or 90 at 100 degrees would make the two runs differ.
  const std::string amplitude = "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 3., -0.5, 9., -0.5\n",
                    waerme = "*SECTION PHYSICS, TYPE=TEMPERATURE\nALLE\n*MATERIAL, NAME=N\n*CONDUCTIVITY\n50., 0.\n",
                    tabelle = "90., 100.\n",
                    gelenk = "*NODE\n9000, 30., 1., 1.\n*SURFACE, NAME=F, TYPE=NODE\n" + stab.seite(8, "1.") +
                             "*COUPLING, CONSTRAINT NAME=C, REF NODE=9000, SURFACE=F\n*KINEMATIC\n1, 6\n";
  const std::string stoffwerte = "*CONDUCTIVITY\n50.\n*SPECIFIC HEAT\n90.\n";
  // The values go in front of the density so that they join the same material. `insert` is done
  // before `find` looks for the density, so the position fits the longer text; if either text is
  // absent, the string functions throw. With a density of 0.5 the diffusivity is 50 / (0.5 * 90) =
  // 1.1, and heat gets about sqrt(1.1 * 4) = 2 far during the run. With 7.85e-9 it would be steady
  // at once, and the stored heat wouldn't matter.
  const auto leitend = [&](std::string modell) {
    return modell.insert(modell.find("*DENSITY"), stoffwerte).replace(modell.find("7.85e-9"), 7, "0.5    ");
  };
  const struct {
    const char* was;
    std::string modell, parameter;
  } faelle[] = {
      {"first order", leitend(koerper(stab)), ""},
      {"second order", leitend(koerper(stab)), "*PARAMETER, BDF2\n"},
      {"incomplete factor, several iterations", leitend(koerper(stab)), "*PARAMETER, ITERATION=3, PRECONDITIONING=ILU\n"},
      {"sheet", leitend(blech(blatt, "0.2")), "*PARAMETER, BDF2\n"},
      {"nodes with one temperature", leitend(koerper(stab)) + gelenk, ""}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    const std::string schritt = amplitude + "*STEP\n" + f.parameter +
                                "*DYNAMIC\n0.1, 4.05\n*TEMPERATURE, AMPLITUDE=A\nFEST, 100.\n"
                                "*NODE FILE, FREQUENCY=20\nNT\n*END STEP\n";
    Lauf bleibt, neu;
    ASSERT_EQ(bleibt.rechnen(f.modell + waerme + schritt, {"DEBUG"}), 0) << bleibt.protokoll;
    ASSERT_EQ(neu.rechnen(f.modell + waerme + tabelle + schritt, {"DEBUG"}), 0) << neu.protokoll;
    // 4.05 in steps of 0.1 gives 41 steps with the short last one, so at least as many vectors as
    // steps must come from the kept matrix, two more than above.
    EXPECT_GE(aus_der_matrix(bleibt), 41);
    EXPECT_EQ(aus_der_matrix(neu), 0);
    for (int block = 0; block < 3; ++block)
      EXPECT_LT(groesste_abweichung(bleibt, neu, korvex::EB_TEMPERATUR, block), 1e-6) << block;
  }
}
