// Bulk-data decks as strings, imported into a fresh model as the interface does it.
//
//   const Testnastran deck;
//   deck.importieren("GRID,1,,0.,0.,0.\n");       // "BEGIN BULK" comes in front
//   deck.importieren(steuerung, karten);          // with a case control
#pragma once

#include "formats/deck.h"
#include "formats/modellimport.h"
#include "formats/nastran.h"

struct Testnastran : Testdeck {
  Testnastran() : Testdeck(IMPORT) {}

  int importieren(const std::string& steuerung, const std::string& karten) const {
    korvex::parameter_initialisieren();
    korvex::parameter_schreiben(korvex::P_PREPOST, 1);
    korvex::daten_initialisieren();
    schreiben("teil.bdf", steuerung + "BEGIN BULK\n" + karten + "\nENDDATA\n");
    return korvex::modell_importieren(pfad("teil.bdf"));
  }
  int importieren(const std::string& karten) const { return importieren("", karten); }
};
