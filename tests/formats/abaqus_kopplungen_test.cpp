/*
 * Feeds small keyword decks to the reader and compares the constraints, equation records and
 * counts of errors and warnings that come out. A Testdeck is created first, lesen() takes the
 * text, and only then is the model queried through global functions whose indices start at 1.
 * Couplings are flattened into vectors of integers, so one comparison covers a whole model. The
 * ties run on plates that platte() writes as deck text, with meshes that can be shaken and need
 * not match.
 */
#include "formats/abaqus_kopplungen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <sstream>
#include <vector>

#include "formats/deck.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingung.h"

using namespace korvex;

namespace {

int w(float x) { return float2integer(x); }

// Type, mask, axis and the pairs of every constraint.
std::vector<std::vector<int>> mpcs() {
  std::vector<std::vector<int>> saetze;
  for (int i = 1; i <= mpc_anzahl(); ++i) {
    // paare[0] counts the integers behind it and not the pairs: a reference node with two others
    // gives 6, laid out as node, weight, node, weight.
    const int* paare = mpcknoten_lesen(i);
    std::vector<int> satz = {mpctyp_lesen(i), mpcfreiheitsgrad_lesen(i), mpcachse_lesen(i)};
    satz.insert(satz.end(), paare + 1, paare + 1 + paare[0]);
    saetze.push_back(satz);
  }
  return saetze;
}

std::string mpcname(int i) {
  char name[recordpuffer], surface[recordpuffer];
  mpcnamen_lesen(i, name, surface);
  return std::string(name) + "/" + surface;
}

// Nodes 11 to 14 have the indices 1 to 4.
const std::string knoten = "*NODE\n11, 0., 0., 0.\n12, 1., 0., 0.\n13, 1., 1., 0.\n14, 0., 1., 0.\n";
const std::string c1 = knoten + "*COUPLING, CONSTRAINT NAME=C1, REF NODE=11, SURFACE=S1\n";

}  // namespace

TEST(AbaqusKopplungen, Coupling) {
  // In every expected record the reference node is the first pair and carries -1 in place of a
  // weight.
  const int r = w(-1);
  const std::string s1 = "*SURFACE, NAME=S1, TYPE=NODE\n", s10 = "*SURFACE, NAME=S10\n";
  // The mask has bit d - 1 for degree of freedom d: the range 1 to 3 gives 1 + 2 + 4 = 7, the
  // degrees 1 and 3 alone give 5, and without data lines all six give 63.
  const struct {
    std::string deck;
    int fehler, warnungen;
    // Distributing weights are divided by their sum: 1 and 3 become 0.25 and 0.75. Nodes without a
    // weight count equally, one with a negative weight is left out without a message, and weights
    // that are all zero are an error.
    std::vector<std::vector<int>> mpcs;
  } faelle[] = {
      {c1 + "*KINEMATIC\n1, 3\n" + s1 + "12, 1.\n13, 1.\n", 0, 0, {{1, 7, 0, 1, r, 2, w(1), 3, w(1)}}},
      {c1 + "*DISTRIBUTING\n1, 1\n3\n" + s1 + "12, 1.\n13, 3.\n", 0, 0, {{2, 5, 0, 1, r, 2, w(0.25f), 3, w(0.75f)}}},
      {c1 + "*DISTRIBUTING\n" + s1 + "12\n13\n14, -2.\n", 0, 0, {{2, 63, 0, 1, r, 2, w(0.5f), 3, w(0.5f)}}},
      {c1 + "*DISTRIBUTING\n" + s1 + "12, 0.\n13, 0.\n", 1, 0, {}},
      {c1 + "*KINEMATIC\n" + s10 + "12\n" + s1 + "13\n", 0, 0, {{1, 63, 0, 1, r, 3, w(1)}}},  // S1 and not S10
      {c1 + "*KINEMATIC\n" + s10 + "12\n", 0, 0, {{1, 63, 0, 1, r, 2, w(1)}}},
      {s1 + "12\n" + c1 + "*KINEMATIC\n" + s1 + "13\n", 0, 0, {{1, 63, 0, 1, r, 3, w(1)}}},  // the one behind it
      {s1 + "12\n" + c1 + "*KINEMATIC\n" + s1 + "13\n*COUPLING, CONSTRAINT NAME=C2, REF NODE=14, SURFACE=S1\n*KINEMATIC\n",
       0,
       0,
       {{1, 63, 0, 1, r, 2, w(1)}, {1, 63, 0, 4, r, 3, w(1)}}},  // each has its own in front
      {s1 + "12\n" + s1 + "13\n" + c1 + "*KINEMATIC\n", 0, 0, {{1, 63, 0, 1, r, 3, w(1)}}},
      {c1 + "*KINEMATIC\n" + s1 + "12\n*COUPLING, CONSTRAINT NAME=C2, REF NODE=14, SURFACE=S1\n*KINEMATIC\n" + s1 +
           "13\n*COUPLING, CONSTRAINT NAME=C3, REF NODE=11, SURFACE=S1\n*KINEMATIC\n",
       0,
       0,
       {{1, 63, 0, 1, r, 2, w(1)}, {1, 63, 0, 4, r, 3, w(1)}, {1, 63, 0, 1, r, 2, w(1)}}},  // a third one was added to ours
      {c1 + "*KINEMATIC\n*COUPLING, CONSTRAINT NAME=C2, REF NODE=12, SURFACE=S1\n*KINEMATIC\n2\n" + s1 + "13\n",
       0,
       0,
       {{1, 63, 0, 1, r, 3, w(1)}, {1, 2, 0, 2, r, 3, w(1)}}},  // two of one surface
      {c1 + "*KINEMATIC\n" + s1 + "11\n", 0, 1, {}},
      {c1 + "*KINEMATIC\n" + s1 + "11\n12\n", 1, 0, {}},
      {c1 + "*KINEMATIC\n" + s1 + "12\n12\n99\n", 2, 0, {{1, 63, 0, 1, r, 2, w(1)}}},
      {c1 + "*KINEMATIC\n0\n1, 7\n3, 2\n" + s1 + "12\n", 3, 0, {{1, 63, 0, 1, r, 2, w(1)}}},
      {c1 + "*KINEMATIC\n*SURFACE, NAME=S1, TYPE=element\n12\n", 1, 0, {}},
      {c1 + "*KINEMATIC\n", 1, 0, {}},
      {c1 + s1 + "12\n", 2, 0, {}},  // no kind
      {c1 + "*KINEMATIC COUPLING, REF NODE=14\n12, 1, 3\n" + s1 + "13\n", 2, 0, {{1, 7, 0, 4, r, 2, w(1)}}},
      {knoten + "*COUPLING, CONSTRAINT NAME=C, REF NODE=11., SURFACE NAME=S1, AXIS=2\n*ROTATION\n" + s1 + "12\n",
       0,
       0,
       {{102, 63, 2, 1, r, 2, w(1)}}},
      {knoten + "*COUPLING, CONSTRAINT NAME=C, REF NODE=11, SURFACE=S1, AXIS=2\n*KINEMATIC\n" + s1 + "12\n",
       0,
       0,
       {{1, 63, 0, 1, r, 2, w(1)}}},  // an axis would be read as a coordinate system
      {knoten + "*COUPLING, REF NODE=99, SURFACE=S1\n*KINEMATIC\n" + s1 + "12\n13\n", 2, 0, {}},
      {knoten + "*KINEMATIC COUPLING, REF NODE=11\n12, 1, 3\n13, 4, 4\n", 0, 0, {{1, 15, 0, 1, r, 2, w(1), 3, w(1)}}},
      {knoten + "*KINEMATIC COUPLING, REF NODE=11\n12, 5, 3\n", 1, 0, {}},
      {knoten + "*KINEMATIC COUPLING, REF NODE=11\n12\n11\n12\n", 2, 0, {{1, 63, 0, 1, r, 2, w(1)}}},
      {knoten + "*KINEMATIC COUPLING, REF NODE=11.0\n12\n", 2, 0, {}},  // whole numbers only
  };
  // mpcs() starts at index 1 and has to find nothing but the constraints of this case, so each
  // pass needs a Testdeck of its own.
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(fall.deck), fall.fehler) << fall.deck << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.deck << deck.protokoll();
    EXPECT_EQ(mpcs(), fall.mpcs) << fall.deck;
  }
}

// Constraints count on from the highest element.
TEST(AbaqusKopplungen, NamenUndNummern) {
  const Testdeck deck;
  // The elements stand behind the couplings, yet their highest number, 40, decides: the
  // constraints become 41 and 42. The second has no name in the deck and takes one from its
  // number, for name and surface alike.
  deck.lesen(c1 +
             "*KINEMATIC\n*SURFACE, NAME=S1\n12\n*KINEMATIC COUPLING, REF NODE=13\n14, 1\n"
             "*ELEMENT, TYPE=S4\n40, 11, 12, 13, 14\n");
  ASSERT_EQ(mpc_anzahl(), 2);
  EXPECT_EQ(mpcname(1), "C1/S1");
  EXPECT_EQ(mpcname(2), "RBE2_42/RBE2_42");
  EXPECT_EQ(mpcnummer_lesen(1), 41);
}

TEST(AbaqusKopplungen, Equation) {
  // A term count of 400 has to be collected over 400 lines before the next equation starts; the
  // record then holds 1 + 3 * 400 = 1201 integers.
  std::string lang = "400\n";  // one line for each term
  for (int i = 0; i < 400; ++i) lang += "12, 2, 0.5\n";
  const struct {
    std::string zeilen;
    int fehler, warnungen;
    // Length of each record without the length itself: the type and three integers for each term,
    // so two terms give 7 and three give 10.
    std::vector<int> laengen;
  } faelle[] = {
      {"2\n11, 1, 1.0, 12, 1, -1.0\n3\n11, 1, 1., 12, 1, 1.\n13, 9, 1.\n", 0, 0, {7, 10}},
      {lang + "2\n11, 1, 1., 12, 1, 1.\n", 0, 0, {1201, 7}},
      {"1\n11, 1, 1.\n2\n11, 1, 1., 12, 1, 1.\n", 1, 0, {7}},
      {"2\n11, 0, 1., 12, 1, 0.\n", 2, 0, {}},
      {"2\n11, 11, 1., 99, 1, 1.\n", 2, 0, {}},
      {"2\n11, 1, 1., 12, 1\n", 1, 0, {}},
      {"3\n11, 1, 1., 12, 1, 1.\n", 1, 0, {}},
      {"2\n11, 1, 1., 12, 1, 1., 13, 1, 1.\n", 0, 3, {7}},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(knoten + "*EQUATION\n" + fall.zeilen), fall.fehler) << fall.zeilen << deck.protokoll();
    // Values behind the last announced term are no error but give a warning each: one surplus term
    // of three values makes 3.
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.zeilen;
    std::vector<int> laengen;
    for (int i = 1; i <= randbedingungen_anzahl(); ++i) laengen.push_back(randbedingungen_lesen(i)[0]);
    EXPECT_EQ(laengen, fall.laengen) << fall.zeilen;
  }
  const Testdeck deck;
  deck.lesen(knoten + "*EQUATION\n" + faelle[0].zeilen);
  // The eight integers are the length 7, the type 1101 and two triples of node index, degree of
  // freedom and coefficient.
  const int* satz = randbedingungen_lesen(1);
  EXPECT_EQ(std::vector<int>(satz, satz + 8), (std::vector<int>{7, 1101, 1, 1, w(1), 2, 1, w(-1)}));
}

namespace {

// A plate of n x n quadrilaterals, or twice as many triangles, as element set `name`; inner nodes are shaken.
struct Platte {
  std::string name;
  int n, erste_nummer;
  // streuung is measured in cells: with n = 7, groesse 4 and streuung 0.2 a node moves by at most
  // 0.2 * 4 / 7, about 0.11, along each axis. It must not be negative, since the distribution
  // needs its lower bound first.
  float z, groesse, streuung;
  bool dreiecke;
};
std::string platte(const Platte& p) {
  // The fixed seed repeats the same mesh in every run, so a failure can be reproduced.
  std::mt19937 zufall(7);
  std::uniform_real_distribution<float> ruck(-p.streuung, p.streuung);
  std::ostringstream knoten, elemente;
  const int m = p.n + 1;
  for (int i = 0; i < m * m; ++i) {
    const int s = i % m, t = i / m;
    // Border nodes stay put, so plates of the same size cover the same square however they are
    // divided, and no slave node hangs over the edge of the master.
    const bool innen = s > 0 && t > 0 && s < p.n && t < p.n;
    const float weite = p.groesse / static_cast<float>(p.n);
    const float x = static_cast<float>(s) + (innen ? ruck(zufall) : 0), y = static_cast<float>(t) + (innen ? ruck(zufall) : 0);
    knoten << p.erste_nummer + i << ", " << x * weite << ", " << y * weite << ", " << p.z << "\n";
  }
  for (int i = 0; i < p.n * p.n; ++i) {
    // a is the first corner of cell i, and a row has m = n + 1 nodes. For n = 4 and i = 5 the cell
    // is in column 1 and row 1: a lies 6 above the first number, b 7, c 12 and d 11. Element
    // numbers go up by 2, which leaves e + 1 for the second triangle.
    const int a = p.erste_nummer + i % p.n + i / p.n * m, b = a + 1, c = b + m, d = a + m, e = p.erste_nummer + 2 * i;
    if (p.dreiecke)
      elemente << e << ", " << a << ", " << b << ", " << c << "\n" << e + 1 << ", " << c << ", " << d << ", " << a << "\n";
    else
      elemente << e << ", " << a << ", " << b << ", " << c << ", " << d << "\n";
  }
  // For n = 4 and a first number of 1, triangles end at 32 and quadrilaterals at 31. The latter
  // use every second number, hence the step 2 for GENERATE.
  const int letzte = p.erste_nummer + 2 * p.n * p.n - (p.dreiecke ? 1 : 2);
  return "*NODE\n" + knoten.str() + "*SHELL SECTION, ELSET=" + p.name +
         ", MATERIAL=M\n1.\n*ELEMENT, TYPE=" + (p.dreiecke ? "S3" : "S4") + ", ELSET=" + p.name + "\n" + elemente.str() +
         "*ELSET, ELSET=" + p.name + ", GENERATE\n" + std::to_string(p.erste_nummer) + ", " + std::to_string(letzte) +
         (p.dreiecke ? "\n" : ", 2\n");
}

const std::string material = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n";
const std::string zwei_platten =
    material + platte({"HAUPT", 1, 1, 0, 1, 0, false}) + platte({"NEBEN", 1, 101, 0.5f, 1, 0, false});
const std::string surfaces = "*SURFACE, NAME=UNTEN, TYPE=ELEMENT\nHAUPT, S1\n*SURFACE, NAME=OBEN\nNEBEN, S1\n";

}  // namespace

// Meshes that do not match: a linear field has to fulfil every coupling, so the weighted corners meet the node.
TEST(AbaqusTie, LinearesFeldErfuelltJedeKopplung) {
  for (const bool dreiecke : {false, true}) {
    const Testdeck deck;
    const std::string haupt = platte({"HAUPT", 4, 1, 0, 4, 0.3f, dreiecke});
    const std::string neben = platte({"NEBEN", 7, 1001, 0.01f, 4, 0.2f, false});
    ASSERT_EQ(deck.lesen(material + haupt + neben + surfaces + "*TIE, NAME=NAHT\nOBEN, UNTEN\n"), 0) << deck.protokoll();
    ASSERT_EQ(mpc_anzahl(), 64);
    EXPECT_EQ(mpcname(64).substr(0, 14), "RBE3_TIE_NAHT_");
    for (int i = 1; i <= mpc_anzahl(); ++i) {
      const int* paare = mpcknoten_lesen(i);
      EXPECT_EQ(mpcfreiheitsgrad_lesen(i), 63);
      // Two integers for the dependent node and two for each corner of the master face: 2 + 2 * 3
      // = 8 or 2 + 2 * 4 = 10. The corners therefore start at paare[3].
      ASSERT_EQ(paare[0], dreiecke ? 8 : 10);
      float xyz[3] = {}, summe = 0;
      for (int k = 3; k < paare[0]; k += 2) {
        const float gewicht = integer2float(paare[k + 1]), *ecke = knotenkoordinaten(paare[k]);
        summe += gewicht;
        for (int d = 0; d < 3; ++d) xyz[d] += gewicht * ecke[d];
      }
      EXPECT_NEAR(summe, 1, 1e-5);
      // The master lies at height 0 and the node at 0.01, so the weighted corners give the point
      // below the node and only x and y can agree.
      for (int d = 0; d < 2; ++d) EXPECT_NEAR(xyz[d], knotenkoordinaten(paare[1])[d], 1e-4);
      EXPECT_EQ(knotenkoordinaten(paare[1])[2], 0.01f) << "sheets keep their distance";
    }
  }
}

TEST(AbaqusTie, Meldungen) {
  // PUNKTE holds nodes 1, 2 and 101. Tied to UNTEN, the first two give a warning each and only 101
  // gets a constraint. Once OBEN has tied 101 to 104, it is warned about as well: 3 warnings and
  // still 4 constraints.
  const std::string netz = zwei_platten + "*NSET, NSET=ECKEN\n1, 2, 101\n*SURFACE, NAME=PUNKTE, TYPE=NODE\nECKEN\n";
  const struct {
    const char* keywords;
    int fehler, warnungen, kopplungen;
  } faelle[] = {
      {"*TIE, NAME=T, ADJUST=NO\nOBEN, UNTEN\n", 0, 0, 4},
      {"*TIE, NAME=T\nPUNKTE, UNTEN\n", 0, 2, 1},               // two are corners of the master face
      {"*TIE, NAME=T\nOBEN, UNTEN\nPUNKTE, UNTEN\n", 0, 3, 4},  // the third one is tied already
      {"*TIE, NAME=T\nOBEN, PUNKTE\n", 1, 0, 0},
      {"*TIE, NAME=T, ADJUST=MAYBE\nOBEN, UNTEN\n", 1, 0, 4},
      {"*TIE\nOBEN, UNTEN\n", 1, 0, 0},
      {"*TIE, NAME=T\nOBE, UNTEN\n", 1, 0, 0},
      {"*TIE, NAME=T\nOBEN\n", 1, 0, 0},
      {"*SURFACE, NAME=X\nHAUPT, S7\nFEHLT, S1\n*TIE, NAME=T\nOBEN, X\n", 2, 0, 0},
      {"*SURFACE, NAME=X, TYPE=node\nECKEN\n*TIE, NAME=T\nX, UNTEN\n", 1, 0, 0},
      {"*ELSET, ELSET=LEER\n*SURFACE, NAME=X\nLEER, S1\n*TIE, NAME=T\nOBEN, X\n", 0, 1, 0},  // nothing to tie them to
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(netz + surfaces + fall.keywords), fall.fehler) << fall.keywords << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.warnungen) << fall.keywords << deck.protokoll();
    EXPECT_EQ(mpc_anzahl(), fall.kopplungen) << fall.keywords;
  }
}

// Only nodes of solids are moved, and only onto solids. Not where this would turn a thin one inside out.
TEST(AbaqusTie, Anpassung) {
  // Element 301 ends at 0.4, 302 begins at 0.5 and the thin 303 reaches from 0.2 to 0.35. DECKEL
  // is the top of the first, SOHLE and DUENN are the undersides of the other two.
  const std::string block =
      "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NODE\n201, 0., 0., -1.\n202, 1., 0., -1.\n203, 1., 1., -1.\n"
      "204, 0., 1., -1.\n205, 0., 0., 0.4\n206, 1., 0., 0.4\n207, 1., 1., 0.4\n208, 0., 1., 0.4\n"
      "*ELEMENT, TYPE=C3D8, ELSET=V\n301, 201, 202, 203, 204, 205, 206, 207, 208\n"
      "*NODE\n211, 0., 0., 0.5\n212, 1., 0., 0.5\n213, 1., 1., 0.5\n214, 0., 1., 0.5\n215, 0., 0., 2.\n"
      "216, 1., 0., 2.\n217, 1., 1., 2.\n218, 0., 1., 2.\n"
      "*ELEMENT, TYPE=C3D8, ELSET=V\n302, 211, 212, 213, 214, 215, 216, 217, 218\n"
      "*NODE\n221, 0., 0., 0.2\n222, 1., 0., 0.2\n223, 1., 1., 0.2\n224, 0., 1., 0.2\n225, 0., 0., 0.35\n"
      "226, 1., 0., 0.35\n227, 1., 1., 0.35\n228, 0., 1., 0.35\n"
      "*ELEMENT, TYPE=C3D8, ELSET=V\n303, 221, 222, 223, 224, 225, 226, 227, 228\n"
      "*ELSET, ELSET=VU\n301\n*ELSET, ELSET=VO\n302\n*ELSET, ELSET=VD\n303\n"
      "*SURFACE, NAME=DECKEL\nVU, S2\n*SURFACE, NAME=SOHLE\nVO, S1\n*SURFACE, NAME=DUENN\nVD, S1\n";
  const struct {
    const char* tie;
    // SOHLE goes from 0.5 down to 0.4 on the solid, but stays with ADJUST=NO or on a shell.
    // Lifting DUENN from 0.2 to 0.4 would carry its underside past its top at 0.35, so it stays
    // too.
    float hoehe;  // of the first node that hangs
  } faelle[] = {{"*TIE, NAME=T\nSOHLE, DECKEL\n", 0.4f},
                {"*TIE, NAME=T, ADJUST=NO\nSOHLE, DECKEL\n", 0.5f},
                {"*TIE, NAME=T\nSOHLE, UNTEN\n", 0.5f},
                {"*TIE, NAME=T\nDUENN, DECKEL\n", 0.2f}};
  for (const auto& f : faelle) {
    const Testdeck deck;
    ASSERT_EQ(deck.lesen(zwei_platten + surfaces + block + f.tie), 0) << deck.protokoll();
    ASSERT_EQ(mpc_anzahl(), 4);
    EXPECT_FLOAT_EQ(knotenkoordinaten(mpcknoten_lesen(1)[1])[2], f.hoehe) << f.tie;
  }
}

// A deck that is added ties its own surfaces.
TEST(AbaqusTie, SetsDesEigenenDecks) {
  const Testdeck deck(IMPORT);
  const std::string netz = zwei_platten + surfaces;
  deck.lesen(netz);
  deck.lesen(netz + "*TIE, NAME=T\nOBEN, UNTEN\n");
  ASSERT_EQ(mpc_anzahl(), 4);
  // The first deck brings two plates of 4 nodes with the indices 1 to 8, so anything above 8
  // belongs to the second deck, although both use the same names and numbers.
  EXPECT_GT(mpcknoten_lesen(1)[1], 8);
  EXPECT_GT(mpcknoten_lesen(1)[3], 8);
}
