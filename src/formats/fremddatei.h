// A model file of another program in memory: its lines, and the fields they are made of.
//
//   if (!fremddatei_lesen("balken.cdb")) return 0;
//   std::vector<std::string_view> felder;
//   for (int z = 1; z <= fremdzeilen_anzahl(); ++z) {
//     kommafelder_lesen(fremdzeile(z), felder);        // "mp, EX,1, 2.1+5": {"mp", "EX", "1", "2.1+5"}
//     if (!gleiches_wort(felder[0], "MP")) continue;
//     const float e = fremdzahl(felder[3]);            // 210000
//   }
//   fremddatei_loeschen();
//
// One file at a time. Its texts stay valid until fremddatei_loeschen. Numbers of nodes and elements are looked up through
// the maps of model/nummernkarte.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

bool fremddatei_lesen(const std::string& pfad);  // false: it can't be read, and there is no line
void fremddatei_loeschen();

// For a file that the first one includes: its lines come behind those at hand. Returns the number of its first line, also
// when it has none; 0 = it can't be read, or there are too many files already.
int fremddatei_anhaengen(const std::string& pfad);

// Lines, numbered from 1 as in the file, without their line end. Blanks at both ends are kept.
int fremdzeilen_anzahl();
std::string_view fremdzeile(int zeile);

struct Fremdzeilenort {
  int zeile = 0;
  std::string datei;  // empty in the first file
};
Fremdzeilenort fremdzeilenort(int zeile);  // in its own file

// The fields of a line, without blanks around them. There is always a first one.
void kommafelder_lesen(std::string_view zeile, std::vector<std::string_view>& felder);         // "a, b,": {"a", "b", ""}
void wortfelder_lesen(std::string_view zeile, std::vector<std::string_view>& felder);          // " a  b ": {"a", "b"}
std::string_view spaltenfeld(std::string_view zeile, std::size_t anfang, std::size_t breite);  // anfang counts from 0

// Comparisons with a word in capitals, whatever the case of the text.
bool beginnt_mit(std::string_view text, std::string_view wort);
bool gleiches_wort(std::string_view text, std::string_view wort);

// Numbers in the ways in which other programs write them: "1.5-3", "2D+4", "+1.5". An empty field is 0.
int fremdganzzahl(std::string_view feld);  // cut at the point: "12.7" is 12; 0 for what is no number
int abgeschnitten(double zahl);            // likewise; 0 also for what no int can hold
float fremdzahl(std::string_view feld);
bool ist_fremdwort(std::string_view feld);  // where a number should be: the name of a table or a parameter

}  // namespace korvex
