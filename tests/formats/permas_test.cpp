/*
 * Imports small PERMAS decks, written as strings, and compares the model and the list of skipped
 * items with what is expected. The helper for structures puts the coordinates behind the blocks,
 * so elements and sets refer to nodes that the reader meets later. Most imports go through
 * Testnetz, which starts from an empty model; calling modell_importieren() directly adds to the
 * present one. The list from genannte() is shared with other readers and has to be emptied before
 * an import whose entries are compared.
 */
#include "formats/permas.h"

#include <gtest/gtest.h>

#include "formats/fremdnetz.h"
#include "formats/genannte.h"
#include "formats/permas_bloecke.h"
#include "mesh/elementmass.h"
#include "model/material.h"
#include "model/property.h"
#include "model/sets.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

// Blocks of a structure, with the nodes of the lattice behind them.
std::string struktur(const std::string& bloecke) {
  // The lattice has 27 nodes in three layers of 3 by 3, one unit apart: 1, 3 and 7 are corners of
  // the lowest layer, 19 lies two units above 1.
  return "$ENTER COMPONENT NAME = TEIL\n$STRUCTURE\n" + bloecke + "\n$COOR\n" + gitterknoten("%i %f %f %f\n") +
         "$END STRUCTURE\n";
}

// Two sheets of one thickness and a solid.
const std::string blechteil = struktur(R"($ELEMENT TYPE = QUAD4 ESET = Deckel
1  1 2 5 4
$ELEMENT ESET=BODEN TYPE=QUAD4
2  2 3 6 5
$ELEMENT TYPE = HEXE8
&        ESET = KLOTZ
3  1 3 9 7  19 21 27 25
$ESET NAME = Ecke links DESCRIPTION = 'a corner'
3 1 99 1
$ESET NAME = LEER
99
$NSET NAME=RAND
  1 2 3
& 6
9
)") + R"($SYSTEM NAME = S1
$ELPROP
DECKEL GEODAT = Blech MATERIAL = STAHL
BODEN MATERIAL=Alu GEODAT=BLECH
KLOTZ MATERIAL = Stahl
BODEN MATERIAL = FEHLT
$GEODAT SHELL CONT = THICK NODES = ALL
Blech 2.5
REST 9.
$END SYSTEM
$EXIT COMPONENT
$ENTER MATERIAL
$MATERIAL NAME = Stahl TYPE = ISO
$ELASTIC GENERAL INPUT = DATA
2.1E5 0.3
$DENSITY GENERAL
7.85E-9
$CONDUCT
50.
$END MATERIAL
$MATERIAL TYPE=ISO NAME=ALU
$ELASTIC
1. 1.
7.E4 .33
$THERMEXP
2.3E-5
$END MATERIAL
$MATERIAL NAME=HOLZ TYPE=ANISO
$ELASTIC
1. 2.
$EXIT MATERIAL
$FIN
)";

// The field starts with its length, and its members follow. The two pointers select the range
// constructor of the vector; a length of 0 gives an empty one. The field itself must exist.
std::vector<int> mitglieder(const int* feld) { return {feld + 1, feld + 1 + feld[0]}; }

// A row of a material without its type.
std::vector<float> materialzeile(int material, int block) {
  // A material without this block may yield a null pointer. The loop then does not run, and the
  // empty result is what the tests compare with for a missing block.
  const int* feld = materialwerte_lesen(material, block);
  std::vector<float> werte;
  for (int i = 2; feld && i <= feld[0]; ++i) werte.push_back(i2f(&feld[i]));
  return werte;
}

}  // namespace

TEST(Permas, KantenknotenLiegenZwischenIhrenEcken) {
  // The nodes of types with edge nodes are listed in the order of the file, where corners and edge
  // nodes alternate: in TRIM6 the corners are 1, 3, 7 and the others 2, 5, 4. The reader has to
  // sort them.
  struct {
    const char *name, *knoten;
    int typ;
    // Area of a shell or volume of a solid. TET4 has three edges of length 2 at a right angle: 8 /
    // 6 = 4 / 3.
    float groesse;
    const char* property;
  } const faelle[] = {
      {"TRIA3K", "1 3 7", 103, 2, "PSHELL"},
      {"TRIM6", "1 2 3 5 7 4", 191, 2, "PSHELL"},
      {"QUAD4", "1 3 9 7", 104, 4, "PSHELL"},
      {"QUAM8", "1 2 3 6 9 8 7 4", 105, 4, "PSHELL"},
      {"TET4", "1 3 7 19", 106, 4 / 3.f, "PSOLID"},
      {"TET10", "1 2 3 5 7 4 10 11 13 19", 107, 4 / 3.f, "PSOLID"},
      {"PYRA13", "1 2 3 6 9 8 7 4 10 11 14 13 19", 193, 8 / 3.f, "PSOLID"},
      {"PENTA6", "1 3 7 19 21 25", 109, 4, "PSOLID"},
      {"PENTA15", "1 2 3 5 7 4 10 12 16 19 20 21 23 25 22", 110, 4, "PSOLID"},
      {"hexe8", "1 3 9 7 19 21 27 25", 212, 8, "PSOLID"},
      {"HEXE8", "19 21 27 25 1 3 9 7", 212, 8, "PSOLID"},  // listed from the other side
      {"HEXE20", "1 2 3 6 9 8 7 4 10 12 18 16 19 20 21 24 27 26 25\n& 22", 113, 8, "PSOLID"},
  };
  const Testnetz netz;
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    ASSERT_EQ(netz.importieren(struktur(formatiert("$ELEMENT TYPE = %s\n17 %s", f.name, f.knoten))), FORMAT_PERMAS);
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementtyp_lesen(1), f.typ);
    EXPECT_EQ(elementnummer_lesen(1), 17);
    // The volume depends on the corners; this finds edge nodes that ended up on the wrong edge.
    EXPECT_TRUE(kantenmitten_stimmen(1));
    // The sign counts: the hexahedron listed from the other side must come out with +8, not -8.
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(f.typ, elementknoten_lesen(1)), f.groesse);
    EXPECT_EQ(propertyname(elementproperty_lesen(1)), f.property);
  }
}

TEST(Permas, EinFalschesElementNimmtKeinAnderesMit) {
  const Testnetz netz;
  // Element 2 has a node too few, 3 a missing node, 5 a node too many, and 4 is a comment. 6 is
  // complete only with its continuation line. The rows under BEAM2 and under the unknown keyword
  // must not be read as triangles of the block before.
  netz.importieren(struktur(R"($ELEMENT TYPE=TRIA3
1 1 2 4
2 1 2
3 1 2 99
! 4 1 2 4

5 1 2 4 5
6 1 2
&4 ! the end of 6
$ELEMENT TYPE=BEAM2
7 1 2
$UNKNOWN
8 1 2 4)"));
  ASSERT_EQ(element_anzahl(), 2);
  EXPECT_EQ(elementnummer_lesen(1), 1);
  EXPECT_EQ(elementnummer_lesen(2), 6);
}

// Elements of unknown types or with missing nodes, materials that are not isotropic, and what points to them.
TEST(Permas, WasFehltWirdGenannt) {
  const Testnetz netz;
  const std::string properties =
      "$SYSTEM NAME = S\n$ELPROP\nBLOCK MATERIAL = STAHL\nBALKEN GEODAT = ROHR MATERIAL = STAHL\n$END SYSTEM\n$ENTER MATERIAL\n"
      "$MATERIAL NAME = STAHL TYPE = ISO\n$ELASTIC\n210000. 0.3\n$END MATERIAL\n";
  const std::string ganz = "$ELEMENT TYPE = HEXE8 ESET = BLOCK\n1 1 3 9 7 19 21 27 25\n";
  genannte();  // of other readers
  // BLOCK is named because of its second row, which points to the skipped material CFK, and DECKEL
  // because there is no such set. BALKEN is not named again, as its elements are already reported
  // as BECOS.
  netz.importieren(struktur(ganz + "4 1 3 9 7 19 21 27 99\n$ELEMENT TYPE = BECOS ESET = BALKEN\n2 7 9\n") + properties +
                   "$MATERIAL NAME = CFK TYPE = ANISO\n$ELASTIC\n1. 2. 3.\n$END MATERIAL\n$EXIT MATERIAL\n$SYSTEM\n$ELPROP\n"
                   "BLOCK MATERIAL = CFK\nDECKEL MATERIAL = STAHL\n$END SYSTEM\n");
  EXPECT_EQ(genannte(), (std::vector<std::string>{"$ELEMENT mit fehlenden Knoten (ohne dieses Element)",
                                                  "Elementtyp BECOS (ohne dieses Element)", "$MATERIAL CFK", "$ELPROP BLOCK",
                                                  "$ELPROP DECKEL"}));
  // The same properties with a block that has no elements: a row for an empty set is no loss and
  // must stay silent.
  netz.importieren(struktur(ganz + "$ELEMENT TYPE = QUAD4 ESET = BALKEN\n") + properties + "$EXIT MATERIAL\n");
  EXPECT_EQ(genannte(), std::vector<std::string>());
}

// A thickness for each corner, and values over the temperature.
TEST(Permas, WasSichAendertWirdGemitteltOderGenannt) {
  const Testnetz netz;
  genannte();  // of other readers
  // Here the thicknesses stand before the rows that use them, in the other test deck behind them;
  // both orders have to work.
  netz.importieren(struktur("$ELEMENT TYPE = QUAD4 ESET = KEIL\n1 1 3 9 7\n$ELEMENT TYPE = QUAD4 ESET = EBEN\n2 10 12 18 16") +
                   "$SYSTEM NAME = S\n$GEODAT SHELL CONT = THICK\nD1 1. 9. 9. 1.\nD2 2. 2. 2. 2.\n$ELPROP\n"
                   "KEIL GEODAT = D1 MATERIAL = ST\nEBEN GEODAT = D2 MATERIAL = ST\n$END SYSTEM\n$ENTER MATERIAL\n"
                   "$MATERIAL NAME = ST TYPE = ISO\n$DENSITY\n7.85E-9\n$ELASTIC GENERAL INPUT = TABLE DEP = TEMP\n"
                   "20. 210000. 0.3\n400. 180000. 0.3\n$EXIT MATERIAL\n");
  // The corner values are averaged: (1 + 9 + 9 + 1) / 4 = 5. The even sheet keeps its 2 and adds
  // nothing to the list.
  for (int e : {1, 2}) EXPECT_EQ(i2f(&propertywerte_lesen(elementproperty_lesen(e))[1]), e == 1 ? 5 : 2);
  // A table over the temperature is left out entirely; not even its first row is kept.
  EXPECT_EQ(materialzeile(1, MATERIAL_ELASTIZITAET), std::vector<float>{});
  EXPECT_EQ(genannte(),
            (std::vector<std::string>{"Schale mit ungleicher Dicke (mit anderer Steifigkeit)", "$ELASTIC INPUT = TABLE"}));
}

TEST(Permas, KnotenOhneAlleKoordinaten) {
  const Testnetz netz;
  // Numbers may lack the E (1.5-1 is 0.15) or have a D in its place. Lower case, tabs, blank
  // lines, a lone & and carriage returns must not disturb the reading. Node 3 stands behind the
  // end of the structure and is not read.
  netz.importieren(
      "$structure\r\n$coor nset=alle\r\n 1\t1.5-1 2D+0 3.\r\n\r\n&\r\n 2 4. 5.\r\nx\r\n$END  STRUCTURE\r\n$COOR\r\n3 0. 0. 0.");
  ASSERT_EQ(knoten_anzahl(), 2);
  EXPECT_FLOAT_EQ(knotenkoordinaten(1)[0], 0.15f);
  // Node 2 gives just two coordinates; the third keeps the value of the row before, 3.
  EXPECT_EQ(std::vector<float>(knotenkoordinaten(2), knotenkoordinaten(2) + 3), (std::vector<float>{4, 5, 3}));
}

TEST(Permas, JedesElementHatSeinMaterialUndSeineDicke) {
  const Testnetz netz;
  netz.importieren(blechteil);
  // Closes each row of values that hold at any temperature.
  const float immer = keine_temperatur;
  // HOLZ is anisotropic and not taken over.
  ASSERT_EQ(material_anzahl(), 2);
  EXPECT_EQ(materialname(1), "Stahl");
  EXPECT_EQ(materialzeile(1, MATERIAL_ELASTIZITAET), (std::vector<float>{2.1e5f, 0.3f, immer}));
  EXPECT_EQ(materialzeile(1, MATERIAL_DICHTE), (std::vector<float>{7.85e-9f, immer}));
  EXPECT_EQ(materialzeile(1, MATERIAL_AUSDEHNUNG), std::vector<float>{});
  // The block has two rows, and the last one counts.
  EXPECT_EQ(materialzeile(2, MATERIAL_ELASTIZITAET), (std::vector<float>{7e4f, 0.33f, immer}));
  EXPECT_EQ(materialzeile(2, MATERIAL_AUSDEHNUNG), (std::vector<float>{2.3e-5f, immer}));

  // One row per element. BLECH is used with two materials and so needs two properties, the second
  // with the material in its name. KLOTZ has no GEODAT and takes the name of its set. The later
  // row that gives BODEN an unknown material does not undo the earlier one.
  struct {
    const char* name;
    int typ, material;
    std::vector<int> werte;
  } const properties[] = {{"BLECH", PROPERTY_SCHALE, 1, {float2integer(2.5f), 5}},
                          {"BLECH_ALU", PROPERTY_SCHALE, 2, {float2integer(2.5f), 5}},
                          {"KLOTZ", PROPERTY_SOLID, 1, {}}};
  ASSERT_EQ(property_anzahl(), 3);  // without those that no element uses
  for (int e = 1; e <= 3; ++e) {
    const int p = elementproperty_lesen(e);
    EXPECT_EQ(propertyname(p), properties[e - 1].name);
    EXPECT_EQ(propertytyp_lesen(p), properties[e - 1].typ);
    EXPECT_EQ(propertymaterial_lesen(p), properties[e - 1].material);
    EXPECT_EQ(mitglieder(propertywerte_lesen(p)), properties[e - 1].werte);
    EXPECT_EQ(propertyphysik_lesen(p), PHYSIK_STRUKTUR);
  }
}

TEST(Permas, SetsAusListenUndAusElementbloecken) {
  const Testnetz netz;
  netz.importieren(blechteil);
  // Three sets from the element blocks and one from a list. LEER has node 99 as its single member,
  // finds no element and is not created.
  ASSERT_EQ(elementset_anzahl(), 4);
  // The list 3 1 99 1 keeps its order but loses the missing 99 and the repeated 1.
  EXPECT_EQ(mitglieder(elementsetelement_lesen(elementsetnummer_bestimmen("Ecke links"))), (std::vector<int>{3, 1}));
  EXPECT_EQ(mitglieder(elementsetelement_lesen(elementsetnummer_bestimmen("KLOTZ"))), std::vector<int>{3});
  ASSERT_EQ(knotenset_anzahl(), 1);
  EXPECT_EQ(knotensetname(1), "RAND");
  EXPECT_EQ(mitglieder(knotensetknoten_lesen(1)), (std::vector<int>{1, 2, 3, 6, 9}));
}

TEST(Permas, DasVorhandeneModellBleibt) {
  const Testnetz netz;
  netz.importieren(blechteil);
  // No element uses this property. The import drops unused ones of its own, but not those that
  // were there before.
  property_schreiben("VORRAT", PROPERTY_SCHALE, 0);
  modell_importieren(netz.pfad("netz.dat"));
  ASSERT_EQ(element_anzahl(), 6);
  EXPECT_NE(propertynummer_bestimmen("VORRAT"), 0);
  for (int e = 1; e <= 3; ++e) {
    const int alt = propertymaterial_lesen(elementproperty_lesen(e)), neu = propertymaterial_lesen(elementproperty_lesen(e + 3));
    // Names already taken get a suffix, so the new elements point to their own materials and the
    // old ones still to the first two.
    EXPECT_EQ(materialname(neu), std::string(materialname(alt)) + "(1)");
    EXPECT_LE(alt, 2);
  }
  EXPECT_EQ(permasdaten_einlesen(netz.pfad("fehlt")), 0);
  EXPECT_EQ(element_anzahl(), 6);
}

TEST(Permas, ZahlenzeilenWerdenInStueckenGelesen) {
  std::string zeile;
  for (int i = 1; i <= 22; ++i) zeile += std::to_string(i) + "  ";
  int anzahl, ganz[permas_zahlen];
  float reell[permas_zahlen];
  // The rest is a view into zeile, which therefore has to outlive the second call. One call takes
  // at most 20 numbers, so 21 and 22 remain.
  const std::string_view rest = permas_integerzeile_einlesen(zeile, &anzahl, ganz);
  EXPECT_EQ(anzahl, 20);
  EXPECT_EQ(ganz[19], 20);
  permas_floatzeile_einlesen(rest, &anzahl, reell);
  EXPECT_EQ(anzahl, 2);
  EXPECT_EQ(reell[1], 22);
  permas_integerzeile_einlesen("", &anzahl, ganz);
  EXPECT_EQ(anzahl, 0);
}

TEST(Permas, VerstuemmelteDateien) {
  const Testnetz netz;
  // The fixed seed gives the same random sequence in each run, so a failure can be repeated.
  std::mt19937 zufall(1);
  for (int i = 0; i < 300; ++i) {
    netz.importieren(verstuemmelt(blechteil, zufall));
    // What is left of a damaged deck does not matter, as long as no record points to something
    // that does not exist.
    ASSERT_EQ(verweisfehler_suchen().satz, 0);
  }
}
