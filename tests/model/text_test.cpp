/*
 * Pins down the text layer with tables of input and expected result and with random bulk runs from
 * fixed seeds. Records are edited in place in a buffer of recordpuffer bytes, so the buffer is
 * refilled before the next call. The number readers return 0 for accepted and 1 for refused text
 * and hand the value back through a pointer. Writers are checked against literal text and by
 * reading their output back.
 */
#include "model/text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <fstream>
#include <random>

using namespace korvex;

TEST(Text, RecordRoutinenFassenNurRaenderAn) {
  // Trimming takes blanks and control bytes such as \x01 and tab off both ends. The value part
  // begins at the first non-blank after '=', or of the whole text if it has no '=', and keeps its
  // trailing blanks. Upper case changes ASCII letters and leaves UTF-8 bytes alone.
  struct {
    const char* text;
    const char* gekuerzt;
    const char* wert;
    const char* gross;
  } faelle[] = {
      {"   ab c  ", "ab c", "ab c  ", "   AB C  "},
      {"GEOMETRIE=  model.inp ", "GEOMETRIE=  model.inp", "model.inp ", "GEOMETRIE=  model.inp "},
      {"key=", "key=", "", "KEY="},
      {"name=Wert", "name=Wert", "Wert", "NAME=Wert"},
      {"\x01\t  ", "", "", "\x01\t  "},
      {"\xC3\xBC"
       "ber\xC3\xBC",
       "\xC3\xBC"
       "ber\xC3\xBC",
       "\xC3\xBC"
       "ber\xC3\xBC",
       "\xC3\xBC"
       "BER\xC3\xBC"},
  };
  for (const auto& f : faelle) {
    char t[recordpuffer];
    record_setzen(t, f.text);
    EXPECT_EQ(record_kuerzen(t), static_cast<int>(std::strlen(f.gekuerzt)));
    EXPECT_STREQ(t, f.gekuerzt);
    record_setzen(t, f.text);
    record_modifizieren(t);
    EXPECT_STREQ(t, f.wert);
    record_setzen(t, f.text);
    record_grossbuchstaben(t);
    EXPECT_STREQ(t, f.gross);
  }
}

TEST(Text, GepackterTextBehaeltJedeLaenge) {
  // Word 0 holds the number of text words, four characters to a word and at least 1: length 5
  // gives (5 + 3) / 4 = 2, length 0 gives 1, length 256 gives 64. Length 257 is refused and must
  // leave the marker -7 standing.
  for (int laenge = 0; laenge <= 257; ++laenge) {
    const std::string text(static_cast<std::size_t>(laenge), 'x');
    int woerter[70] = {-7};
    character2integer(text.c_str(), woerter);
    if (laenge > 256) {
      EXPECT_EQ(woerter[0], -7);
      continue;
    }
    EXPECT_EQ(woerter[0], std::max(1, (laenge + 3) / 4));
    EXPECT_EQ(packtext(woerter), text);
    char zurueck[recordpuffer];
    record_loeschen(zurueck);
    integer2character(woerter, zurueck);
    EXPECT_EQ(zurueck, text);
  }
}

TEST(Text, ZahlenWerdenGelesenOderAbgelehnt) {
  // danach is the record after the call, nullptr where it is not checked. An exponent without a
  // letter is accepted after a decimal point and gets its e written in: 1.5-3 becomes 1.5e-3,
  // whereas 15-3 is refused.
  struct {
    const char* text;
    float wert;
    int ergebnis;
    const char* danach;
  } gleitzahlen[] = {
      {"1.5D+02", 150, 0, "1.5D+02"},
      {"-2.5e-1", -0.25f, 0, "-2.5e-1"},
      {".5", 0.5f, 0, ".5"},
      {"5.", 5, 0, "5."},
      {"  1.5-3", 1.5e-3f, 0, "1.5e-3"},
      {"1.5+3 x", 1500, 0, "1.5e+3 x"},
      {"1.5 abc", 1.5f, 0, "1.5 abc"},
      {"", 0, 0, ""},
      {"-", 0, 0, "-"},
      {"E5", 0, 0, "E5"},
      {"15-3", 15, 1, nullptr},
      {"+1.0", 0, 1, nullptr},
      {"1.2.3", 1.2f, 1, nullptr},
      {"1e5x", 1e5f, 1, nullptr},
      {"1e99999999999", INFINITY, 0, nullptr},
      {"00000000000000000000000012.5", 12.5f, 0, nullptr},
  };
  for (const auto& f : gleitzahlen) {
    char t[recordpuffer];
    record_setzen(t, f.text);
    float x;
    EXPECT_EQ(floatwert_einlesen(t, &x), f.ergebnis) << f.text;
    if (f.ergebnis == 0) {
      EXPECT_EQ(x, f.wert) << f.text;
    }
    if (f.danach) {
      EXPECT_STREQ(t, f.danach);
    }
  }
  // An empty text and a lone minus read as 0 without error. Refused text still sets a value: +5
  // gives 5, 1a34 gives 34, overflow gives 0. Leading zeros do not count towards overflow.
  struct {
    const char* text;
    int wert, ergebnis;
  } ganzzahlen[] = {{"  -42", -42, 0},
                    {"", 0, 0},
                    {"-", 0, 0},
                    {"+5", 5, 1},
                    {"12a", 0, 1},
                    {"1a34", 34, 1},
                    {"2147483647", 2147483647, 0},
                    {"-2147483648", -2147483647 - 1, 0},
                    {"2147483648", 0, 1},
                    {"99999999999999999999999", 0, 1},
                    {"00000000000000000000007", 7, 0}};
  for (const auto& f : ganzzahlen) {
    int i;
    EXPECT_EQ(integerwert_lesen(f.text, &i), f.ergebnis) << f.text;
    EXPECT_EQ(i, f.wert) << f.text;
  }
  int feld[3];
  integerfeld_einlesen(3, "1 2", feld);
  // 1 + 10 * 2 + 100 * 0 = 21 holds when the third number, missing in the text, is set to 0.
  EXPECT_EQ(feld[0] + 10 * feld[1] + 100 * feld[2], 21);
}

TEST(Text, JederFloatKommtZurueck) {
  std::mt19937 zufall(1);
  char t[64];
  for (int i = 0; i < 200000; ++i) {
    const float x = integer2float(static_cast<int>(zufall()));
    if (!std::isfinite(x)) continue;
    std::snprintf(t, sizeof t, "%.9g", static_cast<double>(x));
    if (t[0] == '+') continue;
    float gelesen;
    ASSERT_EQ(floatwert_lesen(t, &gelesen), 0) << t;
    // Nine significant digits identify a float, so the 2 is slack for the reader. Text from
    // floatwert_genau_ausgeben must come back exactly.
    ASSERT_LE(std::abs(float2integer(gelesen) - float2integer(x)), 2) << t;
    floatwert_genau_ausgeben(x, t);
    ASSERT_EQ(floatwert_lesen(t, &gelesen), 0) << t;
    ASSERT_EQ(gelesen, x) << t;
  }
}

TEST(Text, ZahlenWerdenWieImmerGeschrieben) {
  struct {
    float x;
    const char* text;
  } faelle[] = {{0.1f, "0.1"},          {-0.5f, "-0.5"}, {0.01f, "1.0e-002"}, {0.012f, "1.2e-002"}, {100000, "100000.0"},
                {123456, "1.235e+005"}, {1.5f, "1.5"},   {2, "2.0"},          {0, "0.0"},           {-1e-12f, "-1.0e-012"}};
  char t[64];
  for (const auto& f : faelle) {
    EXPECT_EQ(floatwert_ausgeben(f.x, t), static_cast<int>(std::strlen(f.text)));
    EXPECT_STREQ(t, f.text);
  }
  floatwert_genau_ausgeben(206843, t);
  EXPECT_STREQ(t, "206843");
  const float werte[] = {1, 2.5f, 0.05f};
  floatfeld_ausgeben(1, 3, werte, t);
  EXPECT_STREQ(t, "1.0, 2.5, 5.0e-002");
}

TEST(Text, Muster) {
  // Exponents get three digits, and a string longer than its width is not cut.
  EXPECT_EQ(formatiert(" Aenderung: %10.2e %8i|%-5s|%5s|", 1.5e-7, 4711, "ab", std::string("abcdefg")),
            " Aenderung:  1.50e-007     4711|ab   |abcdefg|");
  EXPECT_EQ(formatiert("%6.2f %% %.3e %f", 1.005f, -0.0f, 2.0), "  1.00 % -0.000e+000 2.000000");
  EXPECT_EQ(formatiert("%i von %i", 3), "3 von ");
}

TEST(Text, ZufaelligeBytesVerlassenKeinenPuffer) {
  std::mt19937 zufall(2);
  for (int i = 0; i < 20000; ++i) {
    // One string in 50 may reach 4999 bytes, the others stay below 40. About two thirds of the
    // bytes are characters of numbers, so the readers get past the first byte.
    std::string bytes(zufall() % (i % 50 ? 40 : 5000), ' ');
    for (char& c : bytes) c = static_cast<char>(zufall() % 3 ? "0123456789.-+eE= "[zufall() % 17] : static_cast<char>(zufall()));
    char t[recordpuffer];
    int woerter[70], n;
    float x;
    for (int art = 0; art < 6; ++art) {
      record_setzen(t, bytes);
      if (art == 0) record_kuerzen(t);
      if (art == 1) record_modifizieren(t);
      if (art == 2) record_grossbuchstaben(t);
      if (art == 3) integerwert_einlesen(t, &n);
      if (art == 4) floatwert_einlesen(t, &x);
      if (art == 5) character2integer(t, woerter), integer2character(woerter, t);
      EXPECT_EQ(t[recordpuffer - 1], 0);
    }
  }
}

TEST(Text, ZeilenKommenGanzUndOhneZeilenende) {
  const std::string pfad = testing::TempDir() + "zeilen.txt";
  const std::string lang(700000, 'a');
  // The temporary stream closes at the end of the statement, so the file is complete before it is
  // read. The byte order mark and the CR before LF must vanish, a CR inside a line stays, and the
  // last line counts without LF.
  std::ofstream(pfad, std::ios::binary) << "\xEF\xBB\xBF*NODE\r\n" << lang << "\n\n\xC3\xA4 b\r c\nEnde";
  Zeilenleser leser;
  ASSERT_TRUE(zeilen_oeffnen(leser, pfad));
  std::string_view zeile;
  for (const std::string& soll :
       {std::string("*NODE"), lang, std::string(), std::string("\xC3\xA4 b\r c"), std::string("Ende")}) {
    ASSERT_TRUE(zeile_lesen(leser, zeile));
    EXPECT_EQ(zeile, soll);
  }
  EXPECT_EQ(leser.nummer, 5);
  EXPECT_FALSE(zeile_lesen(leser, zeile));
  EXPECT_FALSE(zeilen_oeffnen(leser, pfad + ".fehlt"));
}
