// The keyword deck, the solver's input language, into the model store.
//
//   eingabedatei_lesen("examples/kragarm.inp");
//   if (fehler_anzahl() > 0) ...   // all faults of the deck are in the run log
#pragma once

#include <string>

namespace korvex {

int eingabedatei_lesen(const std::string& pfad);  // the error count

// Nodes and elements of a result file "name.fil" as deck lines, through abaqus_filzeile_lesen(1, line). The results know
// that format and put their converter here at the start; it is called with 32 and the path.
extern void (*abaqus_filkonverter)(int art, const std::string& pfad);

}  // namespace korvex
