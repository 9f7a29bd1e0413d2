#include "formats/marc.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "formats/gitterknoten.h"
#include "formats/modellimport.h"
#include "model/property.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

struct Testmarc : Testdeck {
  Testmarc() : Testdeck(IMPORT) {}

  int importieren(const std::string& text) const {
    daten_initialisieren();
    schreiben("teil.dat", text);
    return modell_importieren(pfad("teil.dat"));
  }
  // Elements on the lattice, in fields with commas.
  int elemente(const std::string& zeilen) const {
    return importieren("sizing,0,99,99\nconnectivity\n0,0,1\n" + zeilen + "\ncoordinates\n3,27\n" + gitterknoten("%i,%f,%f,%f\n"));
  }
};

const std::string schmal = "coordinates\n    3   27    0    1\n" + gitterknoten("%5i%10.4f%10.4f%10.4f\n");
const std::string breit = "COORDINATES\n         3        27         0         1\n" + gitterknoten("%10i%20.12f%20.12f%20.12f\n");

std::string mit_wagenruecklauf(std::string text) {
  for (std::size_t i = 0; (i = text.find('\n', i)) != std::string::npos; i += 2) text.insert(i, "\r");
  return text;
}

}  // namespace

TEST(Marc, EinWuerfelInJederSchreibweise) {
  const std::string kopf = "title     connectivity of a cube\nsizing       100000    1   27   12\nend\n";
  const std::string element = "connectivity\n    0    0    1\n   17    7    1    3    9    7   19   21   27   25\n";
  const std::string breiter_kopf = "title\nsizing              0         1        27         0\n$....extended precision\nextended\nend\n";
  const std::string breites_element = "connectivity\n         0         0         1\n$ the cube\n"
                                      "        17         7         1         3         9         7        19        21        27        25\n";
  const std::string tabs = "sizing\t0\t1\t27\nCoordinates\n3\t27\n" + gitterknoten("%i\t%f\t%f\t%f\n") +
                           "Connectivity\n0\t0\t1\n17\t7\t1\t3\t9\t7\t19\t21\t27\t25\n";
  const std::string kommas = "SIZING, 0, 1, 27\nCONNECTIVITY,\n\n17, 7, 1, 3, 9, 7, 19, 21, 27, 25,\nCOORDINATES\n3, 27\n" +
                             gitterknoten("%i, %f, %f, %e\n");
  const Testmarc deck;
  for (const std::string& text : {kopf + element + schmal, kopf + schmal + element, breiter_kopf + breites_element + breit,
                                  mit_wagenruecklauf(breiter_kopf + breit + breites_element), tabs, kommas}) {
    SCOPED_TRACE(text.substr(0, 300));
    ASSERT_EQ(deck.importieren(text), FORMAT_MARC);
    ASSERT_EQ(knoten_anzahl(), 27);
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementnummer_lesen(1), 17);
    EXPECT_EQ(elementtyp_lesen(1), 112);
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(112, elementknoten_lesen(1)), 8);
    EXPECT_EQ(propertyname(elementproperty_lesen(1)), "PSOLID_7");
  }
}

TEST(Marc, DieKnotenBestimmenDieForm) {
  struct {
    const char* zeile;  // MARC type and nodes
    int typ;
    std::vector<int> knoten;
    float groesse;
  } const faelle[] = {
      {"138,1,3,9", 103, {1, 3, 9}, 2},
      {"75,1,1,3,9", 103, {1, 3, 9}, 2},
      {"75,1,3,9,9", 103, {1, 3, 9}, 2},
      {"3,1,3,9,7", 104, {1, 3, 9, 7}, 4},
      {"134,1,3,7,19", 106, {1, 3, 7, 19}, 4 / 3.f},
      {"124,1,3,7,2,5,4", 191, {1, 3, 7, 2, 5, 4}, 2},
      {"136,1,3,7,19,21,25", 109, {1, 3, 7, 19, 21, 25}, 4},
      {"26,1,3,9,7,2,6,8,4", 105, {1, 3, 9, 7, 2, 6, 8, 4}, 4},
      {"7,1,3,7,19,19,19,19,19", 106, {1, 3, 7, 19}, 4 / 3.f},
      {"7,1,3,7,7,19,19,19,19", 106, {1, 3, 7, 19}, 4 / 3.f},
      {"7,1,1,3,7,19,19,21,25", 109, {1, 3, 7, 19, 21, 25}, 4},
      {"7,1,3,7,7,19,21,25,25", 109, {1, 3, 7, 19, 21, 25}, 4},
      {"127,1,3,7,19,2,5,4,10,11,13", 107, {1, 3, 7, 19, 2, 5, 4, 10, 11, 13}, 4 / 3.f},
      {"202,1,3,7,19,21,25,2,5,4,20,23,22,10,12\n16", 110, {1, 3, 7, 19, 21, 25, 2, 5, 4, 20, 23, 22, 10, 12, 16}, 4},
      {"21,1,3,9,7,19,21,27,25,2,6,8,4,20,24\n26,22,10,12,18,16", 113,
       {1, 3, 9, 7, 19, 21, 27, 25, 2, 6, 8, 4, 20, 24, 26, 22, 10, 12, 18, 16}, 8},
  };
  const Testmarc deck;
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.zeile);
    deck.elemente(std::string("5,") + f.zeile + "\n6,75,1,3,9,7");  // the next one is read as well
    ASSERT_EQ(element_anzahl(), 2);
    EXPECT_EQ(elementtyp_lesen(1), f.typ);
    EXPECT_EQ(elementnummern(1), f.knoten);
    EXPECT_TRUE(kantenmitten_stimmen(1));
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(f.typ, elementknoten_lesen(1)), f.groesse);
  }
  // Lines, a generalised plane element with two more nodes, and a node that does not exist.
  deck.elemente("1,9,1,2\n2,64,1,2,3\n3,29,1,3,9,7,2,6,8,4,27,27\n4,75,1,2,5,28");
  EXPECT_EQ(element_anzahl(), 0);
}

TEST(Marc, NurSchalenDuerfenVerwundenSein) {
  const Testmarc deck;
  deck.elemente("1,75,1,3,9,16\n2,134,1,3,9,16\n3,11,1,3,9,7\n4,75,1,3,9,7");
  ASSERT_EQ(element_anzahl(), 4);
  for (const auto& [element, typ, name] : {std::tuple{1, 104, "PSHELL_75"}, {2, 106, "PSOLID_134"}, {3, 104, "PSHELL_11"}, {4, 104, "PSHELL_75"}}) {
    EXPECT_EQ(elementtyp_lesen(element), typ);
    EXPECT_EQ(propertyname(elementproperty_lesen(element)), name);
  }
  EXPECT_EQ(property_anzahl(), 3);
  const int schale = elementproperty_lesen(1);
  EXPECT_EQ(i2f(&propertywerte_lesen(schale)[1]), 1);

  propertyphysik_schreiben(schale, PHYSIK_TEMPERATUR);
  modell_importieren(deck.pfad("teil.dat"));
  EXPECT_EQ(property_anzahl(), 3);
  EXPECT_EQ(propertyphysik_lesen(schale), PHYSIK_TEMPERATUR);
  EXPECT_EQ(elementproperty_lesen(8), schale);
}

TEST(Marc, EinBlockEndetMitSeinenZahlen) {
  const std::string elemente = "connectivity\n    0\n    1    3    1    2    5    4\n    2    3    2    3    6    5\nfixed disp\n    1    2\n";
  const Testmarc deck;
  struct {
    const char* sizing;
    int elemente, knoten;
  } const faelle[] = {
      {"sizing        100000  900  900\n", 2, 27}, {"sizing        100000    1   20\n", 1, 20}, {"sizing,0,2,12345678\n", 2, 27}, {"", 0, 0},
  };
  for (const auto& f : faelle) {
    ASSERT_EQ(deck.importieren(f.sizing + schmal + elemente), FORMAT_MARC) << f.sizing;
    EXPECT_EQ(knoten_anzahl(), f.knoten) << f.sizing;
    EXPECT_EQ(element_anzahl(), f.elemente) << f.sizing;
  }
  EXPECT_EQ(marcdaten_einlesen(deck.pfad("fehlt")), 0);
}

TEST(Marc, VerstuemmelteDecks) {
  const std::string heil = "sizing             0    2   27\nconnectivity\n    0\n    1    7    1    3    9    7   19   21   27   25\n"
                           "    2   21    1    3    9    7   19   21   27   25    2    6    8    4   20   24\n   26   22   10   12   18   16\n" + schmal;
  const Testmarc deck;
  std::mt19937 zufall(1);
  for (int i = 0; i < 300; ++i) {
    deck.importieren(verstuemmelt(heil, zufall));
    ASSERT_EQ(verweisfehler_suchen().satz, 0);
  }
}
