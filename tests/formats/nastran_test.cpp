// Cards in all their formats, nodes and elements.
#include "formats/nastran.h"

#include <gtest/gtest.h>

#include <random>

#include "formats/fremdnetz.h"
#include "formats/genannte.h"
#include "formats/nastrandeck.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Puts node i at x = i, so the nodes lie on one straight line. That is enough where a test looks
// at numbers and types but not at shapes. The text ends in a line break, so a card can be appended
// directly.
std::string grids(int anzahl) {
  std::string karten;
  for (int i = 1; i <= anzahl; ++i) karten += "GRID," + std::to_string(i) + ",," + std::to_string(i) + ".,0.,0.\n";
  return karten;
}

// ten nodes and a tetrahedron with all of them
constexpr const char* tetraeder[] = {
    "CTETRA,7,3,1,2,3,4,5,6\n,7,8,9,10",
    "CTETRA,7,3,1,2,3,4,5,6,+T\n$ between\n+T,7,8,9,10",
    "CTETRA,7,3,1,2,3,4,5,6,\n+,7,8,9,10 $ behind",
    "ctetra  7       3       1       2       3       4       5       6\n        7       8       9       10",
    "CTETRA  7       3       1       2       3       4       5       6       +A1\n+A1     7       8       9       10",
    "CTETRA\t7\t3\t1\t2\t3\t4\t5\t6\n\t7\t8\t9\t10",
    "CTETRA* 7               3               1               2\n*       3               4               5               6\n"
    "*       7               8               9               10",
    "CTETRA*,7,3,1,2\n*,3,4,5,6\n*,7,8,9,10",
    "CTETRA* 7               3               1               2               *A\n"
    "*A      3               4               5               6               *B\r\n"
    "*B      7               8               9               10\r",
};

}  // namespace

// Nine spellings of one card must give the same element: commas, fields of eight and of sixteen
// columns, tabs, lower case, continuations with and without a name, a comment line in between and
// carriage returns.
TEST(Nastran, EineKarteInJedemFeldformat) {
  const Testnastran deck;
  for (const char* karte : tetraeder) {
    SCOPED_TRACE(karte);
    ASSERT_EQ(deck.importieren(grids(10) + karte), FORMAT_NASTRAN);
    // Exactly one element is expected in each pass, so an import has to replace the model of the
    // pass before instead of adding to it.
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementtyp_lesen(1), 107);
    EXPECT_EQ(elementnummer_lesen(1), 7);
    EXPECT_EQ(elementnummern(1), (std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    // No PSOLID card is in the deck. The property is made up from the kind of element and the
    // number 3 in its third field.
    EXPECT_EQ(propertyname(elementproperty_lesen(1)), "PSOLID_3");
  }
  // The second line continues another card: without its nodes the element is linear.
  deck.importieren(grids(10) + "CTETRA,7,3,1,2,3,4,5,6,+T\n+U,7,8,9,10");
  // The card ends in +T but the next line begins with +U, so the two are not joined and nodes 7 to
  // 10 are lost. Type 106 then takes the place of 107.
  EXPECT_EQ(elementtyp_lesen(1), 106);
}

// Field 10 names the line that continues this one, or is a value of an entry that stands in one line.
TEST(Nastran, EineKarteInEinerZeile) {
  const Testnastran deck;
  // SPC1, the set and the components fill fields 1 to 3 and nodes 1 to 6 fields 4 to 9, so each
  // text here begins at field 10. In ",7\n+7,8" the next line repeats the 7, which makes it a
  // name, and only node 8 follows. In ",17\n+,9" nothing repeats the 17, so it is a node. ABC and
  // +BC match although their first characters differ, and THRU in field 10 still spans 6 to 9.
  const struct {
    const char* hinter_knoten_6;
    std::vector<int> weitere;
  } faelle[] = {{",7,8", {7, 8}},
                {",7", {7}},
                {",7,8\n,9", {7, 8, 9}},
                {",17\n+,9", {17, 9}},
                {",+A\n+A,7,8", {7, 8}},
                {",7\n+7,8", {8}},
                {",ABC\n$ between\n+BC,7", {7}},
                {",THRU,9", {7, 8, 9}},
                {",17,18\n+B,19", {17, 18, 19}},
                {",17,18,+B\n+B,19", {17, 18, 19}}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.hinter_knoten_6);
    genannte();  // of other readers
    // Twenty nodes are defined so that 17, 18 and 19 exist. A support on an undefined node would
    // be named as unread and upset the last check.
    deck.importieren(grids(20) + "SPC1,1,123456,1,2,3,4,5,6" + f.hinter_knoten_6);
    std::vector<int> gehalten;
    // Entry 2 of a boundary condition is its node. Collecting them in the order they are held also
    // shows that no node is taken twice or out of turn.
    for (int r = 1; r <= randbedingungen_anzahl(); ++r) gehalten.push_back(randbedingungen_lesen(r)[2]);
    std::vector<int> erwartet = {1, 2, 3, 4, 5, 6};
    erwartet.insert(erwartet.end(), f.weitere.begin(), f.weitere.end());
    EXPECT_EQ(gehalten, erwartet);
    EXPECT_TRUE(genannte().empty());
  }
}

// The first argument is the part ahead of the bulk data, the second the bulk data itself. Cards 2
// and 4 have fixed columns and stand before the bulk data and after ENDDATA, so they don't count.
// Cards 1 and 5 stand there as well but are written with commas and are read, which makes three
// nodes together with card 3.
TEST(Nastran, FesteFelderGeltenNurInDenBulkDaten) {
  const Testnastran deck;
  const std::string fest = "GRID    ";
  deck.importieren("SOL 101\nCEND\nTITLE = A, B\nGRID,1,,1.5,0.,0.\n" + fest + "2               2.5\n",
                   fest + "3               3.5     0.      -1.-1\nENDDATA\n" + fest + "4               4.5\nGRID,5,,5.5");
  ASSERT_EQ(knoten_anzahl(), 3);
  EXPECT_EQ(knotennummer_lesen(2), 3);
  // The field reads -1.-1, a number whose exponent has no letter: -1 times 10 to the power of -1.
  EXPECT_EQ(knotenkoordinaten(2)[2], -0.1f);
  EXPECT_EQ(knotennummer_lesen(3), 5);
}

// Meshers write no more than the cards. A superelement counts its nodes for itself.
TEST(Nastran, AnfangUndTeileDerBulkDaten) {
  const Testnastran deck;
  // Without CEND or BEGIN BULK the text counts as bulk data from its first line. Once CEND has
  // been seen, fixed cards count from BEGIN BULK on. A superelement section closes the main one,
  // so its GRID 1 at 9. must not replace or double the one before, and a plain BEGIN BULK opens
  // the main section again.
  const struct {
    const char* text;
    std::vector<int> knoten;
  } faelle[] = {{"$ by a mesher\nGRID    1       0       1.5\nGRID    2       0       2.5\nENDDATA\n", {1, 2}},
                {"CEND\nGRID    1               1.5\nBEGIN BULK\nGRID    2               2.5\n", {2}},
                {"BEGIN BULK\nGRID    1               1.5\nBEGIN SUPER=3\nGRID    1               9.\nGRID,2,,2.5\n", {1}},
                {"BEGIN BULK SUPER = 3\nGRID,1,,9.\nBEGIN BULK\nGRID,4,,1.5\n", {4}}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.text);
    // The file is written and imported directly here because the lines around the cards are what
    // is tested. The model therefore has to be emptied by hand before each case.
    daten_initialisieren();
    deck.schreiben("netz.bdf", f.text);
    ASSERT_EQ(modell_importieren(deck.pfad("netz.bdf")), FORMAT_NASTRAN);
    std::vector<int> nummern;
    for (int k = 1; k <= knoten_anzahl(); ++k) nummern.push_back(knotennummer_lesen(k));
    EXPECT_EQ(nummern, f.knoten);
  }
}

TEST(Nastran, IncludeDateien) {
  const Testnastran deck;
  std::filesystem::create_directory(deck.pfad("netz"));
  // Neither of the two inner INCLUDE lines may add a node or end the reading: GRID 2 stands behind
  // them and has to arrive.
  deck.schreiben("netz/knoten.bdf", "GRID    1               1.5\nINCLUDE 'teil.bdf'\nINCLUDE fehlt.bdf\nGRID,2,,2.5\n");
  // The keyword is in lower case, the path has a backslash, and its capital K differs from the
  // name of the file on disk. The line ",3,4" behind it belongs to no card of this text and must
  // not change the x coordinates checked below.
  deck.importieren("include 'netz\\Knoten.bdf'\n,3,4\nGRID,3,,3.5\n");
  ASSERT_EQ(knoten_anzahl(), 3);
  // Place k holds the node with x = k + 0.5, so the included nodes 1 and 2 come before node 3,
  // where the INCLUDE line stands.
  for (int k = 1; k <= 3; ++k) EXPECT_EQ(knotenkoordinaten(k)[0], static_cast<float>(k) + 0.5f);
}

// Corners and edges in the order of the published cards; mid-side nodes lie halfway.
TEST(Nastran, KantenknotenLiegenZwischenIhrenEcken) {
  // The corners are given as coordinates, the edges as pairs of corner numbers counted from 1. The
  // order of the edges is the order in which their mid-side nodes follow the corners on the card.
  struct {
    std::string karte;
    int typ;
    std::vector<std::vector<int>> ecken, kanten;
  } const faelle[] = {
      {"CTRIA6", 191, {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}}, {{1, 2}, {2, 3}, {3, 1}}},
      {"CQUAD8", 105, {{0, 0, 0}, {2, 0, 0}, {2, 3, 0}, {0, 2, 0}}, {{1, 2}, {2, 3}, {3, 4}, {4, 1}}},
      {"CTETRA", 107, {{0, 0, 0}, {2, 0, 0}, {0, 3, 0}, {0, 0, 4}}, {{1, 2}, {2, 3}, {3, 1}, {1, 4}, {2, 4}, {3, 4}}},
      {"CPENTA",
       110,
       {{0, 0, 0}, {2, 0, 0}, {0, 3, 0}, {0, 0, 4}, {2, 0, 5}, {0, 3, 6}},
       {{1, 2}, {2, 3}, {3, 1}, {1, 4}, {2, 5}, {3, 6}, {4, 5}, {5, 6}, {6, 4}}},
      {"CPYRAM",
       193,
       {{0, 0, 0}, {2, 0, 0}, {2, 3, 0}, {0, 2, 0}, {1, 1, 5}},
       {{1, 2}, {2, 3}, {3, 4}, {4, 1}, {1, 5}, {2, 5}, {3, 5}, {4, 5}}},
      {"CHEXA",
       113,
       {{0, 0, 0}, {2, 0, 0}, {2, 3, 0}, {0, 2, 0}, {0, 0, 4}, {2, 0, 5}, {2, 3, 6}, {0, 2, 7}},
       {{1, 2}, {2, 3}, {3, 4}, {4, 1}, {1, 5}, {2, 6}, {3, 7}, {4, 8}, {5, 6}, {6, 7}, {7, 8}, {8, 5}}},
  };
  const Testnastran deck;
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.karte);
    std::string karten, element = f.karte + ",1,1";
    int nummer = 0;
    const auto grid = [&](float x, float y, float z) {
      karten += formatiert("GRID,%i,,%.1f,%.1f,%.1f\n", ++nummer, x, y, z);
      // A line has room for eight values, and the element and property numbers take the first two.
      // Node 7 would be the ninth value, (7 + 2) % 8 = 1, and so opens a new line, as node 15
      // does.
      element += ((nummer + 2) % 8 == 1 ? "\n," : ",") + std::to_string(nummer);
    };
    for (const auto& e : f.ecken) grid(static_cast<float>(e[0]), static_cast<float>(e[1]), static_cast<float>(e[2]));
    for (const auto& k : f.kanten) {
      const auto ecke = [&](int platz) { return f.ecken[static_cast<std::size_t>(platz) - 1]; };
      // The corners have whole coordinates, so a middle ends in .0 or .5 and one decimal in the
      // GRID card loses nothing. For corners 4 and 5 of CPENTA z is (4 + 5) / 2 = 4.5.
      const auto mitte = [&](std::size_t i) { return static_cast<float>(ecke(k[0])[i] + ecke(k[1])[i]) / 2; };
      grid(mitte(0), mitte(1), mitte(2));
    }
    deck.importieren(karten + element);
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementtyp_lesen(1), f.typ);
    // The first entry of knotenfeld is its length, so this copies the length and everything it
    // covers.
    const std::vector<int> vorher(knotenfeld, knotenfeld + knotenfeld[0] + 1);
    // Straightening the edges must change nothing. If the reader had put a mid-side node in the
    // place of another edge, the node would be moved here and the copies would differ.
    kruemmung_der_zwischenknoten_entfernen();
    EXPECT_EQ(vorher, std::vector<int>(knotenfeld, knotenfeld + knotenfeld[0] + 1));

    nastrandaten_schreiben(deck.pfad("neu.bdf"));
    // The numbers have to be taken before the model is emptied. Reading the exported file must
    // give them in the same order, so the writer has to undo whatever reordering the reader does.
    const std::vector<int> nummern = elementnummern(1);
    daten_initialisieren();
    modell_importieren(deck.pfad("neu.bdf"));
    EXPECT_EQ(elementnummern(1), nummern);

    // The cut falls at the last comma. With one mid-side node missing the reader drops the others
    // too and keeps the corners alone, so CHEXA falls from 20 nodes to 8.
    deck.importieren(karten + element.substr(0, element.rfind(',')));  // one mid-side node left out
    EXPECT_EQ(elementknoten_lesen(1)[0], static_cast<int>(f.ecken.size()));
  }
}

TEST(Nastran, KnotenInKoordinatensystemen) {
  const Testnastran deck;
  // The nodes are given in the system named on the GRID card, the expected values in the basic
  // one. In the first CORD2R case the origin is (1, 0, 0), the third axis is z and the first
  // points to y, so the second points to -x: (2, 3, 4) becomes (1 - 3, 2, 4). With field 10 empty,
  // the last point of the one-line CORD2C is (0, 1, 1), so its zero angle points to y. CORD1R
  // defines two systems at once, and the first, on the undefined node 7, must not spoil the
  // second.
  struct {
    const char *systeme, *knoten;
    float xyz[3];
  } const faelle[] = {
      {"", "GRID,9,5,1.,2.,3.", {1, 2, 3}},  // no such system
      {"CORD2R,5,,1.,0.,0.,1.,0.,1.\n,1.,1.,0.", "GRID,9,5,2.,3.,4.", {-2, 2, 4}},
      {"CORD2C* 5                              0.              0.\n*       0.              0.              0.              1.\n"
       "*       1.              0.              1.",
       "GRID,9,5,2.,90.,4.",
       {0, 2, 4}},
      {"CORD2S,5,0,0.,0.,0.,0.,0.,1.\n,1.,0.,1.", "GRID,9,5,2.,90.,90.", {0, 2, 0}},
      {"CORD2C,5,,0.,0.,0.,0.,0.,1.,,1.,1.", "GRID,9,5,2.,0.,4.", {0, 2, 4}},  // all in one line, field 10 is empty
      // The points of system 5 are given in the cylindrical system 4: its origin is (0, 2, 0), its third axis points to x.
      {"CORD2R,5,4,2.,90.,0.,2.828427,45.,0.\n,2.,90.,1.\nCORD2C,4,,0.,0.,0.,0.,0.,1.\n,1.,0.,1.",
       "GRID,9,5,0.,0.,3.",
       {3, 2, 0}},
      {"GRID,1,,1.,0.,0.\nGRID,2,,1.,0.,1.\nGRID,3,,1.,1.,0.\nCORD1R,4,7,7,7,5,1,2,3", "GRID,9,5,2.,3.,4.", {-2, 2, 4}},
      {"CORD2R,5,6,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\nCORD2R,6,5,1.,0.,0.,1.,0.,1.\n,2.,0.,0.", "GRID,9,7,1.,1.,1.", {1, 1, 1}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.systeme);
    // The GRID card stands before its system, so positions can be worked out only after the whole
    // deck is read. It also keeps node 9 in place 1 when further nodes follow. In the last case
    // systems 5 and 6 refer to each other, and the import still has to end.
    deck.importieren(std::string(f.knoten) + "\n" + f.systeme);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(knotenkoordinaten(1)[i], f.xyz[i], 1e-5f) << i;
  }
}

TEST(Nastran, MaterialienUndProperties) {
  const Testnastran deck;
  // Each material value list ends in this mark, which says that the values before it belong to no
  // temperature.
  const float keine = keine_temperatur;
  // A missing thickness becomes 1 and a missing material 0. Beams hold area, I2, I12, I1 and
  // torsion, then a direction. A section that fits a circle is turned into radii: 78.53982 is pi
  // times 25, so radius 5, and 50.265482 is pi times (25 - 9), so radius 5 with a wall of 2. In
  // PCOMP an empty thickness or material is taken from the layer before, and SYM appends the
  // layers again in reverse.
  struct {
    const char* karten;
    int typ, material, ab;
    std::vector<float> werte;  // from this place on; the ones before are counts and codes
  } const faelle[] = {
      {"PSHELL* 3               1               2.5", PROPERTY_SCHALE, 1, 1, {2.5f, integer2float(5)}},
      {"PSHELL,3,2", PROPERTY_SCHALE, 0, 1, {1, integer2float(5)}},
      {"PSOLID,3,1", PROPERTY_SOLID, 1, 1, {}},
      {"PROD,3,1,4.5", PROPERTY_STAB, 1, 1, {4.5f}},
      {"PBAR,3,1,10.,4.,5.,6.\n,\n,,,0.5", PROPERTY_BALKEN, 1, 2, {10, 5, 0.5f, 4, 6, 1, 2, 3}},
      {"PBAR,3,1,78.53982,490.8739,490.8739,981.7477\n,5.,0.,0.,5.,-5.,0.,0.,-5.", PROPERTY_BALKEN, 1, 2, {5, 1, 2, 3}},
      {"PBAR,3,1,50.265482,427.2566,427.2566,854.5132\n,5.,0.,0.,5.,-5.,0.,0.,-5.", PROPERTY_BALKEN, 1, 2, {5, 2, 1, 2, 3}},
      {"PBAR,3,1,100.,833.3,833.3,1406.\n,5.,0.,0.,5.,-5.,0.,0.,-5.",
       PROPERTY_BALKEN,
       1,
       2,
       {100, 833.3f, 0, 833.3f, 1406, 1, 2, 3}},
      {"PBEAM,3,1,10.,4.,5.,0.5,6.", PROPERTY_BALKEN, 1, 2, {10, 5, 0.5f, 4, 6, 1, 2, 3}},
      {"PBARL,3,1,,ROD\n,0.25", PROPERTY_BALKEN, 1, 2, {0.25f, 1, 2, 3}},
      {"PCOMP,3\n,1,0.5,45.,YES,1,0.25\n,2,,90.",
       PROPERTY_SCHALE,
       -1,
       1,
       {0.5f, integer2float(5), integer2float(1), 45, 0.25f, integer2float(5), integer2float(1), 0, 0.25f, integer2float(5), 0,
        90}},
      {"PCOMP,3,,,,,,,SYM\n,1,0.5,45.,,,0.25,90.",
       PROPERTY_SCHALE,
       -1,
       1,
       {0.5f, integer2float(5), integer2float(1), 45, 0.25f, integer2float(5), integer2float(1), 90, 0.25f, integer2float(5),
        integer2float(1), 90, 0.5f, integer2float(5), integer2float(1), 45}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.karten);
    // The material follows the property that uses it, so the reference has to be resolved late.
    // The comment ahead of MAT1 gives the material its name.
    deck.importieren(std::string(f.karten) +
                     "\n$ MAT1=St 37\nMAT1*   1               210000.                         0.3\n"
                     "*       7.85-9          1.2-5\n");
    ASSERT_EQ(property_anzahl(), 1);
    EXPECT_EQ(propertytyp_lesen(1), f.typ);
    EXPECT_EQ(propertymaterial_lesen(1), f.material);
    EXPECT_EQ(gleitwerte(propertywerte_lesen(1), f.ab), f.werte);
    EXPECT_EQ(propertyphysik_lesen(1), PHYSIK_STRUKTUR);
    EXPECT_EQ(materialname(1), "St 37");
    EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_ELASTIZITAET), 2), (std::vector<float>{210000, 0.3f, keine}));
    EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_DICHTE), 2), (std::vector<float>{7.85e-9f, keine}));
    EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_AUSDEHNUNG), 2), (std::vector<float>{1.2e-5f, keine}));
  }
  deck.importieren("MAT1,1,200000.,80000.\nMAT1,2,3.,1.\nMAT1,3,1.,,.3,2.\nPARAM,WTMASS,.25");  // NU follows from E and G
  // NU = E / (2 G) - 1 = 200000 / 160000 - 1 = 0.25.
  EXPECT_FLOAT_EQ(i2f(&materialwerte_lesen(1, MATERIAL_ELASTIZITAET)[3]), 0.25f);
  // Here the same formula gives 3 / 2 - 1 = 0.5, which is held at 0.49.
  EXPECT_FLOAT_EQ(i2f(&materialwerte_lesen(2, MATERIAL_ELASTIZITAET)[3]), 0.49f);
  EXPECT_EQ(materialwerte_lesen(1, MATERIAL_DICHTE), nullptr);
  // WTMASS scales the density, 2 times 0.25, although the PARAM card comes after the material.
  EXPECT_EQ(i2f(&materialwerte_lesen(3, MATERIAL_DICHTE)[2]), 0.5f);
}

// Area, moments of inertia and torsion by hand; I1 resists bending in the plane of y and stands behind I2 here.
TEST(Nastran, ProfileNachIhrenMassen) {
  const Testnastran deck;
  // The values are area, I2, I12, I1 and torsion. The box is 10 by 20 with walls of 1: its area is
  // 200 - 8 * 18 = 56 and I1 is (10 * 20^3 - 8 * 18^3) / 12 = 2778.6667.
  const struct {
    const char* profil;
    std::vector<float> werte;
  } faelle[] = {{"BOX\n,10.,20.,1.,1.", {56, 898.6667f, 0, 2778.6667f, 2088.6429f}},
                {"I\n,20.,10.,10.,1.,1.,1.", {38, 168.1667f, 0, 2292.6667f, 12.6667f}},
                {"T\n,20.,12.,2.,2.", {60, 1340, 0, 660, 80}},
                {"CHAN\n,6.,20.,1.,2.", {40, 133.3333f, 0, 2293.3333f, 37.3333f}},
                {"H\n,8.,4.,10.,2.", {56, 1098.6667f, 0, 338.6667f, 74.6667f}}};
  for (const auto& f : faelle) {
    deck.importieren("PBARL,3,1,," + std::string(f.profil));
    const std::vector<float> werte = gleitwerte(propertywerte_lesen(1), 2);
    // Just the listed values are compared. The direction that follows them in the property is left
    // out.
    for (std::size_t i = 0; i < f.werte.size(); ++i) EXPECT_NEAR(werte[i], f.werte[i], 1e-3f) << f.profil << " value " << i;
  }
}

// The beam lies 5 above its grids; a rigid link holds each end. PSHELL 1 and PBAR 1 are two properties.
TEST(Nastran, BalkenMitVersatz) {
  const Testnastran deck;
  deck.importieren(
      "GRID,1,,0.,0.,0.\nGRID,2,,9.,0.,0.\nGRID,3,,9.,9.,0.\nPSHELL,1,1,2.\nPBAR,1,1,1.,1.,1.,1.\n"
      "CBAR,1,1,1,2,0.,1.,0.\n,,,0.,5.,0.,0.,0.,0.\nCTRIA3,2,1,1,2,3");
  // End A is moved by (0, 5, 0) and gets a fourth node. The offset of end B is zero, so that end
  // stays on node 2 without a link.
  ASSERT_EQ(knoten_anzahl(), 4);
  const int *balken = elementknoten_lesen(1), *hebel = mpcknoten_lesen(1);
  EXPECT_EQ((std::vector<int>{balken[1], balken[2]}), (std::vector<int>{4, 2}));
  EXPECT_EQ(knotenkoordinaten(4)[1], 5);
  EXPECT_EQ((std::vector<int>{hebel[1], hebel[3]}), (std::vector<int>{1, 4}));
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(1)), PROPERTY_BALKEN);
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(2)), PROPERTY_SCHALE);
}

// A mesher names no properties, and numbers bodies, faces and edges alike.
TEST(Nastran, KantenUndKoerperTeilenKeineProperty) {
  const Testnastran deck;
  deck.importieren(grids(4) + "CBAR,1,1,1,2\nCTRIA3,2,1,1,2,3\nCTETRA,3,1,1,2,3,4");
  ASSERT_EQ(element_anzahl(), 3);
  // Three elements name property 1 and no property card exists. One property for each kind of
  // element must result, or a solid would share the values of a beam.
  for (const auto& [element, name] : {std::pair{1, "PBAR_1"}, {2, "PSHELL_1"}, {3, "PSOLID_1"}})
    EXPECT_EQ(propertyname(elementproperty_lesen(element)), name);
}

// Beams along x. What their direction has along x does not matter; one that points elsewhere needs a property of its own.
TEST(Nastran, BalkenNachIhrerRichtung) {
  const Testnastran deck;
  const std::string netz = "MAT1,1,210000.,,0.3\nPBARL,3,1,,ROD\n,2.5\nGRID,1,,0.,0.,0.\nGRID,2,,4.,0.,0.\nGRID,3,,1.,5.,0.\n";
  // The expected property is a place in the model: PBARL 3 comes first, PBAR 2 second. Beam 2
  // points to (3, 2, 0), which without its x part is the y of beam 1, and beam 4 gets the same
  // from node 3. Beams 3 and 6 point to z, whatever the length, and share the added third
  // property. Beam 5 gives no direction and stays with the second.
  const struct {
    const char* karte;
    int property;
  } balken[] = {{"CBAR,1,2,1,2,0.,1.,0.", 2}, {"CBEAM   2       2       1       2       3.      2.      0.", 2},
                {"CBAR,3,2,1,2,0.,0.,1.", 3}, {"CBAR,4,2,1,2,3", 2},
                {"CBAR,5,2,1,2", 2},          {"CBAR,6,2,1,2,0.,0.,2.", 3},
                {"CBAR,7,3,1,2,0.,0.,1.", 1}};
  std::string karten = netz + "PBAR,2,1,10.,4.,5.,6.\n";
  for (const auto& b : balken) karten += std::string(b.karte) + "\n";
  deck.importieren(karten);
  ASSERT_EQ(property_anzahl(), 3);
  EXPECT_EQ(propertyname(3), "PBAR_2_2");
  // The last three values are the direction across the beam: y for the property that was there, z
  // for the one added.
  EXPECT_EQ(gleitwerte(propertywerte_lesen(2), 2), (std::vector<float>{10, 5, 0, 4, 6, 0, 1, 0}));
  EXPECT_EQ(gleitwerte(propertywerte_lesen(3), 2), (std::vector<float>{10, 5, 0, 4, 6, 0, 0, 1}));
  EXPECT_EQ(propertymaterial_lesen(3), 1);
  for (int e = 1; e <= element_anzahl(); ++e) EXPECT_EQ(elementproperty_lesen(e), balken[e - 1].property) << balken[e - 1].karte;
}

TEST(Nastran, NamenStehenImKommentarVorDerKarte) {
  const Testnastran deck;
  // A name lasts past other comment lines and an empty line up to the next card. Upper and lower
  // case don't matter, the first equals sign ends the keyword, and blanks around the name are cut.
  // A later comment with another keyword or a card of another type in between discards it, and the
  // name is then made from type and number.
  struct {
    const char *kommentar, *name;
  } const faelle[] = {
      {"$ PSHELL=Deck plate", "Deck plate"},
      {"$ part: pshell= B = 2 \n$ ****\n", "B = 2"},
      {"$ PSHELL=A\n$ NSET=B", "PSHELL_3"},
      {"$ PSHELL=A\nPSOLID,9,1", "PSHELL_3"},
      {"$ PSHELL=", "PSHELL_3"},
      {"$ PSHELL A", "PSHELL_3"},
  };
  for (const auto& f : faelle) {
    deck.importieren(std::string(f.kommentar) + "\nPSHELL,3,1,2.5");
    // The last property is the one checked, because in one case a PSOLID comes before the PSHELL.
    EXPECT_EQ(propertyname(property_anzahl()), f.name) << f.kommentar;
  }
}

TEST(Nastran, SetsUndRotationssymmetrie) {
  const Testnastran deck;
  // The comma at the end of SET 4 carries it on to the next line. Node 99 doesn't exist and node 2
  // appears twice, so three members remain. SET 6 names neither nodes nor elements and yields no
  // set.
  deck.importieren("$ NSET=Rand\nSET 4 = GRID POINTS, 1, 2, 99,\n, 2, 3\nSET 5 = ELEMENTS, 8\nSET 6 = ALL\n",
                   "GRID,1,,0.,0.,0.\nGRID,2,,1.,0.,0.\nGRID,3,,0.,1.,0.\nCTRAX3,8,1,1,2,3\n");
  ASSERT_EQ(knotenset_anzahl(), 1);
  EXPECT_EQ(knotensetname(1), "Rand");
  EXPECT_EQ(std::vector<int>(knotensetknoten_lesen(1), knotensetknoten_lesen(1) + 4), (std::vector<int>{3, 1, 2, 3}));
  ASSERT_EQ(elementset_anzahl(), 1);
  EXPECT_EQ(elementsetname(1), "Elementset5");
  EXPECT_EQ(elementsetelement_lesen(1)[1], 1);
  EXPECT_EQ(elementtyp_lesen(1), 109);
  EXPECT_EQ(elementnummern(1), (std::vector<int>{1, 2, 3, 1, 2, 3}));
  // The value follows the plane the nodes lie in: 2 for x and y here, 1 for x and z in the deck
  // below.
  EXPECT_EQ(rotationssymmetrisch_lesen(), 2);
  deck.importieren("GRID,1,,0.,0.,0.\nGRID,2,,1.,0.,0.\nGRID,3,,0.,0.,1.\nCTRAX3,8,1,1,2,3\n");
  EXPECT_EQ(rotationssymmetrisch_lesen(), 1);
}

// Other programs read numbers alone, and a number stands for one set, whatever it holds.
TEST(Nastran, SetsSindZahlen) {
  const Testnastran deck;
  std::string text = grids(21);
  // Element numbers start at 101 while places start at 1, so a mix-up of the two on export or
  // import shows in the members.
  for (int e = 1; e <= 20; ++e) text += formatiert("CROD,%i,1,%i,%i\n", 100 + e, e, e + 1);
  deck.importieren(text);
  const int laengen[] = {1, 8, 9, 20};
  for (const int laenge : laengen) {
    knotenset_schreiben("K" + std::to_string(laenge));
    elementset_schreiben("E" + std::to_string(laenge));
    // The members go to the set created last, so both sets have to exist before this loop and be
    // filled before the next pass.
    for (int i = 1; i <= laenge; ++i) knotensetknoten_schreiben(i), elementsetelement_schreiben(i);
  }
  nastrandaten_schreiben(deck.pfad("neu.dat"));
  std::istringstream datei(dateiinhalt(deck.pfad("neu.dat")));
  int sets = 0;
  for (std::string zeile; std::getline(datei, zeile) && !zeile.starts_with("BEGIN BULK");) {
    if (!zeile.starts_with("SET ")) continue;
    // Node and element sets share one count. Four lengths in two kinds give the numbers 1 to 8
    // without a gap.
    EXPECT_TRUE(zeile.starts_with(formatiert("SET %i = ", ++sets))) << zeile;
    // Behind the equals sign there may be digits, commas and blanks alone, so words such as THRU
    // or GRID POINTS fail here.
    EXPECT_EQ(zeile.find_first_not_of("0123456789, ", zeile.find('=') + 1), std::string::npos) << zeile;
  }
  EXPECT_EQ(sets, 8);
  // Everything is emptied first, so that kind, name and members checked below can come from the
  // file alone.
  parameter_initialisieren();
  daten_initialisieren();
  ASSERT_EQ(modell_importieren(deck.pfad("neu.dat")), FORMAT_NASTRAN);
  ASSERT_EQ(knotenset_anzahl(), 4);
  ASSERT_EQ(elementset_anzahl(), 4);
  for (int s = 1; s <= 4; ++s) {
    const int laenge = laengen[s - 1];
    EXPECT_EQ(knotensetname(s), "K" + std::to_string(laenge));
    EXPECT_EQ(elementsetname(s), "E" + std::to_string(laenge));
    for (const int* mitglieder : {knotensetknoten_lesen(s), elementsetelement_lesen(s)}) {
      ASSERT_EQ(mitglieder[0], laenge);
      EXPECT_EQ(mitglieder[laenge], laenge);
    }
  }
}

// What this reader doesn't need means something to other programs: without its second material a shell is a membrane, and a
// distributing coupling would turn with rotations that solids don't have.
TEST(Nastran, ExportierteKartenSindVollstaendig) {
  const Testnastran deck;
  deck.importieren(grids(3) + "MAT1,1,210000.,,0.3\nPSHELL,1,1,2.,1,,1\nRBE3,5,,1,123456,1.,123,2,3\n");
  nastrandaten_schreiben(deck.pfad("neu.bdf"));
  // The line break in front ties each card to the start of a line. The export repeats weight and
  // components for each node of the RBE3, so the weight 1.0 closes the first line and node 3
  // stands in the second.
  for (const char* karte : {"\nPSHELL, 1, 1, 2.0, 1,, 1\n", "\nRBE3, 5,, 1, 123456, 1.0, 123, 2, 1.0\n, 123, 3\n"})
    EXPECT_NE(dateiinhalt(deck.pfad("neu.bdf")).find(karte), std::string::npos) << karte;
}

// Damaged files must not bring the program down; the test build watches every access.
TEST(Nastran, BeschaedigteDecks) {
  const Testnastran deck;
  // The mix is chosen to be awkward before any damage: system 5 refers to itself and node 11 lies
  // in it, and element 7 comes twice, once in each field width.
  const std::string karten =
      grids(10) + tetraeder[4] + "\n" + tetraeder[6] +
      "\nCORD2R,5,5,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\nGRID,11,5,1.,1.,1.,,123\nPCOMP,3\n,1,0.5,45.,,1,0.25\nRBE2,8,1,123,2,THRU,6\n"
      "RBE3,9,,1,123,1.0,123,2,3\nMPC,1,1,1,1.,2,1,-1.\nSPC1,1,123,1,THRU,5\nFORCE,1,2,5,1.,1.,0.,0.\nPLOAD4,1,7,1.,,,,1,4\n"
      "LOAD,2,1.,1.,1\nPBAR,4,1,1.,1.\n";
  // The seed is fixed and the generator is used without a distribution, so a failing round fails
  // again in the next run.
  std::mt19937 zufall(1);
  for (int i = 0; i < 200; ++i) {
    std::string text = "SUBCASE 1\nLOAD = 2\nSUBCASE 2\nSET 1 = GRID POINTS, 1, 2\nBEGIN BULK\n" + karten;
    // The string has 21 characters and its closing zero, so % 22 can also write a zero byte into
    // the text.
    for (int k = 0; k < 5; ++k) text[zufall() % text.size()] = "0123456789-+*.,$= \n\t\xff"[zufall() % 22];
    daten_initialisieren();
    // In the first hundred rounds the remainder of 1 is 0 and the text stays whole. After that up
    // to all but one of its characters are cut off, which ends the file in the middle of a card.
    deck.schreiben("teil.bdf", text.substr(0, text.size() - zufall() % (i < 100 ? 1 : text.size())));
    nastrandaten_einlesen(deck.pfad("teil.bdf"));
    // Whatever was left of the deck, the model must still be fit to be written. The result of the
    // import itself is not judged.
    EXPECT_EQ(nastrandaten_schreiben(deck.pfad("neu.bdf")), 1);
  }
  EXPECT_EQ(nastrandaten_einlesen(deck.pfad("fehlt.bdf")), 0);
  EXPECT_EQ(nastrandaten_schreiben(deck.pfad("fehlt/neu.bdf")), 0);
}
