// Geometry tables of binary result files, built here from the published keys.
#include "formats/op2.h"

#include <gtest/gtest.h>

#include "formats/lesemeldungen.h"
#include "formats/nastrandeck.h"
#include "formats/op2datei.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"

using namespace korvex;

namespace {

// A node entry of eight words: number, coordinate system 0, then x, y and z as float bits. x
// repeats the number and y is 0.5, so an entry read from a wrong offset shows in the coordinates.
Woerter grid_einfach(int nummer) {
  return {nummer, 0, float2integer(static_cast<float>(nummer)), float2integer(0.5f), 0, 0, 0, 0};
}
// The same node in eleven words, since each coordinate takes two: x in words 2 and 3, y in 4 and
// 5, z in 6 and 7.
Woerter grid_doppelt(int nummer) {
  Woerter w = {nummer, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
  double2integer(nummer, &w[2]);
  double2integer(0.5, &w[4]);
  return w;
}

const std::vector<int> ende = {65535, 65535, 65535};

}  // namespace

TEST(Op2, KnotenUndElemente) {
  const Testnastran deck;
  for (const bool doppelt : {false, true}) {
    // The third word of the key changes with the layout of the entries behind it, so the reader
    // has to tell 8 from 11 words per node by it.
    Woerter knoten = {4501, 45, doppelt ? 1120001 : 1};
    for (int i = 1; i <= 20; ++i) {
      const Woerter grid = doppelt ? grid_doppelt(i) : grid_einfach(i);
      knoten.insert(knoten.end(), grid.begin(), grid.end());
    }
    // Word 50 is the last word of node 6 in the short layout (3 + 5 * 8 + 7). In the long one it
    // is the second half of the x of node 5 (3 + 4 * 11 + 3), so even a double is torn apart
    // between the pieces.
    const auto schnitt = knoten.begin() + 50;  // within an entry
    // Holds the bits of -1 here; in the next test the same name holds +1.
    const int eins = float2integer(-1);
    Op2 datei;
    datei.daten(Op2::text("XXXXXXXX"));
    datei.block({-1});
    datei.block({0});
    // The system record has only four words behind its key, fewer than one whole system (13 words
    // in the next test). The nodes behind it must be read all the same.
    datei.tabelle(doppelt ? "GEOM1S  " : "GEOM1   ",
                  {{{2101, 21, 8, 1, 1, 2, 0}}, {{knoten.begin(), schnitt}, {schnitt, knoten.end()}}, {ende}});
    datei.tabelle("GEOM2   ", {{{2408, 24, 180, 90, 1, 1, 2, 0, 0, 0, 0}},  // a beam
                               {zusammen({{2958, 51, 177},
                                          {11, 1, 1, 2, 3, 4, 0, 0, 0, 0, eins, eins, eins, eins},
                                          {12, 1, 2, 3, 4, 99, 0, 0, 0, 0, eins, eins, eins, eins}})},  // there is no node 99
                               {zusammen({{5959, 59, 282}, {13, 1, 1, 2, 3, 0, 0, 0, 0, 0}})},
                               {zusammen({{7308, 73, 253},
                                          {14, 1, 1, 2, 3, 4, 5, 6, 7, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
                                          {15, 1, 1, 2, 3, 1, 5, 6, 7, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
                                          {16, 1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20}})},
                               {ende}});
    deck.schreiben("lauf.op2", datei.inhalt);
    daten_initialisieren();
    // With 0 as first argument the call only tells whether the file holds a model; the node count
    // must stay at zero.
    EXPECT_EQ(geometrie_aus_op2_datei(0, deck.pfad("lauf.op2")), 1);
    EXPECT_EQ(knoten_anzahl(), 0);
    ASSERT_EQ(modell_importieren(deck.pfad("lauf.op2")), FORMAT_NASTRAN);

    ASSERT_EQ(knoten_anzahl(), 20);
    for (int k = 1; k <= 20; ++k) EXPECT_EQ(knotenkoordinaten(k)[0], static_cast<float>(k));
    EXPECT_EQ(knotenkoordinaten(20)[1], 0.5f);
    // Expected rows: type, number, node count, nodes. The beam and element 12 are left out.
    // Element 15 names nodes 1 and 5 twice and becomes a wedge of six nodes. Element 16 gets its
    // last two groups of four edge nodes exchanged: 17 to 20 come before 13 to 16.
    const std::vector<std::vector<int>> elemente = {
        {104, 11, 4, 1, 2, 3, 4},
        {103, 13, 3, 1, 2, 3},
        {212, 14, 8, 1, 2, 3, 4, 5, 6, 7, 8},
        {109, 15, 6, 1, 2, 3, 5, 6, 7},
        {113, 16, 20, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 17, 18, 19, 20, 13, 14, 15, 16}};
    ASSERT_EQ(element_anzahl(), 5);
    for (int e = 1; e <= 5; ++e) {
      std::vector<int> satz = {elementtyp_lesen(e), elementnummer_lesen(e)};
      const int* knotenliste = elementknoten_lesen(e);
      // The list starts with its own length, so the + 1 takes that count along as the third value
      // of the row.
      satz.insert(satz.end(), knotenliste, knotenliste + knotenliste[0] + 1);
      EXPECT_EQ(satz, elemente[static_cast<std::size_t>(e) - 1]);
    }
    EXPECT_EQ(propertyname(elementproperty_lesen(1)), "PSHELL");
    EXPECT_EQ(elementproperty_lesen(2), elementproperty_lesen(1));

    // 37 is no multiple of the word size, so the cuts fall inside words as well as between them.
    // Nothing is compared: each call just has to return from the shortened file.
    for (std::size_t laenge = 0; laenge < datei.inhalt.size(); laenge += 37) {  // truncated anywhere
      deck.schreiben("kurz.op2", datei.inhalt.substr(0, laenge));
      daten_initialisieren();
      geometrie_aus_op2_datei(1, deck.pfad("kurz.op2"));
    }
  }
}

// Long words, and nodes in a system whose axes 1 and 2 are y and z.
TEST(Op2, LangeWoerterUndKoordinatensysteme) {
  const Testnastran deck;
  const int eins = float2integer(1);
  // Node 3 lies in system 7, with local coordinates (3, 0.5, 0).
  Woerter gedreht = grid_einfach(3);
  gedreht[1] = 7;
  for (const int breite : {4, 8}) {
    // With eight bytes, wort() chooses by value: the bits of 1.0f are 1065353216, above 100
    // million, and go out as a double, while 2101 stays an integer.
    Op2 datei{.wortbreite = breite};
    // Behind 7, 1, 2, 0 stand three points: the origin (0, 0, 1), (1, 0, 1) on the third axis and
    // (0, 1, 1) in the direction of the first.
    datei.tabelle("GEOM1   ", {{zusammen({{2101, 21, 8}, {7, 1, 2, 0, 0, 0, eins, eins, 0, eins, 0, eins, eins}})},
                               {zusammen({{4501, 45, 1}, grid_einfach(2), gedreht})}});
    datei.tabelle("GEOM2   ", {{zusammen({{3001, 30, 48}, {11, 1, 2, 3}})}});
    deck.schreiben("lauf.op2", datei.inhalt);
    daten_initialisieren();
    modell_importieren(deck.pfad("lauf.op2"));
    ASSERT_EQ(knoten_anzahl(), 2) << breite;
    // The argument is the position in the model, not the number: the second node is the one
    // numbered 3.
    const float* xyz = knotenkoordinaten(2);  // origin (0, 0, 1), third axis x, first axis y: 3 y + 0.5 z
    EXPECT_EQ((std::vector<float>{xyz[0], xyz[1], xyz[2]}), (std::vector<float>{0, 3, 1.5f}));
    EXPECT_EQ(element_anzahl(), 1);
  }
}

TEST(Op2, WasFehltWirdGenannt) {
  const Testnastran deck;
  const int feder[] = {1, 0, 2, 3, 1, 1, 0, 0};
  Woerter federn = {701, 7, 74};
  // Three equal springs must give one line with a count, not three lines.
  for (int i = 0; i < 3; ++i) federn.insert(federn.end(), std::begin(feder), std::end(feder));
  Op2 datei;
  datei.tabelle("GEOM1   ", {{zusammen({{4501, 45, 1}, grid_einfach(2), grid_einfach(3)})}});
  // Rod 12 refers to node 99, which does not exist. Rod 11 is the single element that remains.
  datei.tabelle("GEOM2   ", {{federn}, {{9999, 99, 1, 5, 5}}, {{3001, 30, 48, 11, 1, 2, 3, 12, 1, 2, 99}}, {ende}});
  deck.schreiben("lauf.op2", datei.inhalt);
  // Fetching empties the list, so that what is found below comes from this import alone.
  lesemeldungen_abholen();
  modell_importieren(deck.pfad("lauf.op2"));
  EXPECT_EQ(element_anzahl(), 1);
  const auto meldungen = lesemeldungen_abholen().erste;
  ASSERT_EQ(meldungen.size(), 1u);
  // All names stand in one message. The leading line break makes sure that each of them begins its
  // own line.
  for (const char* name : {"\nCELAS2 (ohne dieses Element): 3 mal", "\nElementart 9999 ", "\nCROD mit fehlenden Knoten "})
    EXPECT_NE(meldungen[0].find(name), std::string::npos) << meldungen[0];
}

// Two corners of the lower face have changed places; systems of doubles whose words would also do for more systems of floats.
TEST(Op2, UmgestuelpteSolidsUndVieleSysteme) {
  const Testnastran deck;
  Woerter systeme = {2101, 21, 8}, knoten = {4501, 45, 1};
  for (int i = 1; i <= 13; ++i) {
    // 22 words for each system, three points as doubles from word 4 on. 13 * 22 = 286 words could
    // also be 22 systems of 13 words, so the length alone does not decide the layout.
    Woerter s(22);
    s[0] = i, s[1] = 1, s[2] = 2;
    double2integer(i, &s[4]);   // origin (i, 0, 0)
    double2integer(i, &s[10]);  // z
    double2integer(1, &s[14]);
    double2integer(i + 1, &s[16]);  // x
    systeme.insert(systeme.end(), s.begin(), s.end());
  }
  const float ecken[8][3] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}};
  for (int k = 1; k <= 8; ++k) {
    const float* x = ecken[k - 1];
    const Woerter grid = {k, 13, float2integer(x[0]), float2integer(x[1]), float2integer(x[2]), 0, 0, 0};
    knoten.insert(knoten.end(), grid.begin(), grid.end());
  }
  Op2 datei;
  datei.tabelle("GEOM1   ", {{systeme}, {knoten}});
  // Both faces run the other way round, which would give the cube the volume -1 if the nodes were
  // taken as listed. The second solid repeats nodes 1 and 5 and is half the cube, a wedge.
  datei.tabelle("GEOM2   ", {{zusammen({{7308, 73, 253},
                                        {1, 1, 1, 4, 3, 2, 5, 8, 7, 6, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
                                        {2, 1, 1, 4, 3, 1, 5, 8, 7, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}})}});
  deck.schreiben("lauf.op2", datei.inhalt);
  daten_initialisieren();
  modell_importieren(deck.pfad("lauf.op2"));
  ASSERT_EQ(element_anzahl(), 2);
  // System 13 has its origin at x = 13 and axes parallel to the global ones: 1 + 13 = 14.
  EXPECT_EQ(knotenkoordinaten(2)[0], 14);
  EXPECT_NEAR(elementvolumen_bestimmen(elementtyp_lesen(1), elementknoten_lesen(1)), 1, 1e-6);
  EXPECT_EQ(elementtyp_lesen(2), 109);
  EXPECT_NEAR(elementvolumen_bestimmen(elementtyp_lesen(2), elementknoten_lesen(2)), 0.5, 1e-6);
}

TEST(Op2, OhneElementtabelle) {
  const Testnastran deck;
  Op2 datei;
  datei.tabelle("GEOM1   ", {{zusammen({{4501, 45, 1}, grid_einfach(3)})}});
  datei.tabelle("OUGV1   ", {{{1, 2, 3}}});
  deck.schreiben("lauf.op2", datei.inhalt);
  // Nodes without an element table do not count as a model when asked, yet the reading call below
  // still takes the node and reports no error.
  EXPECT_EQ(geometrie_aus_op2_datei(0, deck.pfad("lauf.op2")), 0);
  EXPECT_EQ(geometrie_aus_op2_datei(0, deck.pfad("fehlt.op2")), 0);
  lesemeldungen_abholen();
  geometrie_aus_op2_datei(1, deck.pfad("lauf.op2"));
  EXPECT_EQ(knoten_anzahl(), 1);
  EXPECT_EQ(lesemeldungen_abholen().fehler, 0);
  // tabelle() appends to the content, so the builder has to start empty to get a file with results
  // only.
  datei = {};
  datei.tabelle("OUGV1   ", {{{1, 2, 3}}});
  deck.schreiben("lauf.op2", datei.inhalt);
  geometrie_aus_op2_datei(1, deck.pfad("lauf.op2"));
  EXPECT_EQ(lesemeldungen_abholen().erste, std::vector<std::string>{"die Datei enthaelt Ergebnisse, aber kein Modell"});
}
