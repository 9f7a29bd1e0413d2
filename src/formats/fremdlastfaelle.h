// Load cases of other programs: each is an amplitude that is 1 at its own time and 0 at those of the others.
//
//   const int wind = lastfallamplitude_schreiben(2, "Wind von links");   // Wind_von_links: 0 at 1 and 3, 1 at 2
//   lastfaelle_einstellen(2);
#pragma once

#include <string>
#include <vector>

namespace korvex {

int lastfallamplitude_schreiben(int k, std::string name);  // a name that is taken gets a number: Wind_von_links(1)
void lastfaelle_einstellen(int anzahl);                    // several are solved one after the other, each from rest

// For a writer. Case k of a static run with LOADCASES is its step k, in which each load has the value of its curve:
//
//   own weight  1    1       case 1 "Lastfall1": the weight
//   wind        0    1.35    case 2 "wind": the weight, and 1.35 times the wind
//
// Without LOADCASES the cases are the times 1, 2, ... if there are curves like the one above; else each load has its value at the
// end of the run. Runs that aren't static have a case for each curve, if they have cases at all.
bool schritte_sind_lastfaelle();
int lastfallanzahl();                    // 0 = the run has none
std::string lastfallname(int k);         // the curve that acts there alone, else "Lastfall2"
float lastanteil(int amplitude, int k);  // how strongly a load with this curve acts in case k; without cases k is 1

// Supports and temperatures are the same in all cases. By the index of their curve: its value there, 1 where the cases differ.
std::vector<float> lageranteile();

int lastfall_der_amplitude(int amplitude);  // the place k of a load case's own amplitude, 0 for any other curve

}  // namespace korvex
