/*
 * Checks that renumbering nodes and sorting couplings carry along whatever refers to them by
 * internal number: elements, sets, temperatures, couplings and contacts. The fixture builds nodes
 * with their first degrees of freedom, umordnen marks each node with a number and then lets
 * knotennummern_zuweisen act on the marks, and woerter copies a whole store for comparison word by
 * word. The last test is about the chained, sorted lists of the Schur field, which are built and
 * freed apart from the model.
 */
#include "model/nummerierung.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "model/sets.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

class Nummerierung : public testing::Test {
 protected:
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
  }

  // n nodes 1 to n, node i with freiheitsgrade(i) degrees of freedom.
  void knoten(int n, auto freiheitsgrade) {
    // Each node stores the number of its first degree of freedom, so its own count is the
    // difference to the next node. With one each, three nodes hold 1, 2 and 3.
    int erster = 1;
    for (int i = 1; i <= n; ++i) {
      const float xyz[] = {static_cast<float>(i), 0, 0};
      knoten_schreiben(i, xyz);
      *knotenfreiheitsgrad(i) = erster;
      erster += freiheitsgrade(i);
    }
    // The entry behind the last node holds the first number after all degrees of freedom; without
    // it the last node would have no end. For three nodes with one each it is 4.
    zusatzknoten_schreiben(-1, erster);
  }

  // neu needs an entry for each node. Marks are collected bit by bit, so they must be zero before
  // this call or the old ones would mix with the new numbers.
  void umordnen(const Liste& neu) {
    for (int i = 1; i <= knoten_anzahl(); ++i) knoten_markieren(i, neu[i - 1]);
    knotennummern_zuweisen();
  }

  // Word 0 counts the words behind it, hence the + 1. The result is a copy, which stays valid when
  // the store changes or moves.
  static Liste woerter(Speicherart art) {
    const Wortfeld& feld = speicher[art].feld;
    return {feld.woerter, feld.woerter + feld.woerter[0] + 1};
  }
};

TEST_F(Nummerierung, DreiKnotenUmgedreht) {
  knoten(3, [](int) { return 1; });
  const int dreieck[] = {103, 1, 0, 3, 1, 2, 3}, kopplung[] = {9, 1, 21, 0, 13, 1, 31, 2, 32, 3};
  element_schreiben(dreieck);
  kopplungen_schreiben(kopplung);
  umordnen({3, 2, 1});
  EXPECT_EQ(Liste({knotennummer_lesen(1), knotennummer_lesen(2), knotennummer_lesen(3)}), (Liste{3, 2, 1}));
  EXPECT_EQ(Liste({knotenfreiheitsgrad(1)[0], knotenfreiheitsgrad(3)[0], knotenfreiheitsgrad(4)[0]}), (Liste{1, 3, 4}));
  EXPECT_EQ(Liste(elementknoten_lesen(1), elementknoten_lesen(1) + 4), (Liste{3, 3, 2, 1}));
  // A term is 10 * node + direction, followed by its factor. Node 1 becomes 3, so 13 with factor 1
  // turns into 33, while 31 and 32 turn into 11 and 12. The terms are then put in ascending order
  // with their factors; the leading 21 belongs to node 2 and stays.
  EXPECT_EQ(Liste(kopplungen_lesen(1), kopplungen_lesen(1) + 10), (Liste{9, 1, 21, 0, 11, 2, 12, 3, 33, 1}));
}

TEST_F(Nummerierung, HinUndZurueckAendertKeinWort) {
  constexpr int anzahl = 500;
  std::mt19937 zufall(7);
  knoten(anzahl, [](int i) { return i % 7; });
  const auto irgendeiner = [&] { return std::uniform_int_distribution(1, anzahl)(zufall); };
  knotenset_schreiben("SET");
  for (int i = 1; i <= 300; ++i) {
    const int element[] = {104, i, 0, 4, irgendeiner(), irgendeiner(), irgendeiner(), irgendeiner()};
    element_schreiben(element);
    knotensetknoten_schreiben(irgendeiner());
    // b is above a, so 10 * a + 2 is below 10 * b + 1 and the terms start in ascending order.
    // Renumbering sorts them, so an unsorted record would not come back word for word.
    const int a = 1 + irgendeiner() / 2, b = a + 1;
    const int kopplung[] = {7, 105, 10 * irgendeiner() + 1, 0, 10 * a + 2, 1, 10 * b + 1, 2};
    kopplungen_schreiben(kopplung);
  }
  temperatur_dimensionieren(anzahl);
  // Each temperature equals the number of its node, which shows after the shuffle whether both
  // moved together.
  for (int i = 1; i <= anzahl; ++i) *knotentemperatur(i) = static_cast<float>(i);
  parameter_schreiben(P_TEMPERATUR_DEFINIERT, 1);

  const Liste vorher[] = {woerter(KNOTEN), woerter(ELEMENTE), woerter(KNOTENSETS), woerter(KOPPLUNGEN)};
  Liste hin(anzahl), zurueck(anzahl);
  std::iota(hin.begin(), hin.end(), 1);
  std::ranges::shuffle(hin, zufall);
  // The inverse permutation: if hin sends 5 to 8, zurueck sends 8 to 5.
  for (int i = 1; i <= anzahl; ++i) zurueck[hin[i - 1] - 1] = i;
  umordnen(hin);
  for (int i = 1; i <= anzahl; ++i) ASSERT_EQ(*knotentemperatur(i), static_cast<float>(knotennummer_lesen(i)));
  // Without a change here, the comparisons after the way back would prove nothing.
  EXPECT_NE(woerter(KNOTEN), vorher[0]);
  umordnen(zurueck);
  EXPECT_EQ(woerter(KNOTEN), vorher[0]);
  EXPECT_EQ(woerter(ELEMENTE), vorher[1]);
  EXPECT_EQ(woerter(KNOTENSETS), vorher[2]);
  EXPECT_EQ(woerter(KOPPLUNGEN), vorher[3]);
  temperaturen_loeschen();
}

TEST_F(Nummerierung, KopplungenSortierenNimmtDieKontakteMit) {
  for (const int k : {11, 21, 31}) {
    const int kopplung[] = {3, 105, k, 0};
    kopplungen_schreiben(kopplung);
  }
  const int kontakt[] = {16, R_KONTAKT_KLEINES_GLEITEN, 1, 1, 0, 14, 5, 1, 3, 0, 6, 1, 0, 0, 83, 0, 0};
  randbedingungen_schreiben(kontakt);
  // The mark names the old coupling that is to stand at this place: place 1 takes old 3, place 2
  // old 1, place 3 old 2. A contact that pointed to 3 must then point to 1, and a 0 stays 0.
  for (const auto& [kopplung, marke] : {std::pair{1, 3}, {2, 1}, {3, 2}}) kopplungen_markieren(kopplung, marke);
  kopplungen_sortieren();
  EXPECT_EQ(Liste({kopplungen_lesen(1)[2], kopplungen_lesen(2)[2], kopplungen_lesen(3)[2]}), (Liste{31, 11, 21}));
  EXPECT_EQ(kopplungen_markieren(1, 0), 0);
  EXPECT_EQ(randbedingungen_lesen(1)[8], 1);
  EXPECT_EQ(randbedingungen_lesen(1)[12], 0);
}

TEST_F(Nummerierung, SchurlistenSindGeordnet) {
  schurzeiger_erzeugen(3);
  schurfeld_erzeugen(4);
  // An entry is a key and the place of the next entry. Place 0 ends a chain, which works because
  // word 0 of the field is its counter and no entry can start there.
  const auto kette = [](int zeile) {
    Liste keys;
    for (int stelle = schurzeiger_lesen()[zeile]; stelle; stelle = schurfeld_lesen()[stelle + 1])
      keys.push_back(schurfeld_lesen()[stelle]);
    return keys;
  };
  for (const int key : {5, 2, 9, 7, 5}) schureintrag_schreiben(2, key);
  schureintrag_schreiben(3, 1);
  EXPECT_EQ(kette(2), (Liste{2, 5, 7, 9}));
  EXPECT_EQ(kette(3), (Liste{1}));
  EXPECT_EQ(kette(1), Liste{});
  // Five entries of two words each: the second 5 in row 2 was not stored again.
  EXPECT_EQ(schurfeld_lesen()[0], 10);
  schurzeiger_loeschen();
  schurfeld_loeschen();
  EXPECT_EQ(schurzeiger_lesen(), nullptr);
}

}  // namespace
