// Load cases go out to other programs as the run solves them, step by step.
#include "formats/fremdlastfaelle.h"

#include <gtest/gtest.h>

#include "formats/ansys.h"
#include "formats/deck.h"
#include "formats/lesemeldungen.h"
#include "formats/modellimport.h"
#include "formats/nastran.h"
#include "model/randbedingung.h"

using namespace korvex;

namespace {

// The force that the run applies at this time, along x and y.
std::pair<float, float> kraft(float zeit) {
  // Adds up the loads of all nodes. The index holds for directions 1 to 3 only, so a deck used
  // here must not load any other.
  float summe[3] = {};
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[RW_TYP] == R_PUNKTLAST)
      summe[r[RW_STELLE] - 1] += integer2float(r[RW_WERT]) * amplitudenwert_bestimmen(zeit, r[RW_AMPLITUDE]);
  }
  return {summe[0], summe[1]};
}

// A beam without loads, supports or a step; each test appends its own.
const std::string balken =
    "*MATERIAL, NAME=ST\n*ELASTIC\n210000., 0.3\n*NODE\n1, 0., 0., 0.\n2, 9., 0., 0.\n*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n"
    "*BEAM SECTION, ELSET=B, MATERIAL=ST, SECTION=CIRC\n1.\n0., 0., 1.\n";

// What was said about it
std::vector<std::string> einlesen(const std::string& pfad) {
  // Starts over with an empty model each time, so that what is found afterwards comes from this
  // file alone.
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  daten_initialisieren();
  modell_importieren(pfad);
  return lesemeldungen_abholen().erste;
}

}  // namespace

// Reads a deck with load cases, compares the force at each step, writes the model in either format
// and reads it back. There each case takes one unit of time, whatever the step was: RAMPE with
// steps of 0.5 gives 4 and 8 at times 0.5 and 1 before, and at 1 and 2 after.
TEST(Fremdlastfaelle, JederSchrittIstEinFall) {
  const std::string eins = "*AMPLITUDE, NAME=EINS\n0., 0., 1., 1., 2., 0.\n", zwei = "*AMPLITUDE, NAME=ZWEI\n1., 0., 2., 1.\n";
  const struct {
    std::string deck;
    // Length of a time step in the deck; case k, from 0, is solved at schritt * (k + 1).
    float schritt;
    // Force along x and y in each case. In the third deck the constant factor gives 10 * 1.35 =
    // 13.5 in both, while EINS is 1 at time 1 and 0 at time 2, so the 4 along y vanishes.
    std::vector<std::pair<float, float>> faelle;
    // In these decks a case is named after its amplitude if just one differs from 0 at that time,
    // and Lastfall1 otherwise. Repeated names get a number, and a case whose force is 0 keeps its
    // place and name.
    std::vector<std::string> namen;
  } faelle[] = {
      {eins + zwei + "*CLOAD, AMPLITUDE=EINS\n2, 1, 5.\n*CLOAD, AMPLITUDE=ZWEI\n2, 2, 7.\n*STATIC\n1., 2.\n",
       1,
       {{5.f, 0.f}, {0.f, 7.f}},
       {"EINS", "ZWEI"}},
      {zwei + "*CLOAD\n2, 1, 5.\n*CLOAD, AMPLITUDE=ZWEI\n2, 2, 7.\n*STATIC\n1., 2.\n",  // own weight, and a live load in case 2
       1,
       {{5.f, 0.f}, {5.f, 7.f}},
       {"Lastfall1", "ZWEI"}},
      {"*AMPLITUDE, NAME=EIGEN\n0., 1.35, 2., 1.35\n" + eins +
           "*CLOAD, AMPLITUDE=EIGEN\n2, 1, 10.\n*CLOAD, AMPLITUDE=EINS\n2, 2, 4.\n*STATIC\n1., 2.\n",
       1,
       {{13.5f, 4.f}, {13.5f, 0.f}},
       {"Lastfall1", "EIGEN"}},
      {"*AMPLITUDE, NAME=IMMER\n0., 1., 1., 1.\n*CLOAD, AMPLITUDE=IMMER\n2, 1, 3.\n*STATIC\n1., 3.\n",  // one name for three
       1,
       {{3.f, 0.f}, {3.f, 0.f}, {3.f, 0.f}},
       {"IMMER", "IMMER(1)", "IMMER(2)"}},
      {"*AMPLITUDE, NAME=RAMPE\n0., 0., 1., 1.\n*CLOAD, AMPLITUDE=RAMPE\n2, 1, 8.\n*STATIC\n0.5, 1.\n",
       0.5,
       {{4.f, 0.f}, {8.f, 0.f}},
       {"RAMPE", "RAMPE(1)"}},
      {eins + zwei + "*CLOAD, AMPLITUDE=EINS\n2, 1, 5.\n*CLOAD, AMPLITUDE=ZWEI\n2, 1, 0.\n*STATIC\n1., 2.\n",  // no force in one
       1,
       {{5.f, 0.f}, {0.f, 0.f}},
       {"EINS", "ZWEI"}},
  };
  // Serves only as a folder here; einlesen() sets up the model anew for every file.
  const Testdeck deck(IMPORT);
  for (const auto& f : faelle)
    for (const bool nastran : {true, false}) {
      SCOPED_TRACE(f.deck + (nastran ? "bulk data" : "archive"));
      deck.schreiben("teil.inp", balken + "*PARAMETER, LOADCASES\n" + f.deck);
      EXPECT_TRUE(einlesen(deck.pfad("teil.inp")).empty());
      // Makes sure that the deck itself means what the table says, before anything is written.
      for (std::size_t k = 0; k < f.faelle.size(); ++k) EXPECT_EQ(kraft(f.schritt * static_cast<float>(k + 1)), f.faelle[k]);
      const std::string neu = nastran ? "neu.bdf" : "neu.cdb";
      ASSERT_TRUE(nastran ? nastrandaten_schreiben(deck.pfad(neu)) : ansysdaten_schreiben(deck.pfad(neu), 1));
      EXPECT_TRUE(lesemeldungen_abholen().erste.empty());  // nothing is lost
      EXPECT_TRUE(einlesen(deck.pfad(neu)).empty());
      // One unit of time per case, so the duration is also their number.
      EXPECT_EQ(berechnungsdauer(), static_cast<float>(f.faelle.size()));
      std::vector<std::string> namen;
      // Functions sit in the same list as loads and supports, so they are picked out in list
      // order.
      for (int i = 1; i <= randbedingungen_anzahl(); ++i)
        if (ist_funktion(i)) namen.emplace_back(amplitudenname(i));
      EXPECT_EQ(namen, f.namen);
      for (std::size_t k = 0; k < f.faelle.size(); ++k) {
        const auto [x, y] = kraft(static_cast<float>(k + 1));
        // The values went through text, hence a tolerance here but not above.
        EXPECT_NEAR(x, f.faelle[k].first, 1e-5);
        EXPECT_NEAR(y, f.faelle[k].second, 1e-5);
      }
    }
}

// Without load cases a saved model holds what the run ends with: loads, and supports that move.
TEST(Fremdlastfaelle, SonstZaehltDasEnde) {
  // HALB reaches 0.5 at time 1, which turns the load of 8 into 4 and the displacement of 0.4 into
  // 0.2. It counts twice among the losses, for the support and for the load. NIE is still 0 at
  // time 1, so its load adds nothing to the final state; only the archive reports it.
  const std::string haelfte = "*AMPLITUDE, NAME=HALB\n0., 0., 1., 0.5\n", nie = "*AMPLITUDE, NAME=NIE\n2., 0., 3., 1., 4., 0.\n",
                    lasten = "*BOUNDARY, AMPLITUDE=HALB\n1, 1, 1, 0.4\n*CLOAD, AMPLITUDE=HALB\n2, 1, 8.\n",
                    verlauf = "Nicht geschrieben:\nFunktionsverlauf HALB: 2 mal";
  const struct {
    std::string deck;
    std::string bulk_data, archiv;  // what each lacks
  } faelle[] = {{haelfte + lasten + "*STATIC\n1., 1.\n", verlauf, verlauf},
                {haelfte + lasten + "*STATIC\n0.5, 1.\n", verlauf, verlauf},
                {haelfte + nie + lasten + "*CLOAD, AMPLITUDE=NIE\n2, 2, 3.\n*STATIC\n1., 1.\n", verlauf,
                 "Nicht geschrieben:\nFunktionsverlauf NIE (ohne diese Last): 1 mal\nFunktionsverlauf HALB: 2 mal"}};
  const Testdeck deck(IMPORT);
  for (const auto& f : faelle)
    for (const bool nastran : {true, false}) {
      SCOPED_TRACE(f.deck + (nastran ? "bulk data" : "archive"));
      deck.schreiben("teil.inp", balken + f.deck);
      EXPECT_TRUE(einlesen(deck.pfad("teil.inp")).empty());
      const std::string neu = deck.pfad(nastran ? "neu.bdf" : "neu.cdb");
      ASSERT_TRUE(nastran ? nastrandaten_schreiben(neu) : ansysdaten_schreiben(neu, 1));
      std::string verluste;
      // Joined without separators, so the texts in the table have to match in wording, counts and
      // order.
      for (const std::string& meldung : lesemeldungen_abholen().erste) verluste += meldung;
      EXPECT_EQ(verluste, nastran ? f.bulk_data : f.archiv);
      EXPECT_TRUE(einlesen(neu).empty());
      // The second deck also passes time 0.5, where the force is 2; 4 shows that the last step was
      // taken.
      EXPECT_EQ(kraft(1), std::pair(4.f, 0.f));
      const int lager =
          ersten_suchen(randbedingungen_anzahl(), [](int i) { return randbedingungstyp_lesen(i) == R_VERSCHIEBUNG; });
      // Stops here if no support came back, before the index is used.
      ASSERT_GT(lager, 0);
      // Reads the stored value without any amplitude, so the factor of 0.5 has to be in the number
      // itself.
      EXPECT_EQ(integer2float(randbedingungen_lesen(lager)[RW_WERT]), 0.2f);
    }
}
