/*
 * Writes results of small cube rows to a result file and to printed tables, and compares both with
 * numbers worked out by hand. A test builds the model, completes it, places its requests and then
 * writes one or more steps. Where stresses are checked, the displacements are set directly, so the
 * expected values follow from strain times E. Model, parameters and node values are reached
 * through free functions and are shared state, so they have to be set before the step that uses
 * them is written.
 */
#include "results/ergebnisausgabe.h"

#include <gtest/gtest.h>

#include <cmath>

#include "ausgabe.h"
#include "model/sets.h"
#include "platform/faeden.h"
#include "results/elementergebnisse.h"
#include "results/knotenspannungen.h"

using namespace korvex;

namespace {

// Their product is the 210 expected as stress in x.
constexpr float E = 210000, dehnung = 1e-3f;
constexpr int u_bit = 1 << KG_VERSCHIEBUNG, ns_bit = 1 << KG_SPANNUNG;

// The zero behind E means no transverse contraction: a pull in x leaves y and z without stress.
int solidsection() { return section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, {1, E, 0, keine_temperatur}}})); }

// Every node moves by 0.001 x in x: all elements carry 210 in x.
void ziehen() {
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenberechnungsgroessen(k)[0] = dehnung * knotenkoordinaten(k)[0];
}

// A row of unit cubes along x; external numbers run against the order of the store.
void quaderreihe(int anzahl) {
  const int p = solidsection();
  // Four corners per x, going round the square: (0,0), (1,0), (1,1), (0,1). Corner i at x is node
  // 4x + i + 1 in the store and gets the number 9000 - 4x - i. With two cubes the twelfth and last
  // node is therefore 8989.
  for (int x = 0; x <= anzahl; ++x)
    for (int i = 0; i < 4; ++i) knotennummer_modifizieren(knoten(x, i == 1 || i == 2, i > 1), 9000 - 4 * x - i);
  for (int e = 0; e < anzahl; ++e) {
    std::vector<int> liste;
    // Neighbouring rings of four follow each other in the store, so cube e takes nodes 4e + 1 to
    // 4e + 8.
    for (int i = 1; i <= 8; ++i) liste.push_back(4 * e + i);
    elementnummer_modifizieren(element(112, p, liste), 700 - e);
  }
  knotenwerte_anlegen(3);
}

}  // namespace

TEST(Ergebnisausgabe, BlockUndTabelleZeigenDieselbenWerteNachNummern) {
  Ausgabe a;
  quaderreihe(2);
  a.fertigstellen();
  ziehen();
  a.anfordern(B_KNOTENDATEI, u_bit | ns_bit);
  a.anfordern(B_KNOTENPROTOKOLL, u_bit | ns_bit);
  a.anfordern(B_ELEMENTDATEI, 1 << EG_SPANNUNG, 0, 0, AP_ELEMENTKNOTEN);
  a.schreiben(1, 1.f);

  const auto bloecke = a.bloecke();
  // The node request gives one block each for displacements and stresses, the element request
  // gives the third. Tables add none.
  ASSERT_EQ(bloecke.size(), 3u);
  EXPECT_EQ(bloecke[0].titel, "Verschiebungen  ");
  EXPECT_EQ(bloecke[0].name, "Zeitpunkt_1.000000");
  EXPECT_EQ(bloecke[0].zeit, 1.f);
  EXPECT_EQ(bloecke[2].name, "");
  Bofleser leser;
  ASSERT_TRUE(bof_block_oeffnen(leser, a.datei, bloecke[0].anfang));
  // Rows are sorted by external number, so the node stored last comes first.
  EXPECT_EQ(bof_zeile_lesen(leser)[0], 8989);
  EXPECT_EQ(bof_zeile_lesen(leser)[0], 8990);

  // Numbers above 8996 lie at x = 0, those from 8993 to 8996 at x = 1, the rest at x = 2.
  for (const auto& [nummer, u] : a.block(231)) EXPECT_FLOAT_EQ(u[0], nummer > 8996 ? 0.f : nummer > 8992 ? 1e-3f : 2e-3f);
  for (const auto& [nummer, s] : a.block(619)) EXPECT_NEAR(s[0], 210, 0.01);
  const auto elemente = a.block(599);
  ASSERT_EQ(elemente.size(), 2u);
  // Seven values for each of the eight nodes. Index 6 is the last value of the first node, index 7
  // the x stress of the second.
  ASSERT_EQ(elemente.at(699).size(), 8u * 7);
  EXPECT_NEAR(elemente.at(699)[7], 210, 0.01);
  EXPECT_NEAR(elemente.at(699)[6], dehnung, 1e-7);

  const std::string strich = " " + std::string(71, '-') + "\n";
  const std::string protokoll = a.protokoll();
  EXPECT_TRUE(
      protokoll.starts_with("\n Verschiebungsergebnisse, Zeit: 1.000e+000\n\n"
                            " Knotennummer       dx         dy         dz\n" +
                            strich + "       8989  2.00e-003  0.00e+000  0.00e+000\n"))
      << protokoll;
  EXPECT_TRUE(protokoll.ends_with("       9000  0.00e+000  0.00e+000  0.00e+000\n\n" + strich)) << protokoll;
}

// Whoever opens the file later may have another kind of analysis set.
TEST(Ergebnisausgabe, JederBlockSagtWozuErGehoert) {
  for (const auto& [art, schritt] :
       {std::pair(BERECHNUNG_STATISCH, SCHRITT_ZEIT), std::pair(BERECHNUNG_EIGENWERTE, SCHRITT_EIGENFORM),
        std::pair(BERECHNUNG_MODAL_DYNAMISCH, SCHRITT_ZEIT)}) {
    Ausgabe a;
    quaderreihe(1);
    a.fertigstellen();
    // The kind of analysis has to be set before writing, since each block takes its kind of step
    // from it.
    parameter_schreiben(P_BERECHNUNGSART, art);
    a.anfordern(B_KNOTENDATEI, u_bit);
    a.anfordern(B_ELEMENTDATEI, 1 << EG_SPANNUNG, 0, 0, AP_MITTELPUNKT);
    a.schreiben(1, 1.f);
    ASSERT_EQ(a.bloecke().size(), 2u);
    for (const Bofblock& b : a.bloecke()) EXPECT_EQ(b.schritt, schritt) << art << " " << b.titel;
  }
}

// Load cases are no steps on the way to the last one.
TEST(Ergebnisausgabe, IntervalleUndLetzterZeitpunkt) {
  for (const bool lastfaelle : {false, true}) {
    Ausgabe a;
    quaderreihe(1);
    a.fertigstellen();
    a.anfordern(B_KNOTENDATEI, u_bit, 3);
    // Makes step 10 the last one. It is no multiple of 3 but is written all the same.
    gleitparameter_schreiben(P_DAUER, 10);
    lastfall_schreiben(lastfaelle);
    for (int schritt = 1; schritt <= 10; ++schritt) a.schreiben(schritt, static_cast<float>(schritt));
    std::vector<float> zeiten;
    for (const Bofblock& b : a.bloecke()) zeiten.push_back(b.zeit);
    // With load cases the interval of 3 is ignored, and each of the ten is written.
    EXPECT_EQ(zeiten, lastfaelle ? (std::vector<float>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}) : (std::vector<float>{3, 6, 9, 10}));
  }
}

// What comes again at the same time would be the next load case, and that of the first request would have no stresses.
TEST(Ergebnisausgabe, AnforderungenDerselbenKnotenSindEinLastfall) {
  Ausgabe a;
  quaderreihe(1);
  a.fertigstellen();
  a.anfordern(B_KNOTENDATEI, u_bit);
  a.anfordern(B_KNOTENDATEI, u_bit | ns_bit, 2);
  a.anfordern(B_ELEMENTDATEI, 1 << EG_SPANNUNG, 0, 0, AP_MITTELPUNKT);
  a.anfordern(B_ELEMENTDATEI, 1 << EG_SPANNUNG, 2, 0, AP_MITTELPUNKT);
  // Step 2 is thus not the last one, and is due only through the interval of 2.
  gleitparameter_schreiben(P_DAUER, 10);
  for (int schritt = 1; schritt <= 2; ++schritt) a.schreiben(schritt, static_cast<float>(schritt));
  std::vector<int> schluessel, faelle;
  for (const Bofblock& b : a.bloecke()) schluessel.push_back(b.schluessel), faelle.push_back(b.fall);
  // Step 1 has displacements and element stresses. In step 2 both node requests and both element
  // requests are due, yet 231 and 599 appear once each, with 619 added.
  EXPECT_EQ(schluessel, (std::vector<int>{231, 599, 231, 619, 599}));
  EXPECT_EQ(faelle, (std::vector<int>{1, 1, 2, 2, 2}));
}

TEST(Ergebnisausgabe, SetsUndLeereListen) {
  Ausgabe a;
  quaderreihe(2);
  a.fertigstellen();
  ziehen();
  const int oben = knotenset_schreiben("OBEN");
  // These calls name no set: they fill the one created just before, so the order matters. The
  // numbers are places in the store, not external ones.
  for (int k : {12, 3}) knotensetknoten_schreiben(k);
  const int leer = knotenset_schreiben("LEER");
  const int mitte = elementset_schreiben("MITTE");
  elementsetelement_schreiben(2);
  a.anfordern(B_KNOTENDATEI, u_bit, 0, oben);
  a.anfordern(B_KNOTENPROTOKOLL, u_bit, 0, leer);
  a.anfordern(B_KNOTENDATEI, u_bit, 0, leer);
  a.anfordern(B_ELEMENTPROTOKOLL, 1 << EG_SPANNUNG, 0, mitte, AP_MITTELPUNKT);
  a.anfordern(B_ELEMENTPROTOKOLL, 1 << EG_SPANNUNG, 0, 0, AP_ELEMENTKNOTEN);
  a.schreiben(1, 0.5f);
  // Only the set with two nodes leaves a block. An empty set must not be taken for "no set", which
  // would mean all nodes.
  ASSERT_EQ(a.bloecke().size(), 1u);
  EXPECT_EQ(a.bloecke()[0].zeilen, 2);
  const std::string strich = " " + std::string(80, '-') + "\n";
  const std::string protokoll = a.protokoll();
  // The table for the empty node set leaves no trace, not even a title. Element 2 of the store
  // appears as 699. At element nodes the rows keep the element's own node order, so 8996 comes
  // first although it is the highest of its numbers.
  EXPECT_TRUE(protokoll.starts_with(
      "\n Spannungsergebnisse des Elementsets > MITTE < am Elementmittelpunkt, Schicht 1, Zeit: 5.000e-001\n\n"
      " Elementnummer    sigmax     sigmay     sigmaz     tauxy      tauxz      tauyz\n" +
      strich +
      "           699   2.10e+002  0.00e+000  0.00e+000  0.00e+000  0.00e+000  0.00e+000\n"
      "\n Spannungsergebnisse an den Elementknoten, Schicht: 1 Zeit: 5.000e-001\n\n"
      " Elementnummer          sigmax     sigmay     sigmaz      tauxy      tauxz      tauyz\n (Knotennummer)\n" +
      strich + "      699 (8996)     2.10e+002"))
      << protokoll;
}

// Trusses: the larger one speaks at the node between them. A truss at a solid's corner says nothing.
TEST(Ergebnisausgabe, KnotenspannungenNachElementart) {
  Ausgabe a;
  quaderreihe(1);
  const int stab = section(PROPERTY_STAB, material({{MATERIAL_ELASTIZITAET, {1, E, 0, keine_temperatur}}}), {1});
  const int ende = knoten(3, 0, 0), mitte = knoten(2, 0, 0);
  element(101, stab, {5, mitte});
  element(101, stab, {mitte, ende});
  // Laid out again because two nodes have been added since quaderreihe did it.
  knotenwerte_anlegen(3);
  a.fertigstellen();
  ziehen();
  knotenberechnungsgroessen(ende)[0] = -0.01f;  // 2 E-3 at the middle: the second truss is pressed by 1.2 %
  EXPECT_EQ(knotenspannungen_bestimmen(), 1);
  EXPECT_NEAR(knotenspannungen_lesen(5)[0], 210, 0.01);
  // The first truss has 210 here, the second -0.012 * 210000 = -2520. The larger amount wins and
  // keeps its sign.
  EXPECT_NEAR(knotenspannungen_lesen(mitte)[0], -0.012 * E, 0.5);
}

TEST(Ergebnisausgabe, FaedenAendernKeinBit) {
  Ausgabe a;
  quaderreihe(800);
  a.fertigstellen();
  // Uneven displacements give the nodes differing values, so that rows in the wrong place would
  // show.
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3; ++i) knotenberechnungsgroessen(k)[i] = static_cast<float>(std::sin(3. * k + i)) * dehnung;
  a.anfordern(B_KNOTENDATEI, u_bit | ns_bit);
  a.anfordern(B_ELEMENTDATEI, 1 << EG_SPANNUNG, 0, 0, AP_INTEGRATIONSPUNKT);
  std::vector<std::string> dateien;
  for (int faeden : {1, 3, 8}) {
    faeden_setzen(faeden);
    // Starts the file afresh, so that each number of threads writes the same single step.
    ergebnisdatei_initialisieren(1, a.datei);
    a.schreiben(1, 1.f);
    dateien.push_back(dateiinhalt(a.datei).substr(4 * bof_kopfwoerter));
  }
  // Otherwise the 8 threads would stay set for later tests in this process.
  faeden_setzen(0);
  // Three files without content would be equal too.
  EXPECT_GT(dateien[0].size(), 200000u);
  EXPECT_TRUE(dateien[0] == dateien[1] && dateien[0] == dateien[2]);
}
