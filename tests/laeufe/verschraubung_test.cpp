// Parts that touch, and that bolts hold together.
#include <gtest/gtest.h>

#include <sstream>
#include <string>

#include "laeufe/lauf.h"

namespace {

// Two plates on top of each other and a bolt through both, which has shrunk: it presses them together.
struct Verschraubung {
  // The tests fill these fields by position, bolzen, then grade, then kontakt, so their order
  // matters. The fields left out keep the defaults below.
  std::string bolzen;  // its element and section
  std::string grade;   // what the couplings at both of its ends hold
  std::string kontakt = "*CONTACT, NAME=K\nUNTEN, OBEN\n";
  // Both corners of the edge y = 0 are pulled up, 1000 in all at a distance of 20 from the bolt's
  // axis, which tries to open the joint on one side.
  std::string last = "76, 3, 500.\n80, 3, 500.\n";
  // Node 76 is held in x and y and node 80 in y, which stops sliding and turning in the plane but
  // leaves z to bolt and contact.
  std::string halt = "76, 1, 2\n80, 2, 2\n";  // sideways, of the upper plate

  // Numbers stay unique only for i and j from 0 to 4 and k and platte of 0 or 1. The middle of the
  // top face is nummer(1, 2, 2, 1) = 1 + 2 + 10 + 25 + 50 = 88.
  static int nummer(int platte, int i, int j, int k) { return 1 + i + 5 * j + 25 * k + 50 * platte; }

  std::string deck() const {
    std::ostringstream knoten, elemente, fuge[2], kopf[2];
    for (int p = 0; p < 2; ++p)
      for (int k = 0; k < 2; ++k)
        for (int j = 0; j < 5; ++j)
          for (int i = 0; i < 5; ++i) {
            const int n = nummer(p, i, j, k);
            knoten << n << ", " << 10 * i << ", " << 10 * j << ", " << 20 * (p + k) << "\n";
            // The faces that meet at z = 20, nodes 26 to 50 and 51 to 75. They coincide in
            // position but share no node, so only contact can pass pressure between them.
            if (k != p) fuge[p] << n << ",\n";
            // On the outer faces, the middle node and its four direct neighbours carry the bolt's
            // end.
            if (k == p && std::abs(i - 2) + std::abs(j - 2) < 2) kopf[p] << n << ", 1.\n";
            // An element starts at its lowest corner, so the last row, column and layer start
            // none. That leaves 4 x 4 elements per plate.
            if (k == 1 || j == 4 || i == 4) continue;
            elemente << n << ", " << n << ", " << n + 1 << ", " << n + 6 << ", " << n + 5 << ", " << n + 25 << ", " << n + 26
                     << ", " << n + 31 << ", " << n + 30 << "\n";
          }
    // Cooling by 200 at 1.2e-5 gives a strain of -0.0024 in the bolt, the only source of preload.
    // Nodes 1, 5 and 21 hold the lower plate without constraining its deformation.
    return "*NODE\n" + knoten.str() + "201, 20., 20., 0.\n202, 20., 20., 40.\n*ELEMENT, TYPE=C3D8R, ELSET=PLATTEN\n" +
           elemente.str() + "*NSET, NSET=UNTEN\n" + fuge[0].str() + "*NSET, NSET=OBEN\n" + fuge[1].str() +
           "*NSET, NSET=BOLZEN\n201, 202\n*SURFACE, NAME=S1, TYPE=NODE\n" + kopf[0].str() + "*SURFACE, NAME=S2, TYPE=NODE\n" +
           kopf[1].str() + "*COUPLING, CONSTRAINT NAME=K1, REF NODE=201, SURFACE=S1\n*DISTRIBUTING\n" + grade +
           "\n*COUPLING, CONSTRAINT NAME=K2, REF NODE=202, SURFACE=S2\n*DISTRIBUTING\n" + grade + "\n" + bolzen + kontakt +
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*MATERIAL, NAME=B\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n"
           "*SOLID SECTION, ELSET=PLATTEN, MATERIAL=M\n*TEMPERATURE\nBOLZEN, -200.\n*STEP\n*STATIC\n*BOUNDARY\n"
           "1, 1, 3\n5, 2, 3\n21, 3, 3\n" +
           halt + "*CLOAD\n" + last + "*PARAMETER, ITERATION=20\n*NODE FILE\nCF\n*END STEP\n";
  }

  // EXPECT lets a failed run go on to the sum, as ASSERT can't be used in a function that returns
  // a value.
  double kontaktkraft(Lauf& lauf) const {
    EXPECT_EQ(lauf.rechnen(deck()), 0) << lauf.protokoll;
    double summe = 0;
    for (const auto& [k, f] : lauf.werte(korvex::EB_KONTAKTKRAFT))
      if (k > 50) summe += f[2];
    return summe;
  }
};

// Both bolts have the same area, 78.54 = pi x 5 x 5, so their preloads are comparable.
const std::string stab = "*ELEMENT, TYPE=T3D2, ELSET=B\n301, 201, 202\n*SOLID SECTION, ELSET=B, MATERIAL=B\n78.54\n",
                  balken =
                      "*ELEMENT, TYPE=B31, ELSET=B\n301, 201, 202\n*BEAM SECTION, ELSET=B, MATERIAL=B, SECTION=CIRC\n5.\n"
                      "1., 0., 0.\n";

}  // namespace

// The joint alone keeps the upper plate from tilting about a hinge.
TEST(Verschraubung, BolzenMitGelenken) {
  Lauf lauf;
  const double soll = Verschraubung{balken, "1, 6"}.kontaktkraft(lauf);
  EXPECT_GT(soll, 1e4);
  // The extra parentheses keep the macro from splitting its arguments at the commas within the
  // braces.
  EXPECT_NEAR((Verschraubung{balken, "1, 3"}.kontaktkraft(lauf)), soll, 0.02 * soll);
  EXPECT_NEAR((Verschraubung{stab, "1, 3"}.kontaktkraft(lauf)), soll, 0.02 * soll);
}

// A block on a plate. Its load stands on one corner, and the bars at two others have nothing to do.
TEST(Verschraubung, BlockZwischenStaeben) {
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen("*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 0., 10., 0.\n4, 10., 10., 0.\n5, 0., 0., 10.\n6, 10., 0., 10.\n"
                   "7, 0., 10., 10.\n8, 10., 10., 10.\n11, 0., 0., 0.\n12, 10., 0., 0.\n13, 10., 10., 0.\n14, 0., 10., 0.\n"
                   "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 4, 3, 5, 6, 8, 7\n*ELEMENT, TYPE=T3D2, ELSET=V\n2, 11, 5\n"
                   "3, 13, 8\n*ELEMENT, TYPE=S4, ELSET=S\n4, 11, 12, 13, 14\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
                   "*SOLID SECTION, ELSET=V, MATERIAL=M\n1.\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n"
                   "*NSET, NSET=FUSS, GENERATE\n1, 4\n*NSET, NSET=BODEN, GENERATE\n11, 14\n*CONTACT, NAME=K\nFUSS, BODEN\n"
                   "*STEP\n*STATIC\n*BOUNDARY\nBODEN, 1, 6\nFUSS, 1, 2\n*CLOAD\n6, 3, -1000.\n*NODE FILE\nCF\n*END STEP\n"),
      0)
      << lauf.protokoll;
  // The load on node 6 is straight above node 2, so that corner alone must carry all 1000.
  EXPECT_NEAR(lauf.werte(korvex::EB_KONTAKTKRAFT).at(2)[2], 1000, 10);
}

// As other programs like it.
TEST(Verschraubung, KontaktInBeidenRichtungen) {
  // The second pair repeats the first either swapped or in the same order. Neither may change the
  // force.
  const std::string einmal = "*CONTACT, NAME=K\nUNTEN, OBEN\n", umgekehrt = "*CONTACT, NAME=K\nOBEN, UNTEN\n",
                    doppelt = einmal + "*CONTACT, NAME=NOCHMAL\nOBEN, UNTEN\n",
                    gleich = umgekehrt + "*CONTACT, NAME=NOCHMAL\nOBEN, UNTEN\n";
  Lauf lauf;
  const double soll = Verschraubung{balken, "1, 6"}.kontaktkraft(lauf);
  EXPECT_EQ(lauf.anzahl("noch einmal"), 0);
  for (const std::string& kontakt : {doppelt, gleich}) {
    EXPECT_NEAR((Verschraubung{balken, "1, 6", kontakt}.kontaktkraft(lauf)), soll, 1e-3 * soll);
    // One hit in each round requires that the protocol doesn't carry over from the run before.
    EXPECT_EQ(lauf.anzahl("Die CONTACT-Definition > NOCHMAL < verbindet dieselben Knotensets noch einmal"), 1) << lauf.protokoll;
  }
}

// Bars with joints hold nothing sideways, and contacts have no friction.
TEST(Verschraubung, NiemandHaeltSieQuer) {
  Lauf lauf;
  Verschraubung v{stab, "1, 3"};
  const struct {
    std::string last;
    int warnungen;
  } faelle[] = {{"88, 3, 1.\n", 0}, {"88, 1, 0.05\n", 1}, {v.last, 0}};  // as drawn, the last one doesn't tilt the joint
  const std::string gleitet = "\n es gleitet am Knoten > ";
  for (const auto& [last, warnungen] : faelle) {
    SCOPED_TRACE(last);
    v.last = last;
    const double soll = v.kontaktkraft(lauf);
    Verschraubung lose = v;
    lose.halt = "";
    EXPECT_NEAR(lose.kontaktkraft(lauf), soll, 1e-3 * soll);
    // The protocol is that of the run without halt, the later of the two.
    EXPECT_EQ(lauf.anzahl("Ein Bauteil wird auf seinem Kontakt festgehalten:" + gleitet), warnungen) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Zeitschritte endeten ohne Konvergenz"), 0) << lauf.protokoll;
  }
  // A sideways load of 50, a thousand times that of the second case, must make the run fail and
  // name the sliding node.
  v.last = "88, 1, 50.\n", v.halt = "";
  EXPECT_NE(lauf.rechnen(v.deck()), 0);
  EXPECT_EQ(lauf.anzahl("noch durch seinen Kontakt gehalten" + gleitet), 1) << lauf.protokoll;
}
