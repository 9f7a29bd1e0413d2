/*
 * Checks the stores that hold the model as runs of int words: growth, record layouts, marks,
 * names, replacing and deleting, and the fields kept beside them. Word 0 of a store counts the
 * words in use, and pointers give the start of each record. Since a store may move when it grows,
 * pointers into it do not outlast an append; the helpers therefore copy words into lists before
 * comparing. The fixture resets parameters, data and journal before each test, while the window
 * table at the end is tested without it.
 */
#include "model/speicher.h"

#include <gtest/gtest.h>

#include "model/anforderung.h"
#include "model/element.h"
#include "model/fensternummern.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

class Speicher : public testing::Test {
 protected:
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
    prepost_definieren();
  }
};

// A copy of the whole record, beginning with its mark word.
Liste satz(Speicherart art, int i) {
  const std::span<int> woerter = satzwoerter(speicher[art], i);
  return {woerter.begin(), woerter.end()};
}

// For fields whose first word counts the words behind it; the count is kept in the copy.
Liste zaehlliste(const int* feld) { return {feld, feld + feld[0] + 1}; }

int knoten(int nummer, float x = 0) {
  const float xyz[] = {x, 0, 0};
  return knoten_schreiben(nummer, xyz);
}

// The buffer starts with a text of its own, so a reader that leaves it untouched can be told from
// one that writes an empty name.
std::string text(auto lesen, int i) {
  char puffer[recordpuffer] = "Rest von vorher";
  lesen(i, puffer);
  return puffer;
}

// Over several blocks, so that growing keeps what was there.
TEST_F(Speicher, WaechstOhneEtwasZuVerlieren) {
#ifdef KORVEX_PRUEFBAU
  // Fewer nodes, because in this build each append moves the whole field and the time grows with
  // the square of the number.
  constexpr int anzahl = 20000;
#else
  constexpr int anzahl = 350001;
#endif
  for (int i = 1; i <= anzahl; ++i) ASSERT_EQ(knoten(7 * i, static_cast<float>(i)), i);
  // A node takes ten words. Its outer number is 7 * i so that it cannot be mistaken for the index.
  ASSERT_EQ(knotenfeld[0], 10 * anzahl);
  for (int i = 1; i <= anzahl; ++i) {
    ASSERT_EQ(knotennummer_lesen(i), 7 * i);
    ASSERT_EQ(knotenkoordinaten(i)[0], static_cast<float>(i));
  }
}

#ifdef KORVEX_PRUEFBAU
TEST_F(Speicher, JedesAnhaengenVerschiebtDasFeld) {
  knoten(1);
  for (int i = 2; i < 50; ++i) {
    // Moving the field at each append makes a pointer kept too long show up at once, not only when
    // a block happens to be full.
    const int* vorher = knotenfeld;
    knoten(i);
    ASSERT_NE(vorher, knotenfeld);
  }
}
#endif

#ifdef KORVEX_PRUEFBAU
TEST_F(Speicher, WortEinesLaufsIstKeinesDerBearbeitung) {
  const int k = knoten(1);
  *knotenfreiheitsgrad(k) = 1;
  EXPECT_DEATH(element_am_knoten(k), "the words hold what a run needs");
  wortsinn_freigeben();
  element_am_knoten(k);
  EXPECT_DEATH(knotenphysik_schreiben(k, STRUKTURKNOTEN), "the words hold what the editor needs");
}
#endif

TEST_F(Speicher, EinSatzLaesstSichAusDemSpeicherSelbstAnhaengen) {
  const int last[] = {5, R_PUNKTLAST, 1, 3, 0, 99};
  randbedingungen_schreiben(last);
  // The source lies in the store that is being extended. If growing released the old words before
  // copying the record, the new one would hold garbage.
  for (int i = 1; i < 3000; ++i) randbedingungen_schreiben(randbedingungen_lesen(i));
  EXPECT_EQ(satz(RANDBEDINGUNGEN, 3000), satz(RANDBEDINGUNGEN, 1));
}

TEST_F(Speicher, Satzformen) {
  knoten(4711);
  const int element[] = {102, 17, 3, 2, 1, 1}, mpc[] = {MPC_RBE2, 63, 4, 18, 2, 1, 5}, werte[] = {2, 8, 9},
            system[10] = {9, 1, 2, 3, 4, 5, 6, 7, 8, 9}, gleich[] = {2, 105, 11}, kurve[] = {2, GEOMETRIE_KURVE, 1};
  element_schreiben(element);
  mpc_schreiben(mpc);
  mpcnamen_schreiben("M", "FLAECHE");
  koordinatensystem_schreiben("KS", system);
  material_schreiben("STAHL");
  materialwerte_schreiben(2, werte);
  materialwerte_schreiben(7, werte);
  property_schreiben("P", PROPERTY_SOLID, 1);
  propertywerte_schreiben(werte);
  knotenset_schreiben("ABCDE");
  knotensetknoten_schreiben(1);
  kopplungen_schreiben(gleich);
  geometrie_schreiben(kurve);

  // Names are packed four characters to a word and padded with zeros, so on a little-endian
  // machine a single letter is equal to its character code.
  const auto wort = [](const char* vier) { return *reinterpret_cast<const int*>(vier); };
  EXPECT_EQ(satz(KNOTEN, 1), (Liste{0, 4711, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(satz(ELEMENTE, 1), (Liste{0, 102, 17, 3, 0, 0, 2, 1, 1}));
  // Offsets count from the mark word as 0: 11 leads to the name and 13 to the surface name, each
  // beginning with its number of words.
  EXPECT_EQ(satz(MPCS, 1), (Liste{0, 1, 63, 4, 0, 11, 13, 18, 2, 1, 5, 1, 'M', 2, wort("FLAE"), wort("CHE")}));
  EXPECT_EQ(satz(KOORDINATENSYSTEME, 1), (Liste{0, 12, 9, 1, 2, 3, 4, 5, 6, 7, 8, 9, 1, wort("KS\0")}));
  // Word 1 is the offset of the name, and kind p has its offset in word p + 1: kind 2 finds 12 in
  // word 3, kind 7 finds 15 in word 8. An offset of 0 means no values, and reading such a kind
  // gives a null pointer.
  EXPECT_EQ(satz(MATERIALIEN, 1), (Liste{0, 9, 0, 12, 0, 0, 0, 0, 15, 2, wort("STAH"), 'L', 2, 8, 9, 2, 8, 9}));
  EXPECT_EQ(satz(PROPERTIES, 1), (Liste{0, 8, 50301, 1, 0, 10, 0, 0, 1, 'P', 2, 8, 9}));
  // Word 1 leads to the member count at 6. The 0 before it is the display word, which follows the
  // name.
  EXPECT_EQ(satz(KNOTENSETS, 1), (Liste{0, 6, 2, wort("ABCD"), 'E', 0, 1, 1}));
  EXPECT_EQ(satz(KOPPLUNGEN, 1), (Liste{0, 2, 105, 11}));
  EXPECT_EQ(satz(GEOMETRIEN, 1), (Liste{0, 0, 2, 2, 1}));
  EXPECT_EQ(materialwerte_lesen(1, 1), nullptr);
  EXPECT_EQ(zaehlliste(materialwerte_lesen(1, 7)), (Liste{2, 8, 9}));
}

TEST_F(Speicher, Markieren) {
  knoten(1);
  // Flags are joined bit by bit, 1 and 4 to 5, and a repeated 4 changes nothing. Flag 0 only reads
  // the mark; a negative one clears it.
  for (const int flag : {1, 4, 4}) EXPECT_EQ(knoten_markieren(1, flag), 0);
  EXPECT_EQ(knoten_markieren(1, 0), 5);
  knoten_markieren(1, -7);
  EXPECT_EQ(knoten_markieren(1, 0), 0);
}

TEST_F(Speicher, NamenSindGenau) {
  const int system[10] = {9};
  const std::string lang(300, 'L');
  for (const char* name : {"CSYS-A", "CSYS", "Csys"}) {
    koordinatensystem_schreiben(name, system);
    material_schreiben(name);
    property_schreiben(name, PROPERTY_SOLID, 0);
    elementset_schreiben(name);
  }
  knotenset_schreiben(lang);
  for (auto* bestimmen : {koordinatensystemnummer_genau_bestimmen, materialnummer_bestimmen, propertynummer_bestimmen,
                          elementsetnummer_bestimmen}) {
    EXPECT_EQ(bestimmen("CSYS"), 2);
    EXPECT_EQ(bestimmen("CSY"), 0);
    EXPECT_EQ(bestimmen(""), 0);
  }
  // Here the first name that begins with the text wins, so CSYS finds CSYS-A. Upper and lower case
  // still differ.
  EXPECT_EQ(koordinatensystemnummer_bestimmen("CSYS"), 1);  // the beginning is enough
  EXPECT_EQ(koordinatensystemnummer_bestimmen("Cs"), 3);
  EXPECT_EQ(koordinatensystemnummer_bestimmen(""), 1);
  EXPECT_EQ(text(propertyname_lesen, 3), "Csys");
  EXPECT_EQ(text(knotensetname_lesen, 1), lang.substr(0, 256));
  knotenset_darstellung_einausblenden(1, 1);
  EXPECT_EQ(text(knotensetname_lesen, 1), lang.substr(0, 256));
  EXPECT_TRUE(knotenset_darstellen(1));
}

TEST_F(Speicher, MpcOhneNamenHeissenNachDemFuehrungsknoten) {
  knoten(1), knoten(815);
  // The lead node is internal number 2, and the name is formed from its outer number 815.
  const int mpc[] = {MPC_RBE3, 7, 0, 1, 4, 2, 0, 1, 0};
  mpc_schreiben(mpc);
  char name[recordpuffer], flaeche[recordpuffer];
  mpcnamen_lesen(1, name, flaeche);
  EXPECT_STREQ(name, "CONSTRAINT_815");
  EXPECT_STREQ(flaeche, "SURFACE_815");
}

TEST_F(Speicher, SetmitgliederErsetzenLaesstAllesAndereStehen) {
  for (const char* name : {"A", "B", "C"}) {
    knotenset_schreiben(name);
    for (const int k : {1, 2, 3}) knotensetknoten_schreiben(k);
  }
  knotensetdarstellung_schreiben(2, SET_SICHTBAR);
  // Empty, shorter, longer and repeated members: the sets behind B have to shift each time and
  // their pointers with them.
  const Liste faelle[] = {{}, {9}, {5, 6, 7, 8, 9, 10, 11}, {4, 4, 4}};
  for (const Liste& mitglieder : faelle) {
    knotensetknoten_ersetzen(2, mitglieder);
    EXPECT_EQ(Liste(knotensetknoten_lesen(2) + 1, knotensetknoten_lesen(2) + 1 + knotensetknoten_lesen(2)[0]), mitglieder);
    EXPECT_EQ(knotensetdarstellung_lesen(2), SET_SICHTBAR);
    for (const int anderer : {1, 3}) EXPECT_EQ(zaehlliste(knotensetknoten_lesen(anderer)), (Liste{3, 1, 2, 3}));
    EXPECT_EQ(knotensetnummer_bestimmen("C"), 3);
  }
  knotensetknoten_ersetzen(2, {knotensetknoten_lesen(1) + 1, 3});  // words of the same store
  EXPECT_EQ(zaehlliste(knotensetknoten_lesen(2)), (Liste{3, 1, 2, 3}));
}

TEST_F(Speicher, AeltereSetsBekommenEinDarstellungswort) {
  for (int i = 1; i <= 3; ++i)
    for (const int wort : {0, 4, 1, 'A' + i, 2, 10 * i, 11 * i}) {  // mark, offset, name, members
      // Only the mark word is 0 in this list, so a 0 tells where a record starts.
      if (wort == 0) elementsetzeiger_schreiben(elementsetfeld[0] + 1);
      elementsetfeld_schreiben(wort);
    }
  elementset_darstellung_einausblenden(2, 1);
  for (int lauf = 0; lauf < 2; ++lauf) {  // the second run finds nothing to do
    elementset_version_fuer_tolvare_anpassen();
    // The offset grows from 4 to 5 for the inserted 0. The minus on the name length is the display
    // switch and has to survive.
    EXPECT_EQ(satz(ELEMENTSETS, 2), (Liste{0, 5, -1, 'C', 0, 2, 20, 22}));
    EXPECT_EQ(satz(ELEMENTSETS, 3), (Liste{0, 5, 1, 'D', 0, 2, 30, 33}));
    // Each set has grown from seven words to eight, so the third starts at 1 + 2 * 8.
    EXPECT_EQ(elementsetzeiger[3], 17);
  }
}

TEST_F(Speicher, ElementartenAmKnoten) {
  struct {
    int typ, arten;
  } faelle[] = {{203, 1}, {204, 1}, {191, 1}, {101, 4}, {212, 2}, {193, 2}, {102, 4}, {199, 0}, {-104, 0}};
  for (int i = 0; i < 9; ++i) {
    // All twenty node words hold i + 1, so each type is seen alone at its own node. The kinds are
    // bits: node 1 has 1 and later gets 2 from the solid, which makes 3.
    Liste satz(24, i + 1);
    satz[0] = faelle[i].typ, satz[3] = 20;
    element_schreiben(satz.data());
  }
  for (int i = 0; i < 9; ++i) EXPECT_EQ(knotentyp_bestimmen(i + 1), faelle[i].arten) << faelle[i].typ;
  const int solid[] = {106, 10, 0, 4, 1, 21, 22, 23};
  element_schreiben(solid);
  EXPECT_EQ(knotentyp_bestimmen(1), 3);
}

TEST_F(Speicher, PartnerwerteWandernMitIhrenSaetzen) {
  for (int i = 1; i <= 3; ++i) {
    knoten(i);
    const int satz[] = {199, i, 0, 1, i};
    element_schreiben(satz);
  }
  element_tolvaredarstellung_einausblenden(3, 10);
  element_tolvaredarstellung_einausblenden(2, 11);  // no class
  *element_materialwinkel(3) = 45;
  knoten_tolvaredarstellung_einausblenden(3, 7);
  const float ebene[] = {1, 0, 0, 5};
  EXPECT_EQ(spiegelknoten_lesen(1), 0);
  spiegelknotenfeld_definieren(1, ebene);
  spiegelknoten_zuweisen(2, 3);
  // Element 1 goes before node 1, so that no element refers to the node when it is deleted.
  // Everything behind moves down by one.
  element_markieren(1, GEWAEHLT);
  markierte_elemente_und_mpc_loeschen();
  knoten_markieren(1, GEWAEHLT);
  markierte_knoten_loeschen();

  EXPECT_EQ(element_tolvaredarstellen(2), 10);
  EXPECT_EQ(element_tolvaredarstellen(1), 0);
  EXPECT_EQ(*element_materialwinkel(2), 45);
  EXPECT_EQ(knoten_tolvaredarstellen(2), 7);
  // Both sides shift: the entry of node 2 now belongs to node 1, and its partner 3 has become 2.
  EXPECT_EQ(spiegelknoten_lesen(1), 2);
  EXPECT_EQ(spiegelwerte_lesen()[3], 5);
}

TEST_F(Speicher, Tagebuch) {
  // A key opens an entry; key 0 adds a value to the open one.
  const auto eintragen = [](int key, const Liste& werte) {
    prepost_eintrag(key, 0);
    for (const int wert : werte) prepost_eintrag(0, wert);
  };
  letzter_preposteintrag_loeschen();  // nothing there
  eintragen(1, {7, 8}), eintragen(2, {9}), eintragen(3, {});
  preposteintrag_loeschen(1);
  letzter_preposteintrag_loeschen();
  ASSERT_EQ(prepost_anzahl(), 1);
  EXPECT_EQ(prepostkey(1), 2);
  // Three words in use, then key 2, one value and the 9. Entry 2 has moved to the front of the
  // field.
  EXPECT_EQ(Liste(prepostfeld, prepostfeld + 4), (Liste{3, 2, 1, 9}));
  EXPECT_EQ(prepostzeiger[1], 1);
  for (int i = 0; i < 1200; ++i) eintragen(5, {i});
  prepost_schliessen();
  EXPECT_EQ(prepost_anzahl(), 0);
  eintragen(500, {7, 8});
  EXPECT_EQ(Liste(prepost_lesen(1), prepost_lesen(1) + 4), (Liste{500, 2, 7, 8}));
}

TEST_F(Speicher, BauteileUndFlaechen) {
  const int kurve[] = {6, GEOMETRIE_KURVE, 4, 0, 5, 0, 99}, bauteil[] = {9, GEOMETRIE_BAUTEIL, 4, 5, 7, 1, 'R', 0, 12, 0};
  geometrie_schreiben(kurve);
  geometrie_schreiben(bauteil);
  EXPECT_EQ(maximale_geometrienummer_bestimmen(), 99);
  EXPECT_EQ(bauteilnummer_bestimmen("R"), 4);
  EXPECT_EQ(bauteilnummer_bestimmen(""), 0);
  EXPECT_EQ(geometrienummer_des_bauteils_bestimmen(4, ""), 2);
  EXPECT_EQ(text(geometriename_lesen, 1), "");
  EXPECT_EQ(text(bauteilname_lesen, 4), "R");
  // Components are found by their own number, 4, not by their place in the store; an unknown
  // number leaves the buffer alone.
  EXPECT_EQ(text(bauteilname_lesen, 5), "Rest von vorher");
  geometrie_markieren(1, GEWAEHLT);
  markierte_geometrien_loeschen();
  EXPECT_EQ(geometrietyp_lesen(1), GEOMETRIE_BAUTEIL);

  oberflaechenfeld_definieren(2);
  oberflaechen_schreiben(2, {5, 107, {1, 2, 3, 0}});
  // The count comes first, then six words per face, so face 2 starts at word 7. Face 1 was never
  // written and reads as zeros.
  EXPECT_EQ(Liste(oberflaechenfeld, oberflaechenfeld + 13), (Liste{2, 0, 0, 0, 0, 0, 0, 5, 107, 1, 2, 3, 0}));
}

TEST(Fensternummern, ZehnFensterUndKeinElftes) {
  for (int i = 1; i <= 10; ++i) EXPECT_EQ(handle_fensternummer_zuordnen(1000 + i), i);
  EXPECT_EQ(handle_fensternummer_zuordnen(2000), 0);
  EXPECT_EQ(handle_fensternummer_zuordnen(1004), 4);
  // Numbers 10 and 4 become free. The highest window left, 9, is active, and the next new handle
  // takes 4, the lowest free number.
  handle_loeschen(1010), handle_loeschen(1004);
  EXPECT_EQ(aktives_fenster_lesen(), 9);
  EXPECT_EQ(aktiver_handle_lesen(), 1009);
  EXPECT_EQ(handle_fensternummer_zuordnen(2000), 4);
  // Handles 1004 and 1010 are already gone, and deleting them again must do no harm.
  for (int i = 1; i <= 10; ++i) handle_loeschen(1000 + i);
  handle_loeschen(2000);
  EXPECT_EQ(aktives_fenster_lesen(), 0);
}

}  // namespace
