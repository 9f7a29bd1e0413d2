/*
 * Checks how loads, boundary conditions, amplitudes, output requests and textures of a deck end up
 * as integer records. Most tests put a few keywords behind the common mesh netz, read the text
 * with a Testdeck and compare the records together with the counts of errors and warnings. Others
 * follow a load to the element faces it reaches, after a pyramid has been split or a tetrahedron
 * turned. The import test adds several decks to one model, where the order of the imports decides
 * which set a name stands for.
 */
#include "formats/abaqus_lasten.h"

#include <gtest/gtest.h>

#include <set>
#include <vector>

#include "formats/deck.h"
#include "formats/modellimport.h"
#include "model/anforderung.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/sets.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

int w(float x) { return float2integer(x); }

// Nodes 11 to 18 have the indices 1 to 8; a hexahedron 5 (index 1), a tetrahedron 6, a shell 7; sets TOP and DECKEL.
const std::string netz =
    "*NODE\n11, 0., 0., 0.\n12, 1., 0., 0.\n13, 1., 1., 0.\n14, 0., 1., 0.\n15, 0., 0., 1.\n16, 1., 0., 1.\n17, 1., 1., 1.\n18, 0., 1., 1.\n"
    "*NSET, NSET=TOP\n15, 16, 17, 18\n"
    "*ELEMENT, TYPE=C3D8, ELSET=V\n5, 11, 12, 13, 14, 15, 16, 17, 18\n*ELEMENT, TYPE=C3D4, ELSET=V\n6, 11, 12, 14, 15\n"
    "*ELEMENT, TYPE=S4, ELSET=S\n7, 15, 16, 17, 18\n*ELSET, ELSET=DECKEL\n5, 6\n"
    "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n"
    "*AMPLITUDE, NAME=R\n0., 0., 1., 1.\n";

// Copies the records from index ab on without the count in b[0]; ab = 2 leaves out the amplitude
// R, which netz puts first.
std::vector<std::vector<int>> bedingungen(int ab) {
  std::vector<std::vector<int>> saetze;
  for (int i = ab; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    saetze.emplace_back(b + 1, b + b[0] + 1);
  }
  return saetze;
}

}  // namespace

TEST(AbaqusLasten, EineZeileEinSatz) {
  // GRAV with three values takes them as the vector. With four, the first is the size and the rest
  // a direction brought to length 1, so 9810 along (0, 0, -2) gives -9810 in z. A zero direction
  // is an error and leaves a zero vector.
  const struct {
    const char* keywords;
    int fehler, warnungen;
    // A record starts with its type and target: a positive target is the index of a node or
    // element, a negative one that of a set, so TOP is -1. AMPLITUDE has an effect on
    // TYPE=ROTATION only when it stands in front of it.
    std::vector<std::vector<int>> saetze;  // without their count; the amplitude is record 1
  } faelle[] = {
      {"*BOUNDARY\n11, 1, 3, 0.5\n12, 1, 1\n", 0, 0, {{1, 1, 7, 0, w(0.5f)}, {1, 2, 1, 0, 0}}},
      {"*BOUNDARY, AMPLITUDE=R\nTOP, ENCASTRE\n", 0, 0, {{1, -1, 63, 1, 0}}},
      {"*BOUNDARY\n11, 2\n", 1, 0, {}},
      {"*BOUNDARY\n99, 1, 3\nFEHLT, 1, 3\n-11, 1, 3\n", 3, 0, {}},
      {"*BOUNDARY, TYPE=FLUID\n11, 1, 7\n", 2, 0, {}},
      {"*BOUNDARY, TYPE=ROTATION, AMPLITUDE=R\n11, 3, 0., 0., 5., 9.\n", 0, 2, {{6, 1, 3, 0, 0, 0, w(5)}}},
      {"*BOUNDARY, AMPLITUDE=R, TYPE=ROTATION\n11, 4\n", 1, 0, {{6, 1, 1, 1, 0, 0, 0}}},
      {"*BOUNDARY, TYPE=TEMPERATURE\n11, 1, 1, 20.\n", 0, 0, {{401, 1, 1, 0, w(20)}}},
      {"*TEMPERATURE, AMPLITUDE=FEHLT\nTOP, 20.\n", 1, 0, {{401, -1, 1, 0, w(20)}}},
      {"*CLOAD, AMPLITUDE=R\nTOP, 3, -100., 1.\n11, 7, 1.\n", 1, 1, {{51, -1, 3, 1, w(-100)}, {51, 1, 7, 1, w(1)}}},
      {"*DLOAD\n5, P3, 0.\n6, P5, 2.\n7, P12, 2.\n",
       2,
       0,
       {{61, 1, 3, 0, w(0.000001f)}, {61, 2, 5, 0, w(2)}, {61, 3, 12, 0, w(2)}}},
      {"*DLOAD\nDECKEL, GRAV, 0., 0., -9.81\n5, P1, 2.\n", 0, 0, {{62, -1, 1, 0, 0, 0, w(-9.81f)}, {61, 1, 1, 0, w(2)}}},
      {"*DWALL, PRESSURE FORCE OBSERVATION\n5, P2, NO FRICTION\n5, P2, -1.\n", 1, 0, {{151, 1, 2, 1, 0}, {151, 1, 2, 1, w(-1)}}},
      {"*DLOAD\nDECKEL, GRAV, 9810., 0., 0., -2.\n5, P2NU, 1.\n5, GRAV, 9810., 0., 0., 0.\n",
       2,
       0,
       {{62, -1, 1, 0, 0, 0, w(-9810)}, {62, 1, 1, 0, 0, 0, 0}}},
      {"*FSI NODE, NSET=TOP\n*FSI NODE, NSET=WAND\n", 1, 0, {{211, -1}}},
      {"*MOVING INTERFACE, DIRECTION=2, LENGTH=4.\nTOP, PRESSURE, DECKEL\n", 0, 0, {{111, -1, 2, 1, 2, w(4), 0}}},
      {"*MOVING INTERFACE\nTOP, ALL, DECKEL\n", 1, 0, {{111, -1, 3, 1, 1, 1, 0}}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    // An error need not drop the record: the first *DLOAD row counts 2 errors and still expects
    // all 3 records. Its pressure of 0 is stored as 0.000001.
    EXPECT_EQ(deck.lesen(netz + fall.keywords), fall.fehler) << fall.keywords << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.keywords << deck.protokoll();
    EXPECT_EQ(bedingungen(2), fall.saetze) << fall.keywords;
  }
}

// A batch run computes a pyramid as four tetrahedra; what the deck puts on it goes to those that it concerns.
TEST(AbaqusLasten, PyramidenBehaltenIhreLasten) {
  const Testdeck deck;
  const std::string pyramide =
      "*NODE\n21, 0., 0., 2.\n*ELEMENT, TYPE=C3D5, ELSET=V\n20, 11, 12, 13, 14, 21\n*ELSET, ELSET=BEIDE\n5, 20\n";
  // P1 is the base, on which all four tetrahedra stand, so one line gives four records, while P5
  // is face 2 of tetrahedron 7 alone. P2 on BEIDE cannot stay one record for the set, because it
  // concerns only element 1 and tetrahedron 4.
  ASSERT_EQ(deck.lesen(netz + pyramide + "*DLOAD\n20, P1, 2.\n20, P5, 3.\n20, GRAV, 0., 0., 1.\nBEIDE, P2, 4.\n"), 0)
      << deck.protokoll();
  // The leading 5 is the count: the hexahedron and the four tetrahedra, whose indices 4 to 7
  // follow the three elements of netz.
  EXPECT_EQ(std::vector<int>(elementsetelement_lesen(2), elementsetelement_lesen(2) + 6), (std::vector<int>{5, 1, 4, 5, 6, 7}));
  std::vector<std::vector<int>> erwartet;
  for (const int e : {4, 5, 6, 7}) erwartet.push_back({61, e, 1, 0, w(2)});
  erwartet.push_back({61, 7, 2, 0, w(3)});
  for (const int e : {4, 5, 6, 7}) erwartet.push_back({62, e, 1, 0, 0, 0, w(1)});
  erwartet.insert(erwartet.end(), {{61, 1, 2, 0, w(4)}, {61, 4, 2, 0, w(4)}});
  EXPECT_EQ(bedingungen(2), erwartet);
}

// The reader turns tetrahedra that are inside out. Each face of the deck stays where it was, whoever names it.
TEST(AbaqusLasten, SeitenVerkehrterTetraeder) {
  // Corner positions of the faces 1 to 4, then the node order of both elements in the deck. The
  // second order exchanges two corners, which makes the volume negative.
  constexpr int seitenecken[4][3] = {{0, 1, 2}, {0, 1, 3}, {1, 2, 3}, {0, 2, 3}};
  constexpr int reihenfolgen[2][4] = {{1, 2, 3, 4}, {1, 3, 2, 4}};
  // The set drops the order of the face's nodes, which does not matter here; liste[0] is their
  // count.
  const auto knoten = [](int element, int seite) {
    int liste[5] = {0};
    seitenknoten_ohne_physik_bestimmen(1, element, seite, liste);
    return std::set<int>(liste + 1, liste + 1 + liste[0]);
  };
  for (int seite = 1; seite <= 4; ++seite) {
    const Testdeck deck;
    const std::string s = std::to_string(seite);
    ASSERT_EQ(
        deck.lesen("*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n4, 0., 0., 1.\n9, 0.3, 0.3, 0.3\n"
                   "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=A, MATERIAL=M\n"
                   "*ELEMENT, TYPE=C3D4, ELSET=A\n1, 1, 2, 3, 4\n2, 1, 3, 2, 4\n*ELSET, ELSET=ALLE\n1, 2\n*ELSET, ELSET=B\n2,\n"
                   "*SURFACE, NAME=F\nB, S" +
                   s +
                   "\n*SURFACE, NAME=K, TYPE=NODE\nN,\n*NSET, NSET=N\n9,\n*TIE, NAME=T, ADJUST=NO\nK, F\n*STEP\n*DLOAD\nALLE, P" +
                   s + ", 1.\n2, P" + s + ", 1.\n*DWALL\n2, P" + s + ", 1.\n*END STEP\n"),
        0)
        << deck.protokoll();
    // Expected nodes follow the order in the deck: face 2 of element 2 has the positions 0, 1 and
    // 3 in 1, 3, 2, 4 and so the nodes 1, 3 and 4. Numbers can stand for indices here because
    // nodes 1 to 4 come first in the deck.
    const auto soll = [&](int element) {
      std::set<int> ecken;
      for (const int ecke : seitenecken[seite - 1]) ecken.insert(reihenfolgen[element - 1][ecke]);
      return ecken;
    };
    int belastet = 0;
    for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
      const int* rb = randbedingungen_lesen(i);
      for (const int e : zielelemente(rb)) {
        EXPECT_EQ(knoten(e, rb[RW_STELLE]), soll(e)) << seite << " " << i;
        ++belastet;
      }
    }
    // ALLE gives two elements, the second *DLOAD line one and *DWALL one. Without this count the
    // test would pass even if no load had been read.
    EXPECT_EQ(belastet, 4);
    const int* naht = mpcknoten_lesen(1);
    EXPECT_EQ((std::set<int>{naht[3], naht[5], naht[7]}), soll(2)) << seite;
  }
}

TEST(AbaqusLasten, Amplituden) {
  const struct {
    const char* keywords;
    int fehler, warnungen;
    std::vector<int> kopf;  // subtype, count, values
  } faelle[] = {
      {"*AMPLITUDE, NAME=A1\n0., 0., 1.,\n1.\n", 0, 0, {1, 4, 0, 0, w(1), w(1)}},
      {"*AMPLITUDE, NAME=A1\n0., 0., 0., 1.\n", 1, 0, {1, 4, 0, 0, 0, w(1)}},
      {"*AMPLITUDE, NAME=A1\n7.\n", 1, 0, {1, 1, w(7)}},
      {"*AMPLITUDE, NAME=A1\n0., 0., 1.\n", 1, 0, {1, 3, 0, 0, w(1)}},
      {"*AMPLITUDE, NAME=A1, DEFINITION=Periodic\n1, 2., 0., 0.\n1., 0.\n5., 6., 7., 8.\n",
       0,
       1,
       {2, 8, w(2), 0, 0, w(1), 0, w(5), w(6), w(7)}},
      {"*AMPLITUDE, NAME=A1, DEFINITION=PERIODIC\n-3\n", 1, 0, {2, 6, 0, 0, 0, 0, 0, 0}},
      {"*AMPLITUDE\n0., 0.\n", 1, 0, {1, 2, 0, 0}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(fall.keywords), fall.fehler) << fall.keywords << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << deck.protokoll();
    const int* a = randbedingungen_lesen(1);
    // a[2] is the subtype and a[3] the number of values, which begin at a[4]. Tables with an error
    // are kept as well: three values instead of pairs still give a record with count 3.
    EXPECT_EQ(std::vector<int>(a + 2, a + 4 + a[3]), fall.kopf) << fall.keywords;
    // The number of an amplitude is that of its record, here 1, and 0 for an unknown name, so it
    // can be compared with the bool.
    EXPECT_EQ(amplitudennummer_bestimmen("A1"), std::string(fall.keywords).find("A1") != std::string::npos);
  }
}

// A deck that is added brings its own TOP: loads and requests belong to that one.
TEST(AbaqusLasten, NamenDesEigenenDecks) {
  const Testdeck deck(IMPORT);
  const auto hinzufuegen = [&](const std::string& text) {
    deck.schreiben("teil.inp", text);
    modell_importieren(deck.pfad("teil.inp"));
  };
  hinzufuegen(netz + "*CLOAD\nTOP, 1, 1.\n");
  // The first import leaves 2 records, amplitude and load. The second adds its own R as record 3
  // and its load as record 4, which has to point to amplitude 3 and set 2.
  const int vorher = randbedingungen_anzahl();
  hinzufuegen(netz + "*CLOAD, AMPLITUDE=R\nTOP, 1, 2.\n*NODE FILE, NSET=TOP\nU\n");
  ASSERT_EQ(knotensetname(2), "TOP(1)");
  EXPECT_EQ(bedingungen(vorher + 2), (std::vector<std::vector<int>>{{51, -2, 1, vorher + 1, w(2)}}));
  EXPECT_EQ(berechnungen_lesen(berechnungen_anzahl())[2], 2);
  hinzufuegen("*CLOAD\nTOP, 1, 3.\n");  // a deck of loads alone finds what is there
  EXPECT_EQ(randbedingungen_lesen(randbedingungen_anzahl())[2], -1);
}

TEST(AbaqusAnforderungen, Ausgaben) {
  const struct {
    const char* keywords;
    int fehler, warnungen;
    // Output names are combined in a mask: U is 1 and RF 0x40, together 0x41. File names are
    // packed four letters to an integer, the first in the lowest byte, so lauf.bof takes two and
    // 0x6675616C holds its first four letters.
    std::vector<std::vector<int>> saetze;
  } faelle[] = {
      {"*NODE FILE, NSET=TOP\nu, RF\n", 0, 0, {{1, 1, 0, 0x41, 0}}},
      {"*NODE FILE\nROT\n*NODE PRINT, FREQUENCY=3\nROT\n", 0, 1, {{2, 0, 0, 0x800, 3}}},
      {"*NODE FILE\nNS, OP, SF\n*NODE PRINT\nNS, OP, SF, U\n", 0, 3, {{1, 0, 0, 0xC600, 0}, {2, 0, 0, 1, 0}}},  // no tables
      {"*EL FILE, POSITION=Nodes, ELSET=DECKEL\nS\n*EL PRINT\nS\n", 0, 0, {{3, 1, 2, 1, 0}, {4, 0, 1, 1, 0}}},
      {"*EL FILE, POSITION=CORNER\nS\n*EL PRINT, FREQUENCY=-1\nS\n", 2, 0, {{3, 0, 1, 1, 0}, {4, 0, 1, 1, -1}}},
      {"*OBSERVATION, NODE=12, TYPE=MISES\n*OBSERVATION, TYPE=MISES, NODE=12\n*OBSERVATION, NODE=15, TYPE=STRESS\n",
       0,
       1,
       {{101, 2, 3}, {101, 2, 3}}},
      // a bar at the corner of a shell: its foot has two faces, its other end has none
      {"*NODE\n21, 5., 0., 0.\n22, 6., 0., 0.\n23, 6., 1., 0.\n24, 5., 1., 0.\n25, 5., 0., 1.\n"
       "*ELEMENT, TYPE=S4, ELSET=S\n8, 21, 22, 23, 24\n*ELEMENT, TYPE=T3D2, ELSET=T\n9, 21, 25\n"
       "*SOLID SECTION, ELSET=T, MATERIAL=M\n1.\n*OBSERVATION, NODE=21, TYPE=MISES\n*OBSERVATION, NODE=25, TYPE=MISES\n",
       0,
       0,
       {{101, 9, 13}, {101, 13, 3}}},
      {"*RESTART, TIME=2.5, FILE=lauf.bof\n*RESTART\n", 0, 0, {{201, w(2.5f), 2, 0x6675616C, 0x666F622E}, {201, 0, 0}}},
      {"*RESTART, WRITE, FREQUENCY=0\n", 0, 2, {}},
      {"*ELEMENT MATRIX OUTPUT, ELSET=DECKEL, MASS, STIFFNESS\n*ELEMENT MATRIX OUTPUT, VECTOR\n", 1, 0, {{279, 2, 1, 1}}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(netz + fall.keywords), fall.fehler) << fall.keywords << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << deck.protokoll();
    std::vector<std::vector<int>> saetze;
    // Stops before the last record, which is not among the expected ones.
    for (int i = 1; i < berechnungen_anzahl(); ++i)
      saetze.emplace_back(berechnungen_lesen(i) + 1, berechnungen_lesen(i) + berechnungen_lesen(i)[0] + 1);
    EXPECT_EQ(saetze, fall.saetze) << fall.keywords;
  }
}

TEST(AbaqusAnforderungen, Texturen) {
  const Testdeck deck;
  EXPECT_EQ(
      deck.lesen(netz +
                 "*TEXTURE, NAME=Holz, FILE=holz.png\nV, S\n*TEXTURE, NAME=Ohne\nV\n*TEXEL, ELSET=DECKEL\n0., 0., 2., 3.\n"),
      0);
  ASSERT_EQ(texture_anzahl(), 2);
  const int* bild = texture_lesen(1);
  EXPECT_EQ(packtext(bild + 4), "Holz");
  // Six integers from bild[2] - 4 to the end at bild[0] mean that bild[2] is the position of the
  // last but one. A texture without FILE has -1 there.
  EXPECT_EQ(std::vector<int>(bild + bild[2] - 4, bild + bild[0] + 1), (std::vector<int>{3, 2, 1, 2, 0, 0}));
  EXPECT_EQ(texture_lesen(2)[2], -1);
}
