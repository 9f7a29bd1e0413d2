/*
 * Builds a tiny global model of four nodes, two of them tied to the third by equations, and checks
 * which contact places between node pairs are reported as rigid. The model, its couplings and the
 * contact places are global state, so they are set up in that order before the query.
 */
#include "contactforces/kontaktwege.h"

#include <gtest/gtest.h>

#include <vector>

#include "couplings/kopplungen.h"
#include "elements/modell.h"
#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"
#include "model/randbedingung.h"

using namespace korvex;

// Two nodes hang on a third one, the second by a little less than the first. What presses these two apart does next to nothing.
TEST(Kontaktwege, KeineKraftOeffnetWasZusammenhaengt) {
  modell_beginnen();
  int erster = 1;
  for (int k = 1; k <= 4; ++k) {
    knoten(k, 0, 0);
    knotenphysik_schreiben(k, STRUKTURKNOTEN);
    *knotenfreiheitsgrad(k) = erster;
    // Three degrees of freedom per node, counted from 1: the nodes start at 1, 4, 7 and 10, and 13
    // is left over.
    erster += 3;
  }
  zusatzknoten_schreiben(-1, erster);
  berechnungsgroessen_dimensionieren(1, erster - 1);
  for (const auto& [k, anteil] : {std::pair(1, 1.f), std::pair(2, 0.9999f)}) {
    // The leading 7 counts the entries after it. The equation reads u(k) - anteil * u(3) = 0 in
    // direction 3.
    const int satz[] = {7, R_GLEICHUNG, k, 3, float2integer(1), 3, 3, float2integer(-anteil)};
    randbedingungen_schreiben(satz);
  }
  kopplungen_erzeugen();
  grafzeiger_erzeugen(knoten_anzahl() + 1)[0] = knoten_anzahl();
  ASSERT_EQ(kopplungs_anzahl(), 2);
  const auto zwischen = [](int a, int b) {
    return Kontaktstelle{.satz = 1,
                         .paar = 0,
                         .flaeche = 0,
                         .richtung = {{ersterknotenfreiheitsgrad(a) + 2, 1.}, {ersterknotenfreiheitsgrad(b) + 2, -1.}}};
  };
  // Put in terms of node 3, the pair 1 and 2 keeps only 1 - 0.9999 = 0.0001 of a unit force, and
  // so does 3 and 2. Node 4 is in no equation, so pairs with it keep their full share and count as
  // movable.
  laufzustand.kontakt.stellen = {zwischen(1, 2), zwischen(1, 4), zwischen(3, 2), zwischen(3, 4)};
  EXPECT_EQ(starre_bestimmen(einzelkraefte_bestimmen({0, 1, 2, 3}), {2, 2, 2, 2}, std::vector<double>(erster, 1.)),
            (std::vector<char>{1, 0, 1, 0}));
  laufzustand.kontakt = {};
  grafzeiger_loeschen();
}
