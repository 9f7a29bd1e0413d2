// A binary result file (.op2) as tables, records and words.
//
//   Datenleser datei;
//   daten_oeffnen(datei, "teil.op2");
//   Op2saetze saetze{datei};
//   std::vector<int> worte;
//   for (std::string name; tabellenname_lesen(saetze, name);)   // "GEOM1", "OUGV1"
//     for (int schluss = -1; schluss != 0; worte.clear())       // 0 ends a table
//       if (!op2satz_lesen(saetze, &worte, schluss)) return;    // the file is cut or damaged
//
// A block stands between two copies of its length in bytes. One of a single word announces how many words the next one has,
// or, from 0 down, closes a record:
//
//   2  "GEOM1   "  -1  7  trailer  -2  1  0  2  "GEOM1   "  -3  1  0  291  {4501, 45, 1, entries}  -4 ...  0
#pragma once

#include <string>
#include <vector>

#include "formats/datenleser.h"

namespace korvex {

struct Op2saetze {
  Datenleser& datei;
  int wortbreite = 4;  // or 8, as the first block of the file tells
};

// The first records of a table say what it is, and hold no entries.
constexpr int op2kopfsaetze = 3;

// Behind the end of a table: the name of the next one, without blanks. False: there is none, or `datei` has not come to its end.
bool tabellenname_lesen(Op2saetze& s, std::string& name);

// Appends the words of a record, or passes over it; `schluss` is the number that closes it. Long words come as short ones: an
// integer, a float for a double, four letters.
bool op2satz_lesen(Op2saetze& s, std::vector<int>* worte, int& schluss);

}  // namespace korvex
