/*
 * Checks two kinds of shared work arrays: the growing list of plastic states, and the per-node
 * result words whose place follows from each node's first degree of freedom.
 */
#include "model/arbeitsfelder.h"

#include <gtest/gtest.h>

using namespace korvex;

// A float counts exactly only up to 2^24; states beyond it must not overwrite each other.
TEST(Arbeitsfelder, PlastischeZustaendeBeliebigVieler) {
  plastizitaet_definieren();
  plastizitaetsfeld_schreiben(1.5f);
  // The block takes entries 2 to 2^24 + 1, so the next two writes must land on 2^24 + 2 and 2^24 +
  // 3.
  EXPECT_EQ(plastizitaetsblock_anhaengen(1 << 24), 2);
  plastizitaetsfeld_schreiben(2.5f);
  plastizitaetsfeld_schreiben(3.5f);
  EXPECT_EQ(plastizitaet_anzahl(), (1 << 24) + 3);
  EXPECT_EQ(plastizitaetsfeld_lesen()[1], 1.5f);
  EXPECT_EQ(plastizitaetsfeld_lesen()[2], 0.f);
  EXPECT_EQ(plastizitaetsfeld_lesen()[(1 << 24) + 2], 2.5f);
  EXPECT_EQ(plastizitaetsfeld_lesen()[(1 << 24) + 3], 3.5f);
  plastizitaet_definieren();
  EXPECT_EQ(plastizitaet_anzahl(), 0);
}

TEST(Arbeitsfelder, WerteProKnoten) {
  parameter_initialisieren();
  daten_initialisieren();
  const float xyz[3] = {};
  const int breiten[] = {3, 0, 6};
  for (int k = 1, erster = 1; k <= 4; ++k) {
    if (k == 4) {
      zusatzknoten_schreiben(-1, erster);
      break;
    }
    knoten_schreiben(k, xyz);
    *knotenfreiheitsgrad(k) = erster;
    erster += breiten[k - 1];
  }
  grafzeiger_erzeugen(4)[0] = 3;
  EXPECT_EQ(gesamtfreiheitsgrade_lesen(), 9);
  berechnungsgroessen_dimensionieren(4, 9);
  // Four words per degree of freedom: node 1 has 4 - 1 = 3 and takes 12, node 3 has 10 - 4 = 6 and
  // takes 24.
  EXPECT_EQ(knotenberechnungsgroessen(2) - knotenberechnungsgroessen(1), 12);
  EXPECT_EQ(knotenberechnungsgroessen(3), knotenberechnungsgroessen(2));
  knotenberechnungsgroessen(3)[23] = 1;  // the last word
}
