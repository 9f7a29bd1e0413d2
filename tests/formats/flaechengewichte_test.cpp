/*
 * Checks the weights by which a coupling ties its reference node to the nodes of a surface;
 * distributing ones follow the edge lengths or face areas these nodes span in the mesh, unless the
 * deck gives weights itself. Each deck is read into a fresh model, where gewichte() collects the
 * weights of the only constraint. The model is then written out and read back, as a keyword deck
 * or as bulk data, and examined again. It is global state that each new Testdeck resets, so
 * results must be taken before the next one is built.
 */
#include "mesh/flaechengewichte.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "formats/abaqus_schreiben.h"
#include "formats/deck.h"
#include "formats/nastran.h"
#include "laeufe/quader.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Of the only constraint, by the numbers of its nodes.
std::map<int, double> gewichte() {
  std::map<int, double> alle;
  // Unless there is exactly one constraint the map stays empty. Word 0 holds the last index in
  // use, and nodes and weights alternate from word 3 on, so i < paare[0] keeps paare[i + 1] inside
  // the array.
  const int* paare = mpc_anzahl() == 1 ? mpcknoten_lesen(1) : nullptr;
  for (int i = 3; paare && i < paare[0]; i += 2) alle[knotennummer_lesen(paare[i])] = i2f(&paare[i + 1]);
  return alle;
}

void vergleichen(const std::map<int, double>& ist, const std::map<int, double>& soll) {
  // Equal sizes rule out surplus nodes; a missing one shows up as -99, which no expected weight
  // comes near.
  EXPECT_EQ(ist.size(), soll.size());
  for (const auto& [k, gewicht] : soll) EXPECT_NEAR(ist.contains(k) ? ist.at(k) : -99, gewicht, 1e-5) << k;
}

// The node list comes last, so whatever is appended to the result has to start with a new keyword.
std::string kopplung(const std::string& knoten, const std::string& art = "*DISTRIBUTING") {
  return "*MATERIAL, NAME=M\n*ELASTIC\n1., 0.\n*NODE\n900, 0, 0, 9\n*COUPLING, CONSTRAINT NAME=C, REF NODE=900, SURFACE=S\n" +
         art + "\n*SURFACE, NAME=S, TYPE=NODE\n" + knoten;
}

// Two sheets, 1 wide, of which the first one is three times as long. The second one may be cut into triangles.
//
//   11---------12---13
//   |          |  /  |
//   1----------2-----3
const std::string bleche = "*NODE\n1, 0, 0, 0\n2, 3, 0, 0\n3, 4, 0, 0\n11, 0, 1, 0\n12, 3, 1, 0\n13, 4, 1, 0\n",
                  vierecke = bleche + "*ELEMENT, TYPE=S4, ELSET=E\n1, 1, 2, 12, 11\n2, 2, 3, 13, 12\n",
                  dreiecke =
                      bleche +
                      "*ELEMENT, TYPE=S4, ELSET=E\n1, 1, 2, 12, 11\n*ELEMENT, TYPE=S3, ELSET=E\n2, 2, 3, 13\n3, 2, 13, 12\n";

}  // namespace

TEST(Flaechengewichte, GleichmaessigAufFlaecheUndKante) {
  // Positions count half elements. The linear body therefore has nodes only at 0, 2 and 4, hence
  // the 2 * i below, while the quadratic one also fills position 1.
  const Quader quadratisch{.typ = "C3D20", .teile = {1, 1, 1}}, linear{.typ = "C3D8", .teile = {2, 2, 2}};
  std::map<int, double> parabel, ganz, mitten;
  for (int i = 0; i <= 2; ++i)
    for (int j = 0; j <= 2; ++j) {
      // A face of 8 nodes has none in its middle. Four midsides of 1/3 less four corners of 1/12
      // make 1.
      if (i != 1 || j != 1) parabel[quadratisch.nummer({i, j, 0})] = i == 1 || j == 1 ? 1. / 3 : -1. / 12;
      // A node between two elements collects from both: 1, 2, 1 along each direction, so the
      // centre gets 4/16 and a corner 1/16.
      mitten[linear.nummer({2 * i, 2 * j, 2})] = (i == 1 ? 2 : 1) * (j == 1 ? 2 : 1) / 16.;
      for (int k = 0; k <= 2; ++k) ganz[linear.nummer({2 * i, 2 * j, 2 * k})] = 1. / 27;
    }
  std::map<int, double> einer = {{linear.nummer({4, 4, 4}), 1. / 5}};
  for (const int i : {0, 2})
    for (const int j : {0, 2}) einer[linear.nummer({i, j, 0})] = 1. / 5;
  const auto mit_einem = [](const Stelle& s) { return s == Stelle{4, 4, 4} || (s[0] < 4 && s[1] < 4 && s[2] == 0); };
  // Names the corners only, yet the case expects the same weights as the full face, midside nodes
  // included.
  const auto ecken = [](const Stelle& s) { return s[2] == 0 && s[0] % 2 == 0 && s[1] % 2 == 0; };
  const Quader dreieckig{.typ = "C3D10", .teile = {2, 2, 1}};
  const auto ring = [](const Stelle& s) { return s[2] == 0 && (s[0] % 4 == 0 || s[1] % 4 == 0); };
  std::map<int, double> rundum, nur_mitten;
  for (int i = 0; i <= 4; ++i)
    for (int j = 0; j <= 4; ++j) {
      // The 16 nodes on the rim, without those inside, share evenly.
      if (ring({i, j, 0})) rundum[dreieckig.nummer({i, j, 0})] = 1. / 16;
      // Each of the 8 triangles hands its eighth of the area to its three midside nodes, 1/24
      // each. An inner edge belongs to two triangles and gets 2/24. Corners get 0 but stay in the
      // map, because vergleichen() also counts the nodes.
      nur_mitten[dreieckig.nummer({i, j, 0})] = i % 2 + j % 2 == 0 ? 0 : (ring({i, j, 0}) ? 1 : 2) / 24.;
    }
  // Along an edge each piece gives half its length to either end: pieces of 3 and 1 make 1.5, 2
  // and 0.5 of 4, that is 3/8, 4/8 and 1/8. Around the triangle the piece from 3 to 13 joins in,
  // so the total is 5 and node 2 has 2/5. For whole sheets each corner gets a quarter of the area,
  // so node 2 has (3 + 1)/4 of 4.
  const struct {
    const char* name;
    std::string deck;
    // By node number. They add up to 1, except for the rigid coupling, where each node has 1.
    std::map<int, double> gewichte;
  } faelle[] = {
      {"an edge", vierecke + kopplung("1\n2\n3\n"), {{1, 3. / 8}, {2, 4. / 8}, {3, 1. / 8}}},
      {"around a triangle", dreiecke + kopplung("1\n2\n3\n13\n"), {{1, 3. / 10}, {2, 4. / 10}, {3, 2. / 10}, {13, 1. / 10}}},
      {"a row across", vierecke + kopplung("2\n12\n"), {{2, 0.5}, {12, 0.5}}},
      {"sheets",
       vierecke + kopplung("1\n2\n3\n11\n12\n13\n"),
       {{1, 3. / 16}, {2, 4. / 16}, {3, 1. / 16}, {11, 3. / 16}, {12, 4. / 16}, {13, 1. / 16}}},
      {"one beside a face", linear.netz("E") + kopplung(linear.knoten(mit_einem)), einer},
      {"single nodes", vierecke + kopplung("1\n13\n"), {{1, 0.5}, {13, 0.5}}},
      {"with a weight", vierecke + kopplung("1\n2, 2.\n3\n"), {{1, 0.25}, {2, 0.5}, {3, 0.25}}},
      {"rigid", vierecke + kopplung("1\n2\n3\n", "*KINEMATIC"), {{1, 1}, {2, 1}, {3, 1}}},
      {"a quadratic face", quadratisch.netz("E") + kopplung(quadratisch.ebene(2, 0)), parabel},
      {"its corners", quadratisch.netz("E") + kopplung(quadratisch.knoten(ecken)), parabel},
      {"a face between two bodies", linear.netz("E") + kopplung(linear.ebene(2, 2)), mitten},
      {"a face of triangles", dreieckig.netz("E") + kopplung(dreieckig.ebene(2, 0)), nur_mitten},
      {"a ring on a face of triangles", dreieckig.netz("E") + kopplung(dreieckig.knoten(ring)), rundum},
      {"a whole body", linear.netz("E") + kopplung(linear.alle()), ganz},
  };
  for (const auto& fall : faelle) {
    SCOPED_TRACE(fall.name);
    // Shell decks all contain an S4 element, even the one with triangles; the solid types never
    // match this text.
    const bool schale = fall.deck.find("TYPE=S4") != std::string::npos;
    // Lives outside the block because the folder with the written file goes away together with the
    // first Testdeck.
    std::string geschrieben;
    {
      const Testdeck deck;
      ASSERT_EQ(deck.lesen(fall.deck +
                           (schale ? "*SHELL SECTION, ELSET=E, MATERIAL=M\n1.\n" : "*SOLID SECTION, ELSET=E, MATERIAL=M\n")),
                0)
          << deck.protokoll();
      vergleichen(gewichte(), fall.gewichte);
      ausgabegroessen_markieren(1);
      ausgabedatei_schreiben(deck.pfad("neu.inp"));
      geschrieben = dateiinhalt(deck.pfad("neu.inp"));
    }
    // Starts an empty model, so the weights compared below can only stem from the written deck.
    const Testdeck deck;
    deck.lesen(geschrieben);
    vergleichen(gewichte(), fall.gewichte);
  }
}

// Other programs may refuse weights below 0, and have no use for those of 0.
TEST(Flaechengewichte, FuerAndereProgramme) {
  // The quadratic brick face has negative corner weights and comes back as 6 boundary conditions
  // without a coupling. The tetrahedron face is two triangles: its 4 corners of weight 0 drop out,
  // leaving 4 outer midsides and the one on the diagonal.
  const struct {
    const char* typ;
    int kopplungen, gleichungen;
    std::size_t knoten;
  } faelle[] = {{"C3D20", 0, 6, 0}, {"C3D10", 1, 0, 5}};
  for (const auto& fall : faelle) {
    SCOPED_TRACE(fall.typ);
    const Quader q{.typ = fall.typ, .teile = {1, 1, 1}};
    const Testdeck deck;
    ASSERT_EQ(deck.lesen(q.netz("E") + kopplung(q.ebene(2, 0)) + "*SOLID SECTION, ELSET=E, MATERIAL=M\n"), 0) << deck.protokoll();
    ASSERT_TRUE(nastrandaten_schreiben(deck.pfad("neu.bdf")));
    // Must be read before `leer` is built: both use the same folder, and the constructor clears it
    // along with the model.
    const std::string geschrieben = dateiinhalt(deck.pfad("neu.bdf"));
    EXPECT_EQ(geschrieben.find("\nMPC = 1\n") != std::string::npos, fall.gleichungen > 0);
    const Testdeck leer(IMPORT);
    leer.schreiben("neu.bdf", geschrieben);
    ASSERT_TRUE(nastrandaten_einlesen(leer.pfad("neu.bdf")));
    EXPECT_EQ(mpc_anzahl(), fall.kopplungen);
    EXPECT_EQ(randbedingungen_anzahl(), fall.gleichungen);
    // Without a coupling gewichte() is empty, which gives the 0 of the first case.
    EXPECT_EQ(gewichte().size(), fall.knoten);
  }
}
