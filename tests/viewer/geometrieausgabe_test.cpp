/*
 * Checks geometry output in two directions. A face imported from a STEP file is printed as text
 * and searched for expected fragments, and a plane is written as a deck, read back and measured.
 * The calls share one model without passing it along, so the import or the read has to come before
 * any query.
 */
#include "geometry/geometrieausgabe.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "geometry/stepimport.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "orte.h"

using namespace korvex;

TEST(Geometrieausgabe, FlaecheMitIhrenLinien) {
  const Testdeck deck(IMPORT);
  stepdatei_einlesen(std::string(KORVEX_TEILE) + "/zylinder.step");
  testing::internal::CaptureStdout();
  advanced_face_ausgeben(interne_geometrienummer_bestimmen(17));
  const std::string text = testing::internal::GetCapturedStdout();
  // Each fragment is searched for on its own, so the order of the printed lines is not checked.
  for (const char* zeile : {"\n\n   FLAECHENNUMMER: #17 FLAECHENTYP: CYLINDRICAL_SURFACE (32) RADIEN: 3.0000 0.0000\n",
                            "   STUETZPUNKT: 0.0000 0.0000 0.0000\n", "\n  LINIEN DER FLAECHE #17:\n",
                            "LINIENTYP: CIRCLE (22) ANFANG: 22 ENDE: 22 ORIENTIERUNG: -1 RADIEN: 3.0000 3.0000\n",
                            "     ZENTRUMSKOORDINATEN: 0.0000 0.0000 10.0000\n", "LINIENTYP: LINE (21)"})
    EXPECT_NE(text.find(zeile), std::string::npos) << zeile << text;
}

TEST(Geometrieausgabe, GrundflaecheAlsDeck) {
  const Testdeck deck(IMPORT);
  Grundflaeche f;
  f.typ = EBENE;
  f.achsen = achsen_bestimmen({1, 2, 3}, {0, 0, 1}, {1, 0, 0});
  ASSERT_EQ(grundflaeche_ausgeben(f, deck.pfad("flaeche.inp")), 1);
  eingabedatei_lesen(deck.pfad("flaeche.inp"));
  // The loop below reads elements 1 to 25 by number, so a wrong count has to end the test here.
  ASSERT_EQ(element_anzahl(), 25);
  double summe = 0;
  for (int e = 1; e <= 25; ++e) summe += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
  EXPECT_NEAR(summe, 1, 1e-5);
}
