/*
 * Appends texts and numbers to an output line. The plain int and float forms go through the padded
 * ones with width 0, so a number has the same digits in both.
 */
#include "formats/ansys_ausgabe.h"

#include <algorithm>
#include <charconv>

#include "model/text.h"

namespace korvex {

namespace {

void rechts_anfuegen(std::string& zeile, std::string_view text, int breite) {
  // "17" in width 8 gets six blanks. For a text wider than its column, max stops a negative
  // difference from becoming a huge size_t; the text then stands whole, without a blank.
  zeile.append(static_cast<std::size_t>(std::max(breite - static_cast<int>(text.size()), 0)), ' ');
  zeile += text;
}

}  // namespace

void anfuegen(std::string& zeile, std::string_view text) { zeile += text; }
void anfuegen(std::string& zeile, int wert) { anfuegen(zeile, Ganz{wert, 0}); }
void anfuegen(std::string& zeile, float wert) { anfuegen(zeile, Reell{wert, 0}); }

void anfuegen(std::string& zeile, Ganz wert) {
  char text[16];
  rechts_anfuegen(zeile, {text, std::to_chars(text, text + sizeof text, wert.wert).ptr}, wert.breite);
}

void anfuegen(std::string& zeile, Reell wert) {
  char text[recordpuffer];
  rechts_anfuegen(zeile, {text, text + floatwert_genau_ausgeben(wert.wert, text)}, wert.breite);
}

void anfuegen(std::string& zeile, Ort wert) {
  char text[recordpuffer];
  rechts_anfuegen(zeile, {text, text + exponentzahl_ausgeben(wert.wert, 12, text)}, 20);
}

}  // namespace korvex
