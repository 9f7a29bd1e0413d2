// Which keys an entry accepts, by its type.
//
//   taste_zulaessig(n, ' ', 3, "12 ");  // may the entry n hold this text, now that a blank was typed as its third character?
#pragma once

#include <string>
#include <string_view>

namespace korvex {

// 11 to 34 are numbers, see the table in tastenfilter.cpp.
enum Eingabetyp { EINGABE_GESPERRT = 0, EINGABE_FREI = 1, EINGABE_AUSWAHL = 101, EINGABE_WERT = 102 };

// Keys that type no character. They lie above every character, so that "$" is never taken for Return.
enum Tastencode {
  CODE_NICHTS = 0,
  CODE_RUECK = 1022,
  CODE_TAB = 1023,
  CODE_RETURN = 1036,
  CODE_HOCH = 1111,
  CODE_SEITE_HOCH = 1112,
  CODE_RUNTER = 1116,
  CODE_SEITE_RUNTER = 1117,
  CODE_ENTF = 1119,
};

// code: the character typed or a Tastencode; stelle: its place in the text, from 1; text: as it would be afterwards.
int taste_zulaessig(int n, int code, int stelle, std::string_view text);

// A line from the clipboard as it goes into an entry or a text box: "1,5\t2" is "1.5 2".
std::string eingabe_bereinigen(std::string_view zeile);

}  // namespace korvex
