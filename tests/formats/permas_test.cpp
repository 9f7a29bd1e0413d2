#include "formats/permas.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "formats/gitterknoten.h"
#include "formats/modellimport.h"
#include "formats/permas_bloecke.h"
#include "model/material.h"
#include "model/property.h"
#include "model/sets.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

struct Testpermas : Testdeck {
  Testpermas() : Testdeck(IMPORT) {}

  int importieren(const std::string& text) const {
    daten_initialisieren();
    schreiben("teil.dato", text);
    return modell_importieren(pfad("teil.dato"));
  }
};

// Blocks of a structure with the nodes of the lattice.
std::string struktur(const std::string& bloecke, const std::string& dahinter = "") {
  return "$ENTER COMPONENT NAME = TEIL\n$STRUCTURE\n" + bloecke + "\n$COOR\n" + gitterknoten("%i %f %f %f\n") + "$END STRUCTURE\n" +
         dahinter + "$EXIT COMPONENT\n$FIN\n";
}

// Two sheets of one thickness and a solid, with their properties before the materials and the thickness.
const std::string blechteil = struktur(
    "$ELEMENT TYPE = QUAD4 ESET = Deckel\n1 1 2 5 4\n$ELEMENT ESET=BODEN TYPE=QUAD4\n2 2 3 6 5\n$ELEMENT TYPE = HEXE8\n& ESET = KLOTZ\n"
    "3 1 3 9 7 19 21 27 25\n$ESET NAME = Ecke links DESCRIPTION = 'x'\n3 1 99 1\n$ESET NAME = LEER\n99\n$NSET NAME=RAND\n1 2 3\n& 6\n9",
    "$SYSTEM NAME = S1\n$ELPROP\nDECKEL GEODAT = Blech MATERIAL = STAHL\nBODEN MATERIAL=Alu GEODAT=BLECH\nKLOTZ MATERIAL = Stahl\n"
    "BODEN MATERIAL = FEHLT\n$GEODAT SHELL CONT = THICK NODES = ALL\nBlech 2.5\nREST 9.\n$END SYSTEM\n"
    "$ENTER MATERIAL\n$MATERIAL NAME = Stahl TYPE = ISO\n$ELASTIC GENERAL INPUT = DATA\n2.1E5 0.3\n$DENSITY GENERAL\n7.85E-9\n"
    "$CONDUCT\n50.\n$END MATERIAL\n$MATERIAL TYPE=ISO NAME=ALU\n$ELASTIC\n1. 1.\n7.E4 .33\n$THERMEXP\n2.3E-5\n$END MATERIAL\n"
    "$MATERIAL NAME=HOLZ TYPE=ANISO\n$ELASTIC\n1. 2.\n$EXIT MATERIAL\n");

std::vector<int> mitglieder(const int* feld) { return {feld + 1, feld + 1 + feld[0]}; }

std::vector<float> gleitwerte(const int* feld) {
  std::vector<float> werte;
  for (int i = 2; i <= feld[0]; ++i) werte.push_back(i2f(&feld[i]));
  return werte;
}

std::string_view property_des_elements(int element) { return propertyname(elementproperty_lesen(element)); }

}  // namespace

TEST(Permas, KantenknotenLiegenZwischenIhrenEcken) {
  struct {
    const char *typ, *knoten;
    int kennung;
    float groesse;
  } const faelle[] = {
      {"TRIA3K", "1 3 7", 103, 2},
      {"TRIM6", "1 2 3 5 7 4", 191, 2},
      {"QUAD4", "1 3 9 7", 104, 4},
      {"QUAM8", "1 2 3 6 9 8 7 4", 105, 4},
      {"TET4", "1 3 7 19", 106, 4 / 3.f},
      {"TET10", "1 2 3 5 7 4 10 11 13 19", 107, 4 / 3.f},
      {"PYRA13", "1 2 3 6 9 8 7 4 10 11 14 13 19", 193, 8 / 3.f},
      {"PENTA6", "1 3 7 19 21 25", 109, 4},
      {"PENTA15", "1 2 3 5 7 4 10 12 16 19 20 21 23 25 22", 110, 4},
      {"hexe8", "1 3 9 7 19 21 27 25", 112, 8},
      {"HEXE20", "1 2 3 6 9 8 7 4 10 12 18 16 19 20 21 24 27 26 25\n& 22", 113, 8},
  };
  const Testpermas datei;
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.typ);
    ASSERT_EQ(datei.importieren(struktur(std::string("$ELEMENT TYPE = ") + f.typ + "\n17 " + f.knoten)), FORMAT_PERMAS);
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementtyp_lesen(1), f.kennung);
    EXPECT_EQ(elementnummer_lesen(1), 17);
    EXPECT_TRUE(kantenmitten_stimmen(1));
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(f.kennung, elementknoten_lesen(1)), f.groesse);
    EXPECT_EQ(property_des_elements(1), elementtyp_lesen(1) % 100 < 6 || f.kennung == 191 ? "PSHELL" : "PSOLID");
  }
}

TEST(Permas, EinFalschesElementNimmtKeinAnderesMit) {
  const Testpermas datei;
  datei.importieren(struktur("$ELEMENT TYPE=TRIA3\n1 1 2 4\n2 1 2\n3 1 2 99\n! 4 1 2 4\n\n5 1 2 4 5\n6 1 2\n&4 ! ends here\n$ELEMENT TYPE=BEAM2\n7 1 2\n"
                 "$UNKNOWN\n8 1 2 4\n"));
  ASSERT_EQ(element_anzahl(), 2);
  EXPECT_EQ(elementnummer_lesen(1), 1);
  EXPECT_EQ(elementnummer_lesen(2), 6);
}

TEST(Permas, KnotenOhneAlleKoordinaten) {
  const Testpermas datei;
  datei.importieren("$structure\r\n$coor nset=alle\r\n 1\t1.5-1 2D+0 3.\r\n\r\n&\r\n 2 4. 5.\r\nx\r\n$END  STRUCTURE\r\n$COOR\r\n3 0. 0. 0.");
  ASSERT_EQ(knoten_anzahl(), 2);
  EXPECT_FLOAT_EQ(knotenkoordinaten(1)[0], 0.15f);
  EXPECT_EQ(std::vector<float>(knotenkoordinaten(2), knotenkoordinaten(2) + 3), (std::vector<float>{4, 5, 3}));
}

TEST(Permas, MaterialUndDickeKommenZuDenElementen) {
  const Testpermas datei;
  datei.importieren(blechteil);

  ASSERT_EQ(material_anzahl(), 2);
  EXPECT_EQ(materialname(1), "Stahl");
  EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_ELASTIZITAET)), (std::vector<float>{2.1e5f, 0.3f, keine_temperatur}));
  EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_DICHTE)), (std::vector<float>{7.85e-9f, keine_temperatur}));
  EXPECT_EQ(materialwerte_lesen(1, MATERIAL_AUSDEHNUNG), nullptr);
  EXPECT_EQ(gleitwerte(materialwerte_lesen(2, MATERIAL_ELASTIZITAET)), (std::vector<float>{7e4f, 0.33f, keine_temperatur}));
  EXPECT_EQ(gleitwerte(materialwerte_lesen(2, MATERIAL_AUSDEHNUNG)), (std::vector<float>{2.3e-5f, keine_temperatur}));

  ASSERT_EQ(property_anzahl(), 3);  // without those that no element uses
  struct {
    const char* name;
    int typ, material;
  } const properties[] = {{"BLECH", PROPERTY_SCHALE, 1}, {"BLECH_ALU", PROPERTY_SCHALE, 2}, {"KLOTZ", PROPERTY_SOLID, 1}};
  for (int e = 1; e <= 3; ++e) {
    const int p = elementproperty_lesen(e);
    EXPECT_EQ(propertyname(p), properties[e - 1].name);
    EXPECT_EQ(propertytyp_lesen(p), properties[e - 1].typ);
    EXPECT_EQ(propertymaterial_lesen(p), properties[e - 1].material);
    EXPECT_EQ(propertyphysik_lesen(p), PHYSIK_STRUKTUR);
    EXPECT_EQ(property_markieren(p, 0), 0);
    EXPECT_EQ(gleitwerte(propertywerte_lesen(p)).empty(), e == 3);
  }

  EXPECT_EQ(i2f(&propertywerte_lesen(elementproperty_lesen(2))[1]), 2.5f);

  ASSERT_EQ(elementset_anzahl(), 4);
  EXPECT_EQ(mitglieder(elementsetelement_lesen(elementsetnummer_bestimmen("Ecke links"))), (std::vector<int>{3, 1}));
  EXPECT_EQ(mitglieder(elementsetelement_lesen(elementsetnummer_bestimmen("KLOTZ"))), std::vector<int>{3});
  ASSERT_EQ(knotenset_anzahl(), 1);
  EXPECT_EQ(mitglieder(knotensetknoten_lesen(1)), (std::vector<int>{1, 2, 3, 6, 9}));
}

TEST(Permas, DasVorhandeneModellBleibt) {
  const Testpermas datei;
  const std::string system = "$SYSTEM\n$GEODAT SHELL\nT 3.\n$ELPROP\nA GEODAT=T MATERIAL=M\n$END SYSTEM\n$ENTER MATERIAL\n$MATERIAL NAME=M\n$DENSITY\n1.\n";
  datei.importieren(struktur("$ELEMENT TYPE=QUAD4 ESET=A\n1 1 2 5 4", system));
  property_schreiben("VORRAT", PROPERTY_SCHALE, 0);
  modell_importieren(datei.pfad("teil.dato"));
  EXPECT_NE(propertynummer_bestimmen("VORRAT"), 0);
  EXPECT_EQ(propertymaterial_lesen(elementproperty_lesen(1)), 1);
  EXPECT_EQ(propertymaterial_lesen(elementproperty_lesen(2)), 2);
  EXPECT_EQ(permasdaten_einlesen(datei.pfad("fehlt")), 0);
  EXPECT_EQ(element_anzahl(), 2);
}

TEST(Permas, ZahlenzeilenHabenHoechstensZwanzigZahlen) {
  std::string zeile;
  for (int i = 1; i <= 22; ++i) zeile += std::to_string(i) + "  ";
  int anzahl, ganz[permas_zahlen];
  float reell[permas_zahlen];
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
  const Testpermas datei;
  std::mt19937 zufall(1);
  for (int i = 0; i < 300; ++i) {
    datei.importieren(verstuemmelt(blechteil, zufall));
    ASSERT_EQ(verweisfehler_suchen().satz, 0);
  }
}
