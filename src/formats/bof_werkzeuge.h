// Small tools around result files.
#pragma once

#include <string>

namespace korvex {

constexpr int uint_in_int_wandeln(unsigned wert) { return static_cast<int>(wert); }

// Offered, and not called yet.
void doublefeld2integer(const double* wert, int* woerter);  // one double into two words

// A list of load cases as text, a line for each: "3 Volllast_links". kennung 0 begins a new list.
void lastfallnamen_schreiben(int kennung, const std::string& pfad, int nummer, std::string name);

// Every word of a binary file on standard output: as integer, as float, as the second half of a double, as text.
void binaere_datei_editieren(const std::string& pfad);

}  // namespace korvex
