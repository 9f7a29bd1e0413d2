#include "dialogs/tetraedervernetzung.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/topologie.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Tetraedervernetzung : Spieler {};

// The six sides of a cube, n x n quadrilaterals each.
void huelle(int n) {
  Pruefnetz netz;
  for (int i = 0; i < n; ++i)
    for (int j = 0; j < n; ++j)
      for (const int h : {0, n}) {
        const auto ort = [&](int achse, int u, int v) {
          Ort o = {};
          o[achse] = zellenschritt * h, o[(achse + 1) % 3] = zellenschritt * u, o[(achse + 2) % 3] = zellenschritt * v;
          return o;
        };
        for (int achse = 0; achse < 3; ++achse)
          netz.element(E_VIERECK4, {ort(achse, i, j), ort(achse, i + 1, j), ort(achse, i + 1, j + 1), ort(achse, i, j + 1)});
      }
  property_schreiben("BLECH", PROPERTY_SCHALE, 0);
}

double volumen() {
  double summe = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_TETRAEDER10) summe += elementvolumen_bestimmen(E_TETRAEDER10, elementknoten_lesen(e));
  return summe;
}

TEST_F(Tetraedervernetzung, FuelltWasAusgewaehltIst) {
  const Spiel spiel =
      spielen([] { huelle(3); },
              {"MI_ElementErzeugenTetraeder", "BT_ElementtetraederErzeugen", "CX_ElementtetraederProperty = neue Property",
               "BT_ElementtetraederErzeugen", "EY_ElementtetraederProperty = BLECH", "BT_ElementtetraederErzeugen",
               "EY_ElementtetraederProperty = KERN", "BT_ElementtetraederErzeugen", "EY_Elementauswahl = 1:53",
               "BT_ElementtetraederErzeugen", "Bild tetraeder_offen", "EY_Elementauswahl = A", "BT_ElementtetraederErzeugen",
               "Bild tetraeder", [] { EXPECT_EQ(element_anzahl(), 54); }, "BT_MenuSpeichern",
               [] {
                 EXPECT_NEAR(volumen(), 27, 1e-4);
                 EXPECT_EQ(propertyname(property_anzahl()), "KERN");
                 EXPECT_EQ(propertytyp_lesen(property_anzahl()), PROPERTY_SOLID);
               },
               "BT_MenuVerlassen"});
  EXPECT_EQ(
      spiel.meldungen,
      "Nachricht: es muss eine Property angegeben werden\n"
      "Nachricht: es ist keine Property angegeben\n"
      "Nachricht: die angegebene Property existiert bereits und passt nicht zum Elementtyp\n"
      "Nachricht: es sind keine Elemente ausgewaehlt\n"
      "Nachricht: die Oberflaeche kann nicht mit Tetraedern gefuellt werden, da sie nicht geschlossen ist bzw. degenerierte "
      "Elemente vorhanden sind (magenta markiert)\n");
}

// A skin that nobody filled is filled by OK, to be seen, and saved by the next one. What is filled already is saved as it is.
TEST_F(Tetraedervernetzung, OkFuelltWasWartet) {
  const std::vector<Handlung> anfang = {"MI_ElementErzeugenTetraeder", "CX_ElementtetraederProperty = neue Property",
                                        "EY_ElementtetraederProperty = KERN", "EY_Elementauswahl = A"};
  const std::vector<Handlung> enden[] = {{"BT_MenuSpeichern", [] { EXPECT_EQ(element_anzahl(), 54); }, "BT_MenuSpeichern"},
                                         {"BT_ElementtetraederErzeugen", "EY_Elementauswahl = 3", "BT_MenuSpeichern"}};
  for (const std::vector<Handlung>& ende : enden) {
    std::vector<Handlung> handlungen = anfang;
    handlungen.insert(handlungen.end(), ende.begin(), ende.end());
    EXPECT_EQ(spielen([] { huelle(3); }, handlungen).meldungen, "");
    EXPECT_NEAR(volumen(), 27, 1e-4);
  }
}

int anzahl(int typ) {
  int n = 0;
  for (int e = 1; e <= element_anzahl(); ++e) n += elementtyp_lesen(e) == typ;
  return n;
}

TEST_F(Tetraedervernetzung, BevorzugtHexaederWennErDarf) {
  viewer_hexaeder_vernetzung(1);
  const Spiel spiel = spielen([] { huelle(3); }, {"MI_ElementErzeugenTetraeder", "CX_ElementtetraederProperty = neue Property",
                                                  "EY_ElementtetraederProperty = KERN", "EY_Elementauswahl = A",
                                                  "BT_ElementtetraederErzeugen", "Bild hexaeder", "BT_MenuSpeichern",
                                                  [] { EXPECT_EQ(anzahl(E_HEXAEDER8_REDUZIERT), 27); }, "BT_MenuVerlassen"});
  viewer_hexaeder_vernetzung(0);
  EXPECT_EQ(spiel.meldungen, "");
}

}  // namespace
}  // namespace korvex
