// "Innere Kraefte/Momente" of the last load case against what the supports carry.
#include <gtest/gtest.h>

#include <cmath>
#include <deque>

#include "laeufe/ansicht.h"
#include "mesh/elementauswahl.h"
#include "results/innere_kraefte.h"

using namespace korvex;

namespace {

// Returns an empty text when the forces could be had, and otherwise the reason why not. `element`
// is the number from the deck and is turned into the internal one here. The caller owns the array,
// which has twelve places throughout these tests.
std::string kraefte_bestimmen(int element, float* kraefte) {
  // The call below is told no load case, so the records of the last one are marked first.
  for (const int satz : letzter_fall(EB_VERSCHIEBUNG)) ergebnis_markieren(satz, GEZEIGT);
  return std::string(innere_kraefte_bestimmen(1, interne_elementnummer_bestimmen(element), kraefte));
}

}  // namespace

TEST(InnereKraefte, TragenWasDieLagerTragen) {
  const struct {
    const char* deck;
    int element;
    double normalkraft;
  } faelle[] = {{"stab_fliesst", 1, 23590}, {"waerme_faelle", 1, 500}, {"stab_warm", 101, -243}};
  for (const auto& f : faelle) {
    Lauf lauf;
    float kraefte[12];
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    oeffnen(lauf);
    EXPECT_EQ(kraefte_bestimmen(f.element, kraefte), "");
    // The share is taken of the absolute value because a negative tolerance could never be met:
    // -243 may be off by 0.486, 23590 by 47.
    EXPECT_NEAR(kraefte[0], f.normalkraft, 0.002 * std::abs(f.normalkraft)) << f.deck;
  }
}

// What the file doesn't tell is asked for, and not guessed.
TEST(InnereKraefte, BrauchenIhreErgebnisse) {
  // `ohne` is cut out of the deck, and `grund` is how the answer has to begin. An empty `grund`
  // means that the forces are found in spite of the cut.
  const struct {
    const char *deck, *ohne, *grund;
    int element;
  } faelle[] = {{"stab_fliesst", "*EL FILE\nS\n", "der Zugstab kann fliessen", 1},
                {"zufall_balken", "", "es sind keine Knotenverschiebungen vorhanden", 1},
                {"stab_warm", "*EL FILE\nS\n", "", 101},
                {"stab_warm", ", NT\n*EL FILE\nS", "die Temperaturen wurden berechnet", 101}};
  std::deque<Lauf> laeufe;  // their files stay, so that none is taken for the one before
  for (const auto& f : faelle) {
    std::string deck = beispiel(f.deck);
    // If a deck no longer had this text, erase would throw. An empty `ohne` is found at 0 and cuts
    // nothing.
    ASSERT_NE(deck.find(f.ohne), std::string::npos) << f.deck;
    deck.erase(deck.find(f.ohne), std::string(f.ohne).size());
    Lauf& lauf = laeufe.emplace_back();
    float kraefte[12];
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    oeffnen(lauf);
    const std::string grund = kraefte_bestimmen(f.element, kraefte);
    EXPECT_EQ(grund.substr(0, std::string(f.grund).size()), f.grund) << f.deck;
    // Any answer begins with an empty text, so the line above lets everything pass when `grund` is
    // empty. Here an unexpected reason fails.
    EXPECT_EQ(grund.empty(), *f.grund == 0) << f.deck << grund;
    if (grund.empty()) {
      EXPECT_NEAR(kraefte[0], -243, 0.5);
    }
  }
}

// The displacements of the file have seven digits. Short beams that move far make little of them, and their forces may be off by
// no more than is told.
TEST(InnereKraefte, KurzeBalken) {
  constexpr int balken = 200;
  for (const double neigung : {0., 0.5}) {
    const double c = std::cos(neigung), s = std::sin(neigung);
    std::ostringstream deck;
    deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n";
    for (int i = 0; i <= balken; ++i) deck << i + 1 << ", " << 30 * i * c << ", 0, " << 30 * i * s << "\n";
    deck << "*ELEMENT, TYPE=B31, ELSET=B\n";
    for (int i = 1; i <= balken; ++i) deck << i << ", " << i << ", " << i + 1 << "\n";
    // The load (5000 s, -5000 c) is square to the axis (c, s), as 5000 (s c - c s) = 0. So the
    // beams have no normal force and a shear force of 5000 at either slope.
    deck << "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n60.\n0., 1., 0.\n*BOUNDARY\n1, 1, 6\n*CLOAD\n"
         << balken + 1 << ", 1, " << 5000 * s << "\n"
         << balken + 1 << ", 3, " << -5000 * c << "\n*STATIC\n*NODE FILE\nU\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
    oeffnen(lauf);
    for (const int satz : letzter_fall(EB_VERSCHIEBUNG)) ergebnis_markieren(satz, GEZEIGT);
    float groesste_abweichung = 0;
    for (int i = 1; i <= balken; ++i) {
      float kraefte[12], fehler[2];
      ASSERT_EQ(innere_kraefte_bestimmen(1, interne_elementnummer_bestimmen(i), kraefte, fehler), "");
      // The shear force may be split between two directions of the section, so its length is
      // compared.
      const float abweichung = std::abs(std::hypot(kraefte[2], kraefte[4]) - 5000);
      EXPECT_LE(std::abs(kraefte[0]), fehler[0] + 5) << i;
      EXPECT_LE(abweichung, fehler[1] + 5) << i;
      EXPECT_TRUE(i > 1 || fehler[1] < 50) << "where nothing moves, seven digits are enough";
      groesste_abweichung = std::max(groesste_abweichung, abweichung);
    }
    EXPECT_GT(groesste_abweichung, 500) << "this girder would prove nothing";
  }
}
