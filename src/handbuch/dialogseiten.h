// What the manual says about each dialog, read from the dialogs themselves: the whole interface stands in a window without a
// screen, each dialog is opened, and what it shows is written down.
//
//   std::vector<Abschnitt> deutsch;
//   abschnitte_lesen(DEUTSCH, "kragarm.inp", deutsch);   // with results in kragarm.bof
//   deutsch[0].titel == "Netz aus STL-Datei";
//
// The sentences on what a dialog is for stand in viewer/texte/hilfe.inc, in the order of the menus.
#pragma once

#include <string>
#include <vector>

#include "platform/bild.h"
#include "viewer/sprache.h"

namespace korvex {

struct Abschnitt {
  Text datei;                      // its page, see viewer/hilfe.h
  std::vector<std::string> menue;  // the way to it: "Knoten", "Erzeugen", "mit Koordinaten"
  std::string titel;
  Text text;
  std::vector<Bild> bilder;  // one for each look that the dialog can take
  bool auswahl = false;      // nodes or elements are picked, through the panels that dialogs share
  struct Teil {
    std::string beschriftung, erklaerung;
    Bild knopf;  // of a button that shows a picture in place of a text
  };
  std::vector<Teil> teile;
};

// false: a dialog did not open, and standard error says which.
bool abschnitte_lesen(int sprache, const std::string& deck, std::vector<Abschnitt>& abschnitte);

}  // namespace korvex
