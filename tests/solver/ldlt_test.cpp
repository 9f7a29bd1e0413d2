/*
 * Small systems with known answers go through the direct solver (2) and the iterative one (1), and
 * the displacements are compared with hand calculations or with each other. The order is fixed:
 * nodes and elements, then the graph, then storage, and only then matrix values, because their
 * places come from the graph. Loads go into the front of the vector from entry 1 on, and the
 * solution is read from the stretch behind it. Matrix, vectors and parameters are global, so each
 * run starts with a fresh Protokoll before it builds its model.
 */
#include "solver/ldlt.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "lauf.h"
#include "platform/faeden.h"
#include "solver/gradientenverfahren.h"
#include "solver/ilu.h"
#include "solver/matrixgraf.h"

using namespace korvex;

namespace {

// A chain of nodes that can move along it and sideways: stiffness 1000 between neighbours, 10 against the ground sideways.
// Node 1 is held unless told otherwise.
void kette(int knotenzahl, bool gelagert = true, int loeser = 2) {
  for (int k = 1; k <= knotenzahl; ++k) knoten(k, 0, 0);
  for (int k = 1; k < knotenzahl; ++k) element(101, 1, {k, k + 1});
  knotenwerte_anlegen(2);
  for (int k = 1; k <= knotenzahl; ++k) {
    knotenphysik_schreiben(k, STRUKTURKNOTEN);
    *knotenfixierung(k) = gelagert && k == 1 ? 3 : 0;
  }
  parameter_schreiben(P_GLEICHUNGSLOESER, loeser);
  parameter_schreiben(P_CG_ITERATIONEN, loeser == 2 ? 1 : 200);
  matrixgraf_erzeugen();
  if (loeser == 2) {
    speicherbedarf_ldlt_zerlegung();
  } else {
    // Entry 0 of the graph addresses is the number of matrix values. The vector storage has room
    // for five vectors, each with an unused entry 0: 5 * 61 = 305 values for 30 nodes.
    Amat_erzeugen(grafadresse_lesen()[0]);
    bvek_erzeugen(5 * (2 * knotenzahl + 1));
  }
  for (int k = 1; k <= knotenzahl; ++k) {
    // A node's own block is its lower triangle row by row, so [0] is the direction along the
    // chain, [1] the coupling and [2] sideways. Inner nodes have a spring on both sides and get
    // 2000, the two ends 1000.
    double* eigener = Amat_lesen() + grafdiagonaladresse(k);
    eigener[0] = k == 1 || k == knotenzahl ? 1000 : 2000;
    eigener[2] = 10;
    if (k > 1) Amat_lesen()[grafadresse_lesen()[grafeintrag_bestimmen(k, k - 1)]] = -1000;
  }
}

void loesen(int loeser = 2) {
  if (loeser == 2)
    ldlt_zerlegung(Amat_lesen());
  else
    unvollstaendige_ldlt_zerlegung(Amat_lesen());
  konjugiertes_gradientenverfahren(Amat_lesen());
}

// Index 1 is the first degree of freedom here too: with 60 of them the loads fill entries 0 to 60,
// and the solution has its entry 0 at 61.
const double* loesung() { return bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1; }

}  // namespace

// Each spring stretches by 5 / 1000 = 0.005, and node k has k - 1 of them between itself and the
// support. Node 20 moves sideways by 1 / 10 = 0.1 against the ground alone.
TEST(Ldlt, KetteUnterZug) {
  for (const int loeser : {1, 2}) {
    const Protokoll protokoll;
    parameter_schreiben(P_DEBUG, 2);
    gleitparameter_schreiben(P_CG_TOLERANZ, 1e-9f);
    kette(30, true, loeser);
    // Kept to show that neither factorization nor solution writes into the matrix.
    const std::vector<double> matrix(Amat_lesen(), Amat_lesen() + grafadresse_lesen()[0] + 1);
    bvek_lesen()[59] = 5;  // node 30 along the chain
    bvek_lesen()[40] = 1;  // node 20 sideways
    loesen(loeser);
    for (int k = 1; k <= 30; ++k) {
      EXPECT_NEAR(loesung()[2 * k - 1], 0.005 * (k - 1), 1e-9);
      EXPECT_NEAR(loesung()[2 * k], k == 20 ? 0.1 : 0, 1e-12);
    }
    EXPECT_TRUE(std::equal(matrix.begin(), matrix.end(), Amat_lesen()));
    const std::string zeile = loeser == 2 ? ", Anzahl der Iterationen: 1, " : ", mittl. Gewichtung: 0.9, min. Gewichtung: 0.9 -";
    EXPECT_NE(protokoll.text().find(zeile), std::string::npos);
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 0);
    berechnungsdateien_loeschen();
  }
}

// Regions of nodes of different width in one system: both solvers agree, and the iterative one gives the same bits on any
// number of threads. In a flow region blocks hold only their diagonal; where there is none, the parts move as rigid bodies.
TEST(Gradientenverfahren, WieDerDirekteLoeser) {
  struct Region {
    int art, breite;
  };
  const Region modelle[][3] = {{{FLUIDKNOTEN, 4}, {STRUKTURKNOTEN, 3}, {TEMPERATURKNOTEN, 1}},
                               {{STRUKTURKNOTEN, 6}, {STRUKTURKNOTEN, 3}, {TEMPERATURKNOTEN, 1}}};
  for (const auto& regionen : modelle) {
    std::vector<double> direkt, iterativ;
    // 0 stands for the direct solver and has to come first, since its result is the reference for
    // the others. The run with one thread then sets the bits that 2 and 8 threads must reproduce.
    for (const int faeden : {0, 1, 2, 8}) {
      const int loeser = faeden ? 1 : 2;
      const Protokoll protokoll;
      faeden_setzen(faeden);
      constexpr int breite = 12;
      for (int i = 0; i < breite * breite; ++i) knoten(i % breite, i / breite, 0);
      // Three bands of four rows: nodes 1 to 48, 49 to 96 and 97 to 144. No element spans two
      // bands, so they remain separate bodies within one system.
      const auto region = [](int k) { return (k - 1) / breite / 4; };
      for (int i = 1; i <= breite * (breite - 1); ++i)
        if (i % breite && region(i) == region(i + breite)) element(104, 1, {i, i + 1, i + breite + 1, i + breite});
      int naechster = 1;
      for (int k = 1; k <= knoten_anzahl(); ++k) {
        knotenphysik_schreiben(k, regionen[region(k)].art);
        *knotenfixierung(k) = k % 17 == 0 ? 1 : 0;
        *knotenfreiheitsgrad(k) = naechster;
        naechster += regionen[region(k)].breite;
      }
      // The first number behind the last node closes the numbering of the degrees of freedom.
      zusatzknoten_schreiben(-1, naechster);
      matrixgraf_erzeugen();
      speicherbedarf_ldlt_zerlegung();
      parameter_schreiben(P_GLEICHUNGSLOESER, loeser);
      parameter_schreiben(P_CG_ITERATIONEN, 500);
      gleitparameter_schreiben(P_CG_TOLERANZ, 1e-10f);
      // Fills every block with values between -0.1 and -0.2, for example -0.14 at i = 1. The
      // diagonal is overwritten below, so that loop must come second.
      for (long long i = 1; i <= grafadresse_lesen()[0]; ++i) Amat_lesen()[i] = -0.1 - 0.01 * static_cast<double>(i * 37 % 11);
      for (int k = 1; k <= knoten_anzahl(); ++k)
        for (int d = 0; d < knotenfreiheitsgradanzahl(k); ++d) {
          // In a packed triangle the diagonal sits at 0, 2, 5, 9 and so on; a block that holds
          // only its diagonal has it at d.
          Amat_lesen()[grafdiagonaladresse(k) + (diagonalknoten(k) ? d : d * (d + 3) / 2)] = 9 + d;
          bvek_lesen()[ersterknotenfreiheitsgrad(k) + d] = *knotenfixierung(k) >> d & 1 ? 0 : 1 + k % 5;
        }
      loesen(loeser);
      const std::vector<double> x(loesung() + 1, loesung() + naechster);
      if (loeser == 2) direkt = x;
      if (faeden == 1) iterativ = x;
      for (std::size_t i = 0; i < x.size(); ++i) ASSERT_NEAR(x[i], direkt[i], 1e-8) << i;
      // Compared for equality, without a tolerance: the number of threads must not change the
      // order of any rounding.
      EXPECT_TRUE(loeser == 2 || x == iterativ) << faeden;
      berechnungsdateien_loeschen();
    }
  }
  // The thread setting outlives the test and would carry over into the next one.
  faeden_setzen(0);
}

// Two pivots of a node are negative at the usual weight of 0.9: each asks for 0.05 less, until both are at least what a positive
// matrix would leave. At 0.7 they have 0.294 for 0.3, at 0.6 0.48 for 0.4.
TEST(Ilu, KleinePivotsSenkenDasGewicht) {
  const Protokoll protokoll;
  parameter_schreiben(P_DEBUG, 2);
  parameter_schreiben(P_GLEICHUNGSLOESER, 1);
  for (int k = 1; k <= 2; ++k) knoten(k, 0, 0);
  element(101, 1, {1, 2});
  knotenwerte_anlegen(6);
  for (int k = 1; k <= 2; ++k) knotenphysik_schreiben(k, STRUKTURKNOTEN);
  matrixgraf_erzeugen();
  Amat_erzeugen(grafadresse_lesen()[0]);
  for (int k = 1; k <= 2; ++k) {
    double* eigener = Amat_lesen() + grafdiagonaladresse(k);
    for (int d = 0; d < 6; ++d) eigener[d * (d + 3) / 2] = 1;
    // Row 3 begins at index 6, so 8 is its column 2. A weight of 0.9 turns 1.2 into 1.08 and
    // leaves a pivot of 1 - 1.1664 = -0.166; two such pivots lower the weight by 0.1 per attempt,
    // from 0.9 to 0.6.
    if (k == 2) eigener[1] = eigener[8] = 1.2;  // rows 1 and 3 with the column before
  }
  unvollstaendige_ldlt_zerlegung(Amat_lesen());
  EXPECT_NE(protokoll.text().find("min. Gewichtung: 0.6 -"), std::string::npos) << protokoll.text();
}

// The factor is kept, but never beyond a change of the matrix, of the supports or of a pivot.
TEST(Ldlt, FolgtJederAenderung) {
  const Protokoll protokoll;
  kette(3);
  const auto verschiebung = [] {
    // Six degrees of freedom and entry 0 are cleared, so that nothing from an earlier call adds to
    // the unit load on node 3.
    std::fill_n(bvek_lesen(), 7, 0.);
    bvek_lesen()[5] = 1;
    loesen();
    return loesung()[5];
  };
  EXPECT_NEAR(verschiebung(), 0.002, 1e-15);
  EXPECT_NEAR(verschiebung(), 0.002, 1e-15);
  *knotenfixierung(2) = 1;
  // With node 2 held along the chain only one spring is left to stretch, so 0.002 becomes 0.001.
  EXPECT_NEAR(verschiebung(), 0.001, 1e-15);
  *knotenfixierung(2) = 0;
  // Two springs of 1000 in a row resist with 500 at node 3; another 500 against the ground doubles
  // that and halves the displacement.
  Amat_lesen()[grafdiagonaladresse(3)] += 500;
  EXPECT_NEAR(verschiebung(), 0.001, 1e-15);

  ldlt_zerlegung(Amat_lesen());
  // Dmat counts from 0, the vector from 1: pivot 5 belongs to entry 6. The solution in place gives
  // 1 / 20 = 0.05, which shows that the changed pivot is used, and the next factorization has to
  // bring back 10 although the matrix is the same.
  Dmat_lesen()[5] = 20;  // sideways at node 3, was 10
  bvek_lesen()[6] = 1;
  ldlt_einsetzen(1, bvek_lesen());
  EXPECT_NEAR(bvek_lesen()[6], 0.05, 1e-15);
  ldlt_zerlegung(Amat_lesen());
  EXPECT_NEAR(Dmat_lesen()[5], 10, 1e-14);
  berechnungsdateien_loeschen();
}

// The springs against the ground hold the chain sideways even without a support. What is left
// loose is the motion along it, degree of freedom 1 of some node; a held chain reports node 0.
TEST(Ldlt, SchwachstelleEinesLosenKoerpers) {
  for (const bool gelagert : {true, false}) {
    const Protokoll protokoll;
    kette(40, gelagert);
    loesen();
    const auto [knoten, freiheitsgrad] = schwachstelle_suchen(Amat_lesen());
    EXPECT_EQ(knoten != 0, !gelagert);
    EXPECT_EQ(freiheitsgrad, gelagert ? 0 : 1);
    berechnungsdateien_loeschen();
  }
}

TEST(Ldlt, FaktorInDerHilfsdatei) {
  for (const bool beschreibbar : {true, false}) {
    const Protokoll protokoll;
    std::filesystem::create_directory("ort");
    std::filesystem::current_path("ort");
    kette(3);
    // No budget for the factor in memory, so it has to go through a file in the working directory.
    laufzustand.faktorbudget = 0;
    bvek_lesen()[5] = 1;
    // The process keeps its working directory after the removal, but no file can be created in it
    // any more. The solver must then count one error and give NaN instead of plausible numbers.
    if (!beschreibbar) std::filesystem::remove(protokoll.ordner / "ort");
    loesen();
    if (beschreibbar) {
      EXPECT_NEAR(loesung()[5], 0.002, 1e-15);
      EXPECT_TRUE(std::filesystem::is_empty("."));
    } else {
      EXPECT_TRUE(std::isnan(loesung()[5]));
    }
    EXPECT_EQ(fehler_anzahl(), beschreibbar ? 0 : 1);
    berechnungsdateien_loeschen();
  }
}
