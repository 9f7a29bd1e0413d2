// Letters of a text. Texts are UTF-8; a byte that begins no valid letter is one of Latin-1, as older files have them.
//
//   std::string_view text = "Öl";
//   buchstabe_lesen(text) == 0xD6;    // text == "l"
//   buchstabe_dahinter("Öl", 0) == 2  // its Ö takes two bytes
//   buchstabe_davor("Öl", 2) == 0
#pragma once

#include <string>
#include <string_view>

namespace korvex {

unsigned buchstabe_lesen(std::string_view& text);  // the first letter, taken from the text
std::string buchstabe_schreiben(unsigned buchstabe);

std::size_t buchstabe_dahinter(std::string_view text, std::size_t stelle);  // where the next letter begins
std::size_t buchstabe_davor(std::string_view text, std::size_t stelle);     // where the one that ends there begins
std::size_t buchstabe_bei(std::string_view text, std::size_t stelle);       // the same place, or the start of the letter it is in

// Words of a file format, whose letters are those of ASCII: "k-eps" -> "K-EPS"
constexpr char grossbuchstabe(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
std::string grossbuchstaben(std::string_view text);

}  // namespace korvex
