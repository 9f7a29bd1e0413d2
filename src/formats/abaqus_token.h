// The keyword deck in memory: blocks of one keyword line and its data lines, split at the commas.
//
//   *Node, nset=Top        block 1: keyword "*NODE", parameter "NSET=Top"
//   1, 0., 0.              data line {"1", "0.", "0."}
//   2, 1.5,,               data line {"2", "1.5", ""}
//   , 4.                   continues the line before it: {"2", "1.5", "", "4."}
//
//   for (int block : abaqusbloecke("*NODE")) {
//     Deckzeile zeile = keywordzeile(block);
//     const auto [nset, system] = parameter_einlesen(zeile, {"NSET", "SYSTEM"});
//     if (nset) name = *nset;   // "Top"
//     while (datenzeile_lesen(zeile)) {
//       int nummer;
//       decknummer_lesen(zeile, zeile.felder[0], &nummer);
//       ...
//     }
//     abaqusblock_erledigt(block);   // no later reader finds it
//   }
//
// A data line has at least one field, and its first one is not empty. The texts stay valid until abaqusdaten_loeschen.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formats/abaqus_meldungen.h"
#include "platform/buchstaben.h"

namespace korvex {

// Reading. Files that cannot be opened are reported as error 1.
void abaqusdaten_lesen(const std::string& pfad);
void abaqusdaten_loeschen();

// The same from lines that a converter makes: 0 = start with the name of its file, 1 = take a line, 2 = end.
void abaqus_filzeile_lesen(int art, std::string_view text);

// The name behind the last digit of a line code: 0 the deck, 1 to 9 its include files.
const std::string& abaqusdateiname(int datei);

// Blocks, numbered from 1 in deck order.
int abaqusblock_anzahl();
std::string_view abaquskeyword(int block);                 // upper case; empty once the block is done with
std::vector<int> abaqusbloecke(std::string_view keyword);  // those of exactly this keyword
void abaqusblock_erledigt(int block);

// A line, and the place where reading goes on.
struct Deckzeile : Deckstelle {
  std::vector<std::string_view> felder;  // without surrounding blanks

  std::string_view folgend;  // the next line; empty at the end of the block
  int folgecode = 0;
  std::string_view rest;  // text behind it
  int restcode = 0;
  std::size_t abschnitt = 0, letzter_abschnitt = 0;
};
Deckzeile keywordzeile(int block);
bool datenzeile_lesen(Deckzeile& zeile);  // false: the block has no further line
int datenzeilen_anzahl(int block);

// Parameters are upper case up to their "=", so that feld.starts_with("NSET") finds them; values keep their case.
inline std::span<const std::string_view> parameterfelder(const Deckzeile& zeile) { return std::span(zeile.felder).subspan(1); }
std::string_view parameterwert(std::string_view feld);  // "NSET= Top" -> "Top"; without "=" the field itself

// The values of the parameters that begin with these names, as far as they are given; a name without "=" is its own
// value. Repeated and unknown ones are reported and ignored. A keyword that has its own words for that names their numbers.
void parameter_einlesen(const Deckzeile& zeile, std::span<const std::string_view> namen, std::optional<std::string_view>* werte,
                        int doppelt = EINTRAG_DOPPELT, int unbekannt = EINTRAG_UNBEKANNT);
template <std::size_t n>
std::array<std::optional<std::string_view>, n> parameter_einlesen(const Deckzeile& zeile, const std::string_view (&namen)[n],
                                                                  int doppelt = EINTRAG_DOPPELT,
                                                                  int unbekannt = EINTRAG_UNBEKANNT) {
  std::array<std::optional<std::string_view>, n> werte;
  parameter_einlesen(zeile, namen, werte.data(), doppelt, unbekannt);
  return werte;
}

// Numbers. A field that is no number raises error 2, gives false and leaves what was read of it.
bool deckzahl_lesen(const Deckstelle& stelle, std::string_view feld, float* wert);    // "1.5-3"
bool deckganzzahl_lesen(const Deckstelle& stelle, std::string_view feld, int* wert);  // any number, cut: "12.7" -> 12
bool decknummer_lesen(const Deckstelle& stelle, std::string_view feld, int* wert);    // digits only

// "0,3": this field and the next are digits alone around a comma without a blank, as in a number with a decimal comma. "240,0" is
// the same either way.
bool dezimalkomma(const Deckzeile& zeile, std::size_t feld);

}  // namespace korvex
