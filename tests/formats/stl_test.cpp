/*
 * Writes small decks of solids, shells and a beam as STL, reads the text back and judges the
 * facets by what they enclose. Each test first marks elements with elementshow_setzen; exportieren
 * then determines the surfaces, writes the file and sums its facets up in a Stlinhalt.
 */
#include "formats/stl.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

struct Stlinhalt {
  int facetten = 0;
  double volumen = 0;  // that the facets enclose, seen from outside
  bool normalen_stimmen = true;
};

// Exports what is shown and reads it back.
Stlinhalt exportieren(const Testdeck& deck) {
  oberflaechen_bestimmen();
  EXPECT_EQ(stldaten_schreiben(deck.pfad("teil.stl")), 1);
  std::ifstream datei(deck.pfad("teil.stl"));
  std::string wort, zeile;
  std::getline(datei, zeile);
  EXPECT_EQ(zeile, "solid Exported from KORVEX");
  Stlinhalt inhalt;
  const auto vektor = [&](const char* anfang) {
    Vektor v{};
    for (std::istringstream worte(anfang); worte >> zeile;) EXPECT_TRUE(datei >> wort && wort == zeile);
    datei >> v.x >> v.y >> v.z;
    return v;
  };
  while (datei >> wort && wort == "facet") {
    // The parts of one declaration are evaluated from left to right, so these four reads follow
    // the order of the file.
    const Vektor n = vektor("normal"), a = vektor("outer loop vertex"), b = vektor("vertex"), c = vektor("vertex");
    datei >> wort >> wort;  // endloop endfacet
    ++inhalt.facetten;
    // Facet and origin span a tetrahedron whose volume is signed by the turn of the corners. Over
    // a closed surface that faces outwards the sum is the enclosed volume, wherever the origin
    // lies.
    inhalt.volumen += spatprodukt(a, b, c) / 6;
    // This vector is twice the area long. For a facet that has an area the difference vanishes
    // only if n has length 1 and points to the same side, so a flipped normal fails.
    const Vektor flaeche = kreuzprodukt(b - a, c - a);
    inhalt.normalen_stimmen &= laenge(flaeche - laenge(flaeche) * n) < 1e-5;
  }
  EXPECT_EQ(wort, "endsolid");
  return inhalt;
}

}  // namespace

TEST(Stl, DasSichtbareVonAussen) {
  const Testdeck deck(IMPORT);
  deck.lesen(R"(*NODE
1, 0,0,0
2, 2,0,0
3, 2,3,0
4, 0,3,0
5, 0,0,4
6, 2,0,4
7, 2,3,4
8, 0,3,4
9, 0,0,9
10, 2,0,9
11, 2,3,9
12, 0,3,9
*ELEMENT, TYPE=C3D8
1, 1,2,3,4,5,6,7,8
2, 5,6,7,8,9,10,11,12)");
  for (int e : {1, 2}) elementshow_setzen(e, 1);
  Stlinhalt inhalt = exportieren(deck);
  // Ten rectangles of two triangles: the one between the two boxes is left out. The volume is 2 *
  // 3 * 9 = 54.
  EXPECT_EQ(inhalt.facetten, 20);
  EXPECT_NEAR(inhalt.volumen, 54, 1e-9);
  EXPECT_TRUE(inhalt.normalen_stimmen);

  elementshow_setzen(2, -1);
  inhalt = exportieren(deck);
  // The face that was shared now lies outside: six rectangles, around 2 * 3 * 4 = 24.
  EXPECT_EQ(inhalt.facetten, 12);
  EXPECT_NEAR(inhalt.volumen, 24, 1e-9);
}

TEST(Stl, SchalenBehaltenIhreSeite) {
  const Testdeck deck(IMPORT);
  deck.lesen(R"(*NODE
1, 1,2,3
2, 2,2,3
3, 2,4,3
4, 1,4,3
*ELEMENT, TYPE=S4
1, 1,2,3,4
*ELEMENT, TYPE=S3
2, 1,2,3
*ELEMENT, TYPE=B31
3, 1,2)");
  for (int e : {1, 2, 3}) elementshow_setzen(e, 1);
  const Stlinhalt inhalt = exportieren(deck);
  // Two from the S4, one from the S3, none from the B31.
  EXPECT_EQ(inhalt.facetten, 3);
  EXPECT_NEAR(inhalt.volumen, 3, 1e-9);  // three triangles of area 1, at height 3
  std::ostringstream text;
  text << std::ifstream(deck.pfad("teil.stl")).rdbuf();
  const char* facette = "facet normal 0.000000 0.000000 1.000000\nouter loop\nvertex 1.000000 2.000000 3.000000\n";
  EXPECT_NE(text.str().find(facette), std::string::npos);
  EXPECT_EQ(stldaten_schreiben(deck.pfad("fehlt/teil.stl")), 0);
}
