/*
 * Checks how a deck is cut into lines and fields, and how single fields become numbers. The lines
 * lie in a global store that abaqusdaten_lesen or abaqus_filzeile_lesen fills and
 * abaqusdaten_loeschen empties; keywords open a block, and the data lines follow it. Every line
 * keeps a code, ten times its line number plus the number of its file, 0 being the deck itself.
 */
#include "formats/abaqus_token.h"

#include <gtest/gtest.h>

#include "formats/deck.h"

using namespace korvex;

namespace {

// "*NODE|NSET=Top@10 1|0.@20": every line with its fields and its code
std::string inhalt() {
  // Empty fields stay visible as "1||3". The '@' takes the place of the last '|', so each line
  // must have at least one field.
  std::string text;
  const auto anhaengen = [&](const Deckzeile& zeile) {
    if (!text.empty()) text += " ";
    for (std::string_view feld : zeile.felder) text.append(feld).append("|");
    text.back() = '@';
    text += std::to_string(zeile.code);
  };
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    Deckzeile zeile = keywordzeile(block);
    // The same object serves as the cursor: it starts on the keyword, and datenzeile_lesen moves
    // it on until the block ends.
    for (anhaengen(zeile); datenzeile_lesen(zeile);) anhaengen(zeile);
  }
  return text;
}

}  // namespace

TEST(AbaqusToken, Zeilen) {
  const std::string lang(10000, 'x'), zahlen = "1" + std::string(300, ' ') + ", 2";
  // A comma at the start of a line continues the line before, also across blank lines and
  // comments, and the code stays that of the first part. A comma at the end continues nothing.
  // Data before the first keyword is dropped.
  const struct {
    std::string deck, erwartet;
  } faelle[] = {
      {"*Node, nset=Top\n1, 0.,0.\n", "*NODE|NSET=Top@10 1|0.|0.@20"},
      {"*A\n1, 2, 3,\n1,,3\n", "*A@10 1|2|3@20 1||3@30"},
      {"*A\n1, 0.\n, 5., 6.\n", "*A@10 1|0.|5.|6.@20"},
      {"*A\n\n ** , c\n ,name = b\n1\n** c\n  \n,2\n", "*A|NAME = b@10 1|2@50"},
      {"  ** Kommentar\n*\n\t*End Step  \n", "*@20 *END STEP@30"},
      {"0, verwaist\n*A\n1", "*A@20 1@30"},
      {", verwaist\n*A\n", "*A@20"},
      {"\xEF\xBB\xBF*A\r\n1, b \r\n", "*A@10 1|b@20"},
      {"*A, N=\xC3\x84\n\xC3\xA4\n", "*A|N=\xC3\x84@10 \xC3\xA4@20"},
      {"** " + lang + ", 1, 2\n*A\n" + zahlen, "*A@20 1|2@30"},
      {"** nur Kommentar\n", ""},
      {"", ""},
  };
  const Testdeck deck;
  for (const auto& fall : faelle) {
    deck.schreiben("teil.inp", fall.deck);
    abaqusdaten_lesen(deck.pfad("teil.inp"));
    EXPECT_EQ(inhalt(), fall.erwartet) << fall.deck.substr(0, 80);
  }
  abaqusdaten_loeschen();
  EXPECT_EQ(fehler_anzahl(), 0);
}

TEST(AbaqusToken, IncludeStehtAnSeinerStelle) {
  const Testdeck deck;
  std::filesystem::create_directories(deck.ordner / "netz");
  deck.schreiben("netz/Teil.inp", ",verwaist\n2\n*B\n3\n*INCLUDE, FILE=tiefer.inp\n4\n");
  deck.schreiben("ab so lut.inp", "*C\n");
  deck.schreiben("teil.inp",
                 "*A\n1\n*Include, file=netz\\teil.INP\n, 9\n5\n*INCLUDE, INPUT=\"" + deck.pfad("ab so lut.inp") + "\"\n6\n");
  abaqusdaten_lesen(deck.pfad("teil.inp"));
  EXPECT_EQ(inhalt(), "*A@10 1|9@20 2@21 *B@31 3@41 4@61 5@50 *C@12 6@70");

  // Include files include nothing: the run must not go on without that part.
  EXPECT_EQ(fehler_anzahl(), 1);
  EXPECT_NE(deck.protokoll().find("tiefer.inp < kann nicht eingelesen werden\n"), std::string::npos) << deck.protokoll();
  abaqusdaten_loeschen();
}

TEST(AbaqusToken, FehlendeUndZuVieleIncludes) {
  const Testdeck deck;
  std::string text = "*A\n*INCLUDE, FILE=fehlt.inp\n1\n*INCLUDE, FIEL=b.inp\n";
  for (int i = 0; i < 9; ++i) text += "*INCLUDE, FILE=b.inp\n";
  deck.schreiben("b.inp", "2\n");
  deck.schreiben("teil.inp", text + "3\n");
  abaqusdaten_lesen(deck.pfad("teil.inp"));
  EXPECT_EQ(fehler_anzahl(), 3);  // the missing one, the line that names none, and the tenth
  // The missing file uses up one of the nine numbers, so eight of the nine b.inp are read, between
  // the 1 and the 3.
  EXPECT_EQ(datenzeilen_anzahl(1), 1 + 8 + 1);
  abaqusdaten_loeschen();
}

TEST(AbaqusToken, ZeilenEinerErgebnisdatei) {
  const Testdeck deck;
  // 0 starts with the file name, 1 hands over a line, 2 ends. The comment counts as a line too,
  // which gives the last one code 40.
  abaqus_filzeile_lesen(0, deck.pfad("teil.fil"));
  for (const char* zeile : {"*node, nset=ALL", "       1,      0.0000", "** c", "       2,      1.0000"})
    abaqus_filzeile_lesen(1, zeile);
  abaqus_filzeile_lesen(2, "");
  EXPECT_EQ(inhalt(), "*NODE|NSET=ALL@10 1|0.0000@20 2|1.0000@40");
  EXPECT_EQ(abaqusdateiname(0), deck.pfad("teil.fil"));
  abaqusdaten_loeschen();
}

TEST(AbaqusToken, Zahlen) {
  const Testdeck deck;
  float x;
  int n;
  EXPECT_TRUE(deckzahl_lesen({10}, "1.5-3", &x) && x == 1.5e-3f);
  EXPECT_TRUE(deckganzzahl_lesen({10}, "12.7", &n) && n == 12);
  // 2^24 + 1 is the first whole number that a float cannot hold, so this fails if integers are
  // read by way of float.
  EXPECT_TRUE(deckganzzahl_lesen({10}, "16777217", &n) && n == 16777217);
  EXPECT_TRUE(deckganzzahl_lesen({10}, "1e30", &n) && n == 2147483647);
  EXPECT_FALSE(decknummer_lesen({10}, "12.", &n));
  EXPECT_FALSE(decknummer_lesen({10}, "12 13", &n));
  EXPECT_EQ(fehler_anzahl(), 2);
}
