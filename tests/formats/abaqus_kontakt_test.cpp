/*
 * Reads short keyword decks and compares the records they leave behind, word by word, with the
 * expected ones. Most decks consist of the mesh from netz() and the keyword under test; lesen
 * returns the number of errors, bedingungen() collects the stored records, and warnings and
 * settings are read from parameters. A Testdeck is created before each case so that it starts from
 * an empty model. Several cases contain errors on purpose and fix what is still stored after them.
 */
#include "formats/abaqus_kontakt.h"

#include <gtest/gtest.h>

#include <vector>

#include "formats/deck.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingung.h"

using namespace korvex;

namespace {

// Records consist of ints, so real numbers are compared in the form in which they are stored
// there.
int w(float x) { return float2integer(x); }

using Saetze = std::vector<std::vector<int>>;
// An empty list stands for no record at all, which differs from one record without content.
Saetze ein_satz(const std::vector<int>& satz) { return satz.empty() ? Saetze() : Saetze{satz}; }

Saetze bedingungen() {
  Saetze saetze;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    // The first word counts those that follow it, so b[0] + 1 words are copied: {4, 709, 2, 1, 0}
    // has five.
    saetze.emplace_back(b, b + b[0] + 1);
  }
  return saetze;
}

// Two hexahedra side by side, nodes 1 to 12; above their top faces the five nodes 21 to 25.
std::string netz(const std::string& typ) {
  // The expected records use internal numbers in order of reading: nodes 21 to 25 become 13 to 17,
  // and the node sets MASTER, SLAVE and FUENF become 1, 2 and 3. A set added by a test is
  // therefore number 4. Changing the order here changes the records below.
  return "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 2., 0., 0.\n4, 0., 1., 0.\n5, 1., 1., 0.\n6, 2., 1., 0.\n"
         "7, 0., 0., 1.\n8, 1., 0., 1.\n9, 2., 0., 1.\n10, 0., 1., 1.\n11, 1., 1., 1.\n12, 2., 1., 1.\n"
         "21, 1.5, 0.5, 1.1\n22, 0.5, 0.5, 1.1\n23, 1., 0.5, 1.1\n24, 0., 0., 1.1\n25, 2., 0., 1.1\n"
         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=K, MATERIAL=M\n*ELEMENT, ELSET=K, TYPE=" +
         typ +
         "\n101, 1, 2, 5, 4, 7, 8, 11, 10\n102, 2, 3, 6, 5, 8, 9, 12, 11\n*ELSET, ELSET=RAND\n101\n"
         "*NSET, NSET=MASTER\n7, 8, 9, 10, 11, 12\n*NSET, NSET=SLAVE\n21, 22, 23\n*NSET, NSET=FUENF, GENERATE\n21, 25\n";
}

}  // namespace

TEST(AbaqusKontakt, Paarung) {
  const Testdeck deck;
  ASSERT_EQ(deck.lesen(netz("C3D8") + "*CONTACT, NAME=C, FRICTION=0.2\nSLAVE, MASTER\n"), 0) << deck.protokoll();
  // Behind the type come the two sets as named in the deck and the friction. Nodes 13 to 15 are
  // the deck's 21 to 23, each with three words that start at zero.
  EXPECT_EQ(bedingungen(), ein_satz({19, 701, 2, 1, w(0.2f), 18, 13, 0, 0, 0, 14, 0, 0, 0, 15, 0, 0, 0, 12, 22}));
  EXPECT_EQ(kontaktiterationen_lesen(), 5);
  EXPECT_EQ(knoten_markieren(7, 0), 0);
}

// Contacts whose nodes keep their places join the parts: the nodes 21 to 23 on their faces, in either order. A fixed one does so
// by constraints; the others have a face for each pair, and behind these all around them.
TEST(AbaqusKontakt, VerbindetTeile) {
  for (const std::string sets : {"SLAVE, MASTER", "MASTER, SLAVE"}) {
    // The number of the set named first; the other one is then 3 - slave. The record keeps the
    // order of the deck.
    const int slave = sets[0] == 'S' ? 2 : 1;
    const Testdeck fest;
    ASSERT_EQ(fest.lesen(netz("C3D8") + "*CONTACT, NAME=C, FIXED\n" + sets + "\n"), 0) << fest.protokoll();
    EXPECT_EQ(bedingungen(), ein_satz({4, 709, slave, 3 - slave, 0}));
    // One constraint for each of the nodes 21 to 23, also when MASTER is named first: the nodes
    // above are tied to the faces, never the reverse. Their names carry the numbers 103 to 105.
    ASSERT_EQ(mpc_anzahl(), 3);
    for (int m = 1; m <= 3; ++m) {
      char name[recordpuffer], flaeche[recordpuffer];
      mpcnamen_lesen(m, name, flaeche);
      EXPECT_EQ(name, "RBE3_TIE_C_" + std::to_string(102 + m));
      EXPECT_EQ(mpcknoten_lesen(m)[1], 12 + m);
    }
    const struct {
      const char* art;
      int typ, anfangs_offen;
    } gleitende[] = {{"CLOSED SMALL SLIDING", 703, 0}, {"SMALL SLIDING", 702, 0}, {"SMALL SLIDING, INITIAL OPEN", 702, 1}};
    for (const auto& g : gleitende) {
      const Testdeck deck;
      ASSERT_EQ(deck.lesen(netz("C3D8") + "*CONTACT, NAME=C, " + g.art + "\n" + sets + "\n"), 0) << deck.protokoll();
      // The fifth word holds the flag for an initially open contact, where the plain contact has
      // its friction.
      EXPECT_EQ(bedingungen(),
                ein_satz({22, g.typ, slave, 3 - slave, g.anfangs_offen, 18, 13, 0, 18, 0, 14, 0, 19, 0, 15, 0, 20, 0, 22,
                          12, 12,    12,    22}))
          << g.art;
      EXPECT_EQ(kontaktiterationen_lesen(), 0);
    }
  }
}

TEST(AbaqusKontakt, Meldungen) {
  // Errors are counted, not just noticed, so one deck can combine several. A contact with an error
  // in its sets keeps a short record of five words without pairs. If a set is missing, nothing is
  // stored; a pair that comes again in reverse gives a warning and only the first stays. Of a
  // repeated option the first value counts, as with the friction of -1.
  const struct {
    const char* keywords;
    int fehler, warnungen;
    Saetze saetze;
  } faelle[] = {
      {"*CONTACT, NAME=C, FIXED, SMALL SLIDING\nMASTER, MASTER\n", 2, 0, {{4, 709, 1, 1, 0}}},
      {"*NSET, NSET=BEIDE\n7, 21\n*CONTACT, NAME=C\nBEIDE, MASTER\n", 1, 0, {{4, 701, 4, 1, 0}}},
      {"*NSET, NSET=KANTE\n7, 10\n*CONTACT, NAME=C\nSLAVE, KANTE\n", 1, 0, {{4, 701, 2, 4, 0}}},
      {"*CONTACT, NAME=C\nSLAVE\n", 1, 0, {}},
      {"*CONTACT, NAME=C\nSLAVE, FEHLT, SLAVE\n", 2, 1, {}},
      {"*CONTACT, TIED\nSLAVE, MASTER\n", 1, 1, {}},
      {"*CONTACT, NAME=C\nSLAVE, MASTER\n*CONTACT, NAME=D\nMASTER, SLAVE\n", 0, 1, {{19, 701, 2, 1, 0,  18, 13, 0, 0,  0,
                                                                                     14, 0,   0, 0, 15, 0,  0,  0, 12, 22}}},
      {"*CONTACT, NAME=C, NAME=D, FRICTION=-1., FRICTION=2.\nMASTER, MASTER\n", 4, 0, {{4, 701, 1, 1, w(-1)}}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(netz("C3D8") + fall.keywords), fall.fehler) << fall.keywords << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.keywords << deck.protokoll();
    EXPECT_EQ(bedingungen(), fall.saetze) << fall.keywords;
  }
}

// The interface keeps the name; a deck that is added names its own sets.
TEST(AbaqusKontakt, InDerOberflaeche) {
  // Reading the same text twice adds a second copy of everything. Its node sets continue after the
  // first three, so SLAVE and MASTER become 5 and 4, and the section of the second optimization
  // becomes 2.
  const Testdeck deck(IMPORT);
  const std::string text = netz("C3D8") +
                           "*CONTACT, NAME=Stoss\nSLAVE, MASTER\n"
                           "*TOPOLOGY OPTIMIZATION, SECTION=K, FIXED=RAND, CASTING DIRECTION=0 0 1\n";
  deck.lesen(text);
  deck.lesen(text);
  const Saetze saetze = bedingungen();
  ASSERT_EQ(saetze.size(), 4u);
  // The last word compared is the length of the packed name: the five letters of Stoss need two
  // words, which makes the record eight words long.
  EXPECT_EQ(std::vector<int>(saetze[0].begin(), saetze[0].begin() + 7), (std::vector<int>{8, 701, 2, 1, 0, 0, 2}));
  EXPECT_EQ(packtext(&saetze[0][6]), "Stoss");
  EXPECT_EQ(saetze[1], (std::vector<int>{8, 801, 10, w(0.5f), 1, 0, 0, w(1), 1}));
  EXPECT_EQ(std::vector<int>(saetze[2].begin() + 2, saetze[2].begin() + 4), (std::vector<int>{5, 4}));
  EXPECT_EQ(saetze[3], (std::vector<int>{8, 801, 10, w(0.5f), 2, 0, 0, w(1), 2}));
}

TEST(AbaqusKontakt, Inertiarelief) {
  // The mask has one bit for each direction, so 1, 2, 3 give 7 and 6 gives 32. Without a point all
  // three coordinates are -1; once a line gives one, those left out are 0.
  const auto satz = [](int maske, int x, int y, int z) {
    return std::vector<int>{17, 1121, maske, x, y, z, -1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
  };
  // A direction outside 1 to 6 is an error but does not discard the valid ones beside it, and
  // naming one twice is no error. A second keyword is an error and leaves the first record as it
  // was.
  const struct {
    const char* zeilen;
    int fehler;
    std::vector<int> satz;
  } faelle[] = {
      {"1, 2, 3\n0., 0., 100.\n", 0, satz(7, 0, 0, w(100))},
      {"1, 1\n", 0, satz(1, -1, -1, -1)},
      {"1, 7, 0\n", 2, satz(1, -1, -1, -1)},
      {"7\n", 2, satz(0, -1, -1, -1)},
      {"6\n5.\n", 0, satz(32, w(5), 0, 0)},  // not a point with two unset coordinates
      {"", 0, satz(0, -1, -1, -1)},
      {"1\n*INERTIA RELIEF\n2\n", 1, satz(1, -1, -1, -1)},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(std::string("*INERTIA RELIEF\n") + fall.zeilen), fall.fehler) << fall.zeilen << deck.protokoll();
    EXPECT_EQ(bedingungen(), ein_satz(fall.satz)) << fall.zeilen;
    // Set in the faulty cases as well.
    EXPECT_EQ(parameter_lesen(P_INERTIARELIEF), 1);
  }
}

TEST(AbaqusKontakt, Cfsi) {
  // After the node and the direction come pairs of master node and weight, so the length is 5 plus
  // twice the number of masters. Node 23 lies midway between 8 and 11 and gives each a half; node
  // 22 is in the middle of a face and gives quarters. An unknown master is left out with an error,
  // a fifth one with a warning, and a single one yields no record without any message.
  const struct {
    const char* zeile;
    int fehler, warnungen;
    std::vector<int> satz;
  } faelle[] = {
      {"23, 0., 0., 1., 8, 11", 0, 0, {9, 81, 15, 0, 0, w(1), 8, w(0.5f), 11, w(0.5f)}},
      {"22, 0., 0., 1., 7, 8, 11, 10", 0, 0, {13, 81, 14, 0, 0, w(1), 7, w(0.25f), 8, w(0.25f), 11, w(0.25f), 10, w(0.25f)}},
      {"24, 0., 1., 0., 7, 8, 10, 99", 1, 0, {11, 81, 16, 0, w(1), 0, 7, w(1), 8, 0, 10, 0}},
      {"21, 0., 0., 1., 7, 8, 9", 0, 0, {9, 81, 13, 0, 0, w(1), 7, 0, 8, w(1)}},  // on a line
      {"24, 0., 0., 0., 7, 8", 1, 0, {}},
      {"24, 0., 0., 1., 7", 0, 0, {}},
      {"24, 0., 0., 1., 7, 8, 7", 1, 0, {}},
      {"99, 0., 0., 1., 7, 8", 1, 0, {}},
      {"24", 1, 0, {}},
      {"23, 0., 0., 1., 7, 8, 11, 10, 9", 0, 1, {13, 81, 15, 0, 0, w(1), 7, 0, 8, w(0.5f), 11, w(0.5f), 10, 0}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(netz("C3D8") + "*CFSI\n" + fall.zeile), fall.fehler) << fall.zeile << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.zeile;
    EXPECT_EQ(bedingungen(), ein_satz(fall.satz)) << fall.zeile;
  }
}

TEST(AbaqusKontakt, Optimierung) {
  // Without options the record has 10 iterations and a filling of 0.5. Values out of range are
  // reported and stored as 0, whereas an unknown section leaves no record.
  const struct {
    const char* keyword;
    int fehler, warnungen;
    std::vector<int> satz;
  } faelle[] = {
      {"*TOPOLOGY OPTIMIZATION, SECTION=K", 0, 0, {8, 801, 10, w(0.5f), 1, 0, 0, 0, 0}},
      {"*TOPOLOGY OPTIMIZATION, SECTION=K, FIXED=RAND", 1, 0, {}},
      {"*TOPOLOGY OPTIMIZATION, SECTION=K, ITERATION=0, FILLING=0., CASTING DIRECTION=0 0", 3, 0, {8, 801, 0, 0, 1, 0, 0, 0, 0}},
      {"*TOPOLOGY OPTIMIZATION, SECTION=X, FIXED=X, SPEED=3", 3, 1, {}},
      {"*RADIUS OPTIMIZATION, SECTION=K, ITERATION=4, ITERATION=5", 1, 0, {3, 802, 4, 1}},
      {"*RADIUS OPTIMIZATION", 1, 0, {}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(netz("C3D8") + fall.keyword), fall.fehler) << fall.keyword << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.keyword;
    EXPECT_EQ(bedingungen(), ein_satz(fall.satz)) << fall.keyword;
    const int slot = std::string(fall.keyword).starts_with("*TOP") ? P_TOPOLOGIEOPTIMIERUNG : P_RADIUSOPTIMIERUNG;
    // The parameter repeats the number of iterations from the third word of the record and stays 0
    // where none was stored.
    EXPECT_EQ(parameter_lesen(slot), fall.satz.empty() ? 0 : fall.satz[2]) << fall.keyword;
  }
}
