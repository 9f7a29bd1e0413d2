// Which keys an entry accepts, by its type.
//
//   taste_zulaessig(n, ' ', 3, "12 ");  // may the entry n hold this text, now that a blank was typed as its third character?
#pragma once

#include <string>
#include <string_view>

namespace korvex {

// 11 to 34 are numbers, see the table in tastenfilter.cpp.
enum Eingabetyp {
  EINGABE_GESPERRT = 0,
  EINGABE_FREI = 1,
  EINGABE_NUMMER = 11,  // a natural number, or
  EINGABE_ZWEI_NUMMERN = 12,
  EINGABE_DREI_NUMMERN = 13,
  EINGABE_NUMMERN = 14,
  EINGABE_DREI_GANZE = 18,  // with a sign
  EINGABE_GROESSE = 21,     // without a sign
  EINGABE_ZWEI_GROESSEN = 22,
  EINGABE_DREI_GROESSEN = 23,
  EINGABE_ZAHL = 26,
  EINGABE_ZWEI_ZAHLEN = 27,
  EINGABE_DREI_ZAHLEN = 28,
  EINGABE_ZAHLEN = 29,
  EINGABE_AUSWAHL = 101,
  EINGABE_WERT = 102
};

// Keys that type no letter. They lie above every letter, so that "$" is never taken for Return.
enum Tastencode {
  CODE_NICHTS = 0,
  CODE_RUECK = 0x110000,
  CODE_TAB,
  CODE_RETURN,
  CODE_HOCH,
  CODE_SEITE_HOCH,
  CODE_RUNTER,
  CODE_SEITE_RUNTER,
  CODE_ENTF,
};

// code: the letter typed or a Tastencode; stelle: its place in the text, from 1; text: as it would be afterwards.
int taste_zulaessig(int n, int code, int stelle, std::string_view text);

// Whether this character can only part two numbers, so that a blank is meant: "1;2", "0.5,45", and "1,2" where numbers are whole.
bool zeichen_trennt(int n, unsigned zeichen, std::string_view davor);

// A line from the clipboard as it goes into an entry or a text box: "1,5\t2" is "1.5 2". It may be too long for them.
std::string eingabe_bereinigen(int n, std::string_view zeile);

}  // namespace korvex
