/*
 * Splits bytes into letters, writes letters back as UTF-8 and steps through texts in both
 * directions. Bytes that form no valid UTF-8 count as Latin-1, one letter each, so reading never
 * fails and always moves on.
 */
#include "platform/buchstaben.h"

#include <gtest/gtest.h>

#include <random>

namespace korvex {
namespace {

TEST(Buchstaben, Utf8UndLatin1) {
  struct {
    std::string text;
    std::vector<unsigned> buchstaben;
  } faelle[] = {
      {"aÖ", {'a', 0xD6}},
      {"a\xD6", {'a', 0xD6}},  // Latin-1
      {"\xD6l", {0xD6, 'l'}},  // begins like a letter of two bytes
      {"€", {0x20AC}},
      {"\U0001F600", {0x1F600}},
      {"\xE2\x82", {0xE2, 0x82}},            // cut off
      {"\xC0\x80\xFF", {0xC0, 0x80, 0xFF}},  // never valid
  };
  for (const auto& f : faelle) {
    std::vector<unsigned> gelesen;
    // buchstabe_lesen takes the letter off the front of rest, which ends the loop.
    for (std::string_view rest = f.text; !rest.empty();) gelesen.push_back(buchstabe_lesen(rest));
    EXPECT_EQ(gelesen, f.buchstaben) << f.text;
  }
  // One, two, two, three and four bytes long; 0x7FF is the last that fits into two.
  for (const unsigned b : {0x41u, 0xD6u, 0x7FFu, 0x20ACu, 0x1F600u}) {
    const std::string text = buchstabe_schreiben(b);
    std::string_view rest = text;
    EXPECT_EQ(buchstabe_lesen(rest), b);
    EXPECT_TRUE(rest.empty());
  }
}

// Whatever the bytes, the way back through a text stops where the way there did.
TEST(Buchstaben, VorUndZurueck) {
  std::mt19937 zufall(5);
  // Whole letters mixed with lone lead and continuation bytes, so that random picks give valid,
  // cut off and stray sequences.
  constexpr std::string_view bytes = "aé€\xC3\xE2\x82\xF0\x9F";
  for (int lauf = 0; lauf < 5000; ++lauf) {
    std::string text;
    while (zufall() % 12) text += bytes[zufall() % bytes.size()];
    for (std::size_t i = 0; i < text.size();) {
      const std::size_t dahinter = buchstabe_dahinter(text, i);
      ASSERT_GT(dahinter, i);
      ASSERT_EQ(buchstabe_davor(text, dahinter), i) << testing::PrintToString(text);
      // A position in the middle of a letter leads back to its first byte.
      for (std::size_t j = i; j < dahinter; ++j) ASSERT_EQ(buchstabe_bei(text, j), i);
      i = dahinter;
    }
  }
}

}  // namespace
}  // namespace korvex
