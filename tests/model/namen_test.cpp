/*
 * Checks how gleiche_namen_aendern renames records that stand behind older ones in the same store.
 * The tests write records, note how many there are, append more and pass the earlier count, so
 * that the records above it are the ones to change. Records refer to each other by internal
 * number, so a new name must leave those references and the stored values as they are.
 */
#include "model/namen.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "model/material.h"
#include "model/modellpruefung.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/text.h"

using namespace korvex;

namespace {

int material(std::string_view name, int dichte) {
  const int werte[] = {3, 1, dichte, 0}, ausdehnung[] = {3, 1, 2 * dichte, 0};
  const int m = material_schreiben(name);
  materialwerte_schreiben(MATERIAL_DICHTE, werte);
  materialwerte_schreiben(MATERIAL_AUSDEHNUNG, ausdehnung);
  return m;
}

// A second file brings the names of the first one, in records of every layout.
TEST(Namen, NeueWeichenDenAltenAus) {
  parameter_initialisieren();
  daten_initialisieren();
  const int werte[] = {2, 7, 8};
  const float rampe[] = {0, 0, 1, 1};
  // Word 6 counts the words of the name that follows: two for the five letters of STOSS. The
  // expected STOSS(1) has eight characters and fills the same two words.
  const int kontakt[] = {8, R_KONTAKT_FEST, 1, 1, 0, 0, 2, std::bit_cast<int>(std::array{'S', 'T', 'O', 'S'}), 'S'};
  const auto datei = [&](int dichte) {
    const int m = material("MATERIAL_1", dichte);
    material("MATERIAL_1(1)", dichte + 1);
    property_schreiben("P", PROPERTY_SCHALE, m);
    propertywerte_schreiben(werte);
    const int k = amplitude_schreiben(AMPLITUDE_TABELLE, rampe, "RAMPE");
    const int last[] = {5, R_PUNKTLAST, 0, 1, k, dichte};
    randbedingungen_schreiben(last);
    randbedingungen_schreiben(kontakt);
  };
  datei(10);
  const int materialien = material_anzahl(), properties = property_anzahl(), bedingungen = randbedingungen_anzahl();
  datei(20);
  gleiche_namen_aendern(MATERIALIEN, materialien);
  gleiche_namen_aendern(PROPERTIES, properties);
  gleiche_namen_aendern(RANDBEDINGUNGEN, bedingungen);

  EXPECT_EQ(materialname(2), "MATERIAL_1(1)");
  // Material 3 repeats the name of material 1 but cannot become MATERIAL_1(1), which material 2
  // holds, so it gets the next number. Material 4 repeats material 2 and has its number added
  // behind the whole name.
  EXPECT_EQ(materialname(3), "MATERIAL_1(2)");
  EXPECT_EQ(materialname(4), "MATERIAL_1(1)(1)");
  for (const int m : {3, 4}) {
    // 17 + m is the density given by the second call: 20 for material 3 and 21 for material 4.
    EXPECT_EQ(materialwerte_lesen(m, MATERIAL_DICHTE)[2], 17 + m);
    EXPECT_EQ(materialwerte_lesen(m, MATERIAL_AUSDEHNUNG)[2], 2 * (17 + m));
  }
  EXPECT_EQ(propertyname(2), "P(1)");
  EXPECT_EQ(propertymaterial_lesen(2), 3);
  EXPECT_EQ(propertywerte_lesen(2)[2], 8);
  EXPECT_EQ(amplitudenname(4), "RAMPE(1)");
  // Amplitudes, loads and contacts share one store, three records per call. The second call
  // therefore wrote 4, 5 and 6, and load 5 has to name amplitude 4.
  EXPECT_EQ(randbedingungen_lesen(5)[RW_AMPLITUDE], 4);
  EXPECT_EQ(satzname(randbedingungen_lesen(6) + 6), "STOSS(1)");
  EXPECT_EQ(amplitudenname(1), "RAMPE");
}

// A name is cut where its record ends: with a number behind it, the longest one would be the old one again.
TEST(Namen, LaengsteBleibenVerschieden) {
  parameter_initialisieren();
  daten_initialisieren();
  std::set<std::string_view> namen;
  // The first set keeps the plain name and ten copies need a number, so the last copy is the first
  // whose number has two digits.
  for (int i = 0; i < 11; ++i) {
    knotenset_schreiben(std::string(recordlaenge, 'X'));
    gleiche_namen_aendern(KNOTENSETS, i);
  }
  for (int i = 1; i <= knotenset_anzahl(); ++i) namen.insert(knotensetname(i));
  EXPECT_EQ(namen.size(), 11U);
}

}  // namespace
