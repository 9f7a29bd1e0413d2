// The function curve of a condition: a combo box with the curves of the model, and "keine Funktion".
//
//   funktionen_eintragen("CX_LagerungFunktion");                     // when the dialog opens
//   const int amplitude = funktion_lesen("CX_LagerungFunktion");     // word RW_AMPLITUDE of what is picked
#pragma once

#include <set>
#include <string>

#include "viewer/sprache.h"

namespace korvex {

void funktionen_eintragen(Text box, int gewaehlt = 0);  // the record that the box shows, 0 = none
int funktion_lesen(Text box);                           // likewise
void funktion_zeigen(Text box, int funktion);

// Of the box that was filled last. Until the user has chosen a curve each pick may show the one that fits it.
struct Funktionswahl {
  std::string box = {};
  bool vom_benutzer = false;
  std::set<int> gemeldete = {};  // several curves of one pick, of which the user was told
};
extern Funktionswahl funktionswahl;

}  // namespace korvex
