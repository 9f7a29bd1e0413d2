/*
 * Checks the map from outer node numbers to internal indices, and the search for free numbers. The
 * map is filled from the stored nodes by knotennummern_anlegen and emptied by
 * nummernkarten_loeschen; in between it answers single lookups and visits ranges in ascending
 * order of number.
 */
#include "model/nummernkarte.h"

#include <gtest/gtest.h>

#include <climits>

#include "model/pruefnetz.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

// The bounds are long long, so a range may begin beyond INT_MAX; it is then empty.
Liste bereich(long long von, long long bis, int schritt = 1) {
  Liste liste;
  nummern_besuchen(interne_knotennummer, von, bis, schritt, [&](int index) { liste.push_back(index); });
  return liste;
}

}  // namespace

// From one end of the ints to the other, and around the ends of pages.
TEST(Nummernkarte, NummernUndBereiche) {
  const Pruefnetz netz;
  const float ort[3] = {};
  for (const int nummer : {7, 3, 4095, 4096, 5000, 7, 100'000'000, INT_MAX, 0, -5}) knoten_schreiben(nummer, ort);
  knotennummern_anlegen(2);
  const struct {
    // The index is the place in the order of writing. Number 7 was written first and sixth, and
    // the later node wins; 0 and negative numbers are not found even though such nodes exist.
    int nummer, index;
  } faelle[] = {{3, 2}, {7, 6}, {4095, 3}, {4096, 4}, {100'000'000, 7}, {INT_MAX, 8}, {4, 0}, {0, 0}, {-5, 0}, {INT_MIN, 0}};
  for (const auto& [nummer, index] : faelle) EXPECT_EQ(interne_knotennummer[nummer], index) << nummer;

  EXPECT_EQ(bereich(INT_MIN, INT_MAX), (Liste{2, 6, 3, 4, 5, 7, 8}));
  EXPECT_EQ(bereich(7, 4096), (Liste{6, 3, 4}));
  // Steps of 4 from 7 reach 4095 = 7 + 4 * 1022 but pass over 4096.
  EXPECT_EQ(bereich(7, 4096, 4), (Liste{6, 3}));
  EXPECT_EQ(bereich(4096, 4095), Liste{});
  EXPECT_EQ(bereich(INT_MAX + 1LL, INT_MAX), Liste{});
  nummernkarten_loeschen();
  EXPECT_EQ(interne_knotennummer[3], 0);
  EXPECT_EQ(bereich(1, 9), Liste{});
}

TEST(Nummernkarte, FreieNummern) {
  const struct {
    int erste;
    std::size_t anzahl;
    Liste vergebene, freie;
  } faelle[] = {{10, 3, {11, 12, 9, 15}, {10, 13, 14}},
                {1, 2, {}, {1, 2}},
                {1, 1, {3, 1, 2}, {4}},
                {INT_MAX - 1, 2, {5}, {INT_MAX - 1, INT_MAX}},
                {INT_MAX - 1, 2, {INT_MAX}, {}}};
  // Taken numbers may come unsorted and lie below the start. If too few are left up to INT_MAX,
  // the result is empty, not a shorter list.
  for (const auto& f : faelle) EXPECT_EQ(freie_nummern(f.erste, f.anzahl, f.vergebene), f.freie) << f.erste;
}
