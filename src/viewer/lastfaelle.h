// The load cases of the open result file: consecutive blocks of one time. They are counted once, when the file is opened.
//
//   lastfaelle_bestimmen();                        // behind ergebniskopf_einlesen
//   lastfaelle()[0].name;                          // "Eigenmode 1"
//   ergebnissatz_suchen(1, SATZ_VERSCHIEBUNGEN);   // the block of case 1, 0 = none
#pragma once

#include <string>
#include <vector>

#include "viewer/sprache.h"

namespace korvex {

enum Satzart {
  SATZ_VERSCHIEBUNGEN = 1,
  SATZ_ZWEITE_SPANNUNGEN = 2,
  SATZ_SPANNUNGEN = 3,
  SATZ_DICHTE = 21,
  SATZ_LEBENSDAUER = 101
};

// What a case holds.
enum Ergebnisart {
  ART_VERSCHIEBUNGEN = 0x1,
  ART_SPANNUNGEN = 0x2,
  ART_ZWEITE_SPANNUNGEN = 0x4,  // a shell has an upper and a lower face
  ART_DICHTE = 0x40,
  ART_LEBENSDAUER = 0x400,
  ART_LEBENSDAUER_FKM = 0x800,
  ART_SCHWEISSNAHT = 0x1000,
  ART_SCHWEISSNAHT_FKM = 0x2000
};

struct Lastfall {
  int erster, letzter;  // blocks of the results index
  int arten;            // Ergebnisart
  std::string name;
};
void lastfaelle_bestimmen();
const std::vector<Lastfall>& lastfaelle();

int ergebnissatz_suchen(int lastfall, int satzart);

int aktiver_lastfall_lesen();  // from 1; 0 without results
void aktiver_lastfall_schreiben(int lastfall);

}  // namespace korvex
