/*
 * Picks nodes one after another on small meshes and compares the chains and loops that result with
 * node numbers and counts worked out by hand. An accepted pick continues the chain by the shortest
 * way along element edges and leaves one segment in a journal, which segmente() reads back. When a
 * marking call returns to the start, it selects what the loop encloses and empties the journal;
 * markierte() then reads the marks and clears them. Journal and marks outlive a single mesh, so a
 * case that may leave its chain open is followed by prepost_schliessen().
 */
#include "mesh/knotenzug.h"

#include <gtest/gtest.h>

#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/pruefnetz.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

// Squares whose nodes are numbered row by row.
struct Gitter : Pruefnetz {
  int spalten;
  Gitter(int typ, int spalten, int zeilen) : spalten(spalten) {
    // The corners must be created before the elements: numbers are given in the order of creation,
    // and an() relies on x running fastest.
    for (int y = 0; y <= zeilen; ++y)
      for (int x = 0; x <= spalten; ++x) ecke(x, y);
    gitter(typ, spalten, zeilen);
    oberflaechen_bestimmen();
  }
  // In a grid of 7 columns a row has 8 nodes, so an(7, 5) = 1 + 7 + 5 * 8 = 48.
  int an(int x, int y) const { return 1 + x + y * (spalten + 1); }
};

// Entry 1 of a record is its number of nodes, which follow from entry 2 on. The start of the chain
// is a segment of one node; later segments leave out the node they continue from, so no node
// appears twice in a row.
std::vector<Liste> segmente() {
  std::vector<Liste> liste;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    EXPECT_EQ(prepostkey(i), KNOTENZUG);
    const int* satz = prepost_lesen(i);
    liste.emplace_back(satz + 2, satz + 2 + satz[1]);
  }
  return liste;
}

// Reading consumes the marks: a second call without a new selection in between gives an empty
// list.
Liste markierte(Speicherart art = KNOTEN) {
  Liste liste;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i)
    if (satz_markieren(speicher[art], i, 0)) liste.push_back(i);
  marken_loeschen(speicher[art]);
  return liste;
}

// The journal has to be defined before the first pick, whichever test runs first.
class Knotenzug : public testing::Test {
 protected:
  void SetUp() override { prepost_definieren(); }
};

}  // namespace

// The example of the header.
TEST_F(Knotenzug, KetteUndSchleife) {
  Gitter netz(104, 3, 1);
  knotenzug_bestimmen(2, 0, 2);
  // Picking the end of the chain again adds no segment.
  knotenzug_bestimmen(2, 0, 2);
  EXPECT_EQ(segmente(), (std::vector<Liste>{{2}}));
  knotenzug_bestimmen(2, 0, 4);
  knotenzug_bestimmen(2, 0, 8);
  EXPECT_EQ(knoten_ueber_knotenschleife_markieren(0, 6), 0);
  EXPECT_EQ(segmente(), (std::vector<Liste>{{2}, {3, 4}, {8}, {7, 6}}));
  // Nodes 1 to 4 form the lower row and 5 to 8 the upper one. This pick adds the last edge from 6
  // to 2 and closes a loop around two squares, hence 3 * 2 nodes.
  EXPECT_EQ(knoten_ueber_knotenschleife_markieren(0, 2), 6);
  EXPECT_EQ(markierte(), (Liste{2, 3, 4, 6, 7, 8}));
  EXPECT_EQ(prepost_anzahl(), 0);
}

// With diagonals the way is another one, but the corner beside each of them keeps the chain on edges.
TEST_F(Knotenzug, KuerzesterWegUeberDasGitter) {
  for (const int diagonal : {0, 1}) {
    // The first round ends with an open chain, which the second one would otherwise continue.
    prepost_schliessen();
    Gitter netz(104, 7, 5);
    parameter_schreiben(616, diagonal);
    const int von = netz.an(0, 0), bis = netz.an(7, 5);
    knotenzug_bestimmen(2, 0, von);
    knotenzug_bestimmen(2, 0, bis);
    const Liste weg = segmente().at(1);
    // 7 steps across and 5 up; the start is not part of this segment.
    ASSERT_EQ(weg.size(), 12u);
    EXPECT_EQ(weg.back(), bis);
    for (std::size_t i = 0; i < weg.size(); ++i) EXPECT_EQ(knotenabstand(i ? weg[i - 1] : von, weg[i]), 1);
  }
}

// The way along the border has fewer edges but is longer.
TEST_F(Knotenzug, LaengeGehtVorAnzahl) {
  Gitter netz(104, 2, 2);
  knotenkoordinaten(netz.an(1, 0))[1] = -5;  // the straight way along the border bulges out
  knotenzug_bestimmen(2, 0, netz.an(0, 0));
  knotenzug_bestimmen(2, 0, netz.an(2, 0));
  // Over the displaced node the two edges measure about 5.1 each, 10.2 together; the detour has
  // four edges of length 1.
  EXPECT_EQ(segmente().at(1), (Liste{netz.an(0, 1), netz.an(1, 1), netz.an(2, 1), netz.an(2, 0)}));
}

TEST_F(Knotenzug, MarkierenMitZwischenknoten) {
  Gitter netz(105, 3, 1);
  EXPECT_EQ(knoten_ueber_knotenzug_markieren(1), 0);
  // Four corners and the three middle nodes between them.
  EXPECT_EQ(knoten_ueber_knotenzug_markieren(4), 7);
  for (const int k : markierte()) EXPECT_EQ(knotenkoordinaten(k)[1], 0);
  EXPECT_EQ(prepost_anzahl(), 0);

  for (const int k : {1, 3, 4}) EXPECT_EQ(tolvare_knoten_ueber_knotenzug_markieren(1, 1, k), 0);
  EXPECT_EQ(markierte(), Liste{});
  // The result is 4 although 7 nodes get marked, so it must not be read as the number of marks.
  EXPECT_EQ(tolvare_knoten_ueber_knotenzug_markieren(2, 1, 0), 4);
  EXPECT_EQ(markierte().size(), 7u);
  EXPECT_EQ(prepost_anzahl(), 0);
}

TEST_F(Knotenzug, NichtVerbundeneFlaechen) {
  Pruefnetz netz;
  netz.element(104, zelle(0, 0, 0));
  netz.element(104, zelle(5, 0, 0));
  oberflaechen_bestimmen();
  knotenzug_bestimmen(2, 0, 1);
  knotenzug_bestimmen(2, 0, 7);
  // No edges lead from node 1 to node 7, so the pick is dropped and the chain stays as it was.
  EXPECT_EQ(segmente(), (std::vector<Liste>{{1}}));
}

TEST_F(Knotenzug, SchleifenUmKMalLFlaechen) {
  for (const int typ : {104, 105})
    for (const auto& [x, y, k, l] : {std::array{2, 2, 3, 4}, {1, 3, 1, 1}, {0, 0, 4, 2}, {0, 0, 8, 8}, {3, 0, 2, 8}}) {
      Gitter netz(typ, 8, 8);
      const bool zwischen = typ == 105;
      for (const int ecke : {netz.an(x, y), netz.an(x + k, y), netz.an(x + k, y + l), netz.an(x, y + l)})
        EXPECT_EQ(knoten_ueber_knotenschleife_markieren(zwischen, ecke), 0);
      EXPECT_EQ(knoten_ueber_knotenschleife_markieren(zwischen, netz.an(x, y)), (k + 1) * (l + 1));
      // Each edge inside or on the loop has one middle node. For k = 3 and l = 4 these are 3 * 5 +
      // 4 * 4 = 31, which with 20 corners makes 51 marks; the return value counts the corners
      // alone.
      const int kanten = k * (l + 1) + l * (k + 1);
      EXPECT_EQ(static_cast<int>(markierte().size()), (k + 1) * (l + 1) + (zwischen ? kanten : 0)) << x << y << k << l;
    }
}

TEST_F(Knotenzug, SchleifeWaehltElementeOderSeiten) {
  for (const int auswahl : {SCHLEIFE_ELEMENTE, SCHLEIFE_ELEMENTSEITEN}) {
    Pruefnetz netz;
    netz.wuerfel(112, 4);
    oberflaechen_bestimmen();
    for (const auto& [x, y] : {std::array{1, 1}, {3, 1}, {3, 2}, {1, 2}, {1, 1}}) knotenzug_bestimmen(2, 0, netz.ecke(x, y, 4));
    EXPECT_EQ(knotenschleife_auswerten(auswahl), 2);
    // The loop lies on top of the cube around the cells x = 1 and 2, y = 1, z = 3. The first of
    // them is element 1 + 1 + 4 * 1 + 16 * 3 = 54.
    for (const int e : {54, 55}) EXPECT_EQ(element_markieren(e, 0), auswahl == SCHLEIFE_ELEMENTSEITEN ? 2 : 1);
    EXPECT_EQ(markierte(ELEMENTE), (Liste{54, 55}));
  }
}

TEST_F(Knotenzug, KreuzungenUndRueckwege) {
  // A pick that meets the chain elsewhere than at its start is refused and adds no segment:
  // "crosses" keeps 4 of its 5 picks. Going back by two nodes is still accepted, by three it is
  // not. Closing is more lenient: in the fourth case the last way retraces the stretch from (2, 2)
  // to (0, 2), and only the 3 * 3 nodes of the square count.
  const struct {
    const char* fall;
    std::vector<std::array<int, 2>> ecken;
    int knoten, segmente;  // what the last pick selects, and what it leaves in the journal
  } faelle[] = {
      {"crosses", {{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, 0}}, 0, 4},
      {"goes back by two nodes first", {{0, 1}, {4, 1}, {2, 1}, {2, 3}}, 0, 4},
      {"back by three", {{0, 1}, {4, 1}, {1, 1}}, 0, 2},
      {"runs back along its beginning", {{0, 2}, {2, 2}, {2, 4}, {4, 4}, {4, 2}, {0, 2}}, 9, 0},
      {"there and back encloses nothing", {{0, 2}, {2, 2}, {0, 2}}, 0, 0},
      {"border", {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, 4, 0},
  };
  for (const auto& f : faelle) {
    prepost_schliessen();
    Gitter netz(104, 5, 5);
    int knoten = 0;
    for (const auto& [x, y] : f.ecken) knoten = knoten_ueber_knotenschleife_markieren(0, netz.an(x, y));
    EXPECT_EQ(knoten, f.knoten) << f.fall;
    EXPECT_EQ(prepost_anzahl(), f.segmente) << f.fall;
    EXPECT_EQ(static_cast<int>(markierte().size()), f.knoten) << f.fall;
  }
}

// The way along a fine border is the shortest one, though a coarse face leads there in two steps.
TEST_F(Knotenzug, FeinesNetzAmRand) {
  constexpr int teile = 12;
  Pruefnetz netz;
  // The triangles share a tip at (6, 2). The border measures 12, the two long edges over the tip 2
  // * sqrt(40), about 12.65.
  for (int i = teile; i-- > 0;) netz.element(103, {{4 * i, 0, 0}, {4 * (i + 1), 0, 0}, {2 * teile, 8, 0}});
  oberflaechen_bestimmen();
  knotenzug_bestimmen(2, 0, netz.ecke(0, 0));
  knotenzug_bestimmen(2, 0, netz.ecke(teile, 0));
  EXPECT_EQ(segmente().at(1).size(), static_cast<std::size_t>(teile));
}

// Picks the corners in order and then the first one again. The result may be negative, but its
// amount is still the number of marked nodes.
int schleife_ziehen(Pruefnetz& netz, const std::vector<Ort>& ecken) {
  prepost_schliessen();
  for (const Ort& e : ecken) EXPECT_EQ(knoten_ueber_knotenschleife_markieren(0, netz.ecke(e[0], e[1], e[2])), 0);
  const int knoten = knoten_ueber_knotenschleife_markieren(0, netz.ecke(ecken[0][0], ecken[0][1], ecken[0][2]));
  EXPECT_EQ(prepost_anzahl(), 0);
  EXPECT_EQ(static_cast<int>(markierte().size()), std::abs(knoten));
  return knoten;
}

// Wherever the loop begins, it takes what it encloses: also between stiffeners, where three sheets meet.
TEST_F(Knotenzug, FeldZwischenSteifen) {
  Pruefnetz netz;
  netz.gitter(104, 12, 8);
  for (const int x : {4, 8})
    for (int y = 0; y < 8; ++y) {
      const std::vector<Ort> z = zelle(x, y, 0);
      // These four corners span the side of the cell at constant x, so the stiffener stands on an
      // edge shared by two squares of the plate.
      netz.element(104, {z[0], z[3], z[7], z[4]});
    }
  oberflaechen_bestimmen();
  EXPECT_EQ(schleife_ziehen(netz, {{4, 0, 0}, {8, 0, 0}, {8, 8, 0}, {4, 8, 0}}), 45);
  // Same field as before, but now the first edge lies on a stiffener, where the side to take is
  // less obvious. The 5 * 9 nodes of the plate are expected, none from the upper rim of the
  // stiffeners.
  EXPECT_EQ(schleife_ziehen(netz, {{4, 8, 0}, {4, 0, 0}, {8, 0, 0}, {8, 8, 0}}), 45);
  EXPECT_EQ(schleife_ziehen(netz, {{4, 2, 0}, {8, 2, 0}, {8, 6, 0}, {4, 6, 0}}), 25);
}

// A long side of a bar and its end meet at the first edge of the loop. Round the corner only the larger part can be taken.
TEST_F(Knotenzug, SeiteEinesKoerpers) {
  Pruefnetz netz;
  for (int x = 0; x < 8; ++x)
    for (int i = 0; i < 4; ++i) netz.element(112, zelle(x, i % 2, i / 2));
  oberflaechen_bestimmen();
  EXPECT_EQ(schleife_ziehen(netz, {{0, 0, 2}, {0, 2, 2}, {8, 2, 2}, {8, 0, 2}}), 27);
  EXPECT_EQ(schleife_ziehen(netz, {{0, 0, 2}, {8, 0, 2}, {8, 2, 2}, {0, 2, 2}}), 27);
  // This loop encloses the end of the bar as well as its top, 33 nodes together. Only the top with
  // 9 * 3 is taken, and the minus sign reports that something was left out.
  EXPECT_EQ(schleife_ziehen(netz, {{0, 0, 0}, {0, 2, 0}, {0, 2, 2}, {8, 2, 2}, {8, 0, 2}, {0, 0, 2}}), -27);
}

// Three sheets meet at every edge of the loop.
TEST_F(Knotenzug, SchleifeAnStoessen) {
  Pruefnetz netz;
  netz.gitter(104, 3, 3);
  const std::vector<Ort> z = zelle(1, 1, 0);
  for (const int s : {2, 3, 4, 5}) {
    std::vector<Ort> wand;
    // The corner numbers of a side start at 1, the places of a cell at 0.
    for (const int i : hexaederseiten[s].ecken) wand.push_back(z[i - 1]);
    netz.element(104, wand);
  }
  oberflaechen_bestimmen();
  int knoten = -1;
  for (const auto& [x, y] : {std::array{1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}})
    knoten = knoten_ueber_knotenschleife_markieren(0, netz.ecke(x, y));
  EXPECT_EQ(knoten, 4);
  EXPECT_EQ(prepost_anzahl(), 0);
}
