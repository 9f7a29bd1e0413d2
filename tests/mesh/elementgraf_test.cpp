/*
 * Checks the node graph that elementgraf_erzeugen() makes from the elements in the global model.
 * The graph is kept in two fields, offsets and neighbours, which gelesener_graf() turns into one
 * list per node. erwarteter_graf() derives the same lists from the elements by plain sets, and the
 * random test compares the two. The fixture empties the model before each test and frees both
 * fields after it.
 */
#include "mesh/elementgraf.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

using Graf = std::vector<std::vector<int>>;

class Elementgraf : public testing::Test {
 protected:
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
  }
  void TearDown() override {
    grafzeiger_loeschen();
    graffeld_loeschen();
  }
};

void element(int typ, const std::vector<int>& knoten) {
  std::vector<int> satz = {typ, 1, 0, static_cast<int>(knoten.size())};
  satz.insert(satz.end(), knoten.begin(), knoten.end());
  element_schreiben(satz.data());
}

// All nodes lie at the origin, since only the connections count here.
void knoten(int anzahl) {
  const float xyz[3] = {};
  for (int i = 1; i <= anzahl; ++i) knoten_schreiben(i, xyz);
}

// zeiger[0] is the number of nodes. The neighbours of node k stand in feld from zeiger[k] up to,
// but not including, zeiger[k + 1], so there is one offset more than there are nodes.
Graf gelesener_graf() {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  Graf graf;
  for (int k = 1; k <= zeiger[0]; ++k) graf.emplace_back(feld + zeiger[k], feld + zeiger[k + 1]);
  return graf;
}

// Each node is its own neighbour, even without an element. The sets sort the numbers and drop
// duplicates, so the graph read must be sorted and free of them too. Elements with a negative type
// add nothing.
Graf erwarteter_graf() {
  std::vector<std::set<int>> mengen(static_cast<std::size_t>(knoten_anzahl()));
  for (int k = 1; k <= knoten_anzahl(); ++k) mengen[static_cast<std::size_t>(k) - 1].insert(k);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* k = elementknoten_lesen(e);
    for (int i = 1; i <= k[0]; ++i)
      if (elementtyp_lesen(e) > 0) mengen[static_cast<std::size_t>(k[i]) - 1].insert(k + 1, k + 1 + k[0]);
  }
  Graf graf;
  for (const auto& menge : mengen) graf.emplace_back(menge.begin(), menge.end());
  return graf;
}

}  // namespace

TEST_F(Elementgraf, ZweiHexaederTeilenVierKnoten) {
  knoten(13);
  element(112, {1, 2, 3, 4, 5, 6, 7, 8});
  element(112, {5, 6, 7, 8, 9, 10, 11, 12});
  ASSERT_EQ(elementgraf_erzeugen(), 0);
  const Graf graf = gelesener_graf();
  for (int k = 1; k <= 13; ++k)
    EXPECT_EQ(graf[static_cast<std::size_t>(k) - 1].size(), k == 13 ? 1u : k >= 5 && k <= 8 ? 12u : 8u) << k;
  EXPECT_EQ(graffeld_lesen()[0], laufzustand.felder.graffeld.anzahl);  // no word to spare
}

TEST_F(Elementgraf, ZufaelligeNetzeMitAbgeschaltetenElementen) {
  std::mt19937 zufall(1);
  for (int lauf = 0; lauf < 50; ++lauf) {
    daten_initialisieren();
    // May be 0, which tests the empty mesh; the loop below then never runs, so nothing is taken
    // modulo 0.
    const int n = static_cast<int>(zufall() % 60);
    knoten(n);
    for (int i = 0; i < n; ++i) {
      const int typ = elementgestalten[1 + zufall() % (std::size(elementgestalten) - 1)].typ;
      std::vector<int> k(static_cast<std::size_t>(elementgestalt(typ).knoten));
      // A node may be drawn twice for one element, and must still appear once in the graph.
      for (int& x : k) x = 1 + static_cast<int>(zufall() % static_cast<unsigned>(n));
      element(zufall() % 5 ? typ : -typ, k);
    }
    ASSERT_EQ(elementgraf_erzeugen(), 0);
    ASSERT_EQ(gelesener_graf(), erwarteter_graf());
  }
}

// With errors counted beforehand, their number is returned and no offsets are made.
TEST_F(Elementgraf, MitFehlernEntstehtKeiner) {
  knoten(3);
  parameter_schreiben(P_FEHLER, 2);
  EXPECT_EQ(elementgraf_erzeugen(), 2);
  EXPECT_EQ(grafzeiger_lesen(), nullptr);
}
