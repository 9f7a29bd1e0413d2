// Results in the window: opening their file, and the choice of load case, kind and component.
//
//   tree            menu bar
//   [x] LF1_0.5     [Spannungen v] [Misesspannung v]
//   [ ] LF2_1.0
#pragma once

#include <string>
#include <vector>

namespace korvex {

// A message when it fails; the results at hand stay. Those of the next run of this model keep what was chosen to be seen.
bool ergebnisse_oeffnen(const std::string& pfad, bool naechster_lauf = false);
void ergebnisstand_pruefen();                      // the open file may have gone, grown or be another one by now
void ergebnisauswahl_leeren();                     // no results: another model has come
void ergebnisse_schliessen_nach_umnummerierung();  // they go by number and would stand at other nodes; one message
void viewer_ergebnis_ausblenden();                 // load case and component stay chosen: BT_Ergebnisse shows them again

void lastfall_zeigen(int lastfall);  // from 1

// Its displacements or stresses, for who reads them himself. A case that has neither, as of a heat run: what is chosen.
void lastfall_markieren(int lastfall, bool spannungen);

// What is shown now, for whoever shows something else for a while.
struct Ergebnisanzeige {
  int schluessel, komponente, lastfall;
  float minimum, maximum, ueberhoehung;
  int datei;                // other results have come when it is no longer the same
  std::vector<int> marken;  // of each block
};
Ergebnisanzeige ergebnisanzeige_merken();
void ergebnisanzeige_herstellen(const Ergebnisanzeige& anzeige);

}  // namespace korvex
