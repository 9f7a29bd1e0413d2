/*
 * Checks the line store and the field parsers for files of other programs. Reading a file replaces
 * the stored lines, appending adds to them, and lines are then fetched by numbers from 1. The
 * parsers work on a single line or field and need no file.
 */
#include "formats/fremddatei.h"

#include <gtest/gtest.h>

#include "formats/deck.h"

using namespace korvex;

TEST(Fremddatei, ZeilenWieSieInDerDateiStehen) {
  const Testdeck ordner(IMPORT);
  // Covers a byte order mark, both kinds of line end, an empty line, a long one and a last line
  // without an end.
  ordner.schreiben("a", "\xEF\xBB\xBF  eins \r\n\n" + std::string(1000, 'x') + "\nende");
  ordner.schreiben("b", "neu\n");
  ASSERT_TRUE(fremddatei_lesen(ordner.pfad("a")));
  ASSERT_EQ(fremdzeilen_anzahl(), 4);
  EXPECT_EQ(fremdzeile(1), "  eins ");
  EXPECT_EQ(fremdzeile(2), "");
  EXPECT_EQ(fremdzeile(3).size(), 1000u);
  // A failed append returns 0 and leaves the four lines alone; a successful one returns the number
  // of its first new line.
  EXPECT_EQ(fremddatei_anhaengen(ordner.pfad("fehlt")), 0);
  EXPECT_EQ(fremddatei_anhaengen(ordner.pfad("b")), 5);
  // The unfinished last line does not run into the appended one.
  EXPECT_EQ(fremdzeile(4), "ende");
  EXPECT_EQ(fremdzeile(5), "neu");
  // Unlike a failed append, a failed read empties the store.
  EXPECT_FALSE(fremddatei_lesen(ordner.pfad("fehlt")));
  EXPECT_EQ(fremdzeilen_anzahl(), 0);
}

TEST(Fremddatei, FelderUndZahlen) {
  std::vector<std::string_view> felder;
  // Three commas make four fields, empty ones included; blanks are trimmed outside but kept
  // within.
  kommafelder_lesen(" a, b c,,", felder);
  EXPECT_EQ(felder, (std::vector<std::string_view>{"a", "b c", "", ""}));
  wortfelder_lesen("  a\tb  ", felder);
  EXPECT_EQ(felder, (std::vector<std::string_view>{"a", "b"}));
  // A blank line still yields one empty field, so felder[0] exists.
  wortfelder_lesen("  ", felder);
  EXPECT_EQ(felder, std::vector<std::string_view>{""});
  // The start counts from 0, and a field that reaches beyond the line is cut short or empty.
  EXPECT_EQ(spaltenfeld("1234567", 4, 8), "567");
  EXPECT_EQ(spaltenfeld("1234567", 7, 8), "");
  EXPECT_TRUE(beginnt_mit("Nblock,6", "NBLOCK"));
  EXPECT_FALSE(beginnt_mit("NB", "NBLOCK"));

  // A sign after the digits starts an exponent even without a letter: 1.5+3 is 1500. Whole numbers
  // drop their fraction, and one too large for an int becomes 0 while the float keeps it.
  struct {
    std::string_view feld;
    int ganz;
    float zahl;
  } const faelle[] = {
      {"", 0, 0},
      {"17", 17, 17},
      {"-17", -17, -17},
      {"+17", 17, 17},
      {"12.7", 12, 12.7f},
      {"1.5+3", 1500, 1500},
      {"3.+7", 30000000, 3e7f},
      {"2D+1", 20, 20},
      {"-.5-1", 0, -0.05f},
      {"1.E+03", 1000, 1000},
      {"99999999999", 0, 99999999999.f},
  };
  for (const auto& f : faelle) {
    EXPECT_EQ(fremdganzzahl(f.feld), f.ganz) << f.feld;
    EXPECT_EQ(fremdzahl(f.feld), f.zahl) << f.feld;
  }
}
