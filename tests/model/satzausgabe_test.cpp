/*
 * Checks the text that satz_in_worten makes of a stored record. It resolves internal numbers to
 * the names and outer numbers a user knows, and must still give an answer when a reference or the
 * record itself does not exist.
 */
#include "model/satzausgabe.h"

#include <gtest/gtest.h>

#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"

using namespace korvex;

// The words are for the debugger, where a record may name what is not there.
TEST(Satzausgabe, ConditionsAndElementsAreToldInWords) {
  daten_initialisieren();
  const float xyz[3] = {};
  for (const int nummer : {11, 12}) knoten_schreiben(nummer, xyz);
  knotenset_schreiben("RAND");
  for (const int k : {1, 2}) knotensetknoten_schreiben(k);
  const int stab[] = {E_STAB, 7, 0, 2, 1, 99};
  element_schreiben(stab);
  const float rampe[] = {0, 0, 1, 1};
  amplitude_schreiben(AMPLITUDE_TABELLE, rampe, "RAMPE");
  // A negative target is a node set: -1 is RAND, and -8 does not exist. The 5 is a bit mask, 1 +
  // 4, and prints as directions 13. The amplitude is record 1 of the same store, so these two are
  // 2 and 3.
  const int lager[] = {5, R_VERSCHIEBUNG, -1, 5, 1, float2integer(2.5f)}, last[] = {5, R_PUNKTLAST, -8, 3, 0, 0};
  randbedingungen_schreiben(lager);
  randbedingungen_schreiben(last);

  EXPECT_EQ(satz_in_worten(RANDBEDINGUNGEN, 2),
            "Randbedingung 2: Lagerung, Marke 0\n"
            "  Ziel             Knotenset RAND {11, 12}\n"
            "  Stelle           13\n"
            "  Funktionsverlauf RAMPE\n"
            "  Werte            2.5\n");
  EXPECT_NE(satz_in_worten(RANDBEDINGUNGEN, 3).find("Knotenset 8, das es nicht gibt"), std::string::npos);
  EXPECT_NE(satz_in_worten(ELEMENTE, 1).find("Knoten           11, ?"), std::string::npos);
  EXPECT_EQ(satz_in_worten(RANDBEDINGUNGEN, 4), "Diesen Satz gibt es nicht\n");
}
