/*
 * Checks the built-in font and the text helpers around it against tables of expected results. The
 * tests on glyph shapes go through bild, which fetches the font for a scale, cuts one glyph out of
 * the shared coverage map and prints it as lines of digits, so that shapes can be compared as
 * plain strings. Widths, the conversion to ASCII and the labels of a scale are checked directly on
 * what the functions return.
 */
#include "graphics/beschriftung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

using namespace korvex;

namespace {

// Degree of coverage as printed: 1 full, 2 to 9 and A to D less, '.' nothing that shows.
char ziffer(unsigned char deckung) {
  // Rounds to one of 14 steps: 255 gives 14 - 3442 / 255 = 1 and 128 gives 14 - 1791 / 255 = 7.
  // Coverage up to 9 still gives 14, the final '.', and 10 is the first to show, as 'D'.
  const int stufe = 14 - (13 * deckung + 127) / 255;
  return ".123456789ABCD."[stufe];
}
std::vector<std::string> bild(char zeichen, int massstab = 1) {  // rows from the top
  const Schriftbild& schrift = init_font(massstab);
  const Glyphe& g = schrift.glyphe(zeichen);
  std::vector<std::string> zeilen;
  // Row 0 of a glyph is its lowest, so counting down puts the top row first in the result.
  for (int y = glyphenhoehe * massstab; y-- > 0;) {
    std::string zeile;
    for (int x = 0; x < g.breite; ++x) zeile += ziffer(schrift.deckung[schrift.platz(g.x + x, g.y + y)]);
    zeilen.push_back(zeile);
  }
  return zeilen;
}

}  // namespace

TEST(Beschriftung, widths) {
  const std::pair<int, const char*> breiten[] = {{4, "!'.:Iil|"},
                                                 {5, ",;"},
                                                 {6, "()[]`j"},
                                                 {7, "-J"},
                                                 {8, " \"/\\rt"},
                                                 {9, "*?fs"},
                                                 {10, "157EFLPachnuz{}"},
                                                 {11, "$023689BS_bdgkpq"},
                                                 {12, "4HNRUeox"},
                                                 {13, "<=>CDGKXZ^v~"},
                                                 {14, "#&+AMOQTVYy"},
                                                 {15, "w"},
                                                 {16, "m"},
                                                 {17, "%"},
                                                 {18, "@"},
                                                 {19, "W"}};
  for (const auto& [breite, gruppe] : breiten)
    for (const char c : std::string_view(gruppe)) EXPECT_EQ(schriftbreite({&c, 1}), breite) << c;
  // The advances simply add up, with no extra gap between characters: 10 + 11 + 11 = 32.
  EXPECT_EQ(schriftbreite("123"), 32);
}

// The ink fills its rows, and all columns but the last two of the advance. Traces that no longer show may be missing.
TEST(Beschriftung, extents) {
  // Lowest and highest inked row for each group of characters, with row 0 at the bottom of the
  // glyph.
  const struct {
    int unten, oben;
    const char* zeichen;
  } zeilen[] = {{1, 2, "_"},
                {1, 14, "gpqy"},
                {1, 17, "J"},
                {1, 18, "j|"},
                {2, 17, "@"},
                {2, 18, "${}"},
                {3, 6, ","},
                {3, 13, ";"},
                {3, 17, "/Q\\"},
                {3, 18, "()[]"},
                {5, 6, "."},
                {5, 13, ":"},
                {5, 14, "<>acemnorsuvwxz"},
                {5, 16, "+"},
                {5, 17, "!%&?0123456789ABCDEFGHIKLMNOPRSTUVWXYZt"},
                {5, 18, "#bdfhikl"},
                {8, 13, "="},
                {9, 10, "-"},
                {9, 12, "~"},
                {10, 17, "*"},
                {13, 17, "\"'^"},
                {16, 18, "`"}};
  for (const auto& gruppe : zeilen)
    for (const char c : std::string_view(gruppe.zeichen)) {
      const std::vector<std::string> zeilen = bild(c);
      // The start values lie at the wrong ends, so the first inked pixel replaces them. A glyph
      // without ink keeps links at 99 and fails the check of the columns.
      int unten = glyphenhoehe, oben = 0, links = 99, rechts = 0;
      for (int y = 0; y < glyphenhoehe; ++y)
        for (int x = 0; x < schriftbreite({&c, 1}); ++x)
          if (zeilen[glyphenhoehe - 1 - y][x] != '.') {
            unten = std::min(unten, y), oben = std::max(oben, y);
            links = std::min(links, x), rechts = std::max(rechts, x);
          }
      // One row may be missing at either end, but no ink may go beyond the table: 'g' may start in
      // row 1 or 2 and end in row 13 or 14.
      EXPECT_TRUE(unten >= gruppe.unten && unten <= gruppe.unten + 1 && oben <= gruppe.oben && oben >= gruppe.oben - 1)
          << c << " rows " << unten << " to " << oben;
      // Last column that may carry ink: an advance of 11 has columns 0 to 10, of which 9 and 10
      // stay empty, which leaves 8.
      const int ende = schriftbreite({&c, 1}) - 3;
      EXPECT_TRUE(links <= 1 && rechts <= ende && rechts >= ende - 1) << c << " columns " << links << " to " << rechts;
    }
}

TEST(Beschriftung, straight_strokes_cover_whole_pixels) {
  // These characters consist of horizontal and vertical strokes only, so at each scale a pixel is
  // either full or empty; a digit from 2 to D would mean an edge between two pixels.
  for (const int massstab : {1, 2, 3})
    for (const char c : std::string_view("\"'+-.:=EFHILT[]_il|"))
      for (const std::string& zeile : bild(c, massstab)) EXPECT_EQ(zeile.find_first_not_of(".1"), std::string::npos) << c;
}

TEST(Beschriftung, characters_set_by_hand) {
  const std::vector<std::string> R = {"111114A.....", "1111111A....", "11...713....", "11....11....", "11....11....",
                                      "11...716....", "1111114.....", "111111B.....", "11..B11C....", "11...914....",
                                      "11....31A...", "11....C11...", "11.....615.."};
  const std::vector<std::string> g = {".D5117.11..", ".21111511..", "813C.C311..", "31C...C11..", "11.....11..",
                                      "11.....11..", "31C...C11..", "813C.C311..", ".21111511..", ".D5116D12..",
                                      "......A14..", ".5C..A119..", ".1111114...", ".B51138...."};
  const auto ab_zeile = [](char c, int oberste, std::size_t anzahl) {
    const auto zeilen = bild(c);
    const auto anfang = zeilen.begin() + glyphenhoehe - 1 - oberste;
    return std::vector<std::string>(anfang, anfang + static_cast<std::ptrdiff_t>(anzahl));
  };
  // The 13 lines of R cover rows 17 down to 5; the 14 lines of g below cover rows 14 down to 1.
  EXPECT_EQ(ab_zeile('R', 17, R.size()), R);
  EXPECT_EQ(ab_zeile('g', 14, g.size()), g);
}

TEST(Beschriftung, text_that_is_not_ascii) {
  // The literals are split before the "e", which would otherwise be read as another digit of the
  // hexadecimal escape.
  const std::pair<const char*, const char*> texte[] = {{"Gr\xC3\xB6\xC3\x9F"
                                                        "e \xC3\x84",
                                                        "Groesse Ae"},  // UTF-8
                                                       {"Gr\xF6\xDF"
                                                        "e \xC4",
                                                        "Groesse Ae"},  // Latin-1
                                                       {"5 \xE2\x82\xAC\t\n\x7F|", "5 |"},
                                                       {"\xC4\x85\xC3", ""}};
  // Characters without a replacement vanish, as do control characters. In the last text C4 85 is
  // one UTF-8 character and must not turn into the "Ae" that C4 alone gives in Latin-1; the C3 at
  // the end has lost its second byte.
  for (const auto& [text, ascii] : texte) EXPECT_EQ(darstellbar(text), ascii);
}

TEST(Beschriftung, values_along_a_scale_have_the_same_digits) {
  using Texte = std::vector<std::string>;
  // The value -0.2 rounds to zero here and must lose its sign as well.
  EXPECT_EQ(wertbeschriftung({-24707, -0.2, 24663}), (Texte{"-24707", "0", "24663"}));
  EXPECT_EQ(wertbeschriftung({0, 0.4, 0.8, 1.2}), (Texte{"0.0", "0.4", "0.8", "1.2"}));
  // One value that needs a decimal gives it to its neighbours too, so 210000 becomes "210000.0".
  EXPECT_EQ(wertbeschriftung({209999.5, 210000, 210000.5}), (Texte{"209999.5", "210000.0", "210000.5"}));
  EXPECT_EQ(wertbeschriftung({1e12, 2e12}), (Texte{"1.000e+12", "2.000e+12"}));
  EXPECT_EQ(wertbeschriftung({}), Texte{});
}
