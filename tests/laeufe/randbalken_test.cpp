// Tubes and bars along the edges of quadratic sheets, from corner to corner of the elements: the sheet twists and sinks as it
// does on beams that run through the middles of its edges.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/lauf.h"

namespace {

enum Verlauf { DURCH_DIE_MITTEN = 1, VON_ECKE_ZU_ECKE = 2, AUF_ARMEN };

// A sheet of n x m elements with beams along some of its lines, counted in half elements as its nodes are.
struct Blech {
  int n, m;
  double lang, breit;
  std::string dicke, profil;
  std::vector<int> laengs, quer;

  int knoten(int i, int j) const { return 1 + i + (2 * n + 1) * j; }

  std::string deck(Verlauf verlauf, const std::string& schritt) const {
    constexpr int arm = 1000;  // a tube on arms has nodes of its own, 25 lower
    std::string netz = "*NODE\n", elemente = "*ELEMENT, TYPE=S8R, ELSET=BLECH\n", balken = "*ELEMENT, TYPE=B31, ELSET=ROHR\n",
                arme, rand = "*NSET, NSET=RAND\n";
    const bool auf_armen = verlauf == AUF_ARMEN;
    int nummer = 0;
    for (int j = 0; j <= 2 * m; ++j)
      for (int i = 0; i <= 2 * n; ++i) {
        const int k = knoten(i, j);
        const double x = lang * i / (2 * n), y = breit * j / (2 * m);
        if (i % 2 && j % 2) continue;
        netz += korvex::formatiert("%i, %.6f, %.6f, 0.\n", k, x, y);
        const bool am_rand = i % (2 * n) == 0 || j % (2 * m) == 0;
        if (am_rand) rand += std::to_string(k) + "\n";
        if (!auf_armen || !am_rand || i % 2 || j % 2) continue;
        netz += korvex::formatiert("%i, %.6f, %.6f, -25.\n", arm + k, x, y);
        arme += korvex::formatiert(
            "*SURFACE, NAME=A%i, TYPE=NODE\n%i\n*COUPLING, CONSTRAINT NAME=A%i, REF NODE=%i, SURFACE=A%i\n"
            "*KINEMATIC\n1, 6\n",
            k, arm + k, k, k, k);
      }
    for (int j = 0; j < 2 * m; j += 2)
      for (int i = 0; i < 2 * n; i += 2)
        elemente += korvex::formatiert("%i, %i, %i, %i, %i, %i, %i, %i, %i\n", ++nummer, knoten(i, j), knoten(i + 2, j),
                                       knoten(i + 2, j + 2), knoten(i, j + 2), knoten(i + 1, j), knoten(i + 2, j + 1),
                                       knoten(i + 1, j + 2), knoten(i, j + 1));
    const int schrittweite = verlauf == DURCH_DIE_MITTEN ? 1 : 2, weg = auf_armen ? arm : 0;
    const auto anfuegen = [&](int a, int b) { balken += korvex::formatiert("%i, %i, %i\n", ++nummer, weg + a, weg + b); };
    for (const int j : laengs)
      for (int i = 0; i < 2 * n; i += schrittweite) anfuegen(knoten(i, j), knoten(i + schrittweite, j));
    for (const int i : quer)
      for (int j = 0; j < 2 * m; j += schrittweite) anfuegen(knoten(i, j), knoten(i, j + schrittweite));
    const int ecken[] = {knoten(0, 0), knoten(2 * n, 0), knoten(0, 2 * m), knoten(2 * n, 2 * m)};
    return "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n" + netz + elemente + balken + rand +
           korvex::formatiert("*NSET, NSET=ECKEN\n%i, %i, %i\n*ELSET, ELSET=ALLE, GENERATE\n1, %i\n", ecken[1], ecken[2],
                              ecken[3], n * m) +
           "*BEAM SECTION, ELSET=ROHR, MATERIAL=M, SECTION=" + profil +
           "\n1., 2., 3.\n*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n" + dicke + "\n" + arme + "*STEP\n" + schritt +
           "*NODE FILE\nU\n*END STEP\n";
  }
};

const Blech rahmen = {8, 6, 800, 600, "3.", "PIPE\n20., 2.", {0, 12}, {0, 16}};

double senkung(const Blech& blech, Verlauf verlauf, const std::string& schritt) {
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(blech.deck(verlauf, schritt)), 0) << lauf.protokoll;
  double groesste = 0;
  for (const auto& [knoten, u] : lauf.werte(231)) groesste = std::max(groesste, std::hypot(u[0], u[1], u[2]));
  return groesste;
}

}  // namespace

TEST(Randbalken, HaltenDasBlechUmSeineKante) {
  const std::string unter_druck = "*STATIC\n*BOUNDARY\n1, 1, 3\nECKEN, 3, 3\n17, 2, 2\n*DLOAD\nALLE, P1, 0.001\n";
  EXPECT_NEAR(senkung(rahmen, DURCH_DIE_MITTEN, unter_druck), 0.735, 0.002);
  EXPECT_NEAR(senkung(rahmen, VON_ECKE_ZU_ECKE, unter_druck), 0.735, 0.002);
  EXPECT_NEAR(senkung(rahmen, AUF_ARMEN, unter_druck), 0.573, 0.002);  // 0.568 with arms at the middles, too
}

// A strip, clamped at one end, is twisted by 0.4 rad.
TEST(Randbalken, DrehenSichMitDemBlech) {
  const Blech streifen = {6, 2, 600, 100, "1.", "PIPE\n5., 0.5", {0, 4}, {}};
  const std::string verdrillt =
      "*PARAMETER, NONLINEAR STRAIN, ITERATION=40\n*STATIC\n*BOUNDARY\n1, 1, 6\n27, 1, 6\n53, 1, 6\n"
      "*CLOAD\n13, 3, 400.\n65, 3, -400.\n";
  const double richtig = senkung(streifen, DURCH_DIE_MITTEN, verdrillt);
  EXPECT_GT(richtig, 20);
  EXPECT_NEAR(senkung(streifen, VON_ECKE_ZU_ECKE, verdrillt), richtig, 0.01 * richtig);
}

// Bars that hardly resist a twist leave it to the sheet: tied to their ends, it would swing at 125 Hz.
TEST(Randbalken, DuenneStaebeSperrenNichts) {
  const Blech blech = {2, 6, 1200, 480, "6.", "CIRC\n8.", {4, 8}, {}};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(blech.deck(VON_ECKE_ZU_ECKE, "*FREQUENCY\n2\n*BOUNDARY\nRAND, 1, 3\n")), 0) << lauf.protokoll;
  const double zweite = static_cast<double>(lauf.bloecke.at(1).zeit);
  EXPECT_GT(zweite, 103);
  EXPECT_LT(zweite, 106);
}
