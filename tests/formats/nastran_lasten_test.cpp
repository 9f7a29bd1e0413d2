// Rigid elements, equations, supports, loads and load cases, and the way back through an export.
#include <gtest/gtest.h>

#include "formats/lesemeldungen.h"
#include "formats/nastran_lasten.h"
#include "formats/nastrandeck.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// The tests expect indices, not numbers: node 101 is 1, element 20 is 1, and a GRID 109 or an
// element added by a test's own cards follows as 9 or 2.
const std::string netz =  // node numbers are 100 above the indices of the cube's corners
    "GRID,101,,0.,0.,0.\nGRID,102,,1.,0.,0.\nGRID,103,,1.,1.,0.\nGRID,104,,0.,1.,0.\n"
    "GRID,105,,0.,0.,1.\nGRID,106,,1.,0.,1.\nGRID,107,,1.,1.,1.\nGRID,108,,0.,1.,1.\n"
    "CHEXA,20,1,101,102,103,104,105,106\n,107,108\n";

// {type, target, word 3, amplitude, value} of the conditions that are no amplitudes
std::vector<std::vector<float>> bedingungen() {
  std::vector<std::vector<float>> liste;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    // Amplitudes are stored among the conditions and would shift the comparison.
    if (r[1] == R_AMPLITUDE) continue;
    std::vector<float> werte;
    for (int k = 1; k < 5; ++k) werte.push_back(static_cast<float>(r[k]));
    // Words 1 to 4 are whole numbers and are converted; word 5 holds the bits of a float and is
    // reinterpreted.
    werte.push_back(i2f(&r[5]));
    liste.push_back(werte);
  }
  return liste;
}

// Three pairs of time and factor from word 4 on. {0, 0, 1, 1, 2, 0} rises to 1 at time 1 and is
// back at 0 at time 2. The record must be an amplitude, which is not checked here.
std::vector<float> amplitude(int satz) {
  const float* werte = reinterpret_cast<const float*>(randbedingungen_lesen(satz) + 4);
  return {werte, werte + 6};
}

}  // namespace

TEST(NastranLasten, StarrkoerperUndGleichungen) {
  const Testnastran deck;
  struct {
    // The name comes from a comment line such as "$ RBE2=Kopf" in front of the card, otherwise
    // from the kind and the number. An RBAR becomes an RBE2 with two nodes.
    const char *karte, *name;
    // The mask has one bit for each degree of freedom: 246 gives 2 + 8 + 32 = 42.
    int typ, maske;
    // Node index and factor; -1 marks the node that the others are tied to. A missing node drops
    // the whole element, not just the pair.
    std::vector<std::pair<int, float>> paare;
  } const faelle[] = {
      {"RBE2,5,101,246,102,103,,104,105\n,106", "RBE2_5", 1, 42, {{1, -1}, {2, 1}, {3, 1}, {4, 1}, {5, 1}, {6, 1}}},
      {"$ RBE2=Kopf\nRBE2*   5               101             123             102\n*       THRU            104             1.2-5",
       "Kopf",
       1,
       7,
       {{1, -1}, {2, 1}, {3, 1}, {4, 1}}},
      {"RBE3,5,,101,123,1.0,123,102,103\n,2.0,123,104,,,ALPHA,1.-5", "RBE3_5", 2, 7, {{1, -1}, {2, 1}, {3, 1}, {4, 2}}},
      {"RBE3,5,,101,123,1.,12,102,103\n,2.,3,103,102", "RBE3_5", 2, 7, {{1, -1}, {2, 2}, {3, 2}}},  // once, by the largest
      {"RBAR,5,101,102,123456", "RBE2_5", 1, 63, {{1, -1}, {2, 1}}},
      {"RBAR,5,101,102,,123456", "RBE2_5", 1, 63, {{2, -1}, {1, 1}}},
      {"RBE2,5,101,3,103,102,THRU,104", "RBE2_5", 1, 4, {{1, -1}, {3, 1}, {2, 1}, {4, 1}}},
      {"RBE2,5,101,123,102,99", "", 0, 0, {}},  // there is no node 99
      {"RBE2,5,101,123", "", 0, 0, {}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.karte);
    deck.importieren(netz + f.karte);
    // The comparison yields 0 or 1, so at most one element is expected per case.
    ASSERT_EQ(mpc_anzahl(), !f.paare.empty());
    if (f.paare.empty()) continue;
    char name[recordpuffer], flaeche[recordpuffer];
    mpcnamen_lesen(1, name, flaeche);
    EXPECT_STREQ(name, f.name);
    EXPECT_EQ(mpctyp_lesen(1), f.typ);
    EXPECT_EQ(mpcfreiheitsgrad_lesen(1), f.maske);
    EXPECT_EQ(mpcnummer_lesen(1), 5);
    std::vector<std::pair<int, float>> paare;
    const int* liste = mpcknoten_lesen(1);
    // Word 0 counts the words that follow, which are pairs of an index and the bits of a float.
    for (int i = 1; i < liste[0]; i += 2) paare.push_back({liste[i], i2f(&liste[i + 1])});
    EXPECT_EQ(paare, f.paare);
  }

  deck.importieren(
      netz + "MPC,1,101,1,1.5,102,,-1.\n,,103,3,0.,,2,0.5\nMPC,1,101,1,1.,99,1,-1.\nMPC,1,101,7,1.\nMPC,1,104,2,2.,105,2,0.\n");
  // Of the four cards two leave nothing behind: one names node 99, the other a degree of freedom
  // 7.
  ASSERT_EQ(randbedingungen_anzahl(), 2);
  const int* r = randbedingungen_lesen(1);
  // 10 words follow: the type and three terms of node, degree of freedom and factor. Blank fields
  // repeat the term before, so 102 gets degree 1 and the factor 0.5 belongs to 103. The term with
  // factor 0 is dropped.
  const int erwartet[] = {10, R_GLEICHUNG, 1, 1, float2integer(1.5f), 2, 1, float2integer(-1), 3, 2, float2integer(0.5f)};
  EXPECT_EQ(std::vector<int>(r, r + 11), std::vector<int>(std::begin(erwartet), std::end(erwartet)));
  const int* lager = randbedingungen_lesen(2);  // a single term is one
  // For a support the third word is a mask again: degree of freedom 2 is bit 2.
  EXPECT_EQ(std::vector<int>(lager, lager + 6), (std::vector<int>{5, R_VERSCHIEBUNG, 4, 2, 0, 0}));
}

TEST(NastranLasten, LagerUndLasten) {
  const Testnastran deck;
  using Liste = std::vector<std::vector<float>>;
  struct {
    const char* karten;
    // Word 3 depends on the type: a mask for supports, a direction from 1 to 6 for forces and
    // moments, a side for pressure. So SPC on 13 gives 1 + 4 = 5, and a moment of 10 along (-1, 0,
    // 0.5) gives -10 in direction 4 and 5 in direction 6.
    Liste bedingungen;
  } const faelle[] = {
      {"SPC,1,101,123456,0.", {{1, 1, 63, 0, 0}}},
      {"SPC     1       101     13      0.25    102     2", {{1, 1, 5, 0, 0.25f}, {1, 2, 2, 0, 0}}},
      {"SPC1,1,123,101,THRU,103", {{1, 1, 7, 0, 0}, {1, 2, 7, 0, 0}, {1, 3, 7, 0, 0}}},
      {"SPC1,1,3,101,99,99,99,99,99\n,102,103", {{1, 1, 4, 0, 0}, {1, 2, 4, 0, 0}, {1, 3, 4, 0, 0}}},
      {"GRID,109,,0.,0.,0.,,12", {{1, 9, 3, 0, 0}}},
      {"FORCE,7,101,0,100.,0.,0.,1.", {{51, 1, 3, 0, 100}}},
      {"MOMENT* 7               101                             10.\n*       -1.             0.              .5",
       {{51, 1, 4, 0, -10}, {51, 1, 6, 0, 5}}},
      {"CORD2R,3,,0.,0.,0.,0.,0.,1.\n,0.,1.,0.\nFORCE,7,101,3,100.,1.", {{51, 1, 2, 0, 100}}},
      // Outwards from the third axis: at the corner (0, 1, 1) that is the direction y.
      {"CORD2C,3,,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\nFORCE,7,108,3,100.,1.", {{51, 8, 2, 0, 100}}},
      {"PLOAD4,7,20,5.,,,,101,103", {{61, 1, 1, 0, 5}}},
      {"PLOAD4,7,20,5.,,,,101,102", {}},
      // A direction has no length: 6 on half a unit square, a third at each corner.
      {"CTRIA3,23,1,101,102,103\nPLOAD4,7,23,6.\n,0,0.,0.,-.5", {{51, 1, 3, 0, -1}, {51, 2, 3, 0, -1}, {51, 3, 3, 0, -1}}},
      {"CQUAD4,21,1,101,102,103,104\nCTRIA3,23,1,101,102,103\nPLOAD4,7,21,5.,,,,THRU,99", {{61, 2, 1, 0, -5}, {61, 3, 1, 0, -5}}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.karten);
    deck.importieren(netz + f.karten);
    Liste liste = bedingungen();
    // Turned directions and areas are not exact in float, so values are compared to a thousandth.
    for (std::vector<float>& b : liste) b[4] = std::round(b[4] * 1000) / 1000;
    EXPECT_EQ(liste, f.bedingungen);
  }
}

// Preprocessors write every set that they know. The case control tells which of them hold.
TEST(NastranLasten, GewaehlteLagerUndGleichungen) {
  const Testnastran deck;
  // Node 109 is held by its GRID card and belongs to no set, so it is supported whatever is
  // selected. SPCADD 7 joins sets 1 and 3.
  const std::string karten =
      netz +
      "SPC,1,101,1\nSPC1,2,1,102\nSPC,3,103,1\nSPCADD,7,1,3\nGRID,109,,0.,0.,0.,,1\n"
      "MPC,1,104,1,1.,105,1,-1.\nMPC,2,104,2,1.,105,2,-1.\nFORCE,4,104,,1.,1.,0.,0.\nFORCE,5,104,,1.,1.,0.,0.\n";
  const std::string load = "LOAD waehlt keinen der Saetze 4, 5: alle wirken zugleich",
                    spc = "SPC waehlt keinen der Saetze 1, 2, 3: alle wirken zugleich",
                    mpc = "MPC waehlt keinen der Saetze 1, 2: alle wirken zugleich";
  const struct {
    const char* steuerung;
    // Supported nodes by index, in the order of their records. Of several subcases the first one
    // decides: SPC = 2 there overrides the SPC = 1 above it, and the SPC = 3 of the second has no
    // effect.
    std::vector<int> knoten;
    // Equations differ from supports: if the case control selects something but no MPC, they drop
    // out without a message, while unselected supports all act and are reported. A selected SPC or
    // MPC number that no card has, such as 8, counts as no selection.
    int gleichungen;
    std::vector<std::string> meldungen;  // about sets that all act at once
  } faelle[] = {{"", {9, 1, 2, 3}, 2, {spc, mpc, load}},
                {"SPC = 2 $ clamped\nMPC=2\n", {9, 2}, 1, {load}},
                {"SPC = 1\nSUBCASE 1\nSPC = 2\nSUBCASE 2\nSPC = 3\n", {9, 2}, 0, {load}},
                {"SUBCASE 1\n  SPC = 7\n  MPC = 1\n", {9, 1, 3}, 1, {load}},
                {"LOAD = 1\n", {9, 1, 2, 3}, 0, {spc}},
                {"SPC = 8\nMPC = 8\n", {9, 1, 2, 3}, 2, {spc, mpc, load}}};  // nothing belongs to them
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.steuerung);
    lesemeldungen_abholen();
    deck.importieren(f.steuerung, karten);
    std::vector<std::string> meldungen = lesemeldungen_abholen().erste;
    // Other messages of the import are no concern of this test.
    std::erase_if(meldungen, [](const std::string& m) { return m.find("alle wirken zugleich") == m.npos; });
    std::ranges::sort(meldungen);
    std::vector<std::string> erwartet = f.meldungen;
    std::ranges::sort(erwartet);
    EXPECT_EQ(meldungen, erwartet);
    std::vector<int> knoten;
    int gleichungen = 0;
    for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
      const int* r = randbedingungen_lesen(i);
      gleichungen += r[1] == R_GLEICHUNG;
      if (r[1] == R_VERSCHIEBUNG) knoten.push_back(r[2]);
    }
    EXPECT_EQ(knoten, f.knoten);
    EXPECT_EQ(gleichungen, f.gleichungen);
  }
}

// A node's own system turns its degrees of freedom: along a global axis they are supports, between two an equation. What holds
// one node is put together, whatever cards it came in.
TEST(NastranLasten, LagerInKnotensystemen) {
  const Testnastran deck;
  deck.importieren(
      "CORD2C,1,,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\nGRID,1,,0.,2.,0.,1\nGRID,2,,3.,3.,0.,1\nGRID,3,,3.,3.,1.,1\n"
      "SPC1,1,1,1\nSPC1,1,23,2\nSPC1,1,123,2\nSPC1,1,23,3");
  std::vector<std::vector<int>> saetze;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    // Word 0 is the count of words behind it and is left out of the copy.
    saetze.emplace_back(r + 1, r + 1 + r[0]);
  }
  ASSERT_EQ(saetze.size(), 4u);
  EXPECT_EQ(saetze[0], (std::vector<int>{R_VERSCHIEBUNG, 1, 2, 0, 0}));  // radial is y there
  // Two cards, 23 and 123, together hold all three directions. The node lies at 45 degrees, but
  // with everything fixed the turn makes no difference and no equation is needed: 1 + 2 + 4 = 7.
  EXPECT_EQ(saetze[1], (std::vector<int>{R_VERSCHIEBUNG, 2, 7, 0, 0}));
  // The third axis of the node's system is the global z, so this part stays a plain support.
  EXPECT_EQ(saetze[2], (std::vector<int>{R_VERSCHIEBUNG, 3, 4, 0, 0}));
  // The type and two terms of three words each.
  ASSERT_EQ(saetze[3].size(), 7u);
  EXPECT_EQ(saetze[3][0], R_GLEICHUNG);  // around the axis: y - x = 0
  // Only the ratio of the factors is checked, as an equation may be scaled or its terms swapped
  // without changing its meaning.
  EXPECT_NEAR(integer2float(saetze[3][6]) / integer2float(saetze[3][3]), -1, 1e-6);
}

TEST(NastranLasten, LastfaelleWirkenNacheinander) {
  const Testnastran deck;
  // The cards of set 11 stand on both sides of set 12, so sets must be gathered by number and not
  // by position.
  const std::string lasten = "FORCE,11,101,0,1.,0.,0.,1.\nPLOAD4,12,20,5.,,,,101,103\nFORCE,11,102,0,1.,0.,0.,1.\n";
  using Liste = std::vector<std::vector<float>>;

  deck.importieren("SUBCASE 1 $ first\n  SUBTITLE = Eigen gewicht\n  LOAD = 11 $ steel\nSUBCASE 7\n  LOAD=12\n", netz + lasten);
  // The fourth number is the amplitude: set 11 follows the first load case, set 12 the second.
  EXPECT_EQ(bedingungen(), (Liste{{51, 1, 3, 1, 1}, {61, 1, 1, 2, 5}, {51, 2, 3, 1, 1}}));
  EXPECT_EQ(amplitude(1), (std::vector<float>{0, 0, 1, 1, 2, 0}));
  // The second case starts to rise when the first has reached its peak at time 1, and peaks itself
  // at time 2.
  EXPECT_EQ(amplitude(2), (std::vector<float>{1, 0, 2, 1, 3, 0}));
  // The blank in the subtitle becomes an underscore. Without a subtitle the number of the subcase
  // makes the name.
  EXPECT_EQ(amplitudenname(1), "Eigen_gewicht");
  EXPECT_EQ(amplitudenname(2), "Lastfall7");
  // One unit of time for each load case.
  EXPECT_EQ(berechnungsdauer(), 2);
  EXPECT_EQ(parameter_lesen(410), 1);

  // LOAD cards add up load sets with factors; a set that is in both cases acts in both.
  deck.importieren("LOAD = 3\nSUBCASE 1\nSUBCASE 2\nLOAD = 4\n", netz + lasten + "LOAD,3,2.,1.5,11,1.,12\nLOAD,4,1.,-1.,12\n");
  // Subcase 1 takes LOAD 3 from above the subcases: 2 * 1.5 = 3 for the forces and 2 * 1 * 5 = 10
  // for the pressure. Subcase 2 has LOAD 4 instead: 1 * -1 * 5 = -5.
  EXPECT_EQ(bedingungen(), (Liste{{51, 1, 3, 1, 3}, {61, 1, 1, 1, 10}, {61, 1, 1, 2, -5}, {51, 2, 3, 1, 3}}));

  // What no case selects waits behind the end of the run.
  deck.importieren("SUBCASE 1\nLOAD = 11\n", netz + lasten);
  EXPECT_EQ(bedingungen()[1], (std::vector<float>{61, 1, 1, 2, 5}));
  // The amplitude is still 0 at time 1, where the run ends, so the load does not act.
  EXPECT_EQ(amplitude(2), (std::vector<float>{1, 0, 2, 1, 3, 0}));
  EXPECT_EQ(berechnungsdauer(), 1);
}

// Every face that an export names is found again, also by the other diagonal of a quadrilateral.
TEST(NastranLasten, DruckseitenHinUndZurueck) {
  const Testnastran deck;
  // All nodes lie at the origin: a side has to be found by its corner numbers, not by geometry.
  const float xyz[3] = {};
  for (int typ : {103, 191, 104, 105, 106, 107, 109, 110, 112, 113, 192, 193}) {
    daten_initialisieren();
    const Elementgestalt& g = elementgestalt(typ);
    std::vector<int> satz = {typ, 1, 0, g.knoten};
    for (int i = 1; i <= g.knoten; ++i) satz.push_back(knoten_schreiben(1000 + i, xyz));
    element_schreiben(satz.data());
    // Corners are looked up by node number, so the maps are built once the nodes exist. They are
    // deleted before the next type brings other nodes.
    knotennummern_anlegen();
    for (int seite = 1; seite <= (g.dimension == 3 ? g.seiten : 1); ++seite) {
      // Words 6 and 7 lie behind the five words of the record and hold the two corner numbers.
      int last[] = {5, R_FLAECHENLAST, 1, seite, 0, 0, 0, 0};
      // With 0 the corners are derived from the side, with 1 the side from the corners. Clearing
      // the side in between shows that it is found again.
      pload4_seite_zuweisen(0, last);
      last[3] = 0;
      pload4_seite_zuweisen(1, last);
      EXPECT_EQ(last[3], seite) << typ;
      // Only a side with four corners has a second diagonal.
      if (g.dimension != 3 || g.seite[seite - 1].anzahl != 4) continue;
      for (int diagonale : {0, 1}) {
        // Corners 3 and 1 of the side, then 4 and 2. They are local positions starting at 1, which
        // gives the number when added to 1000.
        last[6] = 1000 + g.seite[seite - 1].ecken[diagonale + 2];
        last[7] = 1000 + g.seite[seite - 1].ecken[diagonale];
        pload4_seite_zuweisen(1, last);
        EXPECT_EQ(last[3], seite) << typ;
      }
    }
    nummernkarten_loeschen();
  }
  daten_initialisieren();
}

// The card knows whole faces alone.
TEST(NastranLasten, KantenlastWirdKeinFlaechendruck) {
  const Testnastran deck;
  // Side 1 is the whole face of the quadrilateral, 12 one of its edges.
  for (const int seite : {1, 12}) {
    deck.importieren(netz + "CQUAD4,21,1,101,102,103,104\n");
    // Target 2 is the quadrilateral, the first element being the hexahedron of the mesh.
    const int last[] = {5, R_FLAECHENLAST, 2, seite, 0, float2integer(3)};
    randbedingungen_schreiben(last);
    nastrandaten_schreiben(deck.pfad("neu.dat"));
    EXPECT_EQ(dateiinhalt(deck.pfad("neu.dat")).find("PLOAD4") != std::string::npos, seite == 1);
  }
}

// A triangle of a wedge has no corner opposite the first one: the last field is left out, not 0.
TEST(NastranLasten, DreieckEinesKeilsHatNurEineEcke) {
  const Testnastran deck;
  // Node 105 is a corner of the triangle 105, 106, 107 and is given alone.
  deck.importieren(netz + "CPENTA,21,1,101,102,103,105,106,107\nPLOAD4,1,21,3.,,,,105\n");
  nastrandaten_schreiben(deck.pfad("neu.dat"));
  EXPECT_NE(dateiinhalt(deck.pfad("neu.dat")).find("PLOAD4, 1, 21, 3.0,,,, 105\n"), std::string::npos);
}

// A model comes back from its export as it was: compared as a whole, word for word.
TEST(NastranLasten, ExportUndImport) {
  const Testnastran deck;
  deck.importieren(
      "MPC = 1\nSUBCASE 1\n  SUBTITLE = A\n  LOAD = 1\nSUBCASE 2\n  SUBTITLE = B\n  LOAD = 2\n$ NSET=Ecken\n"
      "SET 1 = GRID POINTS, 101, 102, 103, 104, 105, 106, 107, 108,\n, 110\n$ ELSET=Alle\nSET 1 = ELEMENTS, 20, 21\n",
      netz +
          "GRID,110,,0.33333334,206843.,-1.2345678-7\nCBAR,21,2,101,110,0.5,-1.,0.25\n"
          "CQUAD4,22,3,101,102,103,104\nCROD,23,4,105,107\n"
          "$ RBE2=Starr\nRBE2,31,110,135,101,102,103,104,105\n,106,107\n$ RBE3=Verteilt\nRBE3,32,,110,123,0.125,123,101,3.+20\n"
          ",123,102,0.5,123,103\nMPC,1,101,1,1.,102,1,-0.33333334\n,,103,1,2.\n"
          "$ PSOLID=Klotz\nPSOLID,1,1\n$ PBAR=Balken\nPBAR,2,1,10.,4.,5.,6.\n,\n,,,0.5\n$ PCOMP=Laminat\nPCOMP,3\n"
          ",1,0.5,45.,,1,0.25,-45.\n,1,0.125,0.\n$ PROD=Stab\nPROD,4,1,3.\n$ MAT1=Stahl\nMAT1,1,210000.,,0.3,7.85-9,1.2-5\n"
          "SPC,1,101,123,0.\nSPC,1,102,24,0.015\nFORCE,1,107,,100.,1.\nMOMENT,2,108,,7.,0.,1.\nPLOAD4,1,20,5.,,,,105,107\n"
          "PLOAD4,2,20,6.,,,,101,106\nPLOAD4,2,22,7.\n");
  // Two amplitudes, one equation, two supports, a force, a moment and three pressures.
  ASSERT_EQ(randbedingungen_anzahl(), 10);
  ASSERT_EQ(mpc_anzahl(), 2);
  // Copies the stored arrays, because the import below writes to the same memory. Word 0 of an
  // array is its length, hence one word more.
  const auto woerter = [] {
    std::vector<std::vector<int>> alles;
    for (int art = 0; art < gespeicherte_arten; ++art) {
      const int* feld = speicher[art].feld.woerter;
      alles.emplace_back(feld, feld + feld[0] + 1);
    }
    return alles;
  };
  const auto vorher = woerter();
  ASSERT_EQ(nastrandaten_schreiben(deck.pfad("neu.dat")), 1);
  // Parameters and data are cleared, so that whatever is found afterwards comes from the exported
  // text.
  parameter_initialisieren();
  daten_initialisieren();
  ASSERT_EQ(modell_importieren(deck.pfad("neu.dat")), FORMAT_NASTRAN);
  const auto nachher = woerter();
  // Floats are compared by their bits, so the export has to write enough digits for values such as
  // 0.33333334 or -1.2345678-7 to be read as the same float.
  for (std::size_t art = 0; art < vorher.size(); ++art) EXPECT_EQ(nachher[art], vorher[art]) << art;
  // Read separately after the parameters were reset, so the 2 stems from the two subcases in the
  // exported deck.
  EXPECT_EQ(berechnungsdauer(), 2);
}
