/*
 * Reads short decks and checks the analysis settings they leave behind through the getter
 * functions. A table takes the step keywords with their data lines, a second test the options of
 * *PARAMETER, the last one the options on *STEP. Errors come back from lesen, warnings are counted
 * in a parameter slot, so a deck can read with 0 errors and still have warned.
 */
#include <gtest/gtest.h>

#include "formats/deck.h"

using namespace korvex;

TEST(AbaqusSchritt, Berechnungsart) {
  const struct {
    const char* deck;
    int art;
    float dauer, schritt;
    int eigenwerte;
    // An expected -7 means that the keyword leaves this value alone.
    float shift;
  } faelle[] = {
      {"*STATIC\n", 1, 1, 1, -7, -7},
      {"*STATIC\n0.1, 2.0\n", 1, 2, 0.1f, -7, -7},
      {"*DYNAMIC\n0.1,\n2.0\n", 101, 2, 0.1f, -7, -7},
      {"*FREQUENCY\n12.7\n", 201, -7, -7, 12, -7},
      {"*FREQUENCY\n5, 100.\n", 201, -7, -7, 5, 100},
      {"*MODAL DYNAMIC\n0.01, , 30\n", 301, 1, 0.01f, 30, -7},
      {"*RANDOM RESPONSE\n5., 500.\n", 302, 5, 500, 10, -7},
      {"*STATIC\n0.5, 1.\n*FREQUENCY\n", 201, 1, 0.5f, 10, -7},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    // The marker must be in the slots before the deck is read. In the last row *FREQUENCY decides
    // the type, 201, while duration 1 and increment 0.5 remain from the *STATIC before it.
    parameter_schreiben(P_EIGENWERTE, -7);
    for (int slot : {P_DAUER, P_SCHRITTWEITE, P_SHIFT}) gleitparameter_schreiben(slot, -7);
    EXPECT_EQ(deck.lesen(fall.deck), 0);
    EXPECT_EQ(berechnungsart(), fall.art) << fall.deck;
    EXPECT_EQ(berechnungsdauer(), fall.dauer) << fall.deck;
    EXPECT_EQ(schrittweite(), fall.schritt) << fall.deck;
    EXPECT_EQ(eigenwertanzahl(), fall.eigenwerte) << fall.deck;
    EXPECT_EQ(shiftwert_lesen(), fall.shift) << fall.deck;
  }
}

TEST(AbaqusSchritt, Parameter) {
  const Testdeck deck;
  EXPECT_EQ(deck.lesen("*parameter, turbulence=SST, iterations=20, NO FSI DISPLACEMENT, NO FSI FORCE, BDF3\n"
                       "*PARAMETER, CG-DYNAMIC-TOLERANCE=0, MODAL DAMPING=0.02, PRECONDITIONING=ILU, CONTACT ITERATION=7.9\n"
                       "*PARAMETER, NUMERICAL DAMPING=1, STIFFNESS RAYLEIGH DAMPING=1.5-5, UNBEKANNT=1\n"),
            0);
  EXPECT_EQ(turbulenz(), 2);
  EXPECT_EQ(gesamtiterationen(), 20);
  EXPECT_EQ(parameter_lesen(324), 3);
  EXPECT_EQ(fluid_zeitdiskretisierung(), 3);
  // The damping is stored as the negated bit pattern of the float, not as a rounded number.
  EXPECT_EQ(amplitude_der_modalen_daempfung(), -float2integer(0.02f));
  EXPECT_EQ(vorkonditionierung(), 1);
  // 7.9 is cut to 7, not rounded.
  EXPECT_EQ(kontaktiterationen_lesen(), 7);
  EXPECT_EQ(newmark_geschwindigkeitsrelaxation(), 1);
  // "1.5-5" is an exponent without its letter, 1.5e-5.
  EXPECT_FLOAT_EQ(rayleigh_daempfung_lesen(2), 1.5e-5f);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 1);
}

// Large displacements are asked for elsewhere: whoever writes NLGEOM gets to know that.
TEST(AbaqusSchritt, SchrittKenntKeineAngaben) {
  const Testdeck deck;
  EXPECT_EQ(deck.lesen("*STEP, NLGEOM=NO\n"), 0);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 0);
  EXPECT_EQ(deck.lesen("*STEP, nlgeom, INC=100\n"), 0);
  // The first read left this at 0, so both warnings come from the second line.
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 2);
  EXPECT_NE(deck.protokoll().find("*PARAMETER, NONLINEAR STRAIN"), std::string::npos) << deck.protokoll();
}
