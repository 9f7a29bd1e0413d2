// What stands on a part is clamped by its whole section, whatever the mesh below it: as a part made of solids alone (C3D20).
#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "laeufe/stehend.h"

using namespace korvex;

TEST(Aufstandsflaeche, EinspannungOhneEinflussDesNetzes) {
  const std::string tie =
      "*SURFACE, NAME=A, TYPE=NODE\nFUSS\n*SURFACE, NAME=B, TYPE=ELEMENT\nDECKE, S2\n*TIE, NAME=T, ADJUST=NO\nA, B\n";
  const std::string mit_rohr =  // along the foot: it clamps the sheet no less
      "*ELEMENT, TYPE=B31, ELSET=ROHR\n1001, 90000, 90001\n1002, 90001, 90002\n"
      "*BEAM SECTION, ELSET=ROHR, MATERIAL=M, SECTION=PIPE\n1., 0.1\n1., 0., 0.\n" +
      Stehend().fuge;
  const struct {
    Stehend modell;
    int richtung;
    double weg;
  } faelle[] = {{{.element = 10}, 0, 0.552},
                {{.element = 10. / 3}, 0, 0.552},
                {{.element = 2.5}, 0, 0.552},
                {{.element = 2.5, .fuge = tie}, 0, 0.552},
                {{.element = 5, .typ = "C3D10"}, 0, 0.552},
                {{.element = 10, .fuge = mit_rohr}, 0, 0.552},
                {{.blech = false, .element = 2.5, .kraft = "1, 100."}, 0, 0.204},
                {{.blech = false, .element = 2.5, .kraft = "3, 10000."}, 2, 0.0505}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(formatiert("%s on elements of %g", f.modell.blech ? "sheet" : "post", f.modell.element));
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(f.modell.deck()), 0) << lauf.protokoll;
    const std::vector<double> u = lauf.werte(EB_VERSCHIEBUNG)[Stehend::spitze];
    EXPECT_NEAR(u[f.richtung], f.weg, 0.05 * f.weg);
    for (int quer = 0; quer < 3; ++quer) EXPECT_NEAR(quer == f.richtung ? 0 : u[quer], 0, 0.01 * f.weg) << quer;
  }
}

// A square post, 10 thick and 100 high, on a plate of 3 that is held at its edges: pushed aside, and pulled along its axis.
TEST(Aufstandsflaeche, PfostenAufBlech) {
  for (const int n : {10, 40}) {
    SCOPED_TRACE(n);
    const Gitter platte{{n, n, 0}, [n](int i, int j, int) { return Ort{50. * i / n, 50. * j / n, 0}; }};
    std::string deck = blech(platte, "3.") + formatiert("*NSET, NSET=PLATTE, GENERATE\n1, %i\n", platte.nummer(n, n, 0)) +
                       "*NSET, NSET=FUSS\n9001\n*NODE\n9001, 25., 25., 0.\n9002, 25., 25., 100.\n"
                       "*ELEMENT, TYPE=B31, ELSET=POST\n9001, 9001, 9002\n"
                       "*BEAM SECTION, ELSET=POST, MATERIAL=M, SECTION=GENERAL\n100., 833.333, 0., 833.333, 1410.\n1., 0., 0.\n"
                       "*CONTACT, NAME=FUGE, FIXED\nFUSS, PLATTE\n*STEP\n*STATIC\n*BOUNDARY\n";
    for (int i = 0; i <= n; ++i)
      for (const int k : {platte.nummer(i, 0, 0), platte.nummer(i, n, 0), platte.nummer(0, i, 0), platte.nummer(n, i, 0)})
        deck += formatiert("%i, 1, 6\n", k);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck + "*CLOAD\n9002, 1, 100.\n9002, 3, 1000.\n*NODE FILE\nU\n*END STEP\n"), 0) << lauf.protokoll;
    const std::vector<double> u = lauf.werte(EB_VERSCHIEBUNG)[9002];
    EXPECT_NEAR(u[0], 0.311, 0.025);
    EXPECT_NEAR(u[2], 0.0211, 0.0021);
  }
}
