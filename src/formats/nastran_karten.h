// A bulk-data deck as cards: a name and data fields, whatever the format of the file.
//
//   CHEXA,1,7,1,2,3,4,5,6          CHEXA          1       7       1 ...          CHEXA*  ...
//   ,7,8                                          7       8                      *       ...
//
//   Kartenfelder f;
//   for (const Karte& karte : nastrankarten()) {
//     if (karte.name != kartenname("CHEXA")) continue;
//     karte_lesen(karte, f);
//     fremdganzzahl(f[3]);       // the first node; f[9] and f[10] are those of the second line
//   }
//
// Data fields count from 1, eight to a line (four in large fields), so that a field left out moves no other one. A line
// with commas may hold them all.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formats/lesemeldungen.h"
#include "model/nummernkarte.h"
#include "platform/buchstaben.h"

namespace korvex {

// The up to eight letters of a name in one word; 0 for a longer text.
constexpr std::uint64_t kartenname(std::string_view text) {
  if (text.size() > 8) return 0;
  std::uint64_t name = 0;
  for (char c : text) name = name << 8 | static_cast<unsigned char>(grossbuchstabe(c));
  return name;
}

inline std::string kartentext(std::uint64_t name) {
  std::string text;
  for (; name; name >>= 8) text.insert(text.begin(), static_cast<char>(name & 0xFF));
  return text;
}

struct Karte {
  std::uint64_t name;  // without the "*" of large fields
  int zeile, zeilen;   // of formats/fremddatei, comments between them included
};

bool nastrandaten_lesen(const std::string& pfad);  // false: the file can't be read
void nastrandaten_loeschen();
std::span<const Karte> nastrankarten();     // bulk data
std::span<const Karte> nastransteuerung();  // case control: "SUBCASE 1", "LOAD = 2", "SET 1 = ..."

struct Kartenfelder {
  std::vector<std::string_view> texte;

  std::string_view operator[](std::size_t platz) const { return platz < texte.size() ? texte[platz] : std::string_view(); }
  std::size_t ende() const { return texte.size(); }  // behind the last field
};
void karte_lesen(const Karte& karte, Kartenfelder& felder);

// "FORCE mit fehlenden Knoten": names the card and what of it could not be taken over.
void auslassung(Auslassungsart art, const Karte& karte, std::string_view was);

// All fields between the commas of a case-control statement: {"SET 1 = GRID POINTS", "17", "18"}.
void anweisung_lesen(const Karte& anweisung, std::vector<std::string_view>& felder);
std::string_view anweisungswert(const Karte& anweisung);  // "LOAD = 2 $ wind": "2"; "SUBCASE 7": "7"

// "Deck plate" when the last comment before the card that names anything reads "$ PSHELL=Deck plate" and this key is asked
// for; else the standard name with the number: "PSHELL_" and 17 give "PSHELL_17".
std::string_view name_im_kommentar_suchen(const Karte& karte,
                                          std::initializer_list<std::string_view> schluessel);  // empty: there is none
std::string name_im_kommentar_lesen(const Karte& karte, std::initializer_list<std::string_view> schluessel,
                                    std::string_view standard, int nummer);

int freiheitsgradmaske(std::string_view ziffern);  // "123" is 7

// The records that a list names from this place on: "3, 7, THRU, 12" up to the first real number. A range holds the numbers
// that exist; a single one that does not clears `vollstaendig`.
std::vector<int> nummernliste(const Kartenfelder& felder, std::size_t ab, const Nummernkarte& karte,
                              bool* vollstaendig = nullptr);

}  // namespace korvex
