/*
 * Checks the import of Marc decks by the model that comes out of them. The decks are put together
 * as text from a block of elements and the coordinates of the 27 lattice nodes, in narrow columns,
 * wide columns or with commas. Importing through Testnetz empties the model first, so indices
 * start at 1 again, while a direct call of modell_importieren adds to what is there. The list of
 * unread items outlasts an import, so tests that compare it call genannte() once beforehand.
 */
#include "formats/marc.h"

#include <gtest/gtest.h>

#include "formats/fremdnetz.h"
#include "formats/genannte.h"
#include "mesh/elementmass.h"
#include "model/property.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

// Columns of 5 characters. The second and third number of the sizing line announce 1 element and
// 27 nodes.
const std::string schmal = R"(title     connectivity of a cube
sizing       100000    1   27   12
end
connectivity
    0    0    1
   17    7    1    3    9    7   19   21   27   25
)";
const std::string schmale_knoten = "coordinates\n    3   27    0    1\n" + gitterknoten("%5i%10.4f%10.4f%10.4f\n");

// After "extended" the columns are twice as wide, 10 for whole numbers and 20 for coordinates. The
// $ line inside the block must not be taken for an element.
const std::string breit = R"(title
sizing              0         1        27         0
$....input file using extended precision
extended
end
Connectivity
         0         0         1
$ the cube
        17         7         1         3         9         7        19        21        27        25
)";
const std::string breite_knoten = "COORDINATES\n         3        27\n" + gitterknoten("%10i%20.12f%20.12f%20.12f\n");

// 99 elements and nodes are announced, more than there are, so the element block has to end at the
// next keyword. The empty line stands where the other decks have a line of numbers.
std::string mit_kommas(const std::string& elemente) {
  return "SIZING, 0, 99, 99\nCONNECTIVITY,\n\n" + elemente + "\nCOORDINATES\n3, 27\n" + gitterknoten("%i, %f, %f, %e\n");
}

// Goes on behind the inserted text. Turning "\n" into "\r\n" would otherwise find the same line
// end again and not come to an end.
std::string ersetzt(std::string text, const std::string& alt, const std::string& neu) {
  for (std::size_t i = 0; (i = text.find(alt, i)) != std::string::npos; i += neu.size()) text.replace(i, alt.size(), neu);
  return text;
}

}  // namespace

TEST(Marc, EinWuerfelInJederSchreibweise) {
  const std::string kommas = mit_kommas("17, 7, 1, 3, 9, 7, 19, 21, 27, 25,");
  const Testnetz netz;
  // In the two decks with the coordinates in front, sizing and extended come only after the block
  // they govern. The last deck has tabs for commas and none at the line ends.
  for (const std::string& text :
       {schmal + schmale_knoten, schmale_knoten + schmal, breit + breite_knoten, ersetzt(breite_knoten + breit, "\n", "\r\n"),
        kommas, ersetzt(ersetzt(kommas, ",\n", "\n"), ", ", "\t")}) {
    SCOPED_TRACE(text.substr(0, 300));
    ASSERT_EQ(netz.importieren(text), FORMAT_MARC);
    ASSERT_EQ(knoten_anzahl(), 27);
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementnummer_lesen(1), 17);
    EXPECT_EQ(elementtyp_lesen(1), 212);
    // The corners are 2 apart along each axis: 2 * 2 * 2 = 8.
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(112, elementknoten_lesen(1)), 8);
    EXPECT_EQ(propertyname(elementproperty_lesen(1)), "PSOLID_7");
  }
}

// A node that is listed repeatedly makes a smaller shape: 1,3,7,7,19,19,19,19 of a hexahedron
// leaves the four corners 1, 3, 7, 19 of a tetrahedron.
TEST(Marc, DieKnotenBestimmenDieForm) {
  struct {
    const char* zeile;  // MARC type and nodes
    int typ;
    std::vector<int> knoten;
    // Length, area or volume, depending on the shape. The tetrahedron 1,3,7,19 has three edges of
    // 2 at right angles: 2 * 2 * 2 / 6 = 4/3.
    float groesse;
  } const faelle[] = {
      {"138,1,3,9", 103, {1, 3, 9}, 2},
      {"75,1,1,3,9", 103, {1, 3, 9}, 2},
      {"75,1,3,9,9", 103, {1, 3, 9}, 2},
      {"3,1,3,9,7", 104, {1, 3, 9, 7}, 4},
      {"134,1,3,7,19", 106, {1, 3, 7, 19}, 4 / 3.f},
      {"124,1,3,7,2,5,4", 191, {1, 3, 7, 2, 5, 4}, 2},
      {"136,1,3,7,19,21,25", 109, {1, 3, 7, 19, 21, 25}, 4},
      {"7,19,21,27,25,1,3,9,7", 212, {19, 25, 27, 21, 1, 7, 9, 3}, 8},  // listed from the other side
      {"26,1,3,9,7,2,6,8,4", 105, {1, 3, 9, 7, 2, 6, 8, 4}, 4},
      {"7,1,3,7,19,19,19,19,19", 106, {1, 3, 7, 19}, 4 / 3.f},
      {"7,1,3,7,7,19,19,19,19", 106, {1, 3, 7, 19}, 4 / 3.f},
      {"7,1,1,3,7,19,19,21,25", 109, {1, 3, 7, 19, 21, 25}, 4},
      {"7,1,3,7,7,19,21,25,25", 109, {1, 3, 7, 19, 21, 25}, 4},
      {"127,1,3,7,19,2,5,4,10,11,13", 107, {1, 3, 7, 19, 2, 5, 4, 10, 11, 13}, 4 / 3.f},
      {"202,1,3,7,19,21,25,2,5,4,20,23,22,10,12\n16", 110, {1, 3, 7, 19, 21, 25, 2, 5, 4, 20, 23, 22, 10, 12, 16}, 4},
      {"21,1,3,9,7,19,21,27,25,2,6,8,4,20,24\n26,22,10,12,18,16",
       113,
       {1, 3, 9, 7, 19, 21, 27, 25, 2, 6, 8, 4, 20, 24, 26, 22, 10, 12, 18, 16},
       8},
  };
  const Testnetz netz;
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.zeile);
    // Types 202 and 21 go on in a second line. A reader that takes a line too many or too few for
    // them loses count, and element 6 shows it.
    netz.importieren(mit_kommas(std::string("5,") + f.zeile + "\n6,75,1,3,9,7"));  // the next one is read as well
    ASSERT_EQ(element_anzahl(), 2);
    EXPECT_EQ(elementtyp_lesen(1), f.typ);
    EXPECT_EQ(elementnummern(1), f.knoten);
    EXPECT_TRUE(kantenmitten_stimmen(1));
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(f.typ, elementknoten_lesen(1)), f.groesse);
  }
  // Lines, a plane element with two nodes for its thickness, and a node that does not exist.
  genannte();  // of other readers
  // The lattice ends at 27, so node 28 costs element 4 its place in the model; it is not made from
  // the other three.
  netz.importieren(mit_kommas("1,9,1,2\n2,64,1,2,3\n3,29,1,3,9,7,2,6,8,4,27,27\n4,75,1,2,5,28"));
  EXPECT_EQ(element_anzahl(), 0);
  EXPECT_EQ(genannte(), (std::vector<std::string>{"Elementtyp 9 (ohne dieses Element)", "Elementtyp 64 (ohne dieses Element)",
                                                  "Elementtyp 29 (ohne dieses Element)",
                                                  "CONNECTIVITY mit fehlenden Knoten (ohne dieses Element)"}));
}

// Four nodes each: around an axis, for stresses and for heat, with a node inside, as thick as before under load, and a sheet.
TEST(Marc, WasEbenAussiehtIstNichtImmerEinBlech) {
  const Testnetz netz;
  genannte();  // of other readers
  netz.importieren(mit_kommas("1,10,1,3,9,7\n2,155,1,3,9,2\n3,11,1,3,9,7\n4,3,1,3,9,7\n5,40,1,3,9,7"));
  ASSERT_EQ(element_anzahl(), 2);
  EXPECT_EQ(elementnummer_lesen(1), 3);
  // The first three entries belong to elements that were left out, the last one to an element that
  // is in the model.
  EXPECT_EQ(genannte(), (std::vector<std::string>{"Elementtyp 10, rotationssymmetrisch (ohne dieses Element)",
                                                  "Elementtyp 155 (ohne dieses Element)",
                                                  "Elementtyp 40, rotationssymmetrisch (ohne dieses Element)",
                                                  "ebener Dehnungszustand (mit anderer Steifigkeit)"}));
}

// A warped shell and a warped element of an unknown type, then flat ones.
TEST(Marc, VierKnotenSindSchaleOderTetraeder) {
  // Node 16 lies 1 above the plane of 1, 3 and 9. Type 75 stays a quadrilateral even so, and type
  // 134 a tetrahedron even when flat.
  struct {
    int typ;
    const char* property;
  } const elemente[] = {{104, "PSHELL_75"}, {106, "PSOLID_999"}, {106, "PSOLID_134"}, {104, "PSHELL_75"}};
  const Testnetz netz;
  netz.importieren(mit_kommas("1,75,1,3,9,16\n2,999,1,3,9,16\n3,134,1,3,9,7\n4,75,1,3,9,7"));
  ASSERT_EQ(element_anzahl(), 4);
  for (int e = 1; e <= 4; ++e) {
    EXPECT_EQ(elementtyp_lesen(e), elemente[e - 1].typ);
    EXPECT_EQ(propertyname(elementproperty_lesen(e)), elemente[e - 1].property);
  }
  // Elements 1 and 4 share PSHELL_75.
  EXPECT_EQ(property_anzahl(), 3);

  // The same deck again uses what is there, and changes nothing about it.
  const int schale = elementproperty_lesen(1);
  // Changed by hand, so that a second import that wrote the property anew would be noticed.
  propertyphysik_schreiben(schale, PHYSIK_TEMPERATUR);
  modell_importieren(netz.pfad("netz.dat"));
  EXPECT_EQ(property_anzahl(), 3);
  // The second import appends elements 5 to 8; the last is again of type 75.
  EXPECT_EQ(elementproperty_lesen(8), schale);
  EXPECT_EQ(propertyphysik_lesen(schale), PHYSIK_TEMPERATUR);
}

TEST(Marc, EinBlockEndetMitSeinenZahlen) {
  const std::string elemente = R"(connectivity
    0
    1    3    1    2    5    4
    2    3    2    3    6    5
fixed disp
    1    2
)";
  // The announced counts are upper limits: 900 does not add anything, 20 cuts off the last seven
  // nodes, and without a sizing line nothing is read, though the format is still recognised.
  struct {
    const char* sizing;
    int elemente, knoten;
  } const faelle[] = {
      {"sizing        100000  900  900\n", 2, 27},
      {"sizing        100000    1   20\n", 1, 20},
      {"sizing,0,2,12345678\n", 2, 27},
      {"", 0, 0},
  };
  const Testnetz netz;
  for (const auto& f : faelle) {
    ASSERT_EQ(netz.importieren(f.sizing + schmale_knoten + elemente), FORMAT_MARC) << f.sizing;
    EXPECT_EQ(knoten_anzahl(), f.knoten) << f.sizing;
    EXPECT_EQ(element_anzahl(), f.elemente) << f.sizing;
  }
  EXPECT_EQ(marcdaten_einlesen(netz.pfad("fehlt")), 0);
}

TEST(Marc, VerstuemmelteDecks) {
  const Testnetz netz;
  // A fixed seed, so that a failing deck comes up again in the next run.
  std::mt19937 zufall(1);
  for (int i = 0; i < 300; ++i) {
    netz.importieren(verstuemmelt(i % 2 ? breit + breite_knoten : schmale_knoten + schmal, zufall));
    // How much was read does not matter here, only that no record refers to something that is not
    // there.
    ASSERT_EQ(verweisfehler_suchen().satz, 0);
  }
}
