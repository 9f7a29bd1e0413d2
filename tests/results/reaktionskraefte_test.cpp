/*
 * Compares reaction forces with products of a dense matrix that the test forms itself. SetUp
 * builds the model and its graph, then matrix_fuellen puts the same random numbers into the sparse
 * blocks and into K; the tests add supports, supply a solution and compare reaktionskraft with
 * zeile. Graph and addresses must exist before the matrix, since they give its size and the place
 * of each block.
 */
#include "results/reaktionskraefte.h"

#include <gtest/gtest.h>

#include <random>

#include "ausgabe.h"
#include "mesh/elementgraf.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "solver/matrixgraf.h"

using namespace korvex;

namespace {

// Two hexahedra on a row of 12 nodes, and a random symmetric matrix in the blocks of their graph.
struct Reaktionen : testing::Test {
  Ausgabe a;
  int n = 0;
  std::vector<double> K;  // dense, from 0
  std::mt19937 zufall{7};
  std::uniform_real_distribution<double> verteilung{-1, 1};

  void SetUp() override {
    const int p = section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, {1, 210000, 0, keine_temperatur}}}));
    // The corners run around the square at each x, so nodes 1 to 4, 5 to 8 and 9 to 12 are layers,
    // and the two elements share the middle one.
    for (int x = 0; x < 3; ++x)
      for (int i = 0; i < 4; ++i) knoten(x, i == 1 || i == 2, i > 1);
    element(112, p, {1, 2, 3, 4, 5, 6, 7, 8});
    element(112, p, {5, 6, 7, 8, 9, 10, 11, 12});
    knotenwerte_anlegen(3);
    a.fertigstellen();
    elementgraf_erzeugen();
    grafadressen_bestimmen();
    n = gesamtfreiheitsgrade_lesen();
    matrix_fuellen();
    bvek_erzeugen(2 * n + 2);
  }

  double& eintrag(int zeile, int spalte) { return K[zeile * n + spalte]; }

  void matrix_fuellen() {
    K.assign(static_cast<std::size_t>(n * n), 0);
    double* A = Amat_erzeugen(grafadresse_lesen()[0]);
    for (int i = 1; i <= knoten_anzahl(); ++i)
      for (int e = grafzeiger_lesen()[i]; graffeld_lesen()[e] <= i; ++e) {
        const int k = graffeld_lesen()[e];
        double* block = A + grafadresse_lesen()[e];
        // A block with an earlier node has all 9 numbers, row by row; the diagonal one has just
        // its lower triangle, 1 + 2 + 3 = 6.
        for (int r = 0; r < 3; ++r)
          for (int c = 0; c < (k == i ? r + 1 : 3); ++c) {
            const int zeile = 3 * (i - 1) + r, spalte = 3 * (k - 1) + c;
            eintrag(zeile, spalte) = eintrag(spalte, zeile) = *block++ = verteilung(zufall);
          }
        // The diagonal block ends the row. For the last node there is no larger neighbour that
        // would stop the loop.
        if (k == i) break;
      }
  }

  std::vector<double> zufallsvektor() {
    std::vector<double> v(static_cast<std::size_t>(n) + 1);
    for (double& x : v) x = verteilung(zufall);
    return v;
  }

  // K x in row d, without the columns of the given degrees of freedom
  double zeile(int d, const std::vector<double>& x, const std::vector<int>& ohne) {
    double summe = 0;
    for (int k = 1; k <= n; ++k)
      if (std::ranges::find(ohne, k) == ohne.end()) summe += eintrag(d - 1, k - 1) * x[k];
    return summe;
  }
};

}  // namespace

TEST_F(Reaktionen, SindWasDieLoesungAnDenLagernMehrBrauchtAlsDieLast) {
  *knotenfixierung(1) = 7;
  *knotenfixierung(7) = 2;
  // 7 has the bits of x, y and z, hence 1 to 3; 2 is the bit of y alone, hence 3 * (7 - 1) + 2 =
  // 20.
  const std::vector<int> lager = {1, 2, 3, 20};
  const std::vector<double> b = zufallsvektor(), u = zufallsvektor();
  reaktion_rechte_seite_merken(b.data());
  reaktion_loesung_merken(u.data());
  // The second run must give the same forces, not add to those of the first.
  for (int durchgang = 0; durchgang < 2; ++durchgang) {
    reaktionskraefte_berechnen();
    for (int d = 1; d <= n; ++d) {
      const bool fixiert = std::ranges::find(lager, d) != lager.end();
      // u is random at the supports, too, but their columns are left out: there the displacement
      // counts as zero.
      EXPECT_NEAR(reaktionskraft(d), fixiert ? zeile(d, u, lager) - b[d] : 0, 1e-12) << d;
    }
  }
}

TEST_F(Reaktionen, EigenformenUndGekoppelteFreiheitsgrade) {
  parameter_schreiben(P_BERECHNUNGSART, 201);
  *knotenfixierung(1) = 7;
  *knotenfixierung(2) = 1;  // the dependent x of node 2, eliminated
  const int kopplung[] = {5, 101, 21, float2integer(1), 51, float2integer(-1)};
  kopplungen_schreiben(kopplung);
  std::vector<double> u(static_cast<std::size_t>(n) + 1);
  // Here the solution comes from the values at the nodes. They are rounded to float, hence the
  // wider tolerance below.
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3; ++i) u[3 * (k - 1) + i + 1] = knotenberechnungsgroessen(k)[i] = static_cast<float>(verteilung(zufall));
  reaktionskraefte_berechnen();
  // No load is subtracted, and the columns 1 to 3 of the support stay in. Only column 4 is left
  // out, the coupled x of node 2, which gets no reaction although it is fixed.
  for (int d = 1; d <= 3; ++d) EXPECT_NEAR(reaktionskraft(d), zeile(d, u, {4}), 1e-6);
  EXPECT_EQ(reaktionskraft(4), 0);
}
