// The output of a run: at every output moment the requests of the deck become blocks of the result file and tables in
// the run log, and what is observed gets its next row.
//
//   ergebnisdatei_initialisieren(1, korvex_ergebnisdatei());                       // formats/bof_datei.h
//   for every step: ... ergebnisdatei_schreiben(korvex_ergebnisdatei());
//   ergebnisdatei_schliessen(korvex_ergebnisdatei());
//
// Reactions, contact forces and node stresses are computed once per moment, so that log, result file and a second
// request agree.
#pragma once

#include <string>

namespace korvex {

void ergebnisdatei_schreiben(const std::string& ergebnisdatei);

}  // namespace korvex
