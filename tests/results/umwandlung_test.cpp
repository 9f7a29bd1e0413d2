/*
 * Checks the conversion of foreign results where programs differ: the axes in which shell stresses
 * are given, the two faces of a sheet, and the names of load cases. The first test works on single
 * elements and a bare stress triple, the second sends whole files through a conversion, and the
 * third reads back the list that the calls append to.
 */
#include "results/umwandlung.h"

#include "elements/modell.h"
#include "model/topologie.h"
#include "results/fremdlauf.h"

using namespace korvex;

TEST(Umwandlung, AchsenFremderSchalen) {
  modell_beginnen();
  const std::vector<int> quadrat = {knoten(0, 0, 0), knoten(1, 0, 0), knoten(1, 1, 0), knoten(0, 1, 0)};
  // The diagonals point to 18.435 and 135 degrees. Halfway is 76.7175, and 90 less gives the
  // -13.2825 expected below.
  const std::vector<int> schief = {knoten(0, 0, 0), knoten(2, 0, 0), knoten(3, 1, 0), knoten(1, 1, 0)};
  const float grad = 3.14159265f / 180;
  struct {
    std::vector<int> knoten;
    float nastran, ansys;
  } faelle[] = {{quadrat, 0, 0},
                {{quadrat[1], quadrat[2], quadrat[3], quadrat[0]}, 90, 90},
                {schief, -13.2825f, 0},  // halfway between the diagonals; between the middles of two edges
                {{quadrat[2], quadrat[3], quadrat[0]}, 180, 180}};
  for (const auto& f : faelle) {
    const int e = element(f.knoten.size() == 3 ? E_DREIECK3 : E_VIERECK4, 0, f.knoten);
    EXPECT_NEAR(schalenwinkel_bestimmen(ACHSE_NASTRAN, e), f.nastran * grad, 1e-5f) << e;
    EXPECT_NEAR(schalenwinkel_bestimmen(ACHSE_ANSYS, e), f.ansys * grad, 1e-5f) << e;
  }
  float s[] = {100, 20, 5};
  // A quarter turn swaps the two normal stresses and reverses the shear. The turns by -60 and -30
  // together undo it.
  nastran_und_ansys_schalenspannungen_umrechnen(90 * grad, s);
  nahe({s[0], s[1], s[2]}, {20, 100, -5}, 1e-4f);
  nastran_und_ansys_schalenspannungen_umrechnen(-60 * grad, s);
  nastran_und_ansys_schalenspannungen_umrechnen(-30 * grad, s);
  nahe({s[0], s[1], s[2]}, {100, 20, 5}, 1e-4f);
}

// Two shells of one sheet that lie against each other: bent everywhere alike, below -75, above 75.
TEST(Umwandlung, BlechHatZweiSeiten) {
  // The same model in three formats has to give the same stresses.
  for (const char* datei : {"gewendet.op2", "gewendet.rst", "gewendet.fil"}) {
    Fremdlauf lauf("gewendet.inp");
    lauf.kopieren(datei);
    ASSERT_TRUE(lauf.umwandeln(datei)) << umwandlungsmeldung();
    for (const float oben : {-1.f, 1.f}) {
      const auto zeilen = lauf.zeilen(1, EB_KNOTENSPANNUNG, oben > 0 ? "Spannungen" : "Unterspannungen");
      EXPECT_EQ(zeilen.size(), 6u);
      for (const auto& [nummer, s] : zeilen) nahe(s, {75 * oben, 0, 0, -30 * oben, 0, 0}, 1e-4f, datei + std::to_string(nummer));
    }
  }
}

// A name from a foreign file must not break the answer to the partner.
TEST(Umwandlung, LastfallnamenDerListe) {
  const Fremdlauf lauf;
  record_setzen(korvex_geometriedatei(), (lauf.ordner / "liste.txt").string());
  // The literal is split because a hexadecimal escape would take the f that follows as a further
  // digit. Blank names give way to the number 7.
  for (const char* name : {"", "  A 1  ", "a\"b<c&d",
                           "Kr\xC3\xA4"
                           "fte",
                           "   "})
    kwview_lastfallname_schreiben(7, name);
  std::string erwartet;
  for (const char* name : {"7", "A 1", "a&quot;b&lt;c&amp;d",
                           "Kr\xC3\xA4"
                           "fte",
                           "7"})
    erwartet += std::string("   <Lastfall Nummer=\"7\" Name=\"") + name + "\"/>\n";
  EXPECT_EQ(dateiinhalt(lauf.ordner / "liste.txt"), erwartet);
  record_setzen(korvex_geometriedatei(), "");
}
