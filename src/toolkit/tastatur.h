// The characters of the keys, as entries know them: a key and the state of Shift and Alt (kw.shifttaste 0, 1, 4).
//
//   kw.shifttaste = 1;
//   ziffer_zuordnen(TASTE_0 + 8) == '(';
//
// The user's own keyboard may be any other: what is typed comes as a character and is turned into the pair that gives it.
#pragma once

namespace korvex {

int ziffer_zuordnen(int taste);                                  // 0 for a key without a character
bool taste_zuordnen(char zeichen, int* taste, int* shifttaste);  // false when no key gives it

}  // namespace korvex
