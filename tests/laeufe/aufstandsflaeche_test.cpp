// What stands on a part is clamped by its whole section, whatever the mesh below it: as a part made of solids alone (C3D20).
#include "laeufe/lauf.h"
#include "laeufe/stehend.h"

using namespace korvex;

TEST(Aufstandsflaeche, EinspannungOhneEinflussDesNetzes) {
  const std::string tie =
      "*SURFACE, NAME=A, TYPE=NODE\nFUSS\n*SURFACE, NAME=B, TYPE=ELEMENT\nDECKE, S2\n*TIE, NAME=T, ADJUST=NO\nA, B\n";
  const struct {
    Stehend modell;
    int richtung;
    double weg;
  } faelle[] = {{{.element = 10}, 0, 0.552},
                {{.element = 10. / 3}, 0, 0.552},
                {{.element = 2.5}, 0, 0.552},
                {{.element = 2.5, .fuge = tie}, 0, 0.552},
                {{.element = 5, .typ = "C3D10"}, 0, 0.552},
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
