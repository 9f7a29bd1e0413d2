// Bulk-data decks.
//
//   nastrandaten_einlesen("traeger.bdf");              // behind the model at hand; "traeger.op2" gives the mesh in it
//   if (!nastrandaten_schreiben("traeger.dat")) ...    // the old "traeger.dat", if any, is untouched
//
// A deck may be in free field, in small fields of 8 and in large fields of 16 columns, and may include other files.
// Names travel in comments: "$ PSHELL=Deck plate" before the card.
#pragma once

#include <string>

namespace korvex {

int nastrandaten_einlesen(const std::string& pfad);   // 1 = read, 0 = the file can't be read
int nastrandaten_schreiben(const std::string& pfad);  // 1 = written

}  // namespace korvex
