// The load cases of the open result file: its time steps, modes or subcases. They are gathered once, when the file is opened,
// from the numbers that formats/bof_datei has given to its blocks.
//
//   lastfaelle_bestimmen();                       // behind ergebniskopf_einlesen
//   lastfaelle()[0].name;                         // "Volllast", or "Zeitpunkt_0.25" where a run has written the file
//   ergebnissaetze(1, EB_KNOTENSPANNUNG);         // {3, 4}: the blocks of case 1, the lower face of its shells first
#pragma once

#include <string>
#include <vector>

#include "formats/bof_datei.h"

namespace korvex {

struct Lastfall {
  int erster, letzter;  // blocks of the results index
  float zeit;           // or the frequency
  Bofschritt schritt;
  std::string name;
};
void lastfaelle_bestimmen();
const std::vector<Lastfall>& lastfaelle();

std::vector<int> ergebnissaetze(int lastfall, int schluessel);  // the blocks, the lowest layer first
int ergebnisschicht(int satz);                                  // from 1: the lower face of a shell, or whatever has no faces

int aktiver_lastfall_lesen();  // from 1; 0 without results
void aktiver_lastfall_schreiben(int lastfall);

std::string zeitziffern(float zeit);                  // 0.01
constexpr std::string_view zeitpunkt = "Zeitpunkt_";  // begins the name of a case that has none of its own

}  // namespace korvex
