// Load cases of other programs: each is an amplitude that is 1 at its own time and 0 at those of the others.
//
//   const int wind = lastfallamplitude_schreiben(2, "Wind von links");   // Wind_von_links: 0 at 1 and 3, 1 at 2
//   lastfaelle_einstellen(2);
#pragma once

#include <string>

namespace korvex {

int lastfallamplitude_schreiben(int k, std::string name);
void lastfaelle_einstellen(int anzahl);  // several are solved one after the other, each from rest

// For a writer: the place k of such an amplitude, 0 for any other curve. What lies behind the end of the run never acts.
int lastfall_der_amplitude(int amplitude);
bool wirkt_nie(int amplitude);  // false also for 0, none

}  // namespace korvex
