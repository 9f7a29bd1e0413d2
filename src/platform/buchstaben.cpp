/*
 * Walks through UTF-8 text letter by letter and converts between letters and bytes. Reading and
 * moving both rest on one length function, so they agree on where a letter ends, even in broken
 * text.
 */
#include "platform/buchstaben.h"

#include <algorithm>

namespace korvex {

namespace {

constexpr std::size_t laengster = 4;  // bytes

constexpr bool folgebyte(char c) { return (c & 0xC0) == 0x80; }

// Bytes of the letter that the text begins with.
std::size_t laenge(std::string_view text) {
  const unsigned char c = static_cast<unsigned char>(text[0]);
  // 0xC0 and 0xC1 would only begin overlong forms, and from 0xF5 on the values exceed Unicode.
  // Such bytes, stray following bytes and cut-off letters count as one byte. The text must not be
  // empty.
  const std::size_t soll = c < 0xC2 ? 1 : c < 0xE0 ? 2 : c < 0xF0 ? 3 : c < 0xF5 ? 4 : 1;
  const bool ganz = text.size() >= soll && std::all_of(text.begin() + 1, text.begin() + soll, folgebyte);
  return ganz ? soll : 1;
}

}  // namespace

unsigned buchstabe_lesen(std::string_view& text) {
  const std::size_t bytes = laenge(text);
  unsigned buchstabe = static_cast<unsigned char>(text[0]);
  // Removes the length marker: 0xC3 0x96 gives 3, then 3 << 6 | 0x16 = 0xD6.
  if (bytes > 1) buchstabe &= 0x7Fu >> bytes;
  for (std::size_t i = 1; i < bytes; ++i) buchstabe = buchstabe << 6 | (text[i] & 0x3F);
  text.remove_prefix(bytes);
  return buchstabe;
}

std::string buchstabe_schreiben(unsigned b) {
  const auto folge = [b](int stelle) { return static_cast<char>(0x80 | (b >> 6 * stelle & 0x3F)); };
  if (b < 0x80) return {static_cast<char>(b)};
  if (b < 0x800) return {static_cast<char>(0xC0 | b >> 6), folge(0)};
  if (b < 0x10000) return {static_cast<char>(0xE0 | b >> 12), folge(1), folge(0)};
  return {static_cast<char>(0xF0 | b >> 18), folge(2), folge(1), folge(0)};
}

std::size_t buchstabe_dahinter(std::string_view text, std::size_t stelle) {
  return stelle < text.size() ? stelle + laenge(text.substr(stelle)) : text.size();
}

std::size_t buchstabe_davor(std::string_view text, std::size_t stelle) {
  return stelle > 0 ? buchstabe_bei(text, stelle - 1) : 0;
}

std::size_t buchstabe_bei(std::string_view text, std::size_t stelle) {
  if (stelle >= text.size()) return text.size();
  // Tries up to three bytes back for a letter that reaches beyond this place. In "Öl", 1 leads to
  // 0, but 2 stays 2.
  for (std::size_t zurueck = 1; zurueck < laengster && zurueck <= stelle; ++zurueck)
    if (buchstabe_dahinter(text, stelle - zurueck) > stelle) return stelle - zurueck;
  return stelle;
}

std::string grossbuchstaben(std::string_view text) {
  std::string gross(text);
  // Bytes from 0x80 on are left alone, so UTF-8 letters stay whole.
  std::ranges::transform(gross, gross.begin(), grossbuchstabe);
  return gross;
}

}  // namespace korvex
