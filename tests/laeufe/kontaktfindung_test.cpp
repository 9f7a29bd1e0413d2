// Who touches whom: a contact finds the other side, or says that it never did.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>
#include <utility>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/fensterwarnungen.h"

namespace {

std::string sets(const Quader& unten, const Quader& oben) {
  const auto ecken = [](const Quader& q, int achse, int stelle) {
    return q.knoten([=](const Stelle& s) { return s[achse] == stelle && s[0] % 2 == 0 && s[1] % 2 == 0 && s[2] % 2 == 0; });
  };
  return "*NSET, NSET=BODEN\n" + ecken(unten, 2, 0) + "*NSET, NSET=UNTEN\n" + ecken(unten, 2, 2 * unten.teile[2]) +
         "*NSET, NSET=OBEN\n" + ecken(oben, 2, 0) + "*NSET, NSET=DECKEL\n" + ecken(oben, 2, 2 * oben.teile[2]) +
         "*NSET, NSET=X\n" + ecken(unten, 0, 0) + ecken(oben, 0, 0) + "*NSET, NSET=Y\n" + ecken(unten, 1, 0) + ecken(oben, 1, 0) +
         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*SOLID SECTION, ELSET=E, MATERIAL=M\n";
}

// Four corners each. Of the two that share the top of a cube, the one at its left has an order of its own.
std::string tetraeder(const Quader& q, const std::string& links, const std::string& andere) {
  std::ostringstream text;
  const std::string netz = q.netz("E");
  text << netz.substr(0, netz.find("*ELEMENT")) << "*ELEMENT, TYPE=C3D4, ELSET=E\n";
  int nummer = q.erster;
  for (const auto& e : q.elemente()) {
    const bool am_linken = (nummer - q.erster) % 6 == 3;
    text << nummer++;
    for (const char c : am_linken ? links : andere) text << ", " << q.nummer(e[c - '1']);
    text << "\n";
  }
  return text.str();
}

}  // namespace

TEST(Kontaktfindung, WarntWoNieJemandGegenueberWar) {
  const struct {
    const char *fall, *gegenueber;
    int teile;                  // of the upper block
    double breite, neben, weg;  // it starts so far beside the lower one, and goes this way in the second step
    bool warnt;
  } faelle[] = {{"right", "UNTEN", 2, 10, 0, 0, false},
                {"the bottom of the lower block", "BODEN", 2, 10, 0, 0, true},
                {"beside it", "UNTEN", 2, 10, 20, 0, true},
                {"a coarse edge over a finer mesh", "UNTEN", 1, 5.5, 0, 0, false},
                {"comes over it in the second step", "UNTEN", 2, 10, 20, -20, false}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.fall);
    const Quader unten{.typ = "C3D8", .teile = {4, 4, 1}, .laenge = {10, 10, 5}, .ecke = {0, 0, -5}},
        oben{.typ = "C3D8",
             .teile = {f.teile, f.teile, 1},
             .laenge = {f.breite, f.breite, 5},
             .ecke = {f.neben, 0, 0},
             .erster = 1001};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + sets(unten, oben) +
                           "*AMPLITUDE, NAME=DANN\n0., 0., 1., 0., 2., 1.\n*CONTACT, NAME=K\nOBEN, " + f.gegenueber +
                           "\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n1., 2.\n*BOUNDARY\nBODEN, 1, 3\nDECKEL, 2, 2\n"
                           "DECKEL, 3, 3, -0.02\n*BOUNDARY, AMPLITUDE=DANN\nDECKEL, 1, 1, " +
                           std::to_string(f.weg) + "\n*NODE FILE\nU, CF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(std::string(korvex::kontakt_ohne_gegenueber)), f.warnt) << lauf.protokoll;
    const auto kraefte = lauf.werte(korvex::EB_KONTAKTKRAFT, 1);
    double drueckt = 0;
    for (const auto& [k, kraft] : kraefte) drueckt = std::max(drueckt, std::abs(kraft[2]));
    EXPECT_EQ(drueckt > 0, !f.warnt);
  }
}

// A seal is drawn deeper into its cover than an element of this one. Both face each other, and more than that is wrong.
TEST(Kontaktfindung, WarntWoTeileZuTiefIneinanderStecken) {
  const Quader unten{.typ = "C3D8", .teile = {10, 5, 5}, .laenge = {20, 10, 10}, .ecke = {0, 0, -10}},
      oben{.typ = "C3D8", .teile = {5, 5, 2}, .laenge = {10, 10, 10}, .ecke = {5, 0, -4.5}, .erster = 10001};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + sets(unten, oben) +
                         "*CONTACT, NAME=K\nOBEN, UNTEN\n*STEP\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nDECKEL, 1, 3\n"
                         "*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(std::string(korvex::kontakt_zu_tief)), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(std::string(korvex::kontakt_ohne_gegenueber)), 0);
}

// Blocks that overlap by three times the short edge of a face, but far less than its long one.
TEST(Kontaktfindung, SchmaleDreieckeInJederFolge) {
  const Quader unten{.typ = "C3D10", .teile = {10, 2, 1}, .laenge = {10, 100, 50}, .ecke = {0, 0, -50}},
      oben{.typ = "C3D8", .teile = {3, 20, 1}, .laenge = {6, 80, 50}, .ecke = {2, 10, -3}, .erster = 10001};
  const double gleich_breit = 210000. * 6 * 80 * 3 / 100;  // twice as much, if the lower one were rigid
  double erste = 0;
  // The first and the third corner of both faces have a long edge between them, or the short one.
  for (const auto& [links, andere] : {std::pair{"1234", "1234"}, {"3412", "4213"}, {"4132", "1423"}}) {
    SCOPED_TRACE(links);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(tetraeder(unten, links, andere) + oben.netz("E") + sets(unten, oben) +
                           "*CONTACT, NAME=K\nOBEN, UNTEN\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\n"
                           "DECKEL, 1, 3\n*NODE FILE\nU, RF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    double F = 0;
    for (const auto& [k, kraft] : lauf.werte(korvex::EB_REAKTIONSKRAFT)) F += k < oben.erster ? kraft[2] : 0;
    if (erste == 0) erste = F;
    EXPECT_GT(F, gleich_breit);
    EXPECT_LT(F, 2 * gleich_breit);
    EXPECT_NEAR(F, erste, 1e-3 * F);
  }
}
