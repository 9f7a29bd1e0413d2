// The output of a run: at every output moment the requests of the deck become blocks of the result file and tables in
// the run log.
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

// Bits of the quantities that a request asks for, word 4 of its record.
enum Knotengroesse {
  KG_VERSCHIEBUNG = 0,
  KG_TEMPERATUR = 3,
  KG_STROEMUNG = 4,
  KG_PROZESS = 5,
  KG_REAKTION = 6,
  KG_GESCHWINDIGKEIT = 7,
  KG_BESCHLEUNIGUNG = 8,
  KG_FLUIDANTEIL = 9,
  KG_OPTIMIERUNGSDICHTE = 10,
  KG_ROTATION = 11,
  KG_SPANNUNG = 14,
  KG_SCHALENSPANNUNG = 15,  // accompanies the stresses where there are shells, and asks for nothing by itself
  KG_KONTAKT = 16,
};
enum Elementgroesse { EG_SPANNUNG = 0, EG_BALKENRADIUS = 3 };

void ergebnisdatei_schreiben(const std::string& ergebnisdatei);

}  // namespace korvex
