/*
 * Converts small text results of other programs and checks what arrives in the result file. Each
 * test opens a Fremdlauf on a model, writes its input with schreiben, calls umwandeln and then
 * reads back through zeilen and bloecke, so a check refers to the last conversion. One test also
 * changes settings outside the Fremdlauf, which it has to put back by hand.
 */
#include "model/randbedingung.h"
#include "results/fremdlauf.h"
#include "results/nahtrahmen.h"
#include "results/oberflaechennormalen.h"

using namespace korvex;

TEST(ExpErgebnisse, DieGroessteZeileGilt) {
  Fremdlauf lauf("platte.inp");
  // The row whose first value has the largest magnitude wins as a whole: 7 doesn't replace the
  // earlier -7, and its ones aren't mixed in. DATA_S7 has a load case behind the node, which isn't
  // among the values; a row of load case 0 goes before the others, so -2 stands against 9 and 4.
  // The single value of an element is filled up with zeros to five.
  struct {
    const char *inhalt, *kennung;
    int schluessel, nummer;
    std::vector<float> zeile;
  } faelle[] = {
      {"header\nDATA6  \n5 1 2 3 4 5\n5 -7 0 0 0 0\n5 7 1 1 1 1\nDATA4\n", "ganze Zeile", EB_LEBENSDAUER, 5, {-7, 0, 0, 0, 0}},
      {"DATA_S7\n5 1 2 2 2 2 2\n5 3 9 8 7 6 5\n5 2 4 4 4 4 4\n", "Lastfaelle", EB_LEBENSDAUER, 5, {9, 8, 7, 6, 5}},
      {"DATA_S7\n5 3 9 8 7 6 5\n5 0 -2 1 1 1 1\n5 1 1 4 4 4 4\n", "Lastfall 0 ersetzt", EB_LEBENSDAUER, 5, {-2, 1, 1, 1, 1}},
      {"DATA_E\n2 0.25\n99 1\n", "Element", EB_ELEMENTLEBENSDAUER, 2, {0.25f, 0, 0, 0, 0}},
      {"DATA_W9\n5 1 2 3 4 5 6 7 8\n", "ohne Rahmen", EB_SCHWEISSNAHT_ERWEITERT, 5, {1, 2, 3, 4, 5, 6, 7, 8}},
  };
  for (const auto& f : faelle) {
    lauf.schreiben("platte.exp", f.inhalt);
    ASSERT_TRUE(lauf.umwandeln("platte.exp")) << f.kennung << umwandlungsmeldung();
    EXPECT_EQ(lauf.bof, lauf.ordner / "platte_exp.bof");
    EXPECT_EQ(lauf.zeilen(1, f.schluessel)[f.nummer], f.zeile) << f.kennung;
    EXPECT_EQ(lauf.bloecke().front().name, "platte.exp");
  }
  lauf.schreiben("platte.exp", "DATA 6\n5 1 2 3\n");
  EXPECT_FALSE(lauf.umwandeln("platte.exp"));
}

TEST(ExpErgebnisse, RahmenDerNahtDieGilt) {
  Fremdlauf lauf("platte.inp");
  lauf.schreiben(
      "platte.nlx",
      "Number_of_headlines 2\nheader\n5 80 1  1 0 0  0 1 0  0 0 1\n5 80 2  0 1 0  0 0 1  1 0 0\n5 80 3  0 0 1  1 0 0  0 1 0\n");
  // Node 5 wins with its second row, 4 against 1 and 3, so it must take the frame numbered 2. The
  // 7 values of the row and the frame packed into 3 floats make the ten expected below.
  lauf.schreiben("platte.exp", "DATA_W8\n5 1 1 0 0 0 0 0\n5 4 2 0 0 0 0 0\n5 3 3 0 0 0 0 0\n");
  ASSERT_TRUE(lauf.umwandeln("platte.exp")) << umwandlungsmeldung();
  std::vector<float> zeile = lauf.zeilen(1, EB_SCHWEISSNAHT)[5];
  ASSERT_EQ(zeile.size(), 10u);
  float rahmen[9];
  normale_komprimieren(0, rahmen, &zeile[7]);
  EXPECT_EQ(rahmen[1], 1);  // first axis y
  EXPECT_EQ(rahmen[6], 1);  // normal x
}

TEST(LstErgebnisse, SpaltenUndAttribute) {
  Fremdlauf lauf("koerper.inp");
  record_setzen(korvex_geometriedatei(), (lauf.ordner / "koerper.inp").string());
  const std::string kopf =
      "Number_of_headlines 0\nNumber_of_columns 120\nKind_of_delimiter ';'\nMeaning_of_parameters_begin num tc sx sy sz ra\n";
  // Unlike the .exp rows, each column is compared for itself: -3 beats 1.5, 1 beats the empty
  // field, 2.0 beats 0.5. The row with tc 7 adds none of its 100s to the stresses, yet its ra of 9
  // is the attribute expected below.
  lauf.schreiben("koerper.lst", kopf + "12;4;1.5;;2.0;7\r\n12;4;-3;1;0.5;8\n12;7;100;100;100;9\n4711;4;1\n");
  ASSERT_TRUE(lauf.umwandeln("koerper.lst", UM_KNOTENSPANNUNGEN)) << umwandlungsmeldung();
  EXPECT_EQ(lauf.zeilen(1, EB_KNOTENSPANNUNG)[12], (std::vector<float>{-3, 1, 2, 0, 0, 0}));
  EXPECT_EQ(lauf.bloecke().front().name, "L_1");
  ASSERT_EQ(randbedingungen_anzahl(), 1 + 3 * knoten_anzahl());
  // The attribute is the last entry. Its third word is the place of the node in the model, not its
  // number, and the fourth holds the bits of a float.
  const int* attribut = randbedingungen_lesen(randbedingungen_anzahl());
  EXPECT_EQ(attribut[1], R_KNOTENATTRIBUT + 2);
  EXPECT_EQ(attribut[0], 3);
  EXPECT_EQ(knotennummer_lesen(attribut[2]), 12);
  EXPECT_EQ(i2f(attribut + 3), 9);
  EXPECT_FALSE(std::filesystem::exists(lauf.ordner / "koerper.kvx"));  // who looks at results saves nothing
  parameter_schreiben(804, 1);
  record_setzen(korvex_kommentar(), (lauf.ordner / "koerper.bof").string());  // where the partner wants the results
  ASSERT_TRUE(lauf.umwandeln("koerper.lst", UM_KNOTENSPANNUNGEN)) << umwandlungsmeldung();
  EXPECT_TRUE(std::filesystem::exists(lauf.ordner / "koerper.kvx"));  // but the partner reads the model
  parameter_schreiben(804, 0);
  record_setzen(korvex_kommentar(), "");

  // Without the key nothing is data, and elements serve nodes.
  lauf.schreiben("leer.lst", "Number_of_columns 3\nMeaning_of_parameters_begin num tc sx\n12 4 1\n");
  EXPECT_FALSE(lauf.umwandeln("leer.lst", UM_KNOTENSPANNUNGEN));
  lauf.schreiben("elemente.lst", "Number_of_headlines 3\nNumber_of_columns 3\nMeaning_of_parameters_begin num tc sx\n 3 1  50\n");
  ASSERT_TRUE(lauf.umwandeln("elemente.lst", UM_KNOTENSPANNUNGEN)) << umwandlungsmeldung();
  EXPECT_EQ(lauf.zeilen(1, EB_KNOTENSPANNUNG)[elementknoten_lesen(3)[1]][0], 50);
  record_setzen(korvex_geometriedatei(), "");
}

TEST(LstErgebnisse, FlaechenEinerSchale) {
  Fremdlauf lauf("platte.inp");
  lauf.schreiben("platte.lst",
                 "Number_of_headlines 3\nNumber_of_columns 8\nMeaning_of_parameters_begin num tc sx sy txy sxu syu txyu\n"
                 "1 1 100 20 5 -100 -20 -5\n");
  ASSERT_TRUE(lauf.umwandeln("platte.lst", UM_ELEMENTSPANNUNGEN)) << umwandlungsmeldung();
  // The columns ending in u belong to the lower side. The shear 5 goes to the fourth place, behind
  // a zero for sz, which the file doesn't have.
  nahe(lauf.zeilen(1, EB_ELEMENTSPANNUNG, "Spannungen")[1], {100, 20, 0, 5}, 0);
  nahe(lauf.zeilen(1, EB_ELEMENTSPANNUNG, "Unterspannungen")[1], {-100, -20, 0, -5}, 0);
}
